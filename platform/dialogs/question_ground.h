#pragma once

#include "platform/drawing/dc.h"

namespace tovan {

/// Of a question: paper behind what it says, and a footer for its buttons.
void paintQuestionGround(DC& dc, const RECT& dialog, LONG footerHeight);

}  // namespace tovan
