#include "platform/System.h"

#include <sys/utsname.h>

#include <fstream>

namespace {

std::optional<std::string> FirstLine(const char* file) {
  std::ifstream in(file);
  std::string line;
  return std::getline(in, line) && !line.empty() ? std::optional(line) : std::nullopt;
}

}  // namespace

std::optional<std::string> DesktopSystem::Read(Fact fact) const {
  if (fact == Fact::MANUFACTURER) return FirstLine("/sys/class/dmi/id/sys_vendor");
  if (fact == Fact::MODEL) return FirstLine("/sys/class/dmi/id/product_name");
  if (utsname system; fact == Fact::RELEASE && uname(&system) == 0) return system.release;
  return std::nullopt;
}
