#include "level/moves/ShowHideAnimatorTrigger.h"

#include "engine/Scene.h"
#include "engine/Time.h"
#include "framework/MessageHub.h"
#include "framework/ServiceLocator.h"
#include "messages/Level.h"

static const Register<ShowHideAnimatorTrigger> type;

void ShowHideAnimatorTrigger::Bind(Fields& f) {
  using T = ShowHideAnimatorTrigger;
  f("_extraObj1", _extraObj1);
  f("Show", &T::Show)("Hide", &T::Hide)("SendShowLevelOutOfMoves", &T::SendShowLevelOutOfMoves);
}
void ShowHideAnimatorTrigger::Set(bool visible) {
  Time::SetTargetFrameRate(60);
  Owner()->SetActive(visible);
  if (_extraObj1) _extraObj1->SetActive(visible);
}
void ShowHideAnimatorTrigger::SendShowLevelOutOfMoves() {
  LazySLV<IMessageHub> hub{"Game"};
  if (hub) hub->SendMessage(ShowLevelOutOfMoves(*this, true, false, false, false, false, true));
}
