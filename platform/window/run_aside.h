#pragma once

#include <functional>

#include "platform/base/hresult.h"

namespace tovan {

/// Does something that takes its time on another thread and returns when it is over. Meanwhile
/// messages are dispatched, and `goesOn` is asked now and then. Once it says no, or the program is
/// to end, the work has a moment left. Then it goes on alone and the result is E_ABORT, so it owns
/// all that it uses. What it throws becomes the result. For callers that cannot return before the
/// work is done; all others own a BackgroundWork.
HRESULT runAside(
    std::function<void()> work, const std::function<bool()>& goesOn = [] { return true; });

}  // namespace tovan
