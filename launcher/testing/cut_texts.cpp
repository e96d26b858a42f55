/*
 * Walks the tree of visible windows from the given one down and gathers the texts that do not fit,
 * each with its room in pixels. The launcher's own labels and buttons answer for themselves, while
 * plain STATIC and BUTTON windows are measured here in their own font. List views are also checked
 * column by column, through their header.
 */
#include "launcher/testing/cut_texts.h"

#include "launcher/controls/button.h"
#include "launcher/controls/static_text.h"
#include "platform/base/text.h"
#include "platform/controls/control_styles.h"
#include "platform/controls/list_view.h"
#include "platform/controls/row_look.h"
#include "platform/drawing/dc.h"
#include "platform/window/paint.h"
#include "platform/window/window_font.h"

namespace tovan::launcher {
namespace {

/// What a button or box needs beside its text.
LONG marginOf(HWND window) {
    constexpr LONG kBox = 24;
    constexpr LONG kEdges = 8;
    const DWORD type = GetWindowStyle(window) & BS_TYPEMASK;
    return type == BS_PUSHBUTTON || type == BS_DEFPUSHBUTTON ? kEdges : kBox;
}

bool isCutOff(HWND window) {
    if (const auto* const label = CWindowImpl::of<TovanStaticText>(window))
        return label->isCutOff();
    if (const auto* const button = CWindowImpl::of<TovanButton>(window)) return button->isCutOff();

    const std::u16string kind = GetClassName(window);
    const bool isLabel = equalIgnoringCase(kind, u"STATIC");
    if (!isLabel && !equalIgnoringCase(kind, u"BUTTON")) return false;
    // Such a label shortens its text by design, so it never counts as cut.
    if (isLabel && (GetWindowStyle(window) & SS_ENDELLIPSIS)) return false;
    RECT room = GetClientRect(window);
    if (!isLabel) room.right -= marginOf(window);
    MemoryDC dc;
    if (const Font font = GetWindowFont(window)) dc.SelectFont(font);
    const LONG line = dc.GetTextMetrics().height;
    // A button wraps its text only if it has room for two lines; otherwise the width alone has to
    // suffice.
    const bool wraps = isLabel || room.height() >= 2 * line;
    const SIZE text =
        dc.MeasureText(GetWindowText(window), room, wraps ? DT_WORDBREAK : DT_SINGLELINE).size();
    // Half a line of excess height is tolerated. With lines of 16 in a room 20 high the limit is
    // 20 + 8 = 28: one line passes, two lines of 32 are cut. A room lower than one line is treated
    // as one line high.
    return text.cx > room.width() || text.cy >= std::max(room.height(), line) + line / 2;
}

void collectTitles(const ListView& list, std::vector<std::string>& cut) {
    if (!IsWindowVisible(list.header())) return;
    const Font font = GetWindowFont(list);
    const auto columns = list.header().columns();
    for (int index = 0; index < columns->count(); ++index) {
        const auto& column = (*columns)[index];
        // A column of width 0 is taken as hidden, not as cut.
        if (column.width > 0 && column.width < look::titleWidth(font, column.text))
            cut.push_back(toUtf8(column.text) + " (" + std::to_string(column.width) + ")");
    }
}

void collect(HWND window, std::vector<std::string>& cut) {
    if (!IsWindowVisible(window)) return;
    if (equalIgnoringCase(GetClassName(window), u"SysListView32"))
        collectTitles(ListView(window), cut);
    const std::u16string text = GetWindowText(window);
    const SIZE room = GetClientRect(window).size();
    const bool isShown = !text.empty() && room.cx > 0 && room.cy > 0;
    if (isShown && isCutOff(window)) {
        cut.push_back(toUtf8(text) + " (" + std::to_string(room.cx) + " x " +
                      std::to_string(room.cy) + ")");
    }
    // Children are searched even if this window has no text or no room itself.
    for (HWND child = GetFirstChild(window); child; child = GetNextSibling(child))
        collect(child, cut);
}

}  // namespace

std::vector<std::string> cutTexts(HWND window) {
    std::vector<std::string> cut;
    collect(window, cut);
    return cut;
}

}  // namespace tovan::launcher
