/*
 * Turns what tasks report into signs for the user: marks, percentages and outcomes in the task
 * list, flashing items, a dot for a button, and lines of text. markInTaskList() handles one
 * property change at a time, while the others read the current state anew at each call. newsDot()
 * and headlines() both pass over news that is read, belongs to a task in front or lies outside
 * `leadsTo`; headlines() also needs a known task and a text.
 */
#include "launcher/frames/task_list/task_marks.h"

#include <algorithm>
#include <map>
#include <ranges>

#include "launcher/core/task_objects/hub_task_ui.h"
#include "launcher/core/tasks/outcome_text.h"
#include "launcher/core/tasks/task_mgr.h"
#include "launcher/frames/task_list/task_list_view.h"
#include "launcher/hubapi/interfaces/added_properties.h"
#include "launcher/hubcontrols/hub_category.h"
#include "launcher/suite_skin/suite_skin.h"
#include "platform/base/format.h"

namespace tovan::launcher {

bool isAtWork(const HubTaskUI& task) {
    return task.progressPane().isShown() || !task.GetString(kDoneAgain).empty();
}

void markInTaskList(TaskListView& list, const HubTaskUI& task, NotifierType kind, PropertyId id) {
    const GUID& guid = task.Get()->guid;
    const HubProgressPane& progress = task.progressPane();
    const std::optional<Outcome> outcome = task.outcome();

    const bool isEnd = (kind == NotifierType::completePane && id == complete_prop::kShown) ||
                       (kind == NotifierType::errorPane && id == error_prop::kShown);
    const bool isOfWork = (kind == NotifierType::progressPane && id == progress_prop::kShown) ||
                          (kind == NotifierType::taskUI && id == kDoneAgain);
    if (isOfWork) {
        // An outcome keeps the mark after the work has ended; without one the mark goes when the
        // work does.
        list.SetTaskMark(guid, isAtWork(task) || outcome);
        // Work without a visible progress pane gets no percentage below, so its mark starts at 0.
        if (isAtWork(task) && !outcome && !progress.isShown()) list.SetTaskValue(guid, 0);
    }
    // Comes after the mark is set: a pane that appears at 40 percent first gives the task its mark
    // and then the 40.
    if (kind == NotifierType::progressPane && progress.isShown()) {
        list.SetTaskValue(guid, progress.GetLong(progress_prop::kPercent));
    } else if (isEnd && outcome) {
        list.SetTaskOutcome(guid, *outcome);
    }
}

void flashCallingTasks(HubCategory& category, TaskMgr& tasks) {
    // The first index without a task ends the loop. Tasks that are not calling go to FlashTask()
    // as well, with false.
    for (int i = 0; const auto task = category.GetItemTaskID(i); ++i) {
        const bool isCalling = tasks.isCalling(*task);
        category.FlashTask(*task, isCalling);
        if (!isCalling) continue;
        // Whoever has only glanced at a result has taken its sign away.
        if (const auto outcome = tasks.GetTaskUI(*task)->outcome())
            category.SetTaskOutcome(*task, *outcome);
    }
}

ref_ptr<BitmapElement> newsDot(TaskMgr& tasks,
                               const std::function<bool(const GUID& task)>& leadsTo) {
    // The most pressing last.
    enum { nothing, good, other, question } most = nothing;
    for (const TaskNews::Item& each : tasks.news().items()) {
        if (each.isRead || tasks.isInFront(each.task) || !leadsTo(each.task)) continue;
        const bool asks = each.kind == TaskNews::Kind::question;
        // The enum's order is the ranking, and also the index into kDots: a success and then a
        // question leave `question`, which is 3 and picks the last name. A new value needs its
        // place in both.
        most = std::max(most, asks ? question : each.isSuccess() ? good : other);
    }
    constexpr std::u16string_view kDots[] = {u"", u"news.good.ebmp", u"news.ebmp",
                                             u"news.question.ebmp"};
    return most == nothing ? nullptr : mainSkin()->findBitmap(kDots[most]);
}

std::vector<std::u16string> headlines(TaskMgr& tasks,
                                      const std::function<bool(const GUID& task)>& leadsTo) {
    // Kinds come out in descending order, and entries of one kind in the order they went in. As
    // the news is read from its end, the later of two equals stands first.
    std::multimap<TaskNews::Kind, std::u16string, std::greater<>> found;
    for (const TaskNews::Item& each : tasks.news().items() | std::views::reverse) {
        const FullTaskElement* const task = tasks.GetFullTaskElement(each.task);
        if (!task || each.isRead || each.text.empty() || tasks.isInFront(each.task) ||
            !leadsTo(each.task))
            continue;
        found.emplace(each.kind,
                      format(u"%s: %s", task->displayName, outcomeText(each.text).headline));
    }
    const auto lines = found | std::views::values;
    return {lines.begin(), lines.end()};
}

}  // namespace tovan::launcher
