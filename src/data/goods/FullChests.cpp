#include "data/FullChests.h"

#include "data/Wallet.h"
#include "data/state/MapState.h"
#include "engine/Prefs.h"
#include "framework/Json.h"

static constexpr std::string_view Key = "fullMonumentChests";

std::vector<int> FullChests::All() {
  std::vector<int> chests;
  FromJson(Prefs::GetString(Key, "[]"), chests);
  return chests;
}

static void Store(const std::vector<int>& chests) {
  chests.empty() ? Prefs::DeleteKey(Key) : Prefs::SetString(Key, ToJson(chests));
}

void FullChests::Fill(int monument) {
  if (IsFull(monument)) return;
  auto chests = All();
  chests.push_back(monument);
  Store(chests);
}

bool FullChests::IsFull(int monument) { return std::ranges::count(All(), monument) > 0; }

bool FullChests::Empty(int monument) {
  auto chests = All();
  if (!std::erase(chests, monument)) return false;
  mapState.flyingCoins += Coins;
  Wallet::Together([&] {
    Store(chests);
    Wallet::Grant(Sku::Coins, Coins, "MAP_" + std::to_string(monument));
  });
  return true;
}

void FullChests::Exchange(const std::string& former, const std::string& next, bool goesOn) {
  const auto key = [](const std::string& player) { return "fullMonumentChestsOf_" + player; };
  const std::string waiting = Prefs::GetString(Key, "[]");
  Prefs::SetString(key(former), waiting);
  Prefs::SetString(Key, Prefs::GetString(key(next), goesOn ? waiting : "[]"));
}
