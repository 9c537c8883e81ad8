#include "level/moves/EndOfLevelWildBrick.h"

#include "engine/Animator.h"
#include "engine/Widgets.h"
#include "fx/FxLanguage.h"
#include "level/moves/EndOfLevelWildBrickController.h"

static const Register<EndOfLevelWildBrick> type;

void EndOfLevelWildBrick::Bind(Fields& f) { f("costTx", costTx)("costOb", costOb)("_animator", _animator); }

void EndOfLevelWildBrick::Init() { _wildBrickController->Init(*this); }
void EndOfLevelWildBrick::FollowOffer() { _wildBrickController->FollowOffer(); }
int EndOfLevelWildBrick::Price() const { return _wildBrickController->Price(); }

IPromise<bool> EndOfLevelWildBrick::OnClickBoosterButton() {
  if (!Get<Button>()->interactable) return Promise<bool>::Resolved(true);
  return _wildBrickController->OnPurchaseBooster();
}

void EndOfLevelWildBrick::SetButtonInteractability(bool interactable) {
  Get<Button>()->interactable = interactable;
}

void EndOfLevelWildBrick::Show(const BoosterOffer& offer) {
  costTx->SetText(offer.price.value());
  costOb->SetActive(offer.stock < 1);
}

float EndOfLevelWildBrick::PlayAnimation() {
  _animator->SetTrigger("PlayAnim");
  return _animator->Length("PlayAnim");
}
