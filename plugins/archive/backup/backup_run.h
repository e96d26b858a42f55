#pragma once

#include <map>

#include "platform/window/message_window.h"
#include "plugins/archive/backup/schedules/schedules.h"
#include "plugins/archive/backup/used_folders.h"
#include "plugins/archive/recorder/data_disc_recorder.h"
#include "plugins/framework/disk_question.h"

namespace tovan::ferrow {

/// Runs backups, by hand and by schedule, one after the other. It needs no form.
class BackupRun {
  public:
    /// `stateChanged` is called when a run begins and when it has ended.
    BackupRun(const plugin::TaskHost& host, std::function<void()> stateChanged);

    /// Does nothing while another one runs.
    void RunNow(BackupRecord record);
    enum class By { user, clock };
    /// It waits for its turn. One that had to wait asks, unless both are unattended.
    void RunScheduled(LONG id, By by);
    /// The same, but one that does not run every few minutes asks in any case.
    void RunDue(LONG id);
    /// Asks about the schedules that are still due.
    void remindOfDue();

    // The buttons of the panes
    void done();
    void dismissError();
    void retry();
    /// What retry() runs, unless that is a schedule. One that was interrupted counts as by hand.
    std::optional<BackupRecord> failedByHand() const;

    /// Of the last run that came to its end: its schedule, kManualRun or kNoSchedule.
    LONG lastRunId() const;
    /// The names of the categories in which it found files.
    std::u16string ListCheckedCategoryNames() const;
    const DataDiscRecorder& recorder() const { return recorder_; }

  private:
    /// A manual run is a schedule with the id kManualRun.
    using Job = BackupSchedule;

    void startSchedule(LONG id, By by);
    /// A schedule that is due stays so until it is made or the user has decided against it, over
    /// any number of starts.
    void noteDue(LONG id, bool isDue) const;
    void ask(LONG id);
    /// One after the other, while no backup is at work. Those that ask nothing run meanwhile, since
    /// the answer may take days.
    void askAboutDue();
    /// Asks the disks first. The run ends when `next` fails or the user gives up.
    template <class Question, class Next>
    void goOnAfter(Question question, Next next);
    void start(Job job, By by);
    HRESULT run();
    bool checkDestination();
    HRESULT StartScan();
    HRESULT RecordBackup(const std::vector<std::u16string>& folders, bool isWritable);
    HRESULT RecordToDisc();
    HRESULT copyToFolder(const std::vector<std::u16string>& folders, bool isWritable);

    void OnSaveToPathEnd(bool success) const;
    void OnSuccess(const plugin::Completion* pane);
    void OnFailure(plugin::Failure& failure);
    void OnRunFinished();
    void RunNextQueued();
    /// What the next start comes back to if nobody takes it back: a schedule is due again, and of
    /// another run it tells that it was interrupted.
    void noteUnfinished(bool isUnfinished) const;
    void WriteLastRun() const;

    /// Also one that runs every few minutes tells of its end when the user has asked for it.
    bool isUnattended() const { return by_ == By::clock && job_.repeat.type == ST_EveryXXMinutes; }
    std::u16string unreadText() const;
    void showUnread() const;

    const plugin::TaskHost& host_;
    const Schedules schedules_;
    const UsedFolders folders_;
    BackupQueue queue_;
    /// Those that are due and about which nobody has been asked yet.
    std::vector<LONG> toAsk_;
    /// The one that runs, or ran last.
    Job job_;
    By by_ = By::user;
    bool hasFailed_ = false;
    bool isAsking_ = false;
    /// The last one that failed.
    std::optional<Job> failed_;
    /// What has gone wrong, by job, until the user dismisses it or that job succeeds. Other runs
    /// take the panes meanwhile.
    std::map<LONG, std::u16string> unread_;
    /// What the last backup with a complete pane has achieved, until the user leaves that pane.
    std::optional<plugin::Completion> achieved_;
    DataDiscRecorder recorder_;
    plugin::DiskQuestion disks_;
    /// Runs begin outside the calls of the launcher and the engine that bring them about.
    MessageWindow later_;
    /// The launcher may close while a question waits for the user.
    const std::shared_ptr<void> alive_ = std::make_shared<bool>();
};

}  // namespace tovan::ferrow
