/*
 * Shows the items of a combo box as tabs in a row and falls back to the ordinary box when they do
 * not fit. The handlers for mouse, keys and painting each ask places() afresh, and an empty answer
 * sends them to IconComboBox. Items and selection stay in the combo box, so both looks share one
 * state.
 */
#include "launcher/hubcontrols/choice_tabs.h"

#include <algorithm>

#include "launcher/controls/parent_messages.h"
#include "launcher/foundation/text_size.h"
#include "launcher/skin/xml_window_factory.h"
#include "platform/controls/look.h"
#include "platform/window/input.h"
#include "platform/window/paint.h"

namespace tovan::launcher {
namespace {

XMLWindowFactoryImpl<ChoiceTabs> choiceTabsFactory(u"choiceTabs");

constexpr LONG kPadding = 8;
/// How much of the text's colour those have that are not chosen.
constexpr double kQuiet = 0.7;

}  // namespace

const MessageMap& ChoiceTabs::messages() const {
    // A quick second press arrives as a double click, so it has to count as a click too. Keys
    // pressed with Alt arrive as WM_SYSKEYDOWN, which OnKeyDown() needs for Alt with an arrow.
    static const MessageMap map(
        {
            on<WM_LBUTTONDOWN>(&ChoiceTabs::OnLButtonDown),
            on<WM_LBUTTONDBLCLK>(&ChoiceTabs::OnLButtonDown),
            on<WM_KEYDOWN>(&ChoiceTabs::OnKeyDown),
            on<WM_SYSKEYDOWN>(&ChoiceTabs::OnKeyDown),
        },
        IconComboBox::messages());
    return map;
}

std::vector<RECT> ChoiceTabs::places() const {
    std::vector<RECT> places;
    const RECT client = clientArea();
    LONG right = client.right;
    // Goes from the last item to the first and inserts in front, so that place i belongs to item
    // i. In a client 200 wide, items of 50 and 60 get 90 to 140 and 140 to 200; spare room stays
    // at the left.
    for (int i = items().count() - 1; i >= 0; --i) {
        const LONG width =
            MeasureTextWidth(hwnd(), items().text(i).value_or(u""), fieldFont()) + 2 * kPadding;
        places.insert(places.begin(), {right - width, client.top, right, client.bottom});
        right -= width;
    }
    // Items that fill the width exactly still fit. Without items the result is empty as well.
    return right < client.left ? std::vector<RECT>() : places;
}

Answer ChoiceTabs::OnLButtonDown(unsigned, POINT at) {
    const std::vector<RECT> all = places();
    if (all.empty()) return passOn();
    SetFocus(hwnd());
    const auto hit = std::ranges::find_if(all, [&](const RECT& each) { return each.contains(at); });
    const int chosen = static_cast<int>(hit - all.begin());
    // A click beside the tabs or on the chosen one takes the focus but reports no change. The test
    // for the end comes first, as the index means nothing there.
    if (hit == all.end() || chosen == items().selected()) return 0;
    items().select(chosen);
    // Sent after the selection has moved, so that a parent asking for it gets the new one.
    sendCommandToParent(hwnd(), CBN_SELCHANGE);
    return 0;
}

/// Arrow keys go from one to the next. There is no list that a key could open.
Answer ChoiceTabs::OnKeyDown(int key, LPARAM) {
    // With Alt held only the up and down arrows are swallowed; F4 counts only without Alt, so
    // Alt+F4 still gets through to close the window.
    const bool opens = isKeyDown(VK_MENU) ? key == VK_DOWN || key == VK_UP : key == VK_F4;
    return opens && !places().empty() ? Answer(0) : passOn();
}

void ChoiceTabs::PaintDoubleBuffered(DC& target, const RECT& area) {
    const std::vector<RECT> all = places();
    if (all.empty()) return IconComboBox::PaintDoubleBuffered(target, area);
    const RECT client = clientArea();
    // The whole client is composed off screen, and only the requested area is copied at the end.
    MemoryDC dc(client.size());
    DrawBackground(dc, client);
    const bool standard = colorScheme() == ColorScheme::standard;
    // Taken after the background is drawn and before any tab covers it, since the colours below
    // are mixed from what is really there.
    const COLORREF ground = dc.GetPixel({client.left, client.height() / 2});
    // Outside the standard scheme the system's own highlight pair is used, so ground and text of
    // the chosen tab match.
    const COLORREF chosenGround =
        standard ? look::lifted(ground, textColor(), true, true) : GetSysColor(SysColor::highlight);
    const COLORREF chosenText = standard ? textColor() : GetSysColor(SysColor::highlightText);
    const COLORREF otherText = standard ? mixed(ground, textColor(), kQuiet) : textColor();
    dc.SelectFont(fieldFont());
    dc.SetBkTransparent(true);
    for (int i = 0; i < static_cast<int>(all.size()); ++i) {
        const RECT& place = all[static_cast<std::size_t>(i)];
        const bool isChosen = i == items().selected();
        if (isChosen) {
            const auto saved = dc.save();
            dc.SelectBrush(Brush(chosenGround));
            dc.SelectPen({0, 0});
            dc.RoundRect(place, look::cornerOf(place));
        }
        dc.SetTextColor(isChosen ? chosenText : otherText);
        // DT_NOPREFIX shows an "&" in an item as it is instead of underlining the next letter.
        dc.DrawText(items().text(i).value_or(u""), place,
                    DT_SINGLELINE | DT_CENTER | DT_VCENTER | DT_NOPREFIX);
        if (isChosen && showsFocus()) look::paintFocusRing(dc, place);
    }
    target.BitBlt(area, dc, area.origin());
}

}  // namespace tovan::launcher
