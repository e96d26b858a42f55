#pragma once

#include <mutex>
#include <string>
#include <string_view>

#include "platform/window/window.h"

namespace tovan::launcher {

/// Sends texts to a viewer, which is a window of the class "Tovan Solutions::Trace::1.0" in any
/// program, and to where programmers look.
class TraceChannel {
  public:
    explicit TraceChannel(std::u16string_view name) : name_(name) {}

    /// A viewer that comes after the first text gets nothing.
    void send(std::u16string_view text);

  private:
    std::u16string name_;
    std::once_flag searched_;
    HWND viewer_;
};

}  // namespace tovan::launcher
