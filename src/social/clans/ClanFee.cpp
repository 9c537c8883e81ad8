#include "social/clans/ClanFee.h"

#include "backend/ILoginService.h"
#include "data/Wallet.h"
#include "engine/Prefs.h"
#include "framework/ServiceLocator.h"
#include "shell/MainManager.h"
#include "social/clans/ClanScreens.h"

using namespace ClanScreens;

namespace ClanFee {

static std::string Key() { return "CLAN_FEE_" + Gateway()->PlayerId(); }
static std::string FounderKey() { return "CLAN_FOUNDER_" + Gateway()->PlayerId(); }
static std::string Player() { return LazySLV<ILoginService>()->UserId(); }

void Note(int coins) {
  Prefs::SetInt(Key(), coins);
  Prefs::SetString(FounderKey(), Player());
  Prefs::Flush();
}

// Who has spent coins while the answer was on its way gives what is left. The clan is the device's, so that
// meanwhile somebody else may play in it: then the fee waits for its founder.
void Pay() {
  if (const std::string founder = Prefs::GetString(FounderKey()); !founder.empty() && founder != Player())
    return;
  const int coins = std::min<int>(Prefs::GetInt(Key()), MainManager::coins());
  Wallet::Together([&] {
    Drop();
    if (coins > 0) Wallet::Pay(coins, BuyType::CREATE_CLAN, 1, TabPath::CLANS);
  });
}

void Drop() {
  Prefs::DeleteKey(Key());
  Prefs::DeleteKey(FounderKey());
}

void Settle() {
  const ClanRef clan = OwnClan();
  if (clan && Prefs::HasKey(Key())) MemberRecord(*clan).role == ClanRole::ClanMaster ? Pay() : Drop();
}

}  // namespace ClanFee
