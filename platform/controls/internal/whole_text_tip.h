#pragma once

#include "platform/controls/tool_tip.h"

namespace tovan {

/// Tells the whole of a text that a control has had to cut, while the mouse rests on it.
class WholeTextTip {
  public:
    explicit WholeTextTip(HWND control) : control_(control) {}
    WholeTextTip(const WholeTextTip&) = delete;
    ~WholeTextTip() { DestroyWindow(tip_); }

    /// The mouse is over a text that has been cut to this place, or over none.
    void follow(POINT mouse, const RECT& place = {}, std::u16string_view text = {});

  private:
    const HWND control_;
    /// Made when it is first needed.
    ToolTip tip_;
    RECT place_;
    std::u16string text_;
};

}  // namespace tovan
