#pragma once

#include <functional>

#include "platform/base/hresult.h"

namespace tovan {

/// Does something that takes its time on another thread and returns when it is over. Meanwhile
/// messages are dispatched, and `poll` is called now and then to tell how far it is; `hurry` when
/// the program is to end. What the work throws becomes the result. For callers that cannot return
/// before the work is done; all others own a BackgroundWork.
HRESULT runAside(
    const std::function<void()>& work, const std::function<void()>& poll = [] {},
    const std::function<void()>& hurry = [] {});

}  // namespace tovan
