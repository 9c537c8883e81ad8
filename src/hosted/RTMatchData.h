// A real-time match of two players who take turns. The gateway holds the one there is.
#pragma once

#include <string>

// The op codes of the relay's packets.
enum class RTMessageType {
  Error = 99,
  String,
  Binary,
  BinaryAndString,
  GetSetTurn,
  MyTurnString,
  MyTurnBinary
};

struct RTMatchData {
  // The lower peer number has the even turns.
  bool IsMyTurn() const {
    if (playerPeerId == opponentPeerId || id.empty() || opponentId.empty()) return false;
    return (playerPeerId < opponentPeerId) == (currentTurn % 2 == 0);
  }

  std::string id, opponentId, opponentName;
  std::string matchConfig, opponentConfig, playerConfig;
  int playerPeerId = 0, opponentPeerId = 0;
  int currentTurn = 0;
};
