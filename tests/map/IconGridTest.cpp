// Icons take the first free place, and close the gap when one goes.
#include "../engine/ContentFixture.h"
#include "map/spare/MapGuiIconGrid.h"

namespace {

using IconGridTest = ContentTest;

TEST_F(IconGridTest, IconsKeepTheirOrderWithoutGaps) {
  auto screen = Show(R"(
    <node name="Grid">
      <MapGuiIconGrid iconStore="#Store" rowParent="#Rows" rowPrefab="#Row" itemOffsets="-1 0 1">
        <icons iconType="Tournament" iconRoot="#A"/><icons iconType="HatTrick" iconRoot="#B"/>
        <icons iconType="Chase" iconRoot="#C"/><icons iconType="PlokieDash" iconRoot="#D"/>
      </MapGuiIconGrid>
      <node name="Row" active="false"/>
      <node name="Rows"/>
      <node name="Store"><node name="A"/><node name="B"/><node name="C"/><node name="D"/></node>
    </node>)");
  auto grid = screen->Get<MapGuiIconGrid>();
  auto rows = [&] {
    std::string all;
    for (auto& row : screen->Find("Rows")->Children()) {
      all += row->name + ":";
      for (auto& icon : row->Children()) all += fmt::format(" {}{:+}", icon->name, int(icon->position.x));
      all += "; ";
    }
    return all;
  };
  using enum MapGuiIconGrid::IconType;
  for (auto icon : {Tournament, HatTrick, Tournament, Chase, PlokieDash}) grid->SetIcon(icon, true);
  EXPECT_EQ(rows(), "Row 0: A-1 B+0 C+1; Row 1: D-1; ");
  grid->SetIcon(HatTrick, false);
  grid->SetIcon(HatTrick, false);
  EXPECT_EQ(rows(), "Row 0: A-1 C+0 D+1; Row 1:; ");
  EXPECT_FALSE(screen->Find("Store/B")->ActiveSelf());
  grid->ResetAllIcons();
  EXPECT_EQ(rows(), "Row 0:; Row 1:; ");
}

}  // namespace
