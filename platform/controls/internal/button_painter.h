#pragma once

#include <string>

#include "platform/drawing/dc.h"

namespace tovan {

/// What a button shows of itself.
struct ButtonLook {
    std::u16string text;
    bool enabled = true;
    bool hot = false;
    bool pressed = false;
    bool checked = false;
    bool focusMark = false;
    bool mnemonics = true;
};

void paintPushButton(DC& dc, const RECT& rect, const ButtonLook& look, bool isDefault);
/// Boxes and radio buttons draw in the DC's text colour, on a ground that is there.
void paintCheckBox(DC& dc, const RECT& rect, const ButtonLook& look);
void paintRadioButton(DC& dc, const RECT& rect, const ButtonLook& look);
/// Where the title of a group stands, and interrupts the frame.
RECT groupTitle(const DC& dc, const RECT& rect, const ButtonLook& look);
void paintGroupBox(DC& dc, const RECT& rect, const ButtonLook& look);

}  // namespace tovan
