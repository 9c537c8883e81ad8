#include "board/look/NumberFx.h"

#include "board/look/Play.h"
#include "data/state/LooksState.h"
#include "fx/FxDisappear.h"
#include "fx/FxLanguage.h"
#include "shell/Music.h"

static const Register<FxScorePopup> scoreType;
static const Register<FxCountdown> countdownType;

// ---- FxScorePopup

void FxScorePopup::Bind(Fields& f) { f("scoreTx", scoreTx); }

void FxScorePopup::Init(int newScore, float newDelay) {
  score = newScore;
  delay = newDelay;
  if (scoreTx) scoreTx->SetText("");
}

void FxScorePopup::OnUpdate() {
  if (Waits(delay) && delay > 0) return;
  if (scoreTx) {
    scoreTx->SetText(score);
    int hundreds = score / 100;
    scoreTx->Owner()->scale *= 1 + std::min(float(hundreds) * 0.1f, 0.5f);
  }
  rt->Add<FxDisappear>()->Init(90, 0, 600, 0.7f, 0.2f);
  RemoveSelf();
}

// ---- FxCountdown

static constexpr float ZoomFar = 5, ZoomRest = 1;

void FxCountdown::Init(BonusCountdown& record) {
  countdown = record;
  tx = Get<FxLanguage>();
  ShowStep(record.step);
}

void FxCountdown::InitTimeUp() {
  timeUp = true;
  tx = Get<FxLanguage>();
  ShowStep(-1);
  stepTimer = 1.5f;
}

void FxCountdown::ShowStep(int newStep) {
  step = newStep;
  lerp = 0;
  zoomIn = true;
  SetScale(ZoomFar);
  if (!tx) return;
  if (step > 0)
    tx->SetText(step);
  else
    tx->SetTagText(step == 0 ? "LEVEL_GO" : "TIME_UP");
}

void FxCountdown::OnUpdate() {
  if (zoomIn) {
    if (lerp < 1) {
      lerp = std::min(1.0f, lerp + 15 * Time::Delta());
      SetScale(SmoothStep(ZoomFar, ZoomRest, lerp));
      if (lerp == 1) {
        Play(timeUp ? &Sounds::Play_Game_Bonus_Timeup : &Sounds::Play_Game_Bonus_Countdown);
        if (timeUp) looksState.shakeCamera = 2;
      }
    }
    if (timeUp) {
      stepTimer -= Time::Delta();
    } else if (countdown && countdown->step >= 0) {
      if (countdown->step != step) ShowStep(countdown->step);
      return;
    }
    if (timeUp && stepTimer > 0) return;
    zoomIn = false;
    lerp = 0;
    return;
  }
  lerp = std::min(1.0f, lerp + 20 * Time::Delta());
  SetScale(Lerp(ZoomRest, ZoomFar, lerp));
  if (lerp < 1) return;
  if (!timeUp && Music::Instance) Music::Instance->PlaySong_Bonus();
  DestroyElement();
}
