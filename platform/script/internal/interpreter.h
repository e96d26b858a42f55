#pragma once

#include <atomic>

#include "platform/com/com_ptr.h"
#include "platform/com/dispatch.h"
#include "platform/script/internal/syntax.h"

namespace tovan::script {

/// What the host lends to a script.
struct Surroundings {
    /// By their names in lower case.
    std::map<std::u16string, ComPtr<IDispatch>> objects;
    /// Its members need no name before them. May be missing.
    ComPtr<IDispatch> context;
    const std::atomic<bool>& interrupted;
};

/// Unlike an error, On Error Resume Next does not catch it.
struct Interruption {
    int line = 0;
};

/// Throws a ScriptError or an Interruption.
void run(const Program& program, const Surroundings& surroundings);

}  // namespace tovan::script
