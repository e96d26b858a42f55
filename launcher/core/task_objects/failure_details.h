#pragma once

#include <string>

#include "engine/interfaces/failure_report.h"

namespace tovan::launcher {

/// What "Show details" says of a failure, also to whom its user sends it: at which step, of which
/// drive and file, and why. Empty when nothing is known of that.
std::u16string detailsOf(const FailureReport& report);

}  // namespace tovan::launcher
