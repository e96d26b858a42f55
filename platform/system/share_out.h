#pragma once

#include <cstddef>
#include <functional>

namespace tovan {

/// Does the jobs from 0 to `count` in parallel. The
/// caller's thread takes part, and only it is asked after each of its jobs whether to go on; it
/// hears how many have been begun. A thread is started for no fewer than `fewestToThread` jobs.
/// A job that throws ends it, and the caller gets the exception.
void shareOut(std::size_t count, std::size_t fewestToThread,
              const std::function<void(std::size_t job)>& doJob,
              const std::function<bool(std::size_t begun)>& goesOn = {});

}  // namespace tovan
