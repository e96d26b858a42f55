#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "platform/drawing/brush.h"
#include "platform/drawing/icon.h"
#include "platform/window/procedure.h"

namespace tovan {

/// What the windows of one kind share.
struct WNDCLASSEX {
    std::u16string className;
    UINT style = 0;
    WNDPROC procedure = &defaultWindowProcedure;
    Cursor cursor;
    /// Laid under windows that do not erase themselves; none leaves what is there.
    Brush background;
    Icon icon;
    Icon smallIcon;
};

/// Makes the class known to the whole process. A class that exists under the name stays as it is
/// and keeps its number, so registering twice is harmless. An empty name gets one of its own, which
/// is written back.
WORD RegisterClassEx(WNDCLASSEX& description);
/// Names are compared without case. The system's classes are there from the start.
std::optional<WNDCLASSEX> GetClassInfoEx(std::u16string_view className);

}  // namespace tovan
