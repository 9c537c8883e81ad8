#include "analytics/stream/Information.h"

#include "engine/Device.h"
#include "engine/Hardware.h"

JsonValue Information::GetDevice() {
  const std::string system = Device::OperatingSystem();
  return JsonValue::Object(
      {{"ApiLevel", 0},  // only phones have one
       {"Locale", Device::Language()},
       {"Model", Device::Model()},
       {"Manufacturer", Device::Manufacturer()},
       {"DeviceCode", Device::Code()},
       {"OsName", GetOSName(system)},
       {"OsVersion", GetOSVersion(system)},
       {"PhysicalRamSize", Device::MemoryMegabytes()},
       {"ScreenResolution", fmt::format("{}x{}", Device::ScreenWidth(), Device::ScreenHeight())},
       {"TotalMemory", Device::MemoryMegabytes()}});
}

std::string Information::GetOSName(std::string_view system) {
  return {system.begin(),
          std::ranges::find_if(system, [](std::uint8_t c) { return !std::isalnum(c) && c != '_'; })};
}

std::string Information::GetOSVersion(std::string_view system) {
  auto digit = [&](std::size_t at) { return at < system.size() && std::isdigit(std::uint8_t(system[at])); };
  for (std::size_t from = 0; from < system.size(); from++) {
    std::size_t end = from;
    while (digit(end)) end++;
    const std::size_t number = end;
    while (number > from && digit(end + 1) && system[end] == '.') end += 2;
    if (end > number) return std::string(system.substr(from, end - from));
  }
  return {};
}
