/*
 * Fills a dialog's ground in two bands that meet without a gap, and draws a line where they meet.
 */
#include "platform/dialogs/question_ground.h"

#include "platform/drawing/color.h"

namespace tovan {

void paintQuestionGround(DC& dc, const RECT& dialog, LONG footerHeight) {
    RECT paper = dialog;
    RECT footer = dialog;
    footer.top = paper.bottom = dialog.bottom - footerHeight;
    dc.FillRect(paper, GetSysColor(SysColor::window));
    dc.FillRect(footer, GetSysColor(SysColor::buttonFace));
    // Reuses the footer's rectangle for its top row, so this must follow the footer's own fill.
    footer.bottom = footer.top + 1;
    dc.FillRect(footer, GetSysColor(SysColor::light3d));
}

}  // namespace tovan
