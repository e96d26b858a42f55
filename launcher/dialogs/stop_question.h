#pragma once

#include <functional>

namespace tovan::launcher {

/// Asks whether a running task is to be stopped. The question goes away, with the answer no, when
/// the run ends behind it.
bool askWhetherToStop(const std::function<bool()>& isRunning);

}  // namespace tovan::launcher
