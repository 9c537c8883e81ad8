#include "platform/System.h"

#include <sys/utsname.h>

#include "engine/Hardware.h"

namespace {

std::optional<std::string> IfKnown(const std::string& fact) {
  return fact == "unknown" ? std::nullopt : std::optional(fact);
}

}  // namespace

std::optional<std::string> DesktopSystem::Read(Fact fact) const {
  if (fact == Fact::MANUFACTURER) return IfKnown(Device::Manufacturer());
  if (fact == Fact::MODEL) return IfKnown(Device::Model());
  if (utsname system; fact == Fact::RELEASE && uname(&system) == 0) return system.release;
  return std::nullopt;
}
