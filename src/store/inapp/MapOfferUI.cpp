#include "store/inapp/MapOfferUI.h"

#include <algorithm>

#include "engine/Graphic.h"
#include "fx/WindowFx.h"
#include "shell/PopupManager.h"
#include "store/IInAppMessageCommand.h"
#include "store/IStoreCatalogue.h"
#include "store/inapp/InAppMessageService.h"
#include "store/inapp/InAppPopup.h"

static const Register<MapOfferUI> type;
static const Register<UIMapButton> iconType;

// ---- An icon

void UIMapButton::Bind(Fields& f) {
  f("popInOut", popInOut)("offerIcon", offerIcon)("OpenPopUp", &UIMapButton::OpenPopUp);
}

void UIMapButton::Init(std::shared_ptr<const InAppMessageInformation> offer) {
  myData = std::move(offer);
  offerIcon->sprite = myData->GetIconByTag("iconImage");
}

void UIMapButton::OpenPopUp() {
  if (PopupManager::IsOpen(PopupName::InApp) || !TakesTap()) return;
  inAppMessageCommand->TriggeredFromIcon(true, myData->Message);
  PopupManager::Instance()->Open(PopupName::InApp, InAppOpening{myData, inAppMessageCommand.Shared()});
}

// ---- The strip

void MapOfferUI::Bind(Fields& f) { f("offersPosition", offersPosition)("iconTemplate", iconTemplate); }

void MapOfferUI::OnStart() {
  offerManager->CreateOfferOnMap.Add(*this, &MapOfferUI::CreateOffer);
  offerManager->RemoveOffer.Add(*this, &MapOfferUI::RemoveAllIcons);
  LazySLV<IStoreCatalogue>()->OnReady.Add(*this, &MapOfferUI::Refresh);  // prices may come after the map
  Refresh();
}

void MapOfferUI::ToggleOffers(bool show, float delay) {
  shown = show;
  if (show) CreateOffer(offerManager->AvailableOffers);  // one of them may have been claimed
  for (auto& [id, icon] : offerIcons) icon->ToggleButton(show, delay);
}

void MapOfferUI::CreateOffer(const MapOfferManager::Offers& offers) {
  LazySLV<InAppMessageService> service;
  auto gone = std::exchange(offerIcons, {});
  for (auto& offer : offers) {
    const int id = offer->Message.id;
    if (!offer->GetIconByTag("iconImage") || service->IsClaimed(id) || !offer->Message.IsOfUse()) continue;
    if (!gone.contains(id)) {
      gone[id] = Instantiate(iconTemplate, offersPosition)->Get<UIMapButton>();
      if (shown) gone[id]->ToggleButton(true);
    }
    offerIcons.insert(gone.extract(id)).position->second->Init(offer);
  }
  for (auto& [id, icon] : gone) Destroy(icon->Owner());
}
