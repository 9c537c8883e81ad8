#include "engine/Hardware.h"

#include <sys/utsname.h>
#include <unistd.h>

#include <cctype>
#include <cstdlib>
#include <fstream>

namespace {
std::string FirmwareText(const std::string& name) {
  std::string line;
  std::getline(std::ifstream("/sys/class/dmi/id/" + name), line);
  return line.empty() ? "unknown" : line;
}

utsname Kernel() {
  utsname kernel{};
  uname(&kernel);
  return kernel;
}
}  // namespace

namespace Device {

std::string Model() {
  static const std::string model = FirmwareText("product_name");
  return model;
}
std::string Manufacturer() {
  static const std::string manufacturer = FirmwareText("sys_vendor");
  return manufacturer;
}
std::string Code() { return Kernel().machine; }
std::string Platform() { return Kernel().sysname; }
std::string OperatingSystem() { return Platform() + " " + Kernel().release; }

int MemoryMegabytes() { return int(sysconf(_SC_PHYS_PAGES) * sysconf(_SC_PAGESIZE) / (1024 * 1024)); }

std::string CountryCode() {
  for (auto name : {"LC_ALL", "LC_ADDRESS", "LANG"}) {
    const char* value = std::getenv(name);
    const std::string_view locale = value ? value : "";  // "de_AT.UTF-8"
    const auto line = locale.find('_');
    if (line == locale.npos) continue;
    const auto country = locale.substr(line + 1, 2);
    if (country.size() == 2 && std::isupper(std::uint8_t(country[0])) &&
        std::isupper(std::uint8_t(country[1])))
      return std::string(country);
  }
  return "US";
}

}  // namespace Device
