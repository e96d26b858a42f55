#pragma once

#include <functional>

#include "outside/recorder/library.h"

/// For owners whose user may still think better of it while a job gets ready.
namespace tovan::recorder::library {

/// Before its start: has the job wait before it changes a disc for the first time.
inline constexpr Entry<Result(Job job)> askFirst{262};
/// Lets a job that waits for that go on if `mayChange` agrees, which is called at once or not at
/// all. `later` when it does not agree.
inline constexpr Entry<Result(Job job, const std::function<bool()>& mayChange)> goAhead{263};

}  // namespace tovan::recorder::library
