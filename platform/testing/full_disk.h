#pragma once

#include <sys/resource.h>

#include <csignal>

namespace tovan {

/// No file grows beyond this while it lives, as if there were no room for more.
class FullDisk {
  public:
    explicit FullDisk(rlim_t bytes) {
        getrlimit(RLIMIT_FSIZE, &usual_);
        const rlimit limit{bytes, usual_.rlim_max};
        setrlimit(RLIMIT_FSIZE, &limit);
    }
    FullDisk(const FullDisk&) = delete;
    FullDisk& operator=(const FullDisk&) = delete;
    ~FullDisk() {
        setrlimit(RLIMIT_FSIZE, &usual_);
        std::signal(SIGXFSZ, before_);
    }

  private:
    rlimit usual_{};
    sighandler_t before_ = std::signal(SIGXFSZ, SIG_IGN);
};

}  // namespace tovan
