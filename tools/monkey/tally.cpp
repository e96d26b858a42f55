/*
 * Watches the state of every task and counts its changes. look() samples each task and feeds three
 * flags into the Edges of its name, which count only a change from false to true. The queries read
 * the last sample, so they are only as fresh as the last look().
 */
#include "tools/monkey/tally.h"

#include <algorithm>
#include <cstdio>

#include "launcher/core/task_objects/hub_task_ui.h"
#include "platform/base/text.h"

namespace tovan::monkey {

using namespace launcher;

std::vector<const TaskElement*> tasksOf(const TaskMgr& tasks) {
    std::vector<const TaskElement*> all;
    for (const CategoryTasks& category : tasks.categories()) {
        all.insert(all.end(), category.tasks.begin(), category.tasks.end());
    }
    return all;
}

void Tally::look(const TaskMgr& tasks) {
    for (const TaskElement* task : tasksOf(tasks)) {
        const HubTaskUI* const ui = tasks.FindTaskInfo(task->guid)->taskUI.get();
        Runs& runs = runs_[task->windowName];
        // A task without a UI counts as not running. Samples of false, true, true, false, true
        // make two runs.
        runs.begun.see(ui && ui->GetBool(TPBT_Running));
        runs.completed.see(ui && ui->completePane().isShown());
        if (runs.failed.see(ui && ui->errorPane().isShown())) {
            const std::u16string text = ui->errorPane().GetString(error_prop::kText);
            // Without a line break find() gives npos, and the whole text is printed.
            std::printf("error pane: %s\n", toUtf8(text.substr(0, text.find(u'\n'))).c_str());
        }
    }
}

bool Tally::isRunning(const TaskElement& task) const {
    // A task that look() hasn't met yet counts as not running.
    const auto runs = runs_.find(task.windowName);
    return runs != runs_.end() && runs->second.begun.last;
}

bool Tally::isAnyRunning() const {
    return std::ranges::any_of(runs_, [](const auto& task) { return task.second.begun.last; });
}

void Tally::print() const {
    for (const auto& [task, runs] : runs_) {
        if (runs.begun.count + runs.failed.count == 0) continue;
        std::printf("%s: %d runs, %d completed, %d errors shown\n", toUtf8(task).c_str(),
                    runs.begun.count, runs.completed.count, runs.failed.count);
    }
}

}  // namespace tovan::monkey
