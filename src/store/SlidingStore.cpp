#include "store/SlidingStore.h"

#include "fx/FxFade.h"

void SlidingStore::SlideIn(float delay) {
  away = false;
  Enter(delay);
}

void SlidingStore::SlideAway() {
  away = true;
  dimmer->FadeOut();
  panel->Go(0);
}
