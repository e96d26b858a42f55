#pragma once

#include <string_view>

namespace tovan::recorder {

/// Whether trace() says anything.
void setTracing(bool on);
/// A line on stderr for who looks into trouble with a unit.
void trace(std::string_view who, std::string_view what);
/// The same for what went wrong without a caller hearing why; it goes into the logs too.
void traceTrouble(std::string_view who, std::string_view what);

}  // namespace tovan::recorder
