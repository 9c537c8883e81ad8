#include "map/spare/MapGuiIconGrid.h"

static const Register<MapGuiIconGrid> type;

void MapGuiIconGrid::MapGuiIcon::Bind(Fields& f) { f("iconType", iconType)("iconRoot", iconRoot); }

void MapGuiIconGrid::Bind(Fields& f) {
  f("iconStore", iconStore)("itemOffsets", itemOffsets)("icons", icons);
  f("rowPrefab", rowPrefab)("rowParent", rowParent);
}

void MapGuiIconGrid::OnCreate() {
  if (!Instance) Instance.Set(*this);
}

const MapGuiIconGrid::MapGuiIcon* MapGuiIconGrid::GetItem(IconType icon) const {
  auto found = std::ranges::find(icons, icon, &MapGuiIcon::iconType);
  return found == icons.end() ? nullptr : &*found;
}

void MapGuiIconGrid::SetIcon(IconType icon, bool active) {
  if (auto item = GetItem(icon)) active ? ActivateIcon(*item) : DeactivateIcon(*item);
}

void MapGuiIconGrid::ResetAllIcons() {
  for (auto& icon : icons) DeactivateIcon(icon);
}

void MapGuiIconGrid::ActivateIcon(const MapGuiIcon& icon) {
  if (!IconPositionInRows(icon)) Place(icon.iconRoot, GetFirstOpenGridPosition());
}

void MapGuiIconGrid::DeactivateIcon(const MapGuiIcon& icon) {
  if (!IconPositionInRows(icon)) return;
  icon.iconRoot->SetParent(iconStore, false);
  icon.iconRoot->SetActive(false);
  SortGrid();
}

void MapGuiIconGrid::SortGrid() {
  int placed = 0;
  for (int row = 0; row < int(_rowPool.size()); row++)
    for (auto& icon : GetElementsInRow(row)) {
      Place(icon, {placed % Columns(), placed / Columns()});
      placed++;
    }
}

void MapGuiIconGrid::Place(Ref<SceneObject> icon, Slot slot) {
  const auto place = GetGridPosition(slot.column, slot.row);
  icon->SetParent(place.RowParent, false);
  icon->SetActive(true);
  icon->SetSiblingIndex(slot.column);
  icon->SetLocalPosition({place.XPostion, 0});
}

MapGuiIconGrid::Slot MapGuiIconGrid::GetFirstOpenGridPosition() {
  int row = 0;
  while (GetRow(row)->ChildCount() >= Columns()) row++;
  return {GetRow(row)->ChildCount(), row};
}

MapGuiIconGrid::GridPosition MapGuiIconGrid::GetGridPosition(int x, int y) {
  return {GetRow(y), itemOffsets.empty() ? 0 : itemOffsets[std::size_t(std::clamp(x, 0, Columns() - 1))]};
}

Ref<SceneObject> MapGuiIconGrid::GetRow(int row) {
  while (int(_rowPool.size()) <= row) AddRow();
  return _rowPool[std::size_t(row)];
}

void MapGuiIconGrid::AddRow() {
  auto row = Instantiate(rowPrefab, rowParent);
  row->name = "Row " + std::to_string(_rowPool.size());
  row->SetActive(true);
  _rowPool.push_back(row);
}

std::optional<MapGuiIconGrid::Slot> MapGuiIconGrid::IconPositionInRows(const MapGuiIcon& icon) const {
  auto row = std::ranges::find(_rowPool, icon.iconRoot->Parent());
  if (row == _rowPool.end()) return {};
  return Slot{icon.iconRoot->SiblingIndex(), int(row - _rowPool.begin())};
}
