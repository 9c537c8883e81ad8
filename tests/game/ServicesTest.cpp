// The game as it is put together: every service can be made, and none has two makers.
#include <gtest/gtest.h>

#include "engine/Driver.h"
#include "engine/Log.h"
#include "framework/ServiceLocator.h"
#include "game/Game.h"

namespace {

struct Complaints {
  Complaints() {
    SetLogSink([this](Severity severity, std::string_view line) {
      if (severity != Severity::INFO) lines += std::string(line) + "\n";
    });
  }
  ~Complaints() { SetLogSink({}); }
  std::string lines;
};

TEST(Services, EveryRegisteredOneCanBeMade) {
  Driver play([](Engine& engine) { PrepareGame(engine, {}); }, {.drawing = false});
  auto& container = *ServiceLocator::state.container;
  ASSERT_FALSE(container.Services().empty());
  for (auto service : container.Services())
    EXPECT_NO_THROW(container.Resolve(service)) << TypeNameOf(service);
  EXPECT_EQ(container.Rivals(), std::vector<std::string>());
}

struct IAds {
  virtual ~IAds() = default;
  virtual int Kind() const = 0;
};
template <int N>
struct Ads final : IAds {
  int Kind() const override { return N; }
};

TEST(Services, AStandInGivesWayInEitherOrderAndTwoRealOnesAreLogged) {
  Complaints complaints;
  ContainerBuilder builder;
  builder.StandIn<Ads<0>>().As<IAds>();
  EXPECT_EQ(builder.Build()->Resolve<IAds>()->Kind(), 0);
  builder.Register<Ads<1>>().As<IAds>();
  builder.StandIn<Ads<2>>().As<IAds>();
  EXPECT_EQ(builder.Build()->Resolve<IAds>()->Kind(), 1);
  EXPECT_EQ(complaints.lines, "");

  builder.Register<Ads<3>>().As<IAds>();
  EXPECT_EQ(builder.Build()->Resolve<IAds>()->Kind(), 3);
  EXPECT_NE(complaints.lines.find("is answered by both"), std::string::npos);
}

}  // namespace
