#pragma once

#include <string_view>

namespace tovan {

/// Whether any process that the user may look at runs that program file, whoever started it. A bare
/// name is looked for as CreateProcess() does.
bool isProgramRunning(std::u16string_view program);

}  // namespace tovan
