// Reminders that the system shows while the game is out of sight, and their twin on a desktop. Nothing is
// told back. Called on the main thread.
#pragma once

#include <array>
#include <chrono>
#include <condition_variable>
#include <functional>
#include <map>
#include <mutex>
#include <string>
#include <thread>

struct Notification {
  std::string title, message;
  std::int64_t showTime = 0;  // seconds from now
  std::string iconName, iconNameCollapsed, backgroundNameCollapsed;
  bool singleUse = false;
  std::string notificationId;
  std::array<int, 3> textColorRGB{};
  std::string classToGo, type;
};

class INotifier {
 public:
  virtual ~INotifier() = default;
  virtual void ScheduleNotification(const Notification& notification) = 0;  // replaces one with its id
  virtual void CancelNotification(const std::string& notificationId) = 0;
};

// No frames run while the window is minimised, so a thread keeps the time. It ends with the program: a game
// that was quit reminds nobody.
class DesktopNotifier final : public INotifier {
 public:
  using Show = std::function<void(const Notification&)>;  // on that thread
  // By notify-send; a log line where that is missing.
  static void ShowOnDesktop(const Notification& notification);
  static void ShowInLog(const Notification& notification);

  explicit DesktopNotifier(Show show) : show(std::move(show)) {}
  void ScheduleNotification(const Notification& notification) override;
  void CancelNotification(const std::string& notificationId) override;

 private:
  using Clock = std::chrono::system_clock;  // runs on while the machine sleeps
  struct Due {
    Clock::time_point at;
    Notification notification;
  };
  void Watch(std::stop_token stop);

  const Show show;
  std::mutex lock;
  std::condition_variable_any news;
  std::map<std::string, Due> schedule;
  bool changed = false;
  std::jthread watcher;  // from the first one on; last, so that it ends first
};
