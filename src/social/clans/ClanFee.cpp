#include "social/clans/ClanFee.h"

#include "data/Wallet.h"
#include "engine/Prefs.h"
#include "shell/MainManager.h"
#include "social/clans/ClanScreens.h"

using namespace ClanScreens;

namespace ClanFee {

static std::string Key() { return "CLAN_FEE_" + Gateway()->PlayerId(); }

void Note(int coins) {
  Prefs::SetInt(Key(), coins);
  Prefs::Flush();
}

// Who has spent coins while the answer was on its way gives what is left.
void Pay() {
  const int coins = std::min<int>(Prefs::GetInt(Key()), MainManager::coins());
  Wallet::Together([&] {
    Drop();
    if (coins > 0) Wallet::Pay(coins, BuyType::CREATE_CLAN, 1, TabPath::CLANS);
  });
}

void Drop() { Prefs::DeleteKey(Key()); }

void Settle() {
  const ClanRef clan = OwnClan();
  if (clan && Prefs::HasKey(Key())) MemberRecord(*clan).role == ClanRole::ClanMaster ? Pay() : Drop();
}

}  // namespace ClanFee
