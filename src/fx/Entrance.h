// How a panel comes onto the screen and leaves it again. A window names one as its `panel`, and doesn't care
// whether it slides (FxMoveInOutTab), swings (FxMoveInOutTabRadial) or pops (FxPopInOut).
#pragma once

class Entrance {
 public:
  virtual ~Entrance() = default;
  virtual void Come(float delay) = 0;
  virtual void Go(float delay) = 0;
  virtual bool HasArrived() const = 0;  // it stands at its place
};
