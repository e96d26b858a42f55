/*
 * Keeps what tasks and the launcher itself have to say as items of a single list. From it and from
 * the records of runs, commands and work it answers what is unread, what is going on and what
 * holds up the end of the program. News comes in by tell, reports by addReport and dialogs by an
 * Asking, which has its item for as long as it lives. Plain news is erased once it is read, while
 * a report is just marked until dropReport removes it. Listeners hear that something has changed,
 * not what, and have to ask again.
 */
#include "launcher/core/tasks/task_news.h"

#include <algorithm>
#include <iterator>
#include <utility>

#include "platform/base/text.h"
#include "platform/window/reading_time.h"

namespace tovan::launcher {

void TaskNews::changed() const {
    listeners_.forEach([](Listener& each) { each.OnNewsChange(); });
}

// What tasks report

void TaskNews::setRunning(const GUID& task, bool runs) {
    // Both calls tell whether the set has changed, so a repeated start or stop doesn't reach the
    // listeners.
    const bool isNew = runs ? running_.insert(task).second : running_.erase(task) > 0;
    if (isNew) changed();
}

void TaskNews::tell(const GUID& task, Kind kind, std::u16string_view text, bool isIncomplete) {
    // A new text replaces older news of the same task and kind that it contains: "Done" gives way
    // to "Done: 3 files", but in the opposite order both stay. An identical text is replaced too
    // and becomes a fresh item at the end of the list.
    std::erase_if(items_, [&](const Item& each) {
        return each.task == task && each.kind == kind && !each.report &&
               text.find(each.text) != text.npos;
    });
    items_.push_back(
        {.task = task, .kind = kind, .text = std::u16string(text), .isIncomplete = isIncomplete});
    changed();
}

void TaskNews::takeBack(const GUID& task, Kind kind) {
    const auto isMeant = [&](const Item& each) {
        return each.task == task && each.kind == kind && !each.report;
    };
    if (std::erase_if(items_, isMeant) > 0) changed();
}

// The order matters. Reports go behind the page first, so that setRead, which takes just what is
// on the page, doesn't count them as read. With isSeen it then erases the plain news there, of
// every kind and not only of this one. What remains of this kind is left over. A mere change of
// place calls no listener.
void TaskNews::takeDown(const GUID& task, Kind kind, bool isSeen) {
    const auto isMeant = [&](const Item& each) { return each.task == task && each.kind == kind; };
    // The task knows which of its reports were answered, and lets go of those.
    for (Item& each : items_) {
        if (isMeant(each) && each.report) each.place = Place::behindPage;
    }
    if (isSeen) setRead(task);
    for (Item& each : items_) {
        if (isMeant(each) && !each.report) each.place = Place::leftOver;
    }
}

void TaskNews::markRead(const std::function<bool(const Item&)>& isMeant) {
    bool isNew = false;
    for (auto each = items_.begin(); each != items_.end();) {
        // Steps on before the erasure, which makes the iterator of the erased item invalid.
        const auto item = each++;
        if (item->isRead || !isMeant(*item)) continue;
        isNew = true;
        if (item->report)
            item->isRead = item->isKnown = true;
        else
            items_.erase(item);
    }
    if (isNew) changed();
}

void TaskNews::setRead(const GUID& task) {
    markRead([&](const Item& each) { return each.task == task && each.isOnPage(); });
}

void TaskNews::noteInSight(const std::optional<GUID>& page) {
    // Known is weaker than read: it covers the items of all tasks, not just those of the page, and
    // is never withdrawn here.
    for (Item& each : items_) each.isKnown |= canBeRead(each.since) && !isHidden(each);
    // Without a page nothing is marked, because no task equals an empty optional.
    markRead([&](const Item& each) {
        return each.task == page && each.isOnPage() && canBeRead(each.since);
    });
}

bool TaskNews::hasUnknown() const {
    return !std::ranges::all_of(items_, &Item::isKnown);
}

bool TaskNews::takeNotice(DWORD now) {
    constexpr DWORD kNoticing = 500;
    // The click that closes the program has put off the dialog that was open, the last to come up.
    Item* open = nullptr;
    for (Item& each : items_) {
        const bool isInFront = each.task == kLauncherItself || each.task == inFront_;
        // With >= the later item in the list wins when two came up in the same tick.
        if (each.isPutOff && isInFront && (!open || each.since >= open->since)) open = &each;
    }
    // A question cannot be settled by a look at it, and no older notice is tried in its place.
    // With since at 1000, a click at 1499 is too early and one at 1500 is not. The unsigned
    // difference stays right when the tick count wraps: from 0xFFFFFF00 to 0x00000100 it is 512.
    if (!open || open->kind == Kind::question || now - open->since < kNoticing) return false;
    open->isPutOff = false;
    open->isTaken = open->isRead = true;
    changed();
    return true;
}

bool TaskNews::isTakingNotice() const {
    return std::ranges::any_of(items_, &Item::isTaken);
}

void TaskNews::notePassedOver() {
    // Sets the flag anew for each item, also back to false. dropPassedOver thus goes by what was
    // in sight at this moment, not by what is in sight when it is called.
    for (Item& each : items_) each.isPassedOver = each.isSuccess() && !isHidden(each);
}

void TaskNews::dropPassedOver() {
    markRead([](const Item& each) { return each.isPassedOver; });
}

// Reports

int TaskNews::addReport(const GUID& task, Kind kind, std::u16string_view text, bool isIncomplete,
                        bool isRead) {
    // Elsewhere a report other than 0 tells reports from plain news, so the counter is raised
    // before its value is used.
    items_.push_back({.task = task,
                      .kind = kind,
                      .text = std::u16string(text),
                      .isRead = isRead,
                      .place = Place::behindPage,
                      .isIncomplete = isIncomplete,
                      .isKnown = isRead,
                      .report = ++lastReport_});
    // Copied before the listeners are called, as one of them may add a report and so raise the
    // counter.
    const int added = lastReport_;
    changed();
    return added;
}

void TaskNews::putOnPage(int report) {
    const auto item = std::ranges::find(items_, report, &Item::report);
    if (item == items_.end() || item->isOnPage()) return;
    item->place = Place::onPage;
    // The time to read it starts now, not when it was added. Unless it has been read already, it
    // also counts as unknown again.
    item->since = GetTickCount();
    item->isKnown = item->isRead;
    changed();
}

bool TaskNews::isReportRead(int report) const {
    const auto item = std::ranges::find(items_, report, &Item::report);
    // A number that isn't found counts as read, so nobody goes on waiting for a report that has
    // been dropped.
    return item == items_.end() || item->isRead;
}

// The number has to be one from addReport: 0 would match plain news and erase all of it.
void TaskNews::dropReport(int report) {
    if (std::erase_if(items_, [&](const Item& each) { return each.report == report; }) > 0)
        changed();
}

bool TaskNews::showsReports(const GUID& task) const {
    return std::ranges::any_of(items_, [&](const Item& each) {
        return each.task == task && each.report && each.isOnPage();
    });
}

bool TaskNews::hidesReports(const GUID& task) const {
    return std::ranges::any_of(items_, [&](const Item& each) {
        return each.task == task && each.place == Place::behindPage && !each.isRead;
    });
}

// What everybody may know

bool TaskNews::hasUnread(const GUID& task) const {
    return std::ranges::any_of(items_,
                               [&](const Item& each) { return each.task == task && !each.isRead; });
}

const TaskNews::Item* TaskNews::firstLeftOver(const GUID& task) const {
    const auto found = std::ranges::find_if(items_, [&](const Item& each) {
        return each.task == task && each.place == Place::leftOver;
    });
    return found == items_.end() ? nullptr : &*found;
}

// The order of the enumerators of Kind is the order of urgency, so a new kind needs the right
// place among them. Among equals the earliest item wins, because only a greater kind replaces the
// one found.
template <class Condition>
std::optional<GUID> TaskNews::mostPressing(const Condition& condition) const {
    const Item* found = nullptr;
    for (const Item& each : items_) {
        if (condition(each) && (!found || each.kind > found->kind)) found = &each;
    }
    return found ? std::optional(found->task) : std::nullopt;
}

std::optional<GUID> TaskNews::mostPressing() const {
    return mostPressing([](const Item& each) { return !each.isRead; });
}

std::optional<GUID> TaskNews::holdsUpTheEnd(const std::set<GUID>& stopped) const {
    return mostPressing([&](const Item& each) {
        if (each.task == kLauncherItself || stopped.contains(each.task)) return false;
        // Counts for as long as its task runs, whether or not it has been read.
        if (each.kind == Kind::question) return running_.contains(each.task);
        // The task cannot show it as long as a run has its page, so the next start tells it.
        if (each.place != Place::onPage && running_.contains(each.task)) return false;
        // An unread error behind the page is thus ignored during a run of its task and holds up
        // the end once the run is over.
        return each.kind != Kind::call && !each.isSuccess() && !each.isRead;
    });
}

std::optional<LONG> TaskNews::commandOf(const GUID& task) const {
    const auto found = commands_.find(task);
    return found == commands_.end() ? std::nullopt : std::optional(found->second);
}

bool TaskNews::waitsForAnswer(const GUID& task) const {
    return std::ranges::any_of(
        items_, [&](const Item& each) { return each.task == task && each.waitsForAnswer(); });
}

bool TaskNews::asks(const GUID& task) const {
    return std::ranges::any_of(
        items_, [&](const Item& each) { return each.task == task && each.kind == Kind::question; });
}

TaskNews::Activity TaskNews::activity(const GUID& task) const {
    // Comes first, since an open question makes even a running task wait, and a task can ask
    // without a run.
    if (waitsForAnswer(task)) return Activity::waits;
    if (!running_.contains(task)) return Activity::rests;
    const StopCost cost = stopCost(task);
    if (cost == StopCost::notBegun) return Activity::waits;
    return cost == StopCost::disc ? Activity::writesDisc : Activity::works;
}

StopCost TaskNews::stopCost(const GUID& task) const {
    const auto found = work_.find(task);
    // A running task without a record counts as ordinary work and so gives Activity::works.
    return found == work_.end() ? StopCost::work : found->second.cost;
}

TaskNews::Activity TaskNews::activity() const {
    const bool waits = std::ranges::any_of(items_, [](const Item& each) {
        return each.task != kLauncherItself && each.waitsForAnswer();
    });
    Activity most = waits ? Activity::waits : Activity::rests;
    // std::max goes by the order of the enumerators, which therefore has to lead from the least
    // activity to the greatest.
    for (const GUID& task : running_) most = std::max(most, activity(task));
    return most;
}

std::vector<GUID> TaskNews::tasksAtWork() const {
    // The set holds a task with both a run and a command just once. One that waits for an answer
    // is taken out again, even if it runs.
    std::set<GUID> tasks = running_;
    for (const auto& [task, command] : commands_) tasks.insert(task);
    std::erase_if(tasks, [this](const GUID& task) { return waitsForAnswer(task); });
    return {tasks.begin(), tasks.end()};
}

// A task that has said its last word is no longer unfinished, even while it is still entered as
// running.
std::vector<GUID> TaskNews::unfinishedTasks() const {
    const auto isOver = [this](const GUID& task) {
        return std::ranges::any_of(items_, [&](const Item& each) {
            return each.task == task && each.kind == Kind::lastWord;
        });
    };
    std::vector<GUID> unfinished;
    std::ranges::remove_copy_if(running_, std::back_inserter(unfinished), isOver);
    return unfinished;
}

std::vector<TaskNews::Work> TaskNews::workUnderWay() const {
    std::vector<Work> underWay;
    for (const GUID& task : tasksAtWork()) underWay.push_back({task, {}, stopCost(task)});
    // A task can get a second entry here. If it runs A and has A and B in doneAgain, the first
    // loop enters its run and this one enters B.
    for (const auto& [task, work] : work_) {
        std::vector<std::u16string> behind = work.doneAgain;
        // Who watches one is asked about that itself.
        if (running_.contains(task)) std::erase(behind, work.name);
        if (!behind.empty()) underWay.push_back({task, joined(behind, u"\n"), StopCost::doneAgain});
    }
    return underWay;
}

std::vector<TaskNews::Work> TaskNews::unfinishedWork() const {
    std::vector<Work> unfinished;
    for (const GUID& task : unfinishedTasks()) {
        const auto known = work_.find(task);
        // A running task without a record gets an entry with an empty name, because nothing says
        // that its work comes again.
        const TaskWork work = known == work_.end() ? TaskWork() : known->second;
        // What comes again makes up for all but the disc that it was writing.
        const bool comesAgain = std::ranges::count(work.comesAgain, work.name) > 0 ||
                                std::ranges::count(work.doneAgain, work.name) > 0;
        if (!comesAgain || work.cost == StopCost::disc)
            unfinished.push_back({task, work.name, work.cost});
    }
    // Here the names come from the records, so tasks that aren't running are covered too. A
    // current work that is in comesAgain gets one entry, from this loop, or two if it was writing
    // a disc. Names in doneAgain get none here.
    for (const auto& [task, work] : work_) {
        for (const std::u16string& name : work.stillToDo)
            unfinished.push_back({task, name, StopCost::notBegun});
        for (const std::u16string& name : work.comesAgain)
            unfinished.push_back({task, name, StopCost::comesAgain});
    }
    return unfinished;
}

std::vector<std::pair<GUID, std::u16string>> TaskNews::unseen() const {
    std::vector<std::pair<GUID, std::u16string>> unseen;
    for (const Item& item : items_) {
        // The last word may vanish from the screen before anybody has read it to its end.
        const bool isHeard = item.isRead && item.kind != Kind::lastWord;
        // Questions are left out. An unread error is given, a call that has been read is not, and
        // a last word is given in either case.
        if (item.kind != Kind::question && !isHeard) unseen.emplace_back(item.task, item.text);
    }
    return unseen;
}

// Questions

TaskNews::Asking::Asking(TaskNews& news, const GUID& task, Kind kind, std::u16string_view text)
    : news_(news),
      item_(news.items_.insert(news.items_.end(), {task, kind, std::u16string(text)})) {
    news_.changed();
}

// The TaskNews has to outlive the Asking, which changes or erases its item there.
TaskNews::Asking::~Asking() {
    const bool isOfTask = item_->task != kLauncherItself;
    if (news_.isSessionEnding_ && isOfTask && item_->kind != Kind::question) {
        // The end of the session closes notices, whether or not somebody has read them.
        item_->kind = Kind::error;
        // As unread and left over, the notice is still found by firstLeftOver and unseen after its
        // dialog has gone.
        item_->isRead = false;
        item_->place = Place::leftOver;
    } else {
        news_.items_.erase(item_);
    }
    news_.changed();
}

void TaskNews::Asking::setShown(bool isShown) {
    // For a dialog, isRead means that it is on the screen, so it turns unread again when it is put
    // off. A repeated call with the same value does nothing and doesn't restart the time that
    // takeNotice measures.
    if (std::exchange(item_->isRead, isShown) == isShown) return;
    item_->isPutOff = !isShown;
    if (isShown) {
        item_->since = GetTickCount();
        item_->isKnown = false;
    }
    news_.changed();
}

}  // namespace tovan::launcher
