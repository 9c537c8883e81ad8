// Lays icons of events out in rows with fixed columns: one that comes takes the first free place, and when
// one goes those after it close the gap. Rows are made when they are needed and stay; icons out of use wait
// in a store.
#pragma once

#include <optional>

#include "engine/Scene.h"

class MapGuiIconGrid final : public Component {
 public:
  static inline Once<MapGuiIconGrid> Instance;

  enum class IconType { Tournament, HatTrick, Chase, PlokieDash };

  struct MapGuiIcon {
    IconType iconType = IconType::Tournament;
    Ref<SceneObject> iconRoot;
    void Bind(Fields& f);
  };
  struct Slot {
    int column = 0, row = 0;
    bool operator==(const Slot&) const = default;
  };
  struct GridPosition {
    Ref<SceneObject> RowParent;
    float XPostion = 0;
  };

  void SetIcon(IconType icon, bool active);
  void ResetAllIcons();
  const MapGuiIcon* GetItem(IconType icon) const;  // null: it manages none of that kind

  void ActivateIcon(const MapGuiIcon& icon);
  void DeactivateIcon(const MapGuiIcon& icon);
  void SortGrid();
  Slot GetFirstOpenGridPosition();
  GridPosition GetGridPosition(int x, int y);  // a column beyond the last is the last
  Ref<SceneObject> GetRow(int row);
  void AddRow();
  std::optional<Slot> IconPositionInRows(const MapGuiIcon& icon) const;
  std::vector<Ref<SceneObject>> GetElementsInRow(int row) { return GetRow(row)->Children(); }

  void OnCreate() override;
  void Bind(Fields& f) override;

 private:
  int Columns() const { return std::max(int(itemOffsets.size()), 1); }
  void Place(Ref<SceneObject> icon, Slot slot);

  Ref<SceneObject> iconStore, rowPrefab, rowParent;
  std::vector<float> itemOffsets;  // of the columns
  std::vector<MapGuiIcon> icons;
  std::vector<Ref<SceneObject>> _rowPool;
};
