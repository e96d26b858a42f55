#pragma once

#include <string>

namespace tovan::launcher {

/// Ends a start, with all that the user is told about it.
struct StartFailure {
    std::u16string message;
};

}  // namespace tovan::launcher
