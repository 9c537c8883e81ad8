#include "level/Bunny.h"

#include "data/state/HatTrickState.h"
#include "fx/SwingFx.h"
#include "messages/Level.h"

static const Register<Bunny> type;
static const Register<EndOfLevelBunny> endOfLevelType;

void BunnyView::Bind(Fields& f) { f("bunnyInOut", bunnyInOut)("bubbleInOut", bubbleInOut)("items", items); }

void BunnyView::Show(bool withBubble, bool emptyHat) {
  bunnyInOut->MoveIn();
  bubbleInOut->Reset();
  if (withBubble) bubbleInOut->Open(0.5f);
  int held = emptyHat ? 0 : hatTrickState.hatTrickItems;
  for (auto& item : items) item->SetActive(held-- > 0);
}

void BunnyView::Hide() {
  bubbleInOut->Close();
  bunnyInOut->MoveOut();
}

void Bunny::Bind(Fields& f) {
  BunnyView::Bind(f);
  f("opening", opening);
}

void EndOfLevelBunny::OnEnable() {
  if (hub) hub->Subscribe<ShowEndOfLevelBunnyMessage>(*this, &EndOfLevelBunny::OnShowEndOfLevelBunny);
}
void EndOfLevelBunny::OnDisable() {
  if (hub) hub->UnsubscribeAll(*this);
}

void EndOfLevelBunny::OnShowEndOfLevelBunny(const ShowEndOfLevelBunnyMessage& message) {
  if (message.ShouldShow)
    Show(message.ShowBubble, message.IsHatEmpty);
  else
    Hide();
}
