/*
 * Answers the system when it asks to end the session, sleep or change its hardware, refusing as
 * long as isIdle_ says that work is going on. A refusal of a log-off or of sleep only schedules
 * its explanation on later_; tell() then works the text out afresh, because the work may have
 * ended by that time. A log-off is weighed further: mayLogOff() also looks at unsaved projects and
 * at work that closing would stop, and mayEndSession() has the projects kept when the answer is
 * no.
 */
#include "launcher/frames/full/busy_guard.h"

#include <algorithm>

#include "launcher/core/config/config.h"
#include "launcher/core/engine_values.h"
#include "launcher/core/suite.h"
#include "launcher/core/task_objects/hub_task_ui.h"
#include "launcher/core/tasks/late_dialog.h"
#include "launcher/core/tasks/recovery.h"
#include "launcher/core/tasks/task_mgr.h"
#include "launcher/foundation/texts.h"
#include "launcher/frames/run_status.h"
#include "launcher/suite_skin/string_ids.h"
#include "platform/base/format.h"
#include "platform/base/text.h"
#include "platform/system/volumes.h"
#include "platform/window/message_loop.h"
#include "platform/window/session_change.h"

namespace tovan::launcher {

namespace {

// %1: the tasks.
constexpr int kLetFinishOrCancel = 41986;
constexpr int kLetFinish = 42130;

constexpr WPARAM PBT_APMQUERYSUSPEND = 0;
constexpr WPARAM PBT_APMQUERYSTANDBY = 1;
constexpr WPARAM DBT_QUERYCHANGECONFIG = 0x17;

constexpr DWORD kSoon = 100;
constexpr DWORD kAfterSleepQuery = 500;

// Unsaved work counts only while the configuration has the prompt turned on; otherwise the tasks
// are not looked at.
bool closeWouldAskToSave() {
    const auto tasks = GetSuite().GetTaskMgr();
    const auto hasUnsaved = [&](const TaskElement* task) {
        return tasks->projectWatch().wouldLoseWork(task->guid);
    };
    return GetSuite().GetConfig()->GetPromptToSave() &&
           std::ranges::any_of(tasks->categories(), [&](const CategoryTasks& category) {
               return std::ranges::any_of(category.tasks, hasUnsaved);
           });
}

bool closeWouldAskToStop(const TaskNews& news) {
    return std::ranges::any_of(news.workUnderWay(), [&](const TaskNews::Work& work) {
        // The next start is soon enough for that, and nobody waits for it.
        return work.cost != StopCost::doneAgain && textAboutStop(work.cost, StoppedBy::closing);
    });
}

}  // namespace

bool BusyGuard::mayEndSession(LPARAM reason) {
    if (!(reason & ENDSESSION_LOGOFF) || mayLogOff(reason)) return true;
    TaskMgr& tasks = *GetSuite().GetTaskMgr();
    // The system may end the program before its work is done.
    if (!tasks.news().isSessionEnding()) keepUnsavedProjects(tasks);
    // Has to follow the check above: while the flag stands, a system that asks again does not have
    // the projects kept a second time.
    tasks.news().setSessionEnding(true);
    return false;
}

bool BusyGuard::mayLogOff(LPARAM reason) {
    const bool attended = !(reason & ENDSESSION_CRITICAL);
    // Work that has not yet reached writesDisc does not by itself refuse an end that closes the
    // program. It still has to pass the questions further down.
    const bool isCutOff = reason & ENDSESSION_CLOSEAPP &&
                          GetSuite().GetTaskMgr()->activity() < TaskNews::Activity::writesDisc;
    if (!isIdle_() && !isCutOff) {
        // In a critical end the refusal stays silent.
        if (attended)
            later_.later(kSoon, [this] { tell(std::bind_front(&BusyGuard::whyNoLogOff, this)); });
        return false;
    }
    const TaskNews& news = GetSuite().GetTaskMgr()->news();
    const bool mayLeave =
        !closeWouldAskToStop(news) && !closeWouldAskToSave() && !news.holdsUpTheEnd();
    // A critical end that gets this far passes whatever mayLeave says, since nobody is there to
    // answer a question.
    if (!attended || mayLeave) return true;
    // Asked after the refusal, so that a system which insists need not wait for an answer.
    if (!GetSuite().IsMainWindowDisabled()) PostMessage(frame_, kCloseForLogOff);
    return false;
}

LRESULT BusyGuard::answerPowerEvent(WPARAM event) {
    if ((event != PBT_APMQUERYSUSPEND && event != PBT_APMQUERYSTANDBY) || isIdle_()) return true;
    // The text is empty if the work ends within these 500 ms, and then nothing is told.
    later_.later(kAfterSleepQuery, [this] {
        tell([this] {
            return isIdle_() ? u""
                             : FormatMessage(LoadResString(text::kSuspendRefused),
                                             {GetSuite().GetConfig()->GetProductName()});
        });
    });
    return BROADCAST_QUERY_DENY;
}

LRESULT BusyGuard::answerDeviceEvent(WPARAM event) const {
    return event == DBT_QUERYCHANGECONFIG && !isIdle_() ? BROADCAST_QUERY_DENY : true;
}

void BusyGuard::announceDrive(std::u16string_view path) {
    // Keeps its own copy of the path, because it runs after the caller's view may be gone. The
    // notice holds only while the engine is busy, the volume is still there and the engine does
    // not know the drive; when one of these ends, so does the reason to tell.
    const auto hasToWait = [path = std::u16string(path)] {
        const auto engine = GetSuite().GetEngine();
        return isSet(engine, &Ostrel::IEngineQv::get_TaskBusy) && findVolume(path[0]) &&
               !findDrive(*engine, path);
    };
    later_.later(kSoon, [=, this] {
        tell([=] { return hasToWait() ? LoadResString(text::kDriveAddedWhileBusy) : u""; });
    });
}

std::u16string BusyGuard::whyNoLogOff() const {
    if (isIdle_()) return {};
    TaskMgr& tasks = *GetSuite().GetTaskMgr();
    std::vector<GUID> atWork = tasks.news().tasksAtWork();
    // A task that merely waits is not named.
    std::erase_if(atWork, [&](const GUID& task) {
        return tasks.news().activity(task) == TaskNews::Activity::waits;
    });
    const std::vector<std::u16string> names = tasks.namesOf(atWork);
    // The engine may also be busy without a task.
    if (names.empty()) return LoadResString(text::kLogOffRefused);
    // A disc is erased to its end.
    const bool canCancel = std::ranges::all_of(
        atWork, [&](const GUID& task) { return mayCancel(tasks.GetTaskUI(task)->progressPane()); });
    // One task that cannot be cancelled is enough to leave cancelling out of the advice for them
    // all.
    return FormatMessage(LoadResString(canCancel ? kLetFinishOrCancel : kLetFinish),
                         {joined(names, u"\n")});
}

// Each call takes a new number, so a newer notice makes holds() false for the older one and ends
// its loop. After a notice the text is worked out again: if it named A and B and only B is left, B
// is told next; if it is empty or unchanged, the loop is over.
void BusyGuard::tell(const std::function<std::u16string()>& text) {
    const int number = ++lastNotice_;
    std::u16string told;
    while (number == lastNotice_) {
        const std::u16string now = text();
        if (now.empty() || now == told) return;
        told = now;
        const auto holds = [&] { return number == lastNotice_ && text() == told; };
        askLate({.text = told, .matters = holds}, MB_OK | MB_ICONINFORMATION);
    }
}

}  // namespace tovan::launcher
