// The album of monuments: a card for each that the player has come past, face up once its five levels have
// all their stars. It covers the whole map; a tap on a card leads back there, to that monument.
#pragma once

#include <string>

#include "framework/Json.h"
#include "shell/StackableWindow.h"

class DragContainer;
class FxLanguage;

class Plokpedia final : public StackableWindow {
 public:
  static inline Once<Plokpedia> Instance;

  // Cards and monuments share their numbers, from 0 along the map. No figure where there is no drawing.
  static Ref<SceneObject> CreateFigure(int cardId, Ref<SceneObject> parent);
  std::string MonumentName(int cardId) const;
  void LoadMonumentNames();  // of the present language

  void Open(float delay);
  void Close();
  void CloseX() override;
  void CountCards();
  std::string PercentTx() const;  // "7 of 12"

  int cards = 0, availableCards = 0;  // won, and within reach
  int rows = 0;
  Ref<DragContainer> dragContainer;

  void OnCreate() override;
  void OnStart() override;
  void OnUpdate() override;
  void Bind(Fields& f) override;

 private:
  void CreateCards(float delay);
  void CoverMap(bool covered);

  Ref<SceneObject> containerRt, headerRt, cardPrefab;
  Ref<FxLanguage> percentTx;
  JsonValue monumentNamesJson;
  bool firstView = true;
};
