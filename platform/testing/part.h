#pragma once

#include <optional>

namespace tovan {

/// Runs the tests of one part, each in a process of its own, and returns the exit code. Under the
/// sanitizers, CTest starts the program for each part, "--part=2/7", and not for each test, since
/// loading it takes longer than many a test.
///
/// Returns nothing in the process of a test, which goes on as if it had been started for that test
/// alone, nor when no part is asked for.
std::optional<int> runPart(int argc, char** argv);

}  // namespace tovan
