// Keys, secrets and addresses of outside services: one file of this machine, "local-settings.txt" in the data
// folder, with lines "name = value" and comments after a leading "#". There is none until somebody writes
// it, and whoever asks must work without an answer. Values are never logged. Any thread.
#pragma once

#include <string>
#include <string_view>

namespace LocalSettings {
std::string File();
// Reads the file: ask once and keep the answer. The fallback where the name is missing or has no value.
std::string Get(std::string_view name, std::string_view fallback = {});
}  // namespace LocalSettings
