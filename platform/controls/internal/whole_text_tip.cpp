#include "platform/controls/internal/whole_text_tip.h"

#include "platform/window/input.h"

namespace tovan {

void WholeTextTip::follow(POINT mouse, const RECT& place, std::u16string_view text) {
    if (!tip_.hwnd()) {
        if (text.empty()) return;
        tip_ = ToolTip::create(control_);
        tip_.setMaxWidth(ToolTip::kReadableWidth);
    }
    const TOOLINFO tool{.window = control_, .id = 1, .rect = place, .text = text};
    if (place != place_ || text != text_) {
        tip_.deleteTool(tool);
        if (!text.empty()) tip_.addTool(tool);
        place_ = place;
        text_ = text;
    }
    tip_.relay({.window = control_, .message = WM_MOUSEMOVE, .lparam = toParam(mouse)});
}

}  // namespace tovan
