#pragma once

#include <chrono>
#include <thread>

namespace tovan {

/// Leaves a thread to itself, since a disk may hold it for longer than anybody waits. From now on
/// the code of all libraries stays: see keepCodeLoaded().
void leaveAlone(std::jthread thread);

// For programs that end by destroying their statics, which such a thread may still use.

/// Threads that are left alone from now on can be waited for.
void countLoneThreads();
/// Whether all of them end within that time.
bool awaitLoneThreads(std::chrono::milliseconds timeout);

}  // namespace tovan
