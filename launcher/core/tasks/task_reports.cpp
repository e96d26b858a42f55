/*
 * Turns four property changes of a task's objects into entries of the news and ignores the others.
 * The values are read back from the bag, so they must be stored before the change is reported.
 */
#include "launcher/core/tasks/task_reports.h"

#include "launcher/core/tasks/task_news.h"
#include "launcher/hubapi/interfaces/task_types.h"

namespace tovan::launcher {

void reportNews(TaskNews& news, NotifierType kind, const GUID& task, const PropBag& bag,
                PropertyId id) {
    using Kind = TaskNews::Kind;
    const auto follow = [&](Kind what, bool holds, std::u16string_view text = {}) {
        holds ? news.tell(task, what, text) : news.takeBack(task, what);
    };
    // The kind is tested too because ids repeat: -996 is kShown of the error pane, but
    // kCanGoForward of the task's UI.
    if (kind == NotifierType::taskUI && id == TPBT_Running) {
        news.setRunning(task, bag.GetBool(TPBT_Running));
    } else if (kind == NotifierType::taskUI && id == TPBT_FlashTask) {
        follow(Kind::call, bag.GetBool(TPBT_FlashTask));
    } else if (kind == NotifierType::errorPane && id == error_prop::kShown) {
        follow(Kind::error, bag.GetBool(error_prop::kShown), bag.GetString(error_prop::kText));
    } else if (kind == NotifierType::completePane && id == complete_prop::kShown) {
        follow(Kind::result, bag.GetBool(complete_prop::kShown),
               bag.GetString(complete_prop::kText));
    }
}

}  // namespace tovan::launcher
