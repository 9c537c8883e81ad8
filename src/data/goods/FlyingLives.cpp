#include "data/FlyingLives.h"

#include "data/Wallet.h"
#include "data/state/MapState.h"
#include "engine/Prefs.h"

static constexpr std::string_view Key = "livesInTheAir";

void FlyingLives::Give(int lives) {
  if (lives <= 0) return;
  mapState.flyingHearts += lives;
  Wallet::Together([lives] { Prefs::SetInt(Key, Prefs::GetInt(Key) + lives); });
}

void FlyingLives::LandOne() {
  Wallet::Together([] {
    if (const int left = Prefs::GetInt(Key) - 1; left > 0)
      Prefs::SetInt(Key, left);
    else
      Prefs::DeleteKey(Key);
    Wallet::Grant(Sku::SingleLife, 1);
  });
}

void FlyingLives::Recover() { mapState.flyingHearts = Prefs::GetInt(Key); }
