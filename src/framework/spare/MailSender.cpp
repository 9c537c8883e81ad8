#include "framework/spare/MailSender.h"

#include <fmt/ranges.h>

#include "engine/Device.h"

std::string MailInfo::EscapeURLFunction(const std::string& url) {
  std::string escaped;
  for (char c : url) {
    bool plain = (c >= '0' && c <= '9') || (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z') ||
                 std::string_view("-_.~").find(c) != std::string_view::npos;
    if (plain)
      escaped += c;
    else
      escaped += fmt::format("%{:02X}", std::uint8_t(c));
  }
  return escaped;
}

void MailSender::SendEMail(const MailInfo& mail) {
  Device::OpenUrl(fmt::format("mailto:{}?subject={}&body={}", fmt::join(mail.DestinationEmails(), ","),
                              mail.Subject(), mail.Body()));
}
