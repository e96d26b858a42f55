#pragma once

#include <cstddef>

namespace tovan {

/// How many threads this one has started by now. Whoever asks a disk starts one (PendingAnswer) and
/// waits for it, so what is done for thousands of files must not start one for each.
std::size_t startedThreads();

}  // namespace tovan
