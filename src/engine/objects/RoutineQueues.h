// The waiting routines, by what they wait for. Entries of routines that ended meanwhile are passed over.
#pragma once

#include <cstdint>
#include <vector>

#include "engine/Routine.h"

struct RoutineQueues {
  RoutineQueues();
  ~RoutineQueues();
  struct Waiting {
    RoutineState* state;
    LifeRef life;
  };
  struct Sleeping {
    double when;
    std::uint64_t order;
    std::int64_t since;
    Waiting waiting;
    bool operator<(const Sleeping& o) const { return when != o.when ? when > o.when : order > o.order; }
  };
  struct Condition {
    Routines::Condition test;
    void* context;
    Waiting waiting;
  };
  std::vector<Waiting> nextFrame, thisFrame, endOfFrame, fixedStep, running;
  std::vector<Waiting> guests;  // methods of one component that run on another's account
  std::vector<Sleeping> scaled, real;
  std::vector<Condition> conditions, freshConditions;
  std::uint64_t order = 0;

  void BeginFrame();
  void Run();
  void Wake(std::vector<Waiting>& list);

 private:
  void WakeSleepers(std::vector<Sleeping>& heap, double now, std::int64_t frame);
};
