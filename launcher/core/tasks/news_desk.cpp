#include "launcher/core/tasks/news_desk.h"

#include <algorithm>

#include "launcher/core/suite.h"
#include "launcher/core/task_objects/hub_task_ui.h"
#include "launcher/core/tasks/task_mgr.h"
#include "launcher/hubapi/interfaces/added_properties.h"
#include "platform/base/text.h"
#include "platform/window/input.h"
#include "platform/window/message_loop.h"
#include "platform/window/reading_time.h"
#include "platform/window/window.h"

namespace tovan::launcher {
namespace {

using Kind = TaskNews::Kind;

// Milliseconds.
constexpr DWORD kLooking = 250;
constexpr DWORD kNoticing = 500;

std::vector<std::u16string> linesOf(const std::u16string& text) {
    const auto lines = split(text, u"\n");
    return {lines.begin(), lines.end()};
}

}  // namespace

NewsDesk::NewsDesk(TaskMgr& tasks) : tasks_(tasks), listening_(tasks.news().add(*this)) {}

// From the plug-ins

void NewsDesk::follow(NotifierType kind, const GUID& task, const PropBag& bag, PropertyId id) {
    if (kind == NotifierType::taskUI && id == TPBT_Running) {
        tasks_.news().setRunning(task, bag.GetBool(TPBT_Running));
    } else if (kind == NotifierType::taskUI && id == TPBT_FlashTask) {
        const bool calls = bag.GetBool(TPBT_FlashTask);
        calls ? tasks_.news().tell(task, Kind::call) : tasks_.news().takeBack(task, Kind::call);
    } else if (kind == NotifierType::taskUI && id == kWorkName) {
        tasks_.news().setWorkName(task, bag.GetString(kWorkName));
    } else if (kind == NotifierType::taskUI && id == kStillToDo) {
        tasks_.news().setStillToDo(task, linesOf(bag.GetString(kStillToDo)));
    } else if (kind == NotifierType::taskUI && id == kComesAgain) {
        tasks_.news().setComesAgain(task, linesOf(bag.GetString(kComesAgain)));
    } else if (kind == NotifierType::taskUI && id == kDoneAgain) {
        tasks_.news().setDoneAgain(task, linesOf(bag.GetString(kDoneAgain)));
    } else if (kind == NotifierType::progressPane &&
               (id == progress_prop::kFlags || id == progress_prop::kShown)) {
        tasks_.news().setStopCost(task, stopCostOf(bag.GetLong(progress_prop::kFlags)));
    } else if (kind == NotifierType::progressPane && id == progress_prop::kAwaitsAnswer) {
        // Its user has seen the question, but need not know that the run waits for them.
        if (bag.GetBool(progress_prop::kAwaitsAnswer))
            stopQuestions_.try_emplace(task, tasks_.news(), task, Kind::question,
                                       bag.GetString(progress_prop::kStopQuestion));
        else
            stopQuestions_.erase(task);
    } else if (kind == NotifierType::errorPane && id == error_prop::kShown) {
        followOutcome(Kind::error, task, bag.GetBool(error_prop::kShown),
                      bag.GetString(error_prop::kText));
    } else if (kind == NotifierType::completePane && id == complete_prop::kShown) {
        followOutcome(Kind::result, task, bag.GetBool(complete_prop::kShown),
                      bag.GetString(complete_prop::kText),
                      outcomeOf(bag.GetLong(complete_prop::kFlags)) == Outcome::incomplete);
    } else if (kind == NotifierType::errorPane && id == error_prop::kText) {
        if (bag.GetString(error_prop::kText).empty()) tasks_.news().takeBack(task, Kind::error);
    } else if (kind == NotifierType::completePane && id == complete_prop::kText) {
        if (bag.GetString(complete_prop::kText).empty()) tasks_.news().takeBack(task, Kind::result);
    }
}

void NewsDesk::followOutcome(Kind kind, const GUID& task, bool isShown, std::u16string_view text,
                             bool isIncomplete) {
    // Who answers a pane at once has seen it too.
    if (!isShown) return tasks_.news().takeDown(task, kind, isInSight(task));
    if (!tasks_.news().showsReports(task)) tasks_.news().tell(task, kind, text, isIncomplete);
}

// To somebody

void NewsDesk::OnNewsChange() {
    lastChange_ = GetTickCount();
    if (!isSomebodyHere()) callUser();
    watch();
}

void NewsDesk::callUser() const {
    if (tasks_.news().hasUnknown()) FlashWindow(GetSuite().GetMainWindow());
}

void NewsDesk::watch() {
    noteSight();
    const bool hasNews = tasks_.news().hasUnknown() || isCurrentUnread() || hidesFailure();
    if (isWatching_ || !hasNews) return;
    isWatching_ = true;
    if (!later_) later_.emplace();
    later_->later(kLooking, [this] { look(); });
}

void NewsDesk::look() {
    isWatching_ = false;
    noteSight();
    const HubTaskUI* const current = tasks_.GetCurrentTaskUI();
    if (hidesFailure()) {
        leaveSmallWindow();
    } else if (!sight_.isSomebodyHere) {
        // Who is called back finds there why.
        if (current && tasks_.news().hidesReports(current->Get()->guid))
            tasks_.NotifyCurrentTask(prop::kReportsWanted);
    } else if (!tasks_.news().isSessionEnding()) {
        if (canBeRead(since_)) tasks_.news().noteInSight(sight_.page);
        if (current && isPageNoticed(since_) && current->IsNoPaneShowing()) showLeftOver();
    }
    watch();
}

void NewsDesk::leaveSmallWindow() {
    // Whatever keeps the window disabled belongs to it, and would go on without it.
    const bool isInUse = GetSuite().IsMainWindowDisabled() || isUserOccupied();
    if (isInUse || IsIconic(GetSuite().GetMainWindow())) return;
    if (const auto& list = tasks_.shell().taskList)
        list->SelectTask(tasks_.GetCurrentTaskElement()->guid);
}

void NewsDesk::showLeftOver() {
    const HubTaskUI* const task = tasks_.GetCurrentTaskUI();
    const auto* const found = task ? tasks_.news().firstLeftOver(task->Get()->guid) : nullptr;
    if (!found || task->progressPane().isShown()) return;
    // The run is long over, so nothing can be done about it but to know. The pane tells it anew.
    const TaskNews::Item item = *found;
    if (item.kind == Kind::error) {
        task->errorPane().put_Flags(EFT_ShowCancel);
        task->errorPane().put_Text(item.text);
        task->errorPane().Show(true);
    } else {
        task->completePane().put_Flags(item.isIncomplete ? CFT_ShowDone | CFT_Incomplete
                                                         : CFT_ShowDone);
        task->completePane().put_Text(item.text);
        task->completePane().Show(true);
    }
}

void NewsDesk::noteClosing() {
    noteSight();
    // The small window lies beside what they do, whether or not they have ever clicked on it.
    const bool isNoticed = isPageNoticed(tasks_.isMiniMode() ? lastChange_ : since_);
    if (isNoticed && !tasks_.news().isSessionEnding()) tasks_.news().setRead(*sight_.page);
}

void NewsDesk::noteSight() {
    const TaskElement* const current = tasks_.GetCurrentTaskElement();
    Sight now{.isSomebodyHere = isSomebodyHere()};
    if (current && isInSight(current->guid)) now.page = current->guid;
    if (now == sight_) return;
    const bool haveLeft = sight_.isSomebodyHere && !now.isSomebodyHere;
    sight_ = now;
    since_ = GetTickCount();
    if (haveLeft) callUser();
}

bool NewsDesk::isPageNoticed(DWORD inSightSince) const {
    const DWORD now = GetTickCount();
    return sight_.page && now - inSightSince >= kNoticing && now - lastChange_ >= kNoticing;
}

bool NewsDesk::isSomebodyHere() {
    return GetForegroundWindow() && !IsIconic(GetSuite().GetMainWindow());
}

bool NewsDesk::isInSight(const GUID& task) const {
    const HWND frame = GetSuite().GetMainWindow();
    return tasks_.isInFront(task) && !hidesFailure() && GetForegroundWindow() == frame &&
           !IsIconic(frame);
}

bool NewsDesk::hidesFailure() const {
    const HubTaskUI* const current = tasks_.GetCurrentTaskUI();
    return tasks_.isMiniMode() && current && current->errorPane().isShown();
}

bool NewsDesk::isCurrentUnread() const {
    const TaskElement* const current = tasks_.GetCurrentTaskElement();
    return current && std::ranges::any_of(tasks_.news().items(), [&](const auto& each) {
               return each.task == current->guid && !each.waitsForAnswer() && !each.isRead;
           });
}

}  // namespace tovan::launcher
