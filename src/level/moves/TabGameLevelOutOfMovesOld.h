// The older form of the out-of-moves popup: a continue, whose gifts it shows as cards, or an undo. It answers
// while the flag `nonBlockingEndFlow` is off.
#pragma once

#include "level/moves/OutOfMovesWindow.h"

class CardItem;
struct InAppPurchasedMessage;

class TabGameLevelOutOfMovesOld final : public OutOfMovesWindow {
 public:
  void Yes(bool sound);
  void Undo(bool sound);
  void CloseX() override;

  void OnEnable() override;
  void Bind(Fields& f) override;

 private:
  bool Answers() const override;
  void OnShow(const ShowLevelOutOfMoves& message) override;
  void ComeBack() override { Open(0); }
  void HideMascots() override;
  void GiveBlasters() override;
  bool ClosesAfterOffers() const override { return _isEGPActive && !_egpClosePurchased; }
  bool AdviceShown() const override { return plokieShowed || bunnyShowed; }

  void Open(float delay);
  void SetCards();
  void OnInAppPurchased(const InAppPurchasedMessage& message);

  Ref<CardItem> _card1, _card2, _card3;
  bool plokieShowed = false;
  bool _isEGPActive = false;        // it waits for the player, and hears what became of the operators' offers
  bool _egpClosePurchased = false;  // he took the last of them
};
