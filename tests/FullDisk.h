// While it lives, no file of this process grows beyond so many bytes.
#pragma once

#include <sys/resource.h>

#include <csignal>

struct FullDisk {
  explicit FullDisk(rlim_t bytes = 20) {
    getrlimit(RLIMIT_FSIZE, &usual);
    const rlimit full{bytes, usual.rlim_max};
    setrlimit(RLIMIT_FSIZE, &full);
  }
  ~FullDisk() {
    setrlimit(RLIMIT_FSIZE, &usual);
    std::signal(SIGXFSZ, handler);
  }
  FullDisk(const FullDisk&) = delete;

  void (*handler)(int) = std::signal(SIGXFSZ, SIG_IGN);
  rlimit usual{};
};
