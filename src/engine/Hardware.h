// What the machine is: for reports of errors, and for whoever names the device to a server. What the system
// doesn't tell is "unknown". Any thread.
#pragma once

#include <string>

namespace Device {
std::string Model();
std::string Manufacturer();
std::string Code();             // the processor's architecture: "x86_64"
std::string OperatingSystem();  // name and version: "Linux 6.1.0"
std::string Platform();         // "Linux"
int MemoryMegabytes();
std::string CountryCode();  // of the system's locale, two capitals; "US" where it names none
}  // namespace Device
