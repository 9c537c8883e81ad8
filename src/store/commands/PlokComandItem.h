// One thing that the server wants done for a player, as it travels there and back.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

enum class PlokComandType {
  Undefined,
  AddCoins,
  AddColumnBoosts,
  AddLives,
  SetLives,
  AddRowBoosts,
  AddStarBoosts,
  AddUndoBoosts,
  AddUnlimitedLives,  // hours
  ResetPlayer,
  AddWildBricks,
};

struct PlokComandItemArgument {
  int amount = 0;
  void Bind(auto& f) { f("amount", amount); }
};

struct PlokComandItem {
  std::string id;
  std::string name;  // of a PlokComandType
  std::int64_t created_at = 0;
  std::int64_t completed_at = 0;  // seconds since 1970; 0: open
  std::optional<PlokComandItemArgument> argument = PlokComandItemArgument();

  PlokComandType Type() const;  // Undefined for a name that is none
  int Amount() const { return argument ? argument->amount : 0; }
  bool IsValid() const {
    return completed_at == 0 && (Amount() > 0 || Type() == PlokComandType::ResetPlayer);
  }
  void Bind(auto& f) {
    f("id", id)("name", name)("created_at", created_at)("completed_at", completed_at)("argument", argument);
  }
};

struct PlokCommandData {
  std::vector<PlokComandItem> commands;
  void Bind(auto& f) { f("commands", commands); }
};
