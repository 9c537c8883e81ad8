#include "framework/spare/MailSender.h"

#include <fmt/ranges.h>

#include "engine/Device.h"

void MailSender::SendEMail(const MailInfo& mail) {
  Device::OpenUrl(fmt::format("mailto:{}?subject={}&body={}", fmt::join(mail.DestinationEmails(), ","),
                              mail.Subject(), mail.Body()));
}
