#include <fmt/ranges.h>

#include "analytics/DeltaDNAManager.h"
#include "analytics/GatewayEvent.h"
#include "data/PlayerPrefsManager.h"
#include "data/state/ProgramState.h"
#include "engine/Engine.h"
#include "engine/Log.h"
#include "framework/CoroutineExecutor.h"
#include "framework/PerGame.h"
#include "framework/ServiceLocator.h"

static const PerGame renewed(DeltaDNAManager::state);

void DeltaDNAManager::SetSegments(std::vector<std::int64_t> segmentIds) {
  if (segmentIds.empty()) return;
  state.segmentIds = std::move(segmentIds);
  if (!state.initialized || !GatewayEvent::Enabled()) return;
  GatewayEvent("configuration")
      .Common()("zkvSegmentIds", fmt::format("{}", fmt::join(state.segmentIds, ",")))
      .Send();
}

void DeltaDNAManager::EventSceneLoaded(float gameLoadTime) {
  if (GatewayEvent::Enabled()) GatewayEvent("gameLoaded")("gameLoadTime", gameLoadTime).Send();
}

void DeltaDNAManager::EventCCPA(const std::string& ccpaState) {
  if (GatewayEvent::Enabled()) GatewayEvent("ccpa")("ccpaState", ccpaState).Send();
}

void DeltaDNAManager::iOSTrackingEnabled(bool enabled, const std::string& message,
                                         const std::string& consentType) {
  GatewayEvent add("iOSTracking");
  add.Common()("iDFA", PlayerPrefsManager::IDFA())("trackingEnabled", enabled);
  add("iDFAPopUpMessage", message)("consentType", consentType).Send(Outlet::SERVICE_ONLY);
}

void DeltaDNAManager::EventLoginFlow(const std::string& flowStage, bool hasPassed,
                                     const std::string& errorMessage) {
  try {
    if (!Engine::Get().OnMainThread()) {  // the preferences belong to the main thread
      auto executor = ServiceLocator::Find<ICoroutineExecutor>();
      if (!executor) throw Exception("there is no way to it");
      static const Tracked always;
      executor->Invoke(always, [=] { EventLoginFlow(flowStage, hasPassed, errorMessage); });
      return;
    }
    if (!GatewayEvent::Enabled()) return;
    const std::string id = PlayerPrefsManager::ZkvId();
    GatewayEvent add("loginEvent");
    add("loginFlowStage", flowStage)("loginStageSuccess", hasPassed)("loginErrorMessage", errorMessage);
    add("zkvID", id.empty() ? "0" : id).Send(Outlet::SERVICE_ONLY);
  } catch (const std::exception& error) {
    LogWarning("Could not send loginEvent event. Might not be on the main thread. {}", error.what());
  }
}

void DeltaDNAManager::EventAppsFlyerAttribution(const std::string& conversionData) {
  if (!GatewayEvent::Enabled()) return;
  std::string error;
  const JsonValue data = JsonValue::Parse(conversionData, &error);
  if (!data.IsObject()) return LogWarning("The conversion data are no JSON object. {}", error);

  if (programState.userAdvertisingId.empty()) {
    for (auto field : {"idfa", "advertising_id"})
      if (data.Has(field)) programState.userAdvertisingId = data[field].Text();
  }
  auto valid = [&](const std::string& field, const char* fallback = "") -> std::string {
    const JsonValue& value = data[field];
    const std::string text = value.Type() == JsonValue::Kind::TEXT ? value.Text() : value.Write();
    return text.empty() || text == "null" ? fallback : text;
  };
  std::string status = valid("af_status", "UNKNOWN");
  for (char& c : status) c = char(std::toupper(std::uint8_t(c)));

  GatewayEvent add("appsFlyerAttribution");
  add("userIDFA", programState.userAdvertisingId);
  add("acquisitionChannel", valid("af_channel", "Organic"));
  add("afAttrAdgroupID", valid("adgroup_id"));
  add("afAttrAdgroupName", valid("adgroup"));
  add("afAttrAdID", valid("ad_id"));
  add("afAttrAdsetID", valid("adset_id"));
  add("afAttrAdsetName", valid("adset"));
  add("afAttrAgency", valid("agency"));
  add("afAttrCampaign", valid("campaign"));
  add("afAttrCampaignID", valid("campaign_id"));
  add("afAttrClickID", "");
  add("afAttrCostCurrency", valid("af_cost_currency"));
  add("afAttrCostModel", valid("af_cost_model"));
  add("afAttrIsFacebook", !valid("is_fb").empty());
  add("afAttrMediaSource", valid("media_source"));
  add("afAttrMessage", valid("af_message"));
  add("afAttrSiteID", valid("af_siteid"));
  add("afAttrStatus", status);
  for (int i = 1; i <= 5; i++)
    add(GatewayEvent::Kept(fmt::format("afAttrSub{}", i)), valid(fmt::format("af_sub{}", i)));
  add.Send();
}
