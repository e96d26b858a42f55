/*
 * Keeps the state of a category's tasks and paints it as a header with rows below. The owner
 * pushes selection, flashing, marks, values and outcomes in by task id; each is turned into an
 * index into content_.items, changes that item and asks for a redraw. User input takes the other
 * way: keys move the cursor, while clicks and commands end in click(), which calls activate_.
 * Nothing here adds or removes items, so the indexes in selectedIndex_ and marked_ stay valid.
 */
#include "launcher/hubcontrols/hub_category.h"

#include <algorithm>

#include "launcher/skin/bitmap_element.h"
#include "platform/window/input.h"

namespace tovan::launcher {
namespace {

void drawAtLeft(DC& dc, const BitmapElement& picture, LONG left, const RECT& row) {
    const SIZE size = picture.GetRect().size();
    // Centred in the height of the row: a picture 16 high in a row of 30 starts 7 below its top.
    picture.Draw(dc, RECT::at({left, row.top + (row.height() - size.cy) / 2}, size));
}

}  // namespace

HubCategory::HubCategory(const TaskListStyle& style, CategoryContent content, Activate activate)
    : ListHeader(style), content_(std::move(content)), activate_(std::move(activate)) {}

const MessageMap& HubCategory::messages() const {
    static const MessageMap map(
        {
            on<WM_CREATE>(&HubCategory::OnCreate),
            on<WM_SETFOCUS>(&HubCategory::OnSetFocus),
            on<WM_COMMAND>(&HubCategory::OnCommand),
        },
        ListHeader::messages());
    return map;
}

Answer HubCategory::OnCreate() {
    SetWindowText(hwnd(), content_.toolTip.empty() ? content_.title : content_.toolTip);
    SetExpanded(popup_);
    // FlashTask starts no flashing while there is no window, so tasks that were set flashing
    // earlier are caught up with here.
    showFlashing();
    return 0;
}

// Tasks

std::optional<int> HubCategory::indexOf(const GUID& task) const {
    const auto found = std::ranges::find(content_.items, task, &CategoryTaskItem::taskId);
    if (found == content_.items.end()) return std::nullopt;
    return static_cast<int>(found - content_.items.begin());
}

std::optional<GUID> HubCategory::GetItemTaskID(int index) const {
    // Callers pass in unchecked numbers, such as a command's offset or row 0 of an empty category;
    // those outside the list end here.
    if (index < 0 || index >= itemCount()) return std::nullopt;
    return content_.items[static_cast<std::size_t>(index)].taskId;
}

std::optional<GUID> HubCategory::GetSelectedTaskID() const {
    // selected_ becomes true only together with a selectedIndex_, so the index can be read without
    // a check.
    return selected_ ? GetItemTaskID(*selectedIndex_) : std::nullopt;
}

std::optional<GUID> HubCategory::taskToResume() const {
    const auto flashing = std::ranges::find_if(content_.items, &CategoryTaskItem::flashes);
    if (flashing != content_.items.end()) return flashing->taskId;
    // selectedIndex_ outlives the selection, which is how the last task is found again.
    return GetItemTaskID(selectedIndex_.value_or(0));
}

bool HubCategory::SelectTaskItem(const GUID& task, bool select) {
    const auto index = indexOf(task);
    if (!index) return false;
    if (select) {
        FlashTask(task, false);
        selectedIndex_ = index;
        if (expanded_) cursor_ = *index;
    }
    // Deselecting a task other than the last selected one changes nothing: with row 2 selected,
    // deselecting row 0 leaves row 2 current. The owner may thus select the new task before it
    // lets go of the old.
    if (index == selectedIndex_) selected_ = select;
    redraw();
    return true;
}

void HubCategory::FlashTask(const GUID& task, bool flash) {
    const auto index = indexOf(task);
    if (!index || std::exchange(item(*index).flashes, flash) == flash) return;
    if (hwnd()) showFlashing();
}

void HubCategory::showFlashing() {
    const bool isAnyFlashing = std::ranges::any_of(content_.items, &CategoryTaskItem::flashes);
    isAnyFlashing ? startFlash(GetCaretBlinkTime()) : StopFlash();
}

void HubCategory::SetTaskMark(const GUID& task, bool mark) {
    const auto index = indexOf(task);
    // Returning when nothing changes keeps each index in marked_ at most once. Unmarking leaves
    // value and outcome in the item.
    if (!index || std::exchange(item(*index).marked, mark) == mark) return;
    std::erase(marked_, *index);
    if (mark) marked_.push_back(*index);
    redraw();
}

void HubCategory::SetTaskValue(const GUID& task, int value) {
    if (value == 0) SetTaskMark(task, true);
    const auto index = indexOf(task);
    if (!index) return;
    // A new value means that the task runs again, so the old outcome is dropped. If 100 follows a
    // finished run whose value was 100, the value is equal, but the lost outcome still calls for a
    // redraw.
    const bool wasAtWork = !std::exchange(item(*index).outcome, std::nullopt);
    if (std::exchange(item(*index).value, value) != value || !wasAtWork) redraw();
}

void HubCategory::SetTaskOutcome(const GUID& task, Outcome outcome) {
    SetTaskMark(task, true);
    const auto index = indexOf(task);
    if (index && std::exchange(item(*index).outcome, outcome) != outcome) redraw();
}

const CategoryTaskItem* HubCategory::chiefMark() const {
    const CategoryTaskItem* chief = nullptr;
    for (const int index : marked_) {
        const CategoryTaskItem& each = content_.items[static_cast<std::size_t>(index)];
        // The first unfinished task in marking order wins at once. Among finished ones the
        // greatest outcome wins, and of equals the one marked first. Without marks the result is
        // null.
        if (!each.outcome) return &each;
        if (!chief || each.outcome > chief->outcome) chief = &each;
    }
    return chief;
}

// Expanding

void HubCategory::SetExpanded(bool expand) {
    expanded_ = expand;
    // shownRows() depends on expanded_, which therefore has to be set first. An empty category
    // keeps the cursor on the header even when it is open.
    cursor_ = shownRows() > 0 ? selectedIndex_.value_or(0) : kHeader;
    // The tip tells what is inside; over the rows it would only be in the way.
    SetToolTipText(expand ? u"" : content_.toolTip);
    redraw();
}

LONG HubCategory::wantedHeight() const {
    return rowRect(shownRows() - 1).bottom;
}

void HubCategory::setAlpha(BYTE alpha) {
    if (std::exchange(alpha_, alpha) != alpha) redraw();
}

// Mouse and keyboard

void HubCategory::click(int row) {
    if (row == kHeader) return ListHeader::click(row);
    // A copy, and last: the owner may end this window.
    if (const auto task = GetItemTaskID(row)) Activate{activate_}(*task);
}

Answer HubCategory::OnCommand(int id, int code) {
    // Command 101 is index 1. A code other than 0 or an index without a task is left to others.
    const int index = id - kFirstTaskCommand;
    if (code != 0 || !GetItemTaskID(index)) return passOn();
    click(index);
    // The owner may have ended this window during the click, so no member is touched after it.
    return 0;
}

std::optional<int> HubCategory::rowForKey(int key) const {
    const int last = shownRows() - 1;
    if (last < 0) return std::nullopt;
    // In a popup Tab acts as an arrow key, and so runs round from the last row to the first and
    // back.
    if (popup_ && key == VK_TAB) key = isKeyDown(VK_SHIFT) ? VK_UP : VK_DOWN;
    switch (key) {
        case VK_HOME:
            return 0;
        case VK_END:
            return last;
        case VK_DOWN:
            if (cursor_ < last) return cursor_ + 1;
            return popup_ ? std::optional(0) : std::nullopt;
        case VK_UP:
            if (popup_ && cursor_ <= 0) return last;
            return cursor_ > kHeader ? std::optional(cursor_ - 1) : std::nullopt;
        case VK_TAB:
            // The header is one tab stop, and all rows together are the next.
            if (isKeyDown(VK_SHIFT))
                return cursor_ != kHeader ? std::optional(kHeader) : std::nullopt;
            return cursor_ == kHeader ? std::optional(selectedIndex_.value_or(0)) : std::nullopt;
        default:
            return std::nullopt;
    }
}

Answer HubCategory::OnSetFocus() {
    if (shownRows() == 0) return passOn();
    // The key still held down tells where the focus comes from: Up enters at the last row, Down at
    // the header, and Shift+Tab at the rows' own tab stop. Otherwise the cursor stays where it
    // was.
    if (isKeyDown(VK_UP)) cursor_ = shownRows() - 1;
    if (isKeyDown(VK_DOWN)) cursor_ = kHeader;
    if (isKeyDown(VK_TAB)) cursor_ = isKeyDown(VK_SHIFT) ? selectedIndex_.value_or(0) : kHeader;
    return passOn();
}

// Painting

LONG HubCategory::textLeft() const {
    const LONG icon = content_.icon && !popup_ ? content_.icon->GetRect().width() : 0;
    return style_.iconLeft + icon + style_.iconTextGap;
}

void HubCategory::paint(DC& dc) {
    paintHeader(dc);
    for (int index = 0; index < shownRows(); ++index) paintItem(dc, index);
    if (alpha_ == 255) return;
    const RECT rows = SubtractRect(clientArea(), GetHeaderRect());
    MemoryDC veil(rows.size());
    const RECT all = RECT::at({}, rows.size());
    veil.FillRect(all, style_.itemBackClr);
    // The rows are painted in full and then covered with their ground colour: at alpha_ 55 the
    // cover has 200 of 255. The header stays out of it.
    dc.AlphaBlend(rows, veil, all, static_cast<BYTE>(255 - alpha_), false);
}

void HubCategory::paintHeader(DC& dc) {
    paintGround(dc, {.flashes = !expanded_,
                     .bar = expanded_ ? style_.openBar.get() : nullptr,
                     .barAbove = style_.closeBar.get(),
                     .ground = style_.itemBackClr});
    if (content_.icon && !popup_) drawAtLeft(dc, *content_.icon, style_.iconLeft, GetHeaderRect());
    dc.SelectFont(expanded_ ? style_.categorySelFont : style_.categoryFont);
    dc.SetTextColor(expanded_ ? style_.categoryItemSelClr : style_.categoryItemClr);
    const auto& indicator = expanded_ ? style_.closeIcon : style_.openIcon;
    paintTitle(dc, content_.title, textLeft(), popup_ ? nullptr : indicator.get());
    const CategoryTaskItem* const chief = chiefMark();
    // An open category shows the marks on its rows instead.
    if (!expanded_ && chief) paintMark(dc, kHeader, *chief);
}

void HubCategory::paintItem(DC& dc, int index) {
    const bool current = selected_ && index == selectedIndex_;
    paintGround(dc, {.index = index,
                     .flashes = item(index).flashes,
                     .ground = current ? style_.itemBackSelClr : style_.itemBackClr});
    const RECT row = rowRect(index);
    if (current && style_.currentTaskIcon) drawAtLeft(dc, *style_.currentTaskIcon, 0, row);
    dc.SelectFont(style_.taskFont);
    // The pale one could hardly be read on the ground that flashes.
    const bool isBright = current || item(index).flashes;
    dc.SetTextColor(isBright ? style_.itemTextSelClr : style_.itemTextClr);
    dc.DrawText(item(index).text,
                {textLeft(), row.top, row.right - TaskListStyle::kWorkHeight, row.bottom},
                DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX | DT_END_ELLIPSIS);
    if (item(index).marked && !current) paintMark(dc, index, item(index));
}

void HubCategory::paintMark(DC& dc, int row, const CategoryTaskItem& task) const {
    const RECT place = rowRect(row);
    if (task.outcome) {
        const auto& sign = style_.signOf(*task.outcome);
        if (!sign) return;
        const auto widthOf = [](const auto& icon) { return icon ? icon->GetRect().width() : 0; };
        // A mark reaches the header only while it is collapsed, when openIcon stands at the right.
        // With a right edge of 200, iconLeft 10, an arrow of 12 and a sign of 16, the sign starts
        // at 162.
        const LONG arrow = row == kHeader ? widthOf(style_.openIcon) : 0;
        const LONG right = place.right - style_.iconLeft - arrow;
        return drawAtLeft(dc, *sign, right - widthOf(sign), place);
    }
    style_.paintWork(dc, {textLeft(), place.bottom - 2 * TaskListStyle::kWorkHeight},
                     place.right - style_.iconLeft - textLeft(), task.value);
}

}  // namespace tovan::launcher
