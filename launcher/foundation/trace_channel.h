#pragma once

#include <string_view>

#include "platform/base/format.h"

/// Sends texts to the debugger's output and to a viewer, which is a window of the class
/// "Tovan Solutions::Trace::1.0" in any program. A viewer that comes after the first text of the
/// process gets nothing. Works on every thread.
namespace tovan::launcher {

/// The name that the texts go under.
void TraceSetChannel(std::u16string_view name);
void traceText(std::u16string_view text);

template <class... Arguments>
void TraceLog(std::u16string_view format, const Arguments&... arguments) {
    traceText(formatText(format, {FormatArgument(arguments)...}));
}

}  // namespace tovan::launcher
