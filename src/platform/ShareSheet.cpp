#include "platform/ShareSheet.h"

#include <curl/curl.h>

#include "engine/Clipboard.h"
#include "engine/Device.h"

namespace {

std::string WithPicture(const std::string& text, const std::string& imagePath) {
  return imagePath.empty() ? text : text + "\n" + imagePath;
}

std::string Escaped(const std::string& text) {
  const std::unique_ptr<char, decltype(&curl_free)> escaped(
      curl_easy_escape(nullptr, text.c_str(), int(text.size())), curl_free);
  return escaped ? escaped.get() : "";
}

}  // namespace

void DesktopShareSheet::ShareMedia(Words body, Words subject, Words imagePath) {
  copied(Clipboard::Set(WithPicture(subject + "\n" + body, imagePath)));
}

void DesktopShareSheet::SendEmail(Words recipient, Words subject, Words body, Words imagePath) {
  std::string address = Escaped(recipient);
  if (const auto at = address.rfind("%40"); at != std::string::npos) address.replace(at, 3, "@");
  Device::OpenUrl(fmt::format("mailto:{}?subject={}&body={}", address, Escaped(subject),
                              Escaped(WithPicture(body, imagePath))));
}
