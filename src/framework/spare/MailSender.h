// An e-mail for the device's mail application to show, filled in.
#pragma once

#include <string>
#include <vector>

#include "framework/UriUtil.h"

class MailInfo {
 public:
  static inline std::string DefaultRecipient = "support@plok.example";  // a setting of the build

  std::string Subject() const { return EscapeURLFunction(_subject); }
  void SetSubject(std::string subject) { _subject = std::move(subject); }
  std::string Body() const { return EscapeURLFunction(_body); }
  void SetBody(std::string body) { _body = std::move(body); }
  const std::vector<std::string>& DestinationEmails() const { return _destinationEmails; }
  void SetDestinationEmails(std::vector<std::string> emails) { _destinationEmails = std::move(emails); }

  static std::string EscapeURLFunction(const std::string& url) { return UriUtil::Encode(url); }

 private:
  std::string _subject = "subject", _body = "Your body text";
  std::vector<std::string> _destinationEmails{DefaultRecipient};
};

class MailSender {
 public:
  static void SendEMail(const MailInfo& mail);
};
