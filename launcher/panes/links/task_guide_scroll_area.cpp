/*
 * Builds the guide's list of links and scrolls it. Attach chains the links, the first bound to the
 * parent and each later one to its predecessor, so shifting the first by the scroll position moves
 * them together. Wheel, scroll bar and focus end in SetScrollPosition, which clamps; a resize or
 * new links go through UpdateScrollRange first.
 */
#include "launcher/panes/links/task_guide_scroll_area.h"

#include <algorithm>

#include "launcher/core/tasks/task_mgr.h"
#include "launcher/panes/links/task_guide_btn.h"
#include "launcher/skin/xml_window_factory.h"
#include "platform/base/com_error.h"
#include "platform/base/format.h"
#include "platform/window/paint.h"
#include "platform/window/scroll_bar.h"

namespace tovan::launcher {
namespace {

XMLWindowFactoryImpl<TaskGuideScrollArea> taskGuideScrollAreaFactory(u"taskGuideScrollArea");

constexpr std::u16string_view kParent = u"parent";
constexpr int kGuideGap = 2;
constexpr int kLineStep = 1;

}  // namespace

const MessageMap& TaskGuideScrollArea::messages() const {
    static const MessageMap map(
        {
            on<WM_SIZE>(&TaskGuideScrollArea::UpdateScrollRange),
            on<WM_VSCROLL>(&TaskGuideScrollArea::OnVScroll),
            on<WM_MOUSEWHEEL>(&TaskGuideScrollArea::OnMouseWheel),
        },
        TaskPane::messages());
    return map;
}

// Lets the parent paint its own background here, so its picture runs on behind the links.
void TaskGuideScrollArea::PaintBackground(DC& dc) {
    parent()->DrawBackgroundForChild(hwnd(), dc, clientArea());
}

// The links

void TaskGuideScrollArea::Attach(TaskElement* task) {
    TaskObject::Attach(task);
    const CategoryTasks* const all =
        category() ? tasks().FindCategoryTasks(category()->GetName()) : nullptr;
    if (!all) return;
    std::u16string previous(kParent);
    for (int index = 0; FullTaskElement * other : all->tasks) {
        // Counted before the skip, so a button's number is its task's place in the category and
        // may leave gaps.
        ++index;
        if (other == task || other->description.empty() || other->buttonId.empty()) continue;
        previous = AddGuideButton(previous, *other, index);
    }
    UpdateScrollRange();
}

std::u16string TaskGuideScrollArea::AddGuideButton(std::u16string_view previous,
                                                   FullTaskElement& task, int index) {
    const auto link = std::make_shared<TaskGuideBtn>();
    link->SetSkin(task.skinOrMain());
    link->SetTitle(task.longName);
    link->SetDescription(task.description);
    link->SetButtonName(task.buttonId);
    link->TaskObject::Attach(&task);
    const bool made =
        LinkButton::place(link, *this, TaskGuideBtn::kTag, index, format(u"taskGuidBtn%i", index));
    CheckError(made ? S_OK : E_POINTER);
    link->bind(kTop, previous, previous == kParent ? 0 : kGuideGap);
    if (!first_) first_ = link.get();
    last_ = link.get();
    return link->id();
}

// Scrolling

int TaskGuideScrollArea::contentHeight() const {
    // A difference of two edges, so the scroll position cancels out. It is right only after a
    // layout.
    return first_ ? last_->GetRect().bottom - first_->GetRect().top : 0;
}

void TaskGuideScrollArea::UpdateScrollRange() {
    // The height below is taken from the links' rectangles, so they must be laid out first.
    RepositionChildren();
    const bool scrolls = contentHeight() > clientArea().height();
    // Touches the frame only on a change. Showing or hiding the bar alters the client area, which
    // can bring another WM_SIZE and this method again; by then the style matches and it stops.
    if (scrolls != bool(GetWindowStyle(hwnd()) & WS_VSCROLL)) {
        ModifyStyle(hwnd(), WS_VSCROLL, scrolls ? WS_VSCROLL : 0);
        SetWindowPos(hwnd(), {}, {},
                     SWP_FRAMECHANGED | SWP_NOMOVE | SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
    }
    SetScrollPosition(position_);
}

void TaskGuideScrollArea::SetScrollPosition(int position) {
    const SCROLLINFO range{.max = contentHeight() - 1, .page = clientArea().height()};
    // With 500 pixels of content and 300 visible, the range ends at 499, as its maximum is
    // inclusive, and the position at 200. Content that fits gives 0.
    position_ = std::clamp(position, 0, std::max(0, contentHeight() - range.page));
    SetScrollInfo(hwnd(), range);
    SetScrollPos(hwnd(), position_);
    if (first_) first_->bind(kTop, kParent, -position_);
    fitToSize();
    RedrawWindow(hwnd(), nullptr, RDW_INVALIDATE | RDW_ERASE | RDW_ALLCHILDREN);
}

void TaskGuideScrollArea::reveal(HWND link) {
    const RECT place = GetPlace(link);
    // In 300 visible pixels, a link from 280 to 330 scrolls by 30 and one from -40 to 10 by -40.
    // For a link taller than the area, the smaller value keeps its top in view.
    const LONG below = std::max<LONG>(place.bottom - clientArea().height(), 0);
    if (const LONG delta = std::min(place.top, below)) ScrollBy(delta);
}

void TaskGuideScrollArea::OnMouseWheel(int turn) {
    constexpr int kTurnPerPixel = 2;
    // Turning away from the user is positive and must scroll up, hence the minus. A turn of 120
    // gives -60.
    ScrollBy(-turn / kTurnPerPixel);
}

void TaskGuideScrollArea::OnVScroll(int code) {
    ScrollBy(GetScrollInfo(hwnd()).wantedPos(code, kLineStep) - position_);
}

}  // namespace tovan::launcher
