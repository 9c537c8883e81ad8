#include "backend/connection/ZkvEnvironment.h"

#include "backend/JsonResource.h"
#include "framework/HybridDebug.h"
#include "framework/StringExtensions.h"

namespace {

void ApplyLogSwitches(ZkvEnvironmentType type) {
  EnumMask<DebugLogType> lines;
  lines.Set(DebugLogType::Log);
  HybridDebug::LogActive(lines);
  HybridDebug::LogForEvent(type == ZkvEnvironmentType::PROD ? lines : EnumMask<DebugLogType>());
}

}  // namespace

void ZkvEnvironmentConfiguration::Bind(Fields& f) {
  f("_productionPath", _productionPath)("_preproductionPath", _preproductionPath);
}

ZkvEnvironmentConfiguration ZkvEnvironmentConfiguration::Load() {
  return ReadJsonResource<ZkvEnvironmentConfiguration>("ZkvEnvironmentConfiguration");
}

ZkvEnvironmentType ZkvEnvironmentPersistence::Load() {
  const auto text = Resources::Bytes("Config/ZkvEnvironment.txt");
  if (!text) {
    HybridDebug::Log(DebugLogType::Warning, "Config/ZkvEnvironment is missing: this is pre-production");
    return ZkvEnvironmentType::PREPROD;
  }
  for (auto& [type, name] : EnumEntries<ZkvEnvironmentType>())
    if (StringExtensions::SameIgnoringCase(name, StringExtensions::Trimmed(*text))) return type;
  return ZkvEnvironmentType::None;
}

ZkvEnvironment::ZkvEnvironment(std::string localAddress)
    : _localAddress(std::move(localAddress)), _current(ZkvEnvironmentType::LOCAL) {
  while (_localAddress.ends_with('/')) _localAddress.pop_back();
  ApplyLogSwitches(_current);
}

ZkvEnvironmentType ZkvEnvironment::CurrentEnvironmentType() {
  if (_current == ZkvEnvironmentType::None) {
    _current = ZkvEnvironmentPersistence::Load();
    ApplyLogSwitches(_current);
  }
  return _current;
}

std::string ZkvEnvironment::BaseUrl() {
  switch (CurrentEnvironmentType()) {
    case ZkvEnvironmentType::None:
    case ZkvEnvironmentType::PREPROD: return _configuration._preproductionPath;
    case ZkvEnvironmentType::PROD: return _configuration._productionPath;
    case ZkvEnvironmentType::LOCAL: return _localAddress;
  }
  throw ArgumentOutOfRangeException("type");
}
