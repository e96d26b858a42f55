#pragma once

#include <functional>
#include <list>
#include <map>
#include <optional>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include "launcher/core/subscription.h"
#include "launcher/core/tasks/stop_cost.h"
#include "platform/base/guid.h"
#include "platform/base/time.h"

namespace tovan::launcher {

/// In the place of a task: what belongs to the launcher itself is wherever its user is.
inline constexpr GUID kLauncherItself{};

/// What each task has to tell, and whether it works. The side bar, the small window, closing,
/// logging off and the next start all read it here, and keep nothing of it themselves.
///
/// News stays until somebody has seen it, and is read in any order.
class TaskNews {
  public:
    /// The most pressing last.
    enum class Kind {
        /// What its last run has achieved.
        result,
        /// The task wants to be looked at; its window says why.
        call,
        /// Why its last run has failed.
        error,
        /// Waits for an OK.
        notice,
        /// A notice of how the task's work has ended. It may stay running until the OK, but nothing
        /// is left to cut off.
        lastWord,
        /// Waits for a decision.
        question,
    };
    /// Where somebody who comes to the task finds a result or a failure.
    enum class Place {
        onPage,
        /// Its pane has gone before anybody has seen it, so the launcher shows it once more.
        leftOver,
        /// The task shows something else, and this when its turn comes.
        behindPage,
    };
    struct Item {
        GUID task;
        Kind kind = Kind::result;
        std::u16string text;
        bool isRead = false;
        Place place = Place::onPage;
        /// Of a result: something is missing.
        bool isIncomplete = false;
        /// It was marked when its user began to close the program.
        bool isPassedOver = false;
        /// When there was something new to see of it.
        DWORD since = GetTickCount();
        /// That, or the mark that leads there, was before its user long enough. So they have left
        /// it knowingly, and it need not call them.
        bool isKnown = false;
        /// Of a notice or a question: its user has clicked beside its dialog, which comes back when
        /// they are free.
        bool isPutOff = false;
        /// They have closed the program over that dialog, so it takes its OK and goes.
        bool isTaken = false;
        /// Its number if it is a report, which stays here, read or not, as long as its task keeps
        /// it; else 0.
        int report = 0;

        bool waitsForAnswer() const { return kind >= Kind::notice; }
        /// What waits for an answer has a dialog of its own, which may still have to come.
        bool isOnPage() const { return !waitsForAnswer() && place == Place::onPage; }
        /// Who never reads it has lost nothing.
        bool isSuccess() const { return kind == Kind::result && !isIncomplete; }
    };

    /// The last is the one that matters most.
    enum class Activity {
        rests,
        /// For an answer, whether in the middle of its work or not, or to begin.
        waits,
        works,
        /// A stop would spoil that.
        writesDisc,
    };

    /// What a task does for somebody, or has yet to do.
    struct Work {
        GUID task;
        /// Which it is of several, such as a folder. Empty when the task says no more.
        std::u16string name;
        /// If it ends now.
        StopCost cost;
    };

    class Listener {
      public:
        /// Anything about any task has changed, or another is on the screen.
        virtual void OnNewsChange() = 0;

      protected:
        ~Listener() = default;
    };

    /// A notice or a question, from the moment when the task has it until it is answered or
    /// withdrawn.
    class Asking;
    /// What its user has told a task to do, from the click until the call has returned. That may
    /// wait for a disk meanwhile, and no second command can begin before.
    class Command;

    Subscription add(Listener& listener) { return listeners_.add(listener); }

    // What tasks report. Notices and questions are told by an Asking.
    void setRunning(const GUID& task, bool runs);
    void setStopCost(const GUID& task, StopCost cost) { note(work_[task].cost, cost); }
    void setWorkName(const GUID& task, std::u16string_view name) {
        note(work_[task].name, std::u16string(name));
    }
    /// All that it was asked for beside what it does now, by their names.
    void setStillToDo(const GUID& task, std::vector<std::u16string> names) {
        note(work_[task].stillToDo, std::move(names));
    }
    /// All that it does and the next start does again by itself, by their names.
    void setDoneAgain(const GUID& task, std::vector<std::u16string> names) {
        note(work_[task].doneAgain, std::move(names));
    }
    /// All that it takes up again once somebody comes there, by their names.
    void setComesAgain(const GUID& task, std::vector<std::u16string> names) {
        note(work_[task].comesAgain, std::move(names));
    }
    /// In the place of what the text repeats.
    void tell(const GUID& task, Kind kind, std::u16string_view text = {},
              bool isIncomplete = false);
    /// It holds no longer.
    void takeBack(const GUID& task, Kind kind);
    /// The task shows it no longer, and may have done so to somebody.
    void takeDown(const GUID& task, Kind kind, bool isSeen);

    // A report tells how a run has ended, whatever its task shows by then. The task keeps it, and
    // puts it on its page.
    int addReport(const GUID& task, Kind kind, std::u16string_view text, bool isIncomplete,
                  bool isRead);
    void putOnPage(int report);
    bool isReportRead(int report) const;
    void dropReport(int report);
    /// Whether the page of the task is made of them.
    bool showsReports(const GUID& task) const;
    /// Whether one that nobody has read is not on it.
    bool hidesReports(const GUID& task) const;

    /// Somebody has seen all that the task shows.
    void setRead(const GUID& task);
    /// The program has been before its user long enough to read what was there by then: the marks,
    /// the open dialog and, if nothing covers that, the page of this task.
    void noteInSight(const std::optional<GUID>& page);
    /// Whether there is anything that its user cannot have seen yet.
    bool hasUnknown() const;
    /// Its user closes the program. If they have a notice open before them, and had the time to
    /// see it, they have read it, and that is its OK. False when there is none.
    bool takeNotice(DWORD now = GetTickCount());
    /// Whether that has yet to go, and with it whatever it held up.
    bool isTakingNotice() const;
    /// Its user begins to close the program, and could have gone to every success that is marked.
    void notePassedOver();
    /// They have closed it. What has ended since they began to, they cannot know.
    void dropPassedOver();
    /// That task is on the screen, or none. Only those behind it call for their user.
    void noteSwitch(const std::optional<GUID>& inFront) {
        inFront_ = inFront;
        changed();
    }
    /// From a log-off on, also a refused one, unless the session goes on: the program ends as soon
    /// as nothing holds it up, so nobody has the time to read what still comes.
    void setSessionEnding(bool ends) { note(isSessionEnding_, ends); }
    bool isSessionEnding() const { return isSessionEnding_; }

    /// The oldest first.
    const std::list<Item>& items() const { return items_; }
    bool hasUnread(const GUID& task) const;
    /// What the task has to show again; null when there is nothing.
    const Item* firstLeftOver(const GUID& task) const;
    /// The task with the most pressing of all that is unread.
    std::optional<GUID> mostPressing() const;
    /// The task that somebody has to see before the program may end: with unread news of what is
    /// missing, or in the middle of work that waits for an answer. Other questions and calls come
    /// again at a start, and the `stopped` ones are heard on the way out.
    std::optional<GUID> holdsUpTheEnd(const std::set<GUID>& stopped = {}) const;

    /// Whether it needs its project as it is.
    bool isAtWork(const GUID& task) const {
        return running_.contains(task) || commands_.contains(task);
    }
    /// Whether its user has yet to answer it.
    bool waitsForAnswer(const GUID& task) const;
    /// Whether that takes a decision.
    bool asks(const GUID& task) const;
    /// What the task is carrying out.
    std::optional<LONG> commandOf(const GUID& task) const;
    bool hasCommands() const { return !commands_.empty(); }
    Activity activity(const GUID& task) const;
    /// Of its work as it is now.
    StopCost stopCost(const GUID& task) const;
    /// Of all tasks together: they work as long as one does, and write as long as one does.
    Activity activity() const;
    /// Those that run or carry out a command, and wait for no answer.
    std::vector<GUID> tasksAtWork() const;
    /// Those in the middle of their work, also while they wait for an answer.
    std::vector<GUID> unfinishedTasks() const;
    /// What the end of the program would cut off, each with its cost, whether or not a task has it
    /// on the screen.
    std::vector<Work> workUnderWay() const;
    /// What they do, and what they have yet to begin.
    std::vector<Work> unfinishedWork() const;
    /// All that the next start has to tell, each with its task: what nobody has seen, questions
    /// aside.
    std::vector<std::pair<GUID, std::u16string>> unseen() const;
    std::vector<GUID> runningTasks() const { return {running_.begin(), running_.end()}; }

  private:
    template <class Condition>
    std::optional<GUID> mostPressing(const Condition& condition) const;
    void changed() const;
    /// Behind a page that its user has before them, where no mark leads to it.
    bool isHidden(const Item& item) const {
        return item.place == Place::behindPage && item.task == inFront_;
    }
    void markRead(const std::function<bool(const Item&)>& isMeant);
    template <class Value>
    void note(Value& known, Value now) {
        if (known == now) return;
        known = std::move(now);
        changed();
    }

    struct TaskWork {
        StopCost cost = StopCost::work;
        std::u16string name;
        std::vector<std::u16string> stillToDo;
        std::vector<std::u16string> doneAgain;
        std::vector<std::u16string> comesAgain;
    };

    std::list<Item> items_;
    std::set<GUID> running_;
    std::map<GUID, TaskWork> work_;
    std::map<GUID, LONG> commands_;
    std::optional<GUID> inFront_;
    int lastReport_ = 0;
    bool isSessionEnding_ = false;
    Subscribers<Listener> listeners_;
};

class [[nodiscard]] TaskNews::Asking {
  public:
    Asking(TaskNews& news, const GUID& task, Kind kind, std::u16string_view text = {});
    Asking(const Asking&) = delete;
    ~Asking();

    /// Whether its dialog is on the screen, or was put off.
    void setShown(bool isShown);
    bool isTaken() const { return item_->isTaken; }

  private:
    TaskNews& news_;
    const std::list<Item>::iterator item_;
};

class [[nodiscard]] TaskNews::Command {
  public:
    /// The task has none yet.
    Command(TaskNews& news, const GUID& task, LONG command)
        : news_(news), place_(news.commands_.emplace(task, command).first) {}
    Command(const Command&) = delete;
    ~Command() { news_.commands_.erase(place_); }

  private:
    TaskNews& news_;
    const std::map<GUID, LONG>::iterator place_;
};

}  // namespace tovan::launcher
