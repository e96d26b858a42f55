#pragma once

#include <string_view>

namespace tovan::launcher {

/// One run of the launcher, from its command line (without the program) to its exit code. A start
/// that fails ends in one message, a line in the log and EXIT_FAILURE.
int Run(std::u16string_view commandLine);

}  // namespace tovan::launcher
