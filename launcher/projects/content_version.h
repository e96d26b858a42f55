#pragma once

#include <cstdint>
#include <string_view>

namespace tovan::launcher {

/// Tells what a file holds from all that it has held before, whatever its time says. 0 stands for
/// no file; GetLastError() says why there is none.
using ContentVersion = std::uint64_t;

/// Other files than projects may be large, and then count as others once their time is another one.
ContentVersion versionOf(std::u16string_view file);
/// That of a project in which the plug-in's part is this file.
ContentVersion versionWithData(std::u16string_view data);

}  // namespace tovan::launcher
