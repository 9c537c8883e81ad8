// Fetches and runs the commands that the server has for this player.
#pragma once

class ICommandExecutor {
 public:
  virtual ~ICommandExecutor() = default;
  virtual void Init() = 0;
};
