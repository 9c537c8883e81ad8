// The map's button to the race. It only shows: the map's interface finds it among its children and tells it
// once a second whether it is there, and with which place and time.
#pragma once

#include <string_view>

#include "engine/Scene.h"

class UIPlokieDashButton : public Component {
 public:
  virtual bool IsOpen() const = 0;
  virtual void SetOpen(bool state) = 0;  // pops in, saying "JOIN", or out, when the state differs
  virtual void PopOut(float delay) = 0;
  virtual void SetRank(int rank) = 0;
  virtual void SetTimer(std::string_view text) = 0;
  virtual void SetTimerTag(std::string_view key) = 0;
};
