/*
 * Keeps the buttons and texts around the list in step with it. The callers pass in the state, and
 * these methods hold none of their own: they enable buttons, publish whether the project is empty,
 * and choose the status text and the drop hint.
 */
#include "plugins/audio/core/task_controls.h"

#include "launcher/hubapi/interfaces/added_properties.h"
#include "platform/window/input.h"

namespace tovan::brantor {

TaskControls::TaskControls(const plugin::TaskHost& host, const DiscKind& kind)
    : host_(host), kind_(kind) {}

void TaskControls::setHint(TypeMask accepted, bool hasQuickFind) const {
    const std::u16string id =
        kind_.id(hasQuickFind ? u"tooltip.estr" : u"nomedialibrary.tooltip.estr");
    // Tracks of CDs are no files that anybody could drop.
    SetWindowText(find(u"tooltip.stxt"),
                  host_.skinText(id, BuildTypeList(accepted & ~file_type::kCda)));
}

void TaskControls::enableButtons(int rows, int selected, int firstSelected) const {
    enable(remove_, selected > 0);
    enable(properties_, selected > 0);
    // Moving takes exactly one selected row with room on that side. In a list of five rows, row 4
    // can move up but not down, as 4 < 4 is false.
    enable(moveUp_, selected == 1 && firstSelected > 0);
    enable(moveDown_, selected == 1 && firstSelected < rows - 1);
    enable(save_, rows > 0);
    host_.set(kIsEmptyProject, rows == 0);
    enable(saveAsPlaylist_, rows > 0);
}

void TaskControls::enable(HWND button, bool enabled) const {
    // A control that was not found is passed over.
    if (!button) return;
    // Else the keyboard would be left nowhere.
    if (!enabled && GetFocus() == button) SetFocus(list_);
    EnableWindow(button, enabled);
}

std::u16string TaskControls::statusText(const Status& now) const {
    // Adding is asked about first, so its text wins when both flags are set.
    if (now.isAdding) return host_.skinText(u"audioTask.progress.adding.estr");
    // The launcher has its own words for a task that can be cancelled.
    if (now.isRunning) return {};
    return now.isEmpty ? host_.skinText(u"audioTask.status.empty.estr")
                       : readyText(now.counts, host_, kind_);
}

void TaskControls::showStatus(const Status& now) const {
    ShowWindow(dropZone_, now.isEmpty && !now.isAdding ? Show::show : Show::hide);
    host_.set(TPST_ActionStatus, statusText(now));
}

}  // namespace tovan::brantor
