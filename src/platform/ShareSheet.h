// The system's dialogs for passing something on, and their twin on a desktop. An empty path: no picture.
// Nothing is told back. Main thread.
#pragma once

#include <functional>
#include <string>

class IShareSheet {
 public:
  using Words = const std::string&;

  virtual ~IShareSheet() = default;
  virtual void ShareMedia(Words body, Words subject, Words imagePath) = 0;
  virtual void SendEmail(Words recipient, Words subject, Words body, Words imagePath) = 0;
};

// A share goes to the clipboard, a mail to the mail program. Neither takes a picture: its file is named under
// the text.
class DesktopShareSheet final : public IShareSheet {
 public:
  explicit DesktopShareSheet(std::function<void(bool success)> copied) : copied(std::move(copied)) {}
  void ShareMedia(Words body, Words subject, Words imagePath) override;
  void SendEmail(Words recipient, Words subject, Words body, Words imagePath) override;

 private:
  std::function<void(bool)> copied;  // the player sees nothing of it otherwise
};
