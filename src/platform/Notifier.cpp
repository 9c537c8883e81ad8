#include "platform/Notifier.h"

#include <spawn.h>
#include <sys/wait.h>

#include <algorithm>

#include "engine/Log.h"

extern char** environ;

void DesktopNotifier::ShowInLog(const Notification& notification) {
  LogInfo("{}: {}", notification.title, notification.message);
}

void DesktopNotifier::ShowOnDesktop(const Notification& notification) {
  std::string program = "notify-send", noMoreOptions = "--";
  std::string title = notification.title, message = notification.message;
  char* arguments[] = {program.data(), noMoreOptions.data(), title.data(), message.data(), nullptr};
  pid_t child = 0;
  if (posix_spawnp(&child, arguments[0], nullptr, nullptr, arguments, environ))
    return ShowInLog(notification);
  std::thread([child] { waitpid(child, nullptr, 0); }).detach();
}

void DesktopNotifier::ScheduleNotification(const Notification& notification) {
  std::lock_guard guard(lock);
  schedule[notification.notificationId] = {Clock::now() + std::chrono::seconds(notification.showTime),
                                           notification};
  changed = true;
  news.notify_one();
  if (!watcher.joinable()) watcher = std::jthread([this](std::stop_token stop) { Watch(stop); });
}

void DesktopNotifier::CancelNotification(const std::string& notificationId) {
  std::lock_guard guard(lock);
  schedule.erase(notificationId);
}

void DesktopNotifier::Watch(std::stop_token stop) {
  std::unique_lock guard(lock);
  auto somethingNew = [this] { return std::exchange(changed, false); };
  while (!stop.stop_requested()) {
    const auto next = std::ranges::min_element(schedule, {}, [](auto& entry) { return entry.second.at; });
    if (next == schedule.end()) {
      news.wait(guard, stop, somethingNew);
    } else if (const Clock::time_point at = next->second.at; at > Clock::now()) {
      news.wait_until(guard, stop, at, somethingNew);
    } else {
      const Notification due = std::move(schedule.extract(next).mapped().notification);
      guard.unlock();
      show(due);
      guard.lock();
    }
  }
}
