/*
 * At each change of the news, first notes which tasks are at work, then looks for unread results
 * and errors that were not there at the last change. One whose task has neither a command under
 * way nor recent work is recorded as told late.
 */
#include "launcher/testing/late_news.h"

#include <algorithm>

#include "launcher/hubapi/interfaces/task_types.h"
#include "platform/base/text.h"

namespace tovan::launcher {
namespace {

/// Milliseconds between the end of a run and the last word about it.
constexpr DWORD kMoment = 1'000;

}  // namespace

void LateNews::OnNewsChange() {
    noteWork();
    std::vector<TaskNews::Item> now(news_->items().begin(), news_->items().end());
    for (const TaskNews::Item& item : now) {
        const bool tellsOfRun =
            item.kind == TaskNews::Kind::result || item.kind == TaskNews::Kind::error;
        const bool isKnown = item.isRead || std::ranges::any_of(known_, [&](const auto& each) {
                                 return each.task == item.task && each.text == item.text;
                             });
        if (tellsOfRun && !isKnown && !isOfWork(item.task))
            found_.push_back("told late: " + toUtf8(item.text));
    }
    // A late item is thus reported once, as long as it stays in the news.
    known_ = std::move(now);
}

void LateNews::noteWork() {
    std::vector<GUID> now = news_->runningTasks();
    for (const TaskNews::Work& work : news_->workUnderWay()) {
        if (work.cost == StopCost::doneAgain) now.push_back(work.task);
    }
    // The tasks of the last change are stamped too, so the moment counts from the change at which
    // the work was seen to be over. If that is at tick 65000, a result at 65900 is in time and one
    // at 66100 is late.
    for (const auto& tasks : {atWork_, now}) {
        for (const GUID& task : tasks) lastWork_[task] = GetTickCount();
    }
    atWork_ = std::move(now);
}

bool LateNews::isOfWork(const GUID& task) const {
    // Whoever answers one page begins nothing by that, though the next may come up.
    const auto command = news_->commandOf(task);
    if (command && command != CT_Complete_Done && command != CT_Error_Cancel) return true;
    const auto last = lastWork_.find(task);
    // The unsigned difference stays right when the tick count wraps around to 0.
    return last != lastWork_.end() && GetTickCount() - last->second <= kMoment;
}

}  // namespace tovan::launcher
