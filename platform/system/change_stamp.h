#pragma once

#include <cstdint>
#include <initializer_list>

namespace tovan {

/// For polls that shall look closely only after a change: a number that is another one once any of
/// these host files was written, made or removed, or a folder among them has gained or lost a name.
/// 0 while one of them has changed so recently that its time might not show a further change.
std::uint64_t changeStamp(std::initializer_list<const char*> paths);

}  // namespace tovan
