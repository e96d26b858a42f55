#pragma once

#include <string>

namespace tovan::launcher {

/// How a task's project fits one of its destinations. It is worked out in one place, for every
/// gauge, text and question that is about it.
struct Capacity {
    /// One or more lines.
    std::u16string text;
    /// Above 100 by as much as the project is too large.
    int percent = 0;
    /// The one of those lines that tells what the project takes and leaves; empty for none.
    std::u16string room;

    bool isOverfull() const { return percent > 100; }
    friend bool operator==(const Capacity&, const Capacity&) = default;
};

}  // namespace tovan::launcher
