// What fills the piggy bank.
#pragma once

#include "framework/MessageHub.h"

enum class PiggyBankSource { LEVEL, BONUS_LEVEL, BONUS_LEVEL_MULTIPLIER_AD };

struct PiggyBankUpdateMessage final : MessageBase {
  PiggyBankSource source;
  int boostersUsed;  // in a level
  int coins;         // of a bonus level
};

struct PiggyBankBalanceUpdatedMessage final : MessageBase {
  int coinsBalance;
};
