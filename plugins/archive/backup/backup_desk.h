#pragma once

#include <deque>
#include <list>

#include "launcher/hubapi/interfaces/added_properties.h"
#include "platform/window/message_window.h"
#include "plugins/archive/backup/agenda.h"
#include "plugins/archive/backup/awaited_disks.h"
#include "plugins/archive/backup/backup_run.h"
#include "plugins/archive/backup/news.h"
#include "plugins/archive/backup/schedules/schedule_messages.h"
#include "plugins/framework/waiting_pane.h"

namespace tovan::ferrow {

/// Has backups made, by hand and by schedule, and tells how they have ended. It needs no form.
/// Whose turn it is, and who has the panes, stands in the agenda, what is still to be read in the
/// news, and everything else belongs to the run. A result keeps the panes until it was read.
class BackupDesk {
  public:
    /// `stateChanged` is called when a run begins and when it has ended, and `madeByHand` when one
    /// by hand has brought what it was chosen for.
    BackupDesk(const plugin::TaskHost& host, std::function<void()> stateChanged,
               std::function<void(const BackupSchedule&)> madeByHand);

    /// For one by hand. It waits for its turn.
    void RunNow(BackupSchedule byHand);
    /// For a schedule that the user has asked for. It waits for its turn, or is at work already and
    /// is shown. What a run has begun before its schedule was changed is another backup.
    void RunScheduled(LONG id);
    /// For a schedule that is due. One that runs every few minutes asks nothing.
    void RunDue(LONG id);
    /// Schedules have been deleted.
    void forgetDeleted();
    /// With what is due, or with the question about it.
    void goOn();
    /// Whether the user has the task before them.
    void setInSight(bool isInSight);

    /// How the last backup of that schedule has ended, as a page.
    void showReport(LONG id);
    /// Its user has come for what they have not read yet.
    void showUnread();

    // The buttons of the page that is up
    /// Answers with the schedule that had failed, unless the panes go on with something else.
    std::optional<LONG> closePage();
    void retry();

    /// The one whose progress or result is up; null for none.
    const BackupRun* shownRun() const;
    /// Those that go on, with the panes or without.
    std::vector<BackupAtWork> atWork() const;
    /// The one by hand that the last session has cut off, until its user comes to the task.
    const std::optional<BackupSchedule>& interrupted() const { return interrupted_; }

  private:
    /// Re-entrant: a run calls back what it stands in.
    using Slot = std::optional<BackupRun>;

    static bool goesOn(const Slot& run) { return run && run->isRunning(); }

    void takeNext();
    void ask(LONG id);
    void start(const BackupAgenda::Step& step);
    void begin(const BackupSchedule& job, bool isUnattended);
    Slot& addRun(BackupRun::Place place);
    /// The one that goes on under that id; null for none.
    BackupRun* runOf(LONG id);
    /// Comes back after a while to those that wait.
    void watch();
    BackupAgenda::Others others() const;
    /// Another that runs writes to the same place.
    bool lacksPlace(LONG id) const;
    /// Its record, with the folders where they are now.
    BackupRecord today(const BackupSchedule& job) const { return UsedFolders(host_).today(job); }
    /// What its user calls it.
    std::u16string nameOf(const BackupSchedule& job) const;
    std::optional<BackupSchedule> jobOf(LONG id) const;
    bool isDeleted(const BackupSchedule& job) const;
    /// As it was, or as its schedule is by now.
    void repeat(BackupSchedule backup);
    void noteRunState(const BackupRun& run, bool isRunning) const;
    void showRunState() const;
    /// The launcher would show what is chosen for the next backup.
    void showKindOfDestination() const;

    plugin::Reports OnTold(const BackupRun& run, const BackupNews::Page& page);
    void tell(BackupNews::Result result, bool isAskedFor);
    void OnRunEnded(const BackupRun& run);
    /// Its user has stopped one before its turn came.
    void giveUp(LONG waiting);
    /// The next one by hand may come.
    void endByHand();
    /// One disk that does not answer is one cause: nobody else waits for it as long again.
    void failThoseThatWaitWith(const BackupRun& run);
    /// Schedules that wait for their turn, and for that file or folder. They are shown, given up
    /// and fail with the schedule whose turn it is; a backup by hand speaks only for itself.
    std::vector<BackupSchedule> waitingWith(const BackupRun& run, std::u16string_view place) const;
    std::u16string describeWaiting(const BackupRun& run, std::u16string_view place) const;
    /// What is still to be read, one page after the other. The one that is up stays.
    void showNews();
    void show(const BackupNews::Page& page);
    bool isSomebodyThere() const;
    /// For whoever comes: a warning takes the place of a success, and what nobody has seen that of
    /// what somebody has.
    void showWarningsFirst();
    void turnToNews();
    /// The same once nobody works in the form or reads.
    void showWarningsAtRest();
    std::vector<BackupNews::Result> takePage();

    /// Gives them to whom they belong, unless there is something to read.
    void arrange();
    void showTurn(LONG id);
    void giveUpTurn();

    /// What the next start comes back to, and whether somebody has to come for an answer.
    void noteDue() const;
    /// What the launcher tells then of what was not made.
    void noteUnfinished() const;
    /// The one that the progress pane is about; nothing when it is about none.
    std::optional<BackupSchedule> jobInPane() const;
    /// The one by hand that is not finished; null for none.
    void noteRunByHand(const BackupSchedule* unfinished) const;
    /// The one that goes on and has the panes; null for none.
    const BackupRun* frontRun() const;

    const plugin::TaskHost& host_;
    const std::function<void()> stateChanged_;
    const std::function<void(const BackupSchedule&)> madeByHand_;
    const Schedules schedules_;
    BackupAgenda agenda_;
    BackupNews news_{ComPtr(&host_.ui()).query<IHubReports>()};
    std::optional<BackupSchedule> interrupted_;
    /// Those by hand that are not over. The agenda knows the first.
    std::deque<BackupSchedule> byHand_;
    /// Who has had the panes last comes first. Those that are over go when the next begins, unless
    /// there is still news of them.
    std::list<Slot> runs_;
    /// The one that has the panes before it begins.
    struct Turn {
        Turn(LONG id, const plugin::TaskHost& host, plugin::WaitingPane::Text text,
             std::function<void()> givenUp)
            : id(id), pane(host, std::move(text), std::move(givenUp)) {}

        const LONG id;
        const plugin::WaitingPane pane;
    };
    std::optional<Turn> turn_;
    std::optional<MessageWindow> watch_;
    AwaitedDisks awaitedDisks_{host_, agenda_, [this](LONG id) { RunDue(id); }};
    bool isInSight_ = false;
    /// Runs begin outside the calls of the launcher and the engine that bring them about.
    MessageWindow later_;
};

}  // namespace tovan::ferrow
