/*
 * Shows a running task's state as a status line with moving dots and a second line of further
 * text. status_ keeps the status without its dots: SetStatus() fills it, and each timer step joins
 * it with the next dots from dots_. Attaching a task adds the background of its category, and a
 * confirmed stop changes the status to the cancelling text.
 */
#include "launcher/panes/run/task_progress.h"

#include "launcher/core/task_objects/hub_task_ui.h"
#include "launcher/core/tasks/task_mgr.h"
#include "launcher/foundation/texts.h"
#include "launcher/skin/xml_window_factory.h"
#include "launcher/suite_skin/string_ids.h"
#include "platform/window/message_loop.h"

namespace tovan::launcher {
namespace {

XMLWindowFactoryImpl<TaskProgress> taskProgressFactory(u"taskProgress");

constexpr std::u16string_view kProgressStatus = u"taskProgress.status.stxt";
constexpr std::u16string_view kExtraStatus = u"taskProgress.extraStatus.stxt";

}  // namespace

const MessageMap& TaskProgress::messages() const {
    static const MessageMap map(
        {
            on<WM_CREATE>(&TaskProgress::OnCreate),
            on<WM_TIMER>(&TaskProgress::OnTimer),
        },
        TaskPane::messages());
    return map;
}

LRESULT TaskProgress::OnCreate() {
    const LRESULT result = TaskPane::OnCreate();
    SetStatus(LoadResString(text::kWorking));
    SetTimer(hwnd(), MovingDots::kTimer, MovingDots::kStepMilliseconds);
    return result;
}

void TaskProgress::Attach(TaskElement* task) {
    // category() reads the task through Get(), so the task has to be attached first.
    TaskObject::Attach(task);
    showCategoryBackground();
}

void TaskProgress::Reset() {
    showAtOnce(text::kWorking);
    SetExtraStatus({});
}

// If the line shows "Working..", setting "Working" again leaves it alone, so the dots do not start
// afresh; a text that the line does not start with replaces it at once.
void TaskProgress::SetStatus(std::u16string_view text) {
    if (!text.empty()) status_ = text;
    // Room for three dots, so that the timer's steps need no new layout.
    if (XMLWindow* const line = FindChildWindow(kProgressStatus))
        line->SizeWindowToText(status_ + u"...", 0);
    RepositionChildren();
    // Left to the timer, it would name a step that the lines below it have left behind.
    if (!GetWindowText(part(kProgressStatus)).starts_with(status_))
        SetWindowText(part(kProgressStatus), status_);
}

void TaskProgress::showAtOnce(int stringId) {
    SetStatus(LoadResString(stringId));
    // SetStatus() skips a line that already starts with the text; this write takes its dots off
    // too.
    SetWindowText(part(kProgressStatus), status_);
}

void TaskProgress::SetExtraStatus(std::u16string_view text) {
    SetWindowText(part(kExtraStatus), text);
}

void TaskProgress::OnTimer() {
    SetWindowText(part(kProgressStatus), status_ + dots_.next());
}

bool TaskProgress::ConfirmCancel() {
    if (!tasks().confirmStop(Get()->guid)) return false;
    // The run may have ended behind the question, and has taken the window with it.
    if (hwnd()) showAtOnce(text::kCancelling);
    return true;
}

}  // namespace tovan::launcher
