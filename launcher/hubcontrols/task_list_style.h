#pragma once

#include <optional>

#include "launcher/core/tasks/outcome.h"
#include "launcher/foundation/ref_ptr.h"
#include "platform/drawing/dc.h"

namespace tovan::launcher {

class BitmapElement;
class XMLAttributeParser;
class XMLSkin;

/// What only the tabs that page through the categories need.
struct MoreTabStyle {
    ref_ptr<BitmapElement> showMoreUpIcon;
    ref_ptr<BitmapElement> showMoreDownIcon;
    ref_ptr<BitmapElement> showMoreBack;
};

/// The look of the categories. The element of the task list has an attribute for each member; any
/// picture may be missing.
struct TaskListStyle {
    static TaskListStyle read(XMLSkin& skin, const XMLAttributeParser& attributes);

    const ref_ptr<BitmapElement>& signOf(Outcome outcome) const;
    /// A line from there on, which tells how far a task at work is.
    void paintWork(DC& dc, POINT from, LONG width, int percent) const;

    /// At the right of a header: what a click would do.
    ref_ptr<BitmapElement> openIcon;
    ref_ptr<BitmapElement> closeIcon;
    /// Under a header: the first while it is open, the second always.
    ref_ptr<BitmapElement> openBar;
    ref_ptr<BitmapElement> closeBar;
    ref_ptr<BitmapElement> currentTaskIcon;
    /// What has come of a task's run.
    ref_ptr<BitmapElement> finishedIcon;
    ref_ptr<BitmapElement> incompleteIcon;
    ref_ptr<BitmapElement> failedIcon;
    MoreTabStyle moreTab;

    Font categoryFont;
    Font categorySelFont;
    Font taskFont;

    COLORREF categoryItemClr = 0;
    COLORREF categoryItemSelClr = 0;
    COLORREF categoryBackFlashClr = 0;
    COLORREF itemTextClr = 0;
    COLORREF itemTextSelClr = 0;
    COLORREF itemBackClr = 0;
    /// Under the current task.
    COLORREF itemBackSelClr = 0;
    COLORREF taskProgressBackClr = 0;
    COLORREF taskProgressFillClr = 0;

    /// Of the line that tells how far a task is.
    static constexpr LONG kWorkHeight = 2;
    LONG headerHeight = 23;
    LONG taskHeight = 20;
    /// Before the icon of a header, and behind its indicator.
    LONG iconLeft = 5;
    LONG iconTextGap = 7;
};

}  // namespace tovan::launcher
