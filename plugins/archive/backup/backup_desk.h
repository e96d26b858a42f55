#pragma once

#include "platform/window/message_window.h"
#include "plugins/archive/backup/agenda.h"
#include "plugins/archive/backup/backup_run.h"
#include "plugins/archive/backup/news.h"

namespace tovan::ferrow {

/// Has backups made, by hand and by schedule, one after the other, and tells how they have ended.
/// It needs no form. Whose turn it is stands in the agenda, what is still to be read in the news,
/// and everything else belongs to the run.
class BackupDesk {
  public:
    /// `stateChanged` is called when a run begins and when it has ended.
    BackupDesk(const plugin::TaskHost& host, std::function<void()> stateChanged);

    /// Does nothing while another one runs.
    void RunNow(BackupSchedule byHand);
    /// For a schedule that the user has asked for. It waits for its turn.
    void RunScheduled(LONG id);
    /// For a schedule that is due. One that does not run every few minutes asks in any case, the
    /// others when they had to wait for somebody's backup.
    void RunDue(LONG id);
    /// With what is due, or with the question about it.
    void goOn();

    // The buttons of the panes
    void done();
    void dismissError();
    /// Answers what it tries again, unless that is a schedule.
    std::optional<BackupRecord> retry();

    /// The one that runs, or ran last; null before the first.
    const BackupRun* lastRun() const { return run_ ? &*run_ : nullptr; }
    /// Also from earlier starts: its schedule, kManualRun or kNoSchedule.
    LONG lastRunId() const;

  private:
    void takeNext();
    void ask(LONG id);
    void start(const BackupAgenda::Step& step);

    void OnSuccess(plugin::Completion& pane);
    void OnFailure(plugin::Failure& failure);
    void OnRunEnded();
    /// What is still to be read.
    void showNews() const;

    /// What the next start comes back to.
    void noteDue() const;
    void noteRunByHand(bool isUnfinished) const;
    void noteLastRun() const;
    /// Answers whose they were.
    std::vector<LONG> takeFailures();
    bool isRunning() const { return run_ && run_->isRunning(); }
    std::u16string ofJob(const std::u16string& text) const;

    const plugin::TaskHost& host_;
    const std::function<void()> stateChanged_;
    const Schedules schedules_;
    BackupAgenda agenda_;
    BackupNews news_;
    /// The last one by hand.
    std::optional<BackupSchedule> byHand_;
    std::optional<BackupRun> run_;
    /// Runs begin outside the calls of the launcher and the engine that bring them about.
    MessageWindow later_;
    /// The launcher may close while a question waits for the user.
    const std::shared_ptr<void> alive_ = std::make_shared<bool>();
};

}  // namespace tovan::ferrow
