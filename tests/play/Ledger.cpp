#include "play/Ledger.h"

#include <gtest/gtest.h>

#include "backend/ILoginService.h"
#include "data/DataManager.h"
#include "data/Wallet.h"
#include "data/state/ProgramState.h"
#include "economy/IBonusManager.h"
#include "economy/rewards/RewardController.h"
#include "engine/Engine.h"
#include "engine/Time.h"
#include "events/chase/ChaseEventManager.h"
#include "framework/ServiceContainer.h"
#include "framework/ServiceLocator.h"
#include "platform/Payments.h"
#include "shell/MainManager.h"

namespace {

constexpr int OfANewPlayer = 50;

std::string Player() { return ServiceLocator::Resolve<ILoginService>()->UserId(); }

// Gives what the server's gifts hold, and tells of it.
struct Gifts final : IRewardItems {
  explicit Gifts(std::function<void(int)> told) : told(std::move(told)) {}
  void RewardConfigItems(const std::vector<RewardItemConfig>& goods) override {
    items.RewardConfigItems(goods);
    told(Wallet::Sum(goods).coins);
  }
  RewardItems items;
  std::function<void(int)> told;
};

}  // namespace

OnlineGame::Setup Ledger::Follow(OnlineGame::Setup setup) {
  setup.atEachStart = [this, others = setup.atEachStart](Engine& engine) {
    Open(engine);
    if (others) others(engine);
  };
  setup.twins = [this, others = setup.twins](ContainerBuilder& builder) {
    auto gifts = std::make_shared<Gifts>([this](int coins) {
      Note("gift", coins);
      books[Player()].gifts += coins;
    });
    builder.RegisterInstance(gifts).As<IRewardItems>().Replacing();
    if (others) others(builder);
  };
  return setup;
}

// A star tournament's prize is reported when it is claimed, and comes later, as a gift of the server.
void Ledger::Open(Engine& engine) {
  recorded.reset();
  recorded.emplace();
  AnalyticsSink::state.listener = [this,
                                   record = AnalyticsSink::state.listener](const AnalyticsEvent& event) {
    const bool announced = event.parameters["transactionName"].Text() == "TOURNAMENT" &&
                           ServiceLocator::Resolve<IBonusManager>()->HasStarTournamentBonus() &&
                           books[Player()].coins == MainManager::coins();
    if (!announced) record(event);
  };
  listens = false;
  engine.On(Engine::Phase::FRAME_END, "the ledger", [this] { Look(); });
}

void Ledger::Look() {
  if (!MainManager::Instance || !ServiceLocator::state.container) return;
  Listen();
  ReadPayments();
  ReadReports();
  const std::string player = Player();
  const auto data = DataManager::Instance();
  const bool plays = programState.scene != SceneName::Home && data && data->player;
  if (!plays) return;  // on the title the records may still be on their way
  Book& book = books[player];
  if (!book.coins) book.coins = BeginsWith();
  if (player != std::exchange(last, player)) {
    story += "\n  another player: " + player;
    loggedOut = false;
  }
  const int coins = MainManager::coins();
  if (const int difference = coins - *book.coins - std::exchange(due, 0))
    ADD_FAILURE() << "player " << player << " has " << coins << " coins, " << std::showpos << difference
                  << std::noshowpos << " without a reward or a payment, at " << Time::Real()
                  << " s:" << story;
  book.coins = coins;
  story.clear();
}

// Who is new goes on with what was there, but begins anew where somebody has just logged out.
int Ledger::BeginsWith() const {
  const int coins = MainManager::coins() - due;
  const auto before = books.find(last);
  const bool anew = loggedOut && coins == OfANewPlayer;
  return anew || before == books.end() ? coins : before->second.coins.value_or(coins);
}

void Ledger::Note(const std::string& reason, int coins) {
  due += coins;
  const std::string entry = fmt::format(" {} {:+}", reason, coins);
  news += entry;
  story += "\n " + entry;
}

std::string Ledger::News() { return std::exchange(news, {}); }

int Ledger::GiftsOf(const std::string& player) const {
  const auto book = books.find(player);
  return book == books.end() ? 0 : book->second.gifts;
}

void Ledger::ReadReports() {
  for (auto& [name, goods] : recorded->Rewards()) {
    Note(name, goods.coins);
    if (name == "Commands") books[Player()].gifts += goods.coins;
  }
  if (const int spent = recorded->CoinsSpent()) Note("spent", -spent);
  recorded->events.clear();
}

// What is bought for money is in no report. The payment's note says what was promised, and it leaves the list
// when that is delivered.
void Ledger::ReadPayments() {
  std::map<std::string, int> open;
  for (auto& payment : ServiceLocator::Resolve<IPayments>()->Unfinished()) {
    const JsonValue note = JsonValue::Parse(payment.note);
    open[payment.transactionId] = note["piggyBank"].Flag() ? 0 : note["coins"].Int();
  }
  for (auto& [id, coins] : payments)
    if (!open.contains(id)) Note("bought", coins);
  payments = std::move(open);
}

// Nor is a medal reported.
void Ledger::Listen() {
  if (std::exchange(listens, true)) return;
  ServiceLocator::Resolve<ILoginService>()->OnLogout.OnEvent.Add(*this, [this] { loggedOut = true; });
  const auto chase = ServiceLocator::Resolve<ChaseEventManager>();
  chase->GivePrize.Add(*this, [this, &chase = *chase](ChasePrizeType won) {
    for (auto& medal : chase.Medals())
      for (auto& prize : medal.prizes)
        if (medal.type == won && Sku(prize.SkuId) == Sku::Coins) Note("medal", prize.SkuData.amount);
  });
}
