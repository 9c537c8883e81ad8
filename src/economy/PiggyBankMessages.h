// What fills the piggy bank.
#pragma once

#include "framework/MessageHub.h"

enum class PiggyBankSource { LEVEL, BONUS_LEVEL, BONUS_LEVEL_MULTIPLIER_AD };

struct PiggyBankUpdateMessage final : MessageBase {
  PiggyBankUpdateMessage(Ref<Tracked> sender, PiggyBankSource source, int boostersUsed, int coins)
      : MessageBase(sender), source(source), boostersUsed(boostersUsed), coins(coins) {}
  const PiggyBankSource source;
  const int boostersUsed;  // in a level
  const int coins;         // of a bonus level
};
