#include "engine/Routine.h"

#include <algorithm>
#include <vector>

#include "engine/Component.h"
#include "engine/Engine.h"
#include "engine/Log.h"
#include "engine/RoutineQueues.h"

void Routines::Resume(RoutineState& leaf) {
  RoutineState& root = *leaf.root;
  RoutineState* part = &leaf;
  // A part whose component is gone ends here; the one that waits for it goes on.
  while (part && part->self.Given() && !part->self.Alive()) part = part->waiting;
  if (!part) return End(root);
  root.running = true;
  part->frame.resume();
  root.running = false;
  if (!root.frame.done() && !root.stop) return;
  if (root.error) Guard("a routine", [&] { std::rethrow_exception(root.error); });
  End(root);
}

void Routines::End(RoutineState& root) {
  if (root.running) {
    root.stop = true;
    return;
  }
  if (root.previous) root.previous->next = root.next;
  if (root.next) root.next->previous = root.previous;
  if (root.host && root.host->routines == &root) root.host->routines = root.next;
  root.frame.destroy();
}

RoutineHandle Routines::Start(Routine routine, SceneObject& host) {
  RoutineHandle handle;
  if (!routine.frame) return handle;
  auto frame = std::exchange(routine.frame, nullptr);
  RoutineState& state = frame.promise();
  if (!host.activeInTree) {
    LogWarning("a routine was started on \"{}\", which is not active", host.name);
    frame.destroy();
    return handle;
  }
  state.host = &host;
  state.next = host.routines;
  if (state.next) state.next->previous = &state;
  host.routines = &state;
  handle.state = &state;
  handle.life = state.Life();
  Resume(state);
  return handle;
}

void Routines::StopAll(SceneObject& host) {
  for (RoutineState* r = host.routines; r;) {
    RoutineState* next = r->next;
    if (r->running) {
      // Runs on to its next wait, on its own.
      if (r->previous) r->previous->next = r->next;
      if (r->next) r->next->previous = r->previous;
      if (host.routines == r) host.routines = r->next;
      r->previous = r->next = nullptr;
      r->host = nullptr;
      r->stop = true;
    } else {
      End(*r);
    }
    next = host.routines;  // ending one may have ended others
    while (next && next->stop) next = next->next;
    r = next;
  }
}

void RoutineHandle::Stop() {
  if (life.Alive()) Routines::End(*state);
}

// ---- Waits

void Routines::WaitFrame(RoutineState& s) { Engine::Get().Part<RoutineQueues>().nextFrame.push_back({&s, s.Life()}); }
void Routines::WaitEndOfFrame(RoutineState& s) {
  Engine::Get().Part<RoutineQueues>().endOfFrame.push_back({&s, s.Life()});
}
void Routines::WaitFixedStep(RoutineState& s) {
  Engine::Get().Part<RoutineQueues>().fixedStep.push_back({&s, s.Life()});
}
void Routines::WaitSeconds(RoutineState& s, double seconds, bool real) {
  auto& engine = Engine::Get();
  auto& q = engine.Part<RoutineQueues>();
  auto& heap = real ? q.real : q.scaled;
  double now = real ? engine.clock.real : engine.clock.now;
  heap.push_back({now + std::max(seconds, 0.0), q.order++, engine.clock.frame, {&s, s.Life()}});
  std::push_heap(heap.begin(), heap.end());
}
void Routines::WaitUntil(RoutineState& s, Condition condition, void* context) {
  Engine::Get().Part<RoutineQueues>().freshConditions.push_back({condition, context, {&s, s.Life()}, s.self});
}

// ---- The queues

void RoutineQueues::Wake(std::vector<Waiting>& list) {
  running.clear();
  std::swap(running, list);
  for (std::size_t i = 0; i < running.size(); i++)
    if (running[i].life.Alive()) Routines::Resume(*running[i].state);
}

void RoutineQueues::WakeSleepers(std::vector<Sleeping>& heap, double now, std::int64_t frame) {
  while (!heap.empty() && heap.front().when <= now) {
    std::pop_heap(heap.begin(), heap.end());
    Sleeping s = heap.back();
    heap.pop_back();
    if (!s.waiting.life.Alive()) continue;
    if (s.since == frame) nextFrame.push_back(s.waiting);  // a wait takes at least one frame
    else Routines::Resume(*s.waiting.state);
  }
}

void RoutineQueues::BeginFrame() {
  thisFrame.insert(thisFrame.end(), nextFrame.begin(), nextFrame.end());
  nextFrame.clear();
  conditions.insert(conditions.end(), freshConditions.begin(), freshConditions.end());
  freshConditions.clear();
}

void RoutineQueues::Run() {
  auto& clock = Engine::Get().clock;
  Wake(thisFrame);
  WakeSleepers(scaled, clock.now, clock.frame);
  WakeSleepers(real, clock.real, clock.frame);
  std::size_t kept = 0;
  for (std::size_t i = 0; i < conditions.size(); i++) {
    Condition c = conditions[i];
    if (!c.waiting.life.Alive()) continue;
    bool go = c.self.Given() && !c.self.Alive();
    if (!go) {
      try {
        go = c.test(c.context);
      } catch (const std::exception& e) {
        // The condition belongs to the routine: what it throws ends the routine.
        LogError("a routine's condition: {}", e.what());
        if (c.waiting.life.Alive()) Routines::End(*c.waiting.state->root);
        continue;
      }
    }
    if (!go) conditions[kept++] = c;
    else if (c.waiting.life.Alive()) Routines::Resume(*c.waiting.state);
  }
  conditions.resize(kept);
}
