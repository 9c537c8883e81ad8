// Who gets videos, what their callers hear, and the day's allowance.
#include <gtest/gtest.h>

#include "data/PlayerPrefsManager.h"
#include "data/state/ProgramState.h"
#include "economy/ads/AdsManager.h"
#include "engine/Engine.h"

namespace {

struct Videos final : IRewardedVideos {
  bool IsSupported() const override { return true; }
  void Initialize(const std::string&, bool) override { starts++; }
  bool IsInitialized() const override { return starts > 0; }
  bool IsReady(const std::string&) const override { return true; }
  void Show(const std::string&, std::function<void(ShowResult)> result) override { end = result; }
  int starts = 0;
  std::function<void(ShowResult)> end;
};

struct Ads : testing::Test {
  Ads() { prefs.segment = 8; }
  Engine engine{{.drawing = false, .utcMilliseconds = 1'714'564'800'000}};
  PlayerPrefsState& prefs = PlayerPrefsManager::state;
  std::shared_ptr<Videos> videos = std::make_shared<Videos>();
  AdsManager ads{videos};
  Tracked listener;
  std::string heard;
  Callback<bool> hear{listener, [this](bool watched) { heard += watched ? "+" : "-"; }};
};

TEST_F(Ads, TheServerSwitchesThemBySegmentAndPlacement) {
  ads.SetAdsEnabledSegments(8);
  ads.Init();
  EXPECT_FALSE(ads.IsCoinOfferAdReady());
  ads.SetAdsEnabledSegments(9);
  ads.Init();
  EXPECT_EQ(videos->starts, 1);

  ads.SetAdsEnabledSegments(0);
  EXPECT_FALSE(ads.ShowCoinOfferAd(hear));
  ads.SetAdsEnabledSegments(10);
  ads.SetLifeExtraEnabled(false);
  ads.SetLevelStartEnabled(false);
  EXPECT_FALSE(ads.ShowLifeExtraAd(hear) || ads.ShowLevelStartAd(hear));
  EXPECT_TRUE(ads.ShowCoinOfferAd(hear));
  EXPECT_EQ(heard, "");
}

TEST_F(Ads, OneAtATimeAndOneAnswerEach) {
  ads.Init();
  for (auto result : {ShowResult::Finished, ShowResult::Skipped, ShowResult::Failed}) {
    EXPECT_TRUE(ads.ShowLifeExtraAd(hear));
    EXPECT_FALSE(ads.ShowCoinOfferAd(hear));
    videos->end(result);
    videos->end(ShowResult::Finished);
  }
  EXPECT_EQ(heard, "+--");
}

// While one runs, nobody else can log in.
TEST_F(Ads, OneWhoseRewardFailsIsOverAllTheSame) {
  ads.Init();
  EXPECT_TRUE(ads.ShowLifeExtraAd({listener, [] { throw std::runtime_error("no reward"); }}));
  EXPECT_TRUE(programState.watchesFilm);
  EXPECT_THROW(videos->end(ShowResult::Finished), std::runtime_error);
  EXPECT_FALSE(programState.watchesFilm);
}

TEST_F(Ads, TheAllowanceComesBackEachDayEvenAfterAClockThatWasAhead) {
  for (auto [days, refilled] : {std::pair(0, true), {0, false}, {100, true}, {-100, false}, {1, true}}) {
    prefs.videoAdExtraLife = 2;
    engine.clock.utcMilliseconds += days * 86'400'000LL;
    ads.CheckVideoAdRewardDayRefill();
    EXPECT_EQ(prefs.videoAdExtraLife, refilled ? 7 : 2) << days;
  }
}

}  // namespace
