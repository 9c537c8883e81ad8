#include "social/facebook/SocialLoginDialog.h"

#include "data/UserProfile.h"
#include "engine/Resources.h"
#include "engine/Scene.h"
#include "engine/Text.h"
#include "engine/Widgets.h"
#include "framework/ServiceLocator.h"
#include "social/IFacebookManager.h"

static const Register<SocialLoginDialog> type;

void SocialLoginDialog::Bind(Fields& f) {
  StackableWindow::Bind(f);
  f("personTemplate", personTemplate);
}

void SocialLoginDialog::Ask(const std::vector<FUserData>& people, Choice chosen) {
  auto object = Instantiate(LoadTemplate("UI/SocialLogin"));
  if (!object) return chosen({});
  KeepAcrossScenes(object);
  auto dialog = object->Get<SocialLoginDialog>();
  dialog->chosen = std::move(chosen);
  dialog->Enter();
  for (auto& person : people) dialog->Offer(person);
}

void SocialLoginDialog::Offer(const FUserData& person) {
  auto button = Instantiate(personTemplate, personTemplate->Parent());
  button->name = "Person" + person.id;
  button->SetActive(true);
  button->GetInChildren<Text>()->text = Text::Literal(person.name);
  button->Get<Button>()->onClick.Add(*this, [this, id = person.id] { End(id); });
  LazySLV<IFacebookManager>()->LoadFacebookUserImage(
      std::make_shared<UserProfile>(UserProfile{.userID = person.id, .imageURL = person.imageURL}),
      button->Find("Portrait")->GetInChildren<Image>());
}

// The stack of windows hears no back key while the curtain is closed.
void SocialLoginDialog::OnUpdate() {
  if (Input::BackPressed()) CloseX();
}

void SocialLoginDialog::End(std::string id) {
  if (!Leave()) return;
  const Choice answer = std::move(chosen);
  Destroy(Owner());
  answer(id);
}
