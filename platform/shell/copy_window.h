#pragma once

#include <span>
#include <string>
#include <string_view>

#include "platform/window/procedure.h"

namespace tovan {

/// Copies files and folders into a folder and returns when that is over; what SHFileOperation does
/// with FO_COPY. A small window shows how far it is and lets the user cancel. It asks before a file
/// is replaced, and when one cannot be copied. Meanwhile the owner takes no input.
///
/// May be called on any thread. False when something was left out that the user did not choose to
/// keep as it was.
bool SHCopyFiles(HWND owner, std::span<const std::u16string> sources, std::u16string_view folder);

}  // namespace tovan
