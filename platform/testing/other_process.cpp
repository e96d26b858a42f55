/*
 * Forks a child that reports the result of its work as its exit code, which the parent collects
 * once, by waiting or after killing it.
 */
#include "platform/testing/other_process.h"

#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <system_error>

namespace tovan {

OtherProcess::OtherProcess(const std::function<bool()>& work) : id_(fork()) {
    if (id_ < 0) throw std::system_error(errno, std::generic_category());
    if (id_ > 0) return;
    bool success = false;
    try {
        success = work();
    } catch (...) {
    }
    // Neither the test's results nor its temporary home are this process's to clean up.
    _exit(success ? 0 : 1);
}

OtherProcess::~OtherProcess() {
    kill();
}

bool OtherProcess::succeeded() {
    int status = 0;
    const bool ended = id_ > 0 && waitpid(id_, &status, 0) == id_;
    // Once waited for, the id may go to a stranger, so kill() and the destructor must not use it
    // again.
    id_ = 0;
    return ended && WIFEXITED(status) && WEXITSTATUS(status) == 0;
}

void OtherProcess::kill() {
    if (id_ <= 0) return;
    ::kill(id_, SIGKILL);
    waitpid(id_, nullptr, 0);
    id_ = 0;
}

}  // namespace tovan
