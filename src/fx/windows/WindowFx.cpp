#include "fx/WindowFx.h"

#include "fx/FxBounce.h"
#include "fx/Sounds.h"

static const Register<FxMoveInOutTab> tabType;
static const Register<FxPopInOut> popType;
static const Register<FxPump> pumpType;

Routine AnimatorWait(Ref<Animator> animator) {
  co_await Seconds(0.2f);
  if (animator && animator->NormalizedTime() >= 1)
    co_await Until([animator] { return !animator || animator->NormalizedTime() < 1; });
}

namespace {
void Trigger(const Ref<Animator>& animator, const std::string& name) {
  if (animator) animator->SetTrigger(name);
}
}  // namespace

// ---- FxMoveInOutTab

void FxMoveInOutTab::Bind(Fields& f) {
  f("visibleWhenClosed", visibleWhenClosed)("playSound", playSound)("hiddenAtFirst", hiddenAtFirst);
}

void FxMoveInOutTab::OnCreate() {
  _animator = Get<Animator>();
  fxBounce = Get<FxBounce>();
}

void FxMoveInOutTab::OnStart() {
  if (!hiddenAtFirst || wasOpened) return;
  moveState = MoveState::CLOSED;
  Owner()->SetActive(false);
}

void FxMoveInOutTab::Run(bool show) {
  if (moveState == MoveState::MOVING) motion.Stop();  // the later wish holds
  if (Owner()->ActiveInTree()) motion = StartRoutine(PlayAnimation(show));
}

void FxMoveInOutTab::Open(float newDelay, bool reset, bool instantly, float newTimer) {
  timer = newTimer;
  wasOpened = true;
  if (moveState == MoveState::OPEN && !reset) return;
  SetEnabled(true);
  delay = newDelay;
  if (!instantly) {
    if (fxBounce) fxBounce->Reset();
    moveState = MoveState::CLOSED;
    Owner()->SetActive(visibleWhenClosed);
  }
  Owner()->SetActive(true);
  Run(true);
}

void FxMoveInOutTab::Close(float newDelay, bool instantly, Ref<SceneObject> clear, bool destroy) {
  destroyMe = destroy;
  rtClear = clear;
  SetEnabled(true);
  delay = newDelay;
  if (fxBounce) fxBounce->Reset();
  if (instantly) {
    moveState = MoveState::CLOSED;
    if (rtClear)
      for (auto& child : rtClear->Children()) Destroy(child);
    Owner()->SetActive(visibleWhenClosed);
  }
  Run(false);
}

Routine FxMoveInOutTab::PlayAnimation(bool show) {
  moveState = MoveState::MOVING;
  for (float waited = 0; waited < delay; waited += Time::Delta()) co_await NextFrame();
  Trigger(_animator, show ? "Show" : "Hide");
  if (show && playSound && Sounds::Instance) Sounds::Instance->Play_Tab_In();
  co_await AnimatorWait(_animator);
  moveState = show ? MoveState::OPEN : MoveState::CLOSED;
  if (show && fxBounce) fxBounce->Init(BounceType::TAB, 0.25f, 1000, 20, false, false, 0);
  if (!show && rtClear)
    for (auto& child : rtClear->Children()) Destroy(child);
  SetEnabled(timer > 0);
  Ref<FxMoveInOutTab> self(*this);
  Owner()->SetActive(moveState == MoveState::OPEN || visibleWhenClosed);
  if (moveState == MoveState::CLOSED) {
    OnMoveOutFinish();
    // A listener may have opened the tab again.
    if (self && moveState == MoveState::CLOSED && destroyMe) Destroy(Owner());
  }
  if (self && Owner()->ActiveInTree()) StartRoutine(TimedClose());
}

Routine FxMoveInOutTab::TimedClose() {
  if (timer <= 0) co_return;
  while (moveState == MoveState::MOVING) co_await NextFrame();
  if (timer <= 0) co_return;
  while (timer > 0) {
    timer -= Time::Delta();
    co_await NextFrame();
  }
  Close();
}

// ---- FxPopInOut

void FxPopInOut::Bind(Fields& f) { f("_animator", _animator)("open", _isOpen)("speed", speed); }

void FxPopInOut::OnCreate() {
  Effect::OnCreate();
  if (!_animator) _animator = Get<Animator>();
  scaleI = rt->scale.x;
}

void FxPopInOut::OnStart() {
  // One that is about to pop in is grown by its clip.
  const bool popsIn = moving && _animator;
  Scale(_isOpen && !popsIn ? 1 : 0);
  SetEnabled(false);
  Owner()->SetActive(_isOpen);
}

void FxPopInOut::Scale(float newMultiplier) {
  multiplier = newMultiplier;
  Owner()->scale = {scaleI * multiplier, scaleI * multiplier};
}

std::string FxPopInOut::Trigger() const {
  int number = speed == 4 || speed == 5 || speed == 6 || speed == 7 ? int(speed) : 10;
  return fmt::format("{}{}", _isOpen ? "Show" : "Hide", number);
}

void FxPopInOut::Run() {
  if (moving) motion.Stop();  // the later wish holds
  moving = Owner()->ActiveInTree();
  if (moving) motion = StartRoutine(PlayAnimation());
}

void FxPopInOut::Open(float newDelay, float newTimer, bool destroy, bool reset) {
  // One that was open when its window was switched off has come back out of sight.
  const bool unseen = _animator && !motion.Running() && _animator->State() == "Entry";
  if (_isOpen && !reset && !unseen) return;
  Owner()->SetActive(true);
  SetEnabled(true);
  if (reset) Scale(0);
  delay = newDelay;
  timer = newTimer;
  destroyMe = destroy;
  _isOpen = true;
  Run();
}

void FxPopInOut::Close(float newDelay, bool destroy) {
  if (!_isOpen) return;
  SetEnabled(true);
  delay = newDelay;
  destroyMe = destroy;
  _isOpen = false;
  Run();
}

void FxPopInOut::OpenFull() {
  _isOpen = true;
  Owner()->SetActive(true);
  Scale(1);
  SetEnabled(false);
  Run();
}

void FxPopInOut::CloseFull() {
  _isOpen = false;
  Scale(1);
  Owner()->SetActive(false);
  SetEnabled(false);
}

void FxPopInOut::Reset() {
  _isOpen = false;
  Scale(0);
  Owner()->SetActive(false);
  SetEnabled(false);
}

Routine FxPopInOut::PlayAnimation() {
  for (float waited = 0; waited < delay; waited += Time::Delta()) co_await NextFrame();
  ::Trigger(_animator, Trigger());
  co_await AnimatorWait(_animator);
  moving = false;
  Ref<FxPopInOut> self(*this);
  if (!_isOpen) {
    Owner()->scale = {0, 0};
    SetEnabled(false);
    if (destroyMe)
      Destroy(Owner());
    else
      Owner()->SetActive(false);
  }
  if (self && Owner()->ActiveInTree()) StartRoutine(TimedClose());
}

Routine FxPopInOut::TimedClose() {
  if (timer <= 0) co_return;
  while (timer > 0) {
    timer -= Time::Delta();
    co_await NextFrame();
  }
  _isOpen = false;
  Run();
}

// ---- FxPump

void FxPump::Bind(Fields& f) { f("_animator", _animator); }

void FxPump::Init(bool remove) {
  removeAtEnd = remove;
  SetEnabled(true);
  if (Owner()->ActiveInTree()) StartRoutine(Play());
}

Routine FxPump::Play() {
  if (!_animator) _animator = Get<Animator>();
  ::Trigger(_animator, "Pump");
  co_await AnimatorWait(_animator);
  if (removeAtEnd)
    Destroy(Ref<Component>(*this));
  else
    SetEnabled(false);
}
