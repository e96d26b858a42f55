#include "launcher/frames/full/stop_work.h"

#include <algorithm>
#include <utility>

#include "launcher/core/config/config.h"
#include "launcher/core/suite.h"
#include "launcher/core/task_objects/hub_task_ui.h"
#include "launcher/core/tasks/stop_question.h"
#include "launcher/core/tasks/task_mgr.h"
#include "launcher/foundation/texts.h"
#include "launcher/frames/run_status.h"
#include "launcher/skin/skin_app.h"
#include "launcher/suite_skin/string_ids.h"
#include "platform/base/format.h"
#include "platform/base/text.h"
#include "platform/base/time.h"
#include "platform/dialogs/message_box_buttons.h"
#include "platform/dialogs/modal_run.h"
#include "platform/window/message_loop.h"

namespace tovan::launcher {
namespace {

/// %1: the product, %2: the tasks.
constexpr int kCannotStop = 41117;

HubProgressPane& runOf(TaskMgr& tasks, const GUID& task) {
    return tasks.GetTaskUI(task)->progressPane();
}

bool isStopping(const HubProgressPane& run) {
    return run.GetBool(progress_prop::kAborted);
}

/// Erasing a disc cannot be stopped, nor can a command that has not shown yet what it waits for.
bool canStop(const HubProgressPane& run) {
    return run.isShown() && (isStopping(run) || mayCancel(run));
}

/// Whether it goes on when the program stays open after all, though its user has let it go.
constexpr bool endsWithProgram(StopCost cost) {
    return cost == StopCost::notBegun || cost == StopCost::doneAgain;
}

/// A command that has just begun shows what it waits for only if that takes its time.
bool letShow(TaskMgr& tasks) {
    constexpr DWORD kSoon = 1'000;
    constexpr DWORD kPause = 50;
    const auto hasShown = [&](const GUID& task) { return runOf(tasks, task).isShown(); };
    for (const DWORD begun = GetTickCount(); GetTickCount() - begun < kSoon;) {
        if (std::ranges::all_of(tasks.news().tasksAtWork(), hasShown)) break;
        if (!MessageLoop::pump(kPause)) return false;
    }
    return true;
}

std::vector<GUID> tasksThatGoOn(TaskMgr& tasks) {
    std::vector<GUID> goingOn = tasks.news().tasksAtWork();
    std::erase_if(goingOn, [&](const GUID& task) { return canStop(runOf(tasks, task)); });
    return goingOn;
}

/// The engine may also be busy without a task.
bool hasToStayOpen(TaskMgr& tasks) {
    const bool isEngineBusy =
        tasks.news().tasksAtWork().empty() && tasks.activity() >= TaskNews::Activity::works;
    return isEngineBusy || !tasksThatGoOn(tasks).empty();
}

/// As long as that is true.
void tellRefusal(TaskMgr& tasks) {
    const std::u16string product = GetSuite().GetConfig()->GetProductName();
    const std::vector<std::u16string> names = tasks.namesOf(tasksThatGoOn(tasks));
    askWhile([&] { return hasToStayOpen(tasks); }, GetSkinApp().GetMainWindow(),
             names.empty()
                 ? FormatMessage(LoadResString(text::kCloseRefused), {product})
                 : FormatMessage(LoadResString(kCannotStop), {product, joined(names, u"\n")}),
             GetSkinApp().GetAppName(), MB_ICONINFORMATION | MB_OK, {});
}

/// A task that still goes on, though it could be stopped.
std::optional<GUID> firstToStop(TaskMgr& tasks) {
    for (const GUID& task : tasks.news().tasksAtWork()) {
        const HubProgressPane& run = runOf(tasks, task);
        if (run.isShown() && !isStopping(run)) return task;
    }
    return std::nullopt;
}

/// A task whose notice waits for its user, who has nothing else to read at the moment.
std::optional<GUID> firstToHear(TaskMgr& tasks) {
    if (ModalRun::openDialog()) return std::nullopt;
    std::optional<GUID> first;
    for (const TaskNews::Item& item : tasks.news().items()) {
        if (item.isRead || !item.waitsForAnswer() || item.kind == TaskNews::Kind::question)
            continue;
        if (tasks.isInFront(item.task)) return std::nullopt;
        if (!first) first = item.task;
    }
    return first;
}

}  // namespace

bool ClosingStops::arePossible() {
    if (!letShow(tasks_)) return false;
    if (!hasToStayOpen(tasks_)) return true;
    tellRefusal(tasks_);
    return false;
}

bool ClosingStops::areAgreed() {
    while (arePossible()) {
        const auto next = nextToAsk();
        if (!next) return true;
        if (!ask(*next)) return false;
    }
    return false;
}

std::optional<TaskNews::Work> ClosingStops::nextToAsk() const {
    std::vector<TaskNews::Work> open = tasks_.news().workUnderWay();
    std::erase_if(open, [&](const TaskNews::Work& work) {
        return !textAboutStop(work.cost, StoppedBy::closing) ||
               dropped_.contains({work.task, work.cost}) ||
               (work.cost != StopCost::doneAgain && isStopping(runOf(tasks_, work.task)));
    });
    if (open.empty()) return std::nullopt;
    // Those that are the likeliest to keep the program open, before anything is stopped for it.
    return *std::ranges::max_element(open, {}, [&](const TaskNews::Work& work) {
        return std::pair(endsWithProgram(work.cost), work.cost);
    });
}

bool ClosingStops::ask(const TaskNews::Work& work) {
    const GUID& task = work.task;
    if (work.cost == StopCost::doneAgain) {
        const bool agrees = askWhetherToPutOff(work, tasks_.namesOf({task}).at(0));
        if (agrees) drop(work);
        return agrees;
    }
    // Most questions are about "this task".
    if (!tasks_.IsCurrentTask(task) && tasks_.shell().taskList)
        tasks_.shell().taskList->SelectTask(task);
    const bool agrees = tasks_.confirmStop(task, StoppedBy::closing);
    HubProgressPane& run = runOf(tasks_, task);
    // Behind the question it may have ended, or come to where nothing stops it.
    if (!canStop(run)) return true;
    if (!agrees) return false;
    if (const StopCost cost = tasks_.news().stopCost(task); endsWithProgram(cost)) {
        drop({.task = task, .cost = cost});
    } else {
        stopped_.insert(task);
        // Or its schedule, which the next start does again, would be asked about in its place.
        drop({.task = task, .cost = StopCost::doneAgain});
        run.abort();
    }
    return true;
}

void ClosingStops::drop(const TaskNews::Work& work) {
    auto& hold = dropped_[{work.task, work.cost}];
    // What is done again changes no disc, but its task may be about to begin another.
    if (work.cost == StopCost::notBegun) hold = openStopQuestion(runOf(tasks_, work.task));
}

bool endWork(TaskMgr& tasks) {
    tasks.giveUpQuestions();
    const auto isOver = [&] {
        return tasks.news().activity() == TaskNews::Activity::rests && !tasks.news().hasCommands();
    };
    while (!isOver()) {
        // All at once, or the end of one would be the turn of the next.
        while (const auto task = firstToStop(tasks)) tasks.GetTaskUI(*task)->progressPane().abort();
        const auto toHear = firstToHear(tasks);
        // Then the next start tells it.
        if (toHear && !tasks.shell().taskList->SelectTask(*toHear)) return true;
        if (!MessageLoop::runUntil(
                [&] { return isOver() || firstToStop(tasks) || firstToHear(tasks); }))
            return false;
    }
    return true;
}

}  // namespace tovan::launcher
