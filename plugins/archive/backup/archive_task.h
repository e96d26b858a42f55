#pragma once

#include "plugins/archive/backup/backup_desk.h"
#include "plugins/archive/backup/backup_form.h"
#include "plugins/archive/backup/schedules/schedule_messages.h"
#include "plugins/archive/backup/selection.h"
#include "plugins/archive/ferrow_lib.h"
#include "plugins/framework/plugin_task.h"

namespace tovan::ferrow {

/// Backs a folder up to discs or to another folder. It takes what the form shows to a run or to a
/// schedule, and back.
class ArchiveTask final : public plugin::PluginTask<IArchiveTask, IPluginDriveNotify> {
  public:
    static constexpr GUID kClassId = kArchiveTaskClass;

    ArchiveTask();

    HRESULT UpdateScheduledTask(LONG id) override;
    HRESULT UpdateSize() override;
    HRESULT InvalidateCurrentTask() override;
    HRESULT IsCurrentTaskChanged(VARIANT_BOOL* changed) override;
    HRESULT LosesChoices(LONG opened, VARIANT_BOOL* loses) override;
    HRESULT IsOpticalDestination(VARIANT_BOOL* optical) override;
    HRESULT FollowRepeat() override;

    HRESULT ExecCmd(CmdType command, const VARIANT& data, LONG* result) override;
    HRESULT NotifyPreMoveMedia(std::u16string_view, VARIANT_BOOL, VARIANT_BOOL* allowMove) override;
    HRESULT NotifyPostMoveMedia(std::u16string_view drive, VARIANT_BOOL) override;

  private:
    std::u16string_view windowClassName() const override { return u"ArchiveTask"; }
    const MessageMap& messages() const override;

    void OnLoadTask() override;
    void OnUnloadTask() override;
    void OnActivate() override;
    void OnReportsWanted() override { desk_->showUnread(); }
    void OnDeactivate() override;
    void OnDriveUseChanged() override;
    void OnOptionsClosed(bool saved) override;
    void OnUIChange(UIChangeNotifyType type) override;
    void showRuns();
    /// In the list of schedules, and again as long as there are any.
    void showWork();
    void OnMade(const BackupSchedule& byHand);
    void OnDestinationChanged(std::u16string_view path);
    void execute(CmdType command, const VARIANT& data, LONG* result);

    Answer OnSize();
    void OnTimer(WPARAM timer);
    void OnNewProject();
    void OnBrowseSource() { form_->BrowseSource(); }
    void OnFileChoice(int id);
    void OnDateChange();
    void OnFileTypeClick(const NMLISTVIEW& click);
    void OnFileTypeChange(const NMLISTVIEW& change);
    void OnOpenSchedules() { form_->tellPanel(SchedMsgExpand); }
    void offerToChange(LONG failed);
    void OnSave();
    void OnShowReport();

    /// What the page shows now.
    Selection selection() const;
    void restoreSelection();
    /// Without own kinds of files, it has those of its schedule or of the options.
    void show(const Selection& selection, const FileKind* ownKind);
    void ResetToDefaults();
    void showUnscheduled(BackupRecord record, const ChosenPlaces& places,
                         const FileKind* ownKind = nullptr);
    bool isChanged() const;
    /// Whether the page has the folders and kinds of files of that backup.
    bool showsLike(const BackupSchedule& backup) const;
    /// The same with its date. How often it is made does not matter.
    bool showsSame(const BackupSchedule& backup) const;
    /// Whether the schedule that is shown makes the very same.
    bool isStored() const;
    /// Whether all that is chosen on the page is there again once that schedule is opened.
    bool keepsChoices(const BackupSchedule& opened) const;

    /// Whether a click has something to begin with. Its user sees why not.
    bool canBegin() const;
    void OnGo();
    GoChoices goChoices() const;
    /// Nothing when its user would rather not.
    std::optional<BackupSchedule> chooseBackup();
    std::optional<BackupSchedule> askWhatToMake(const BackupSchedule& shown);
    std::optional<BackupSchedule> byHand();
    /// Of what the form shows.
    BackupTerms termsShown() const;
    /// Names the folders that would change, and how often it runs.
    std::u16string askToSaveChanges(const BackupSchedule& shown) const;

    /// False when nothing was stored; the user knows why.
    bool SaveSchedule();
    /// Under the name and id of the schedule that is shown.
    bool saveChanges(const BackupSchedule& shown);
    /// What the form shows. Folders that its user has not changed are still on the disks of the
    /// schedule that is shown.
    BackupSchedule shownBackup() const;
    /// A schedule that is about to be saved, with what is known of its disks.
    struct Draft {
        BackupSchedule schedule;
        /// Its record with the folders where they are now.
        BackupRecord today;
        UsedFolders::Findings found;
    };
    /// What the form shows, without a name; nothing for what cannot be a schedule.
    std::optional<Draft> draftSchedule() const;
    bool store(Draft draft);
    /// One that exists keeps its options, unless its user wants those of today. False when they
    /// would rather not save.
    bool chooseOptions(BackupSchedule& schedule, const BackupSchedule& before) const;
    /// These tell the user when they answer false.
    bool canBeStored(const BackupRecord& record) const;
    bool canWork(const BackupFolders& ends) const;
    bool suitsDestination() const;

    const plugin::TaskHost host_;
    const Schedules schedules_;
    const UsedFolders folders_;
    const LastSelection lastSelection_;
    /// From loading to unloading.
    std::optional<BackupForm> form_;
    std::optional<BackupDesk> desk_;
    /// What the form was given to show: a schedule, or a backup without one. Whatever is different
    /// there, its user has changed.
    BackupSchedule given_;
    /// The next backup by hand goes by the disks of that schedule. What its user agrees to then
    /// holds for those after it.
    bool isOnDisksOfGiven_ = false;
};

}  // namespace tovan::ferrow
