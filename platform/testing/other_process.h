#pragma once

#include <functional>

#include <sys/types.h>

namespace tovan {

/// A second process that shares files and names with the test. It starts as a copy of the test, so
/// nothing may be open that two processes cannot share.
class OtherProcess {
  public:
    /// `work` runs in the other process, which ends with its answer.
    explicit OtherProcess(const std::function<bool()>& work);
    OtherProcess(const OtherProcess&) = delete;
    OtherProcess& operator=(const OtherProcess&) = delete;
    ~OtherProcess();

    /// Waits for the end; whether the work succeeded.
    bool succeeded();
    /// Ends it where it stands.
    void kill();

  private:
    pid_t id_;
};

}  // namespace tovan
