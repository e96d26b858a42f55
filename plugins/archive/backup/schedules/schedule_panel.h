#pragma once

#include "platform/controls/combo_box.h"
#include "platform/controls/list_view.h"
#include "platform/controls/up_down.h"
#include "plugins/archive/backup/schedules/schedule_messages.h"
#include "plugins/archive/backup/schedules/schedules.h"
#include "plugins/archive/ferrow_lib.h"

namespace tovan::ferrow {

/// When a schedule is due, as the list says it.
std::u16string describeRepeat(const plugin::PluginHost& host, const BackupSchedule& schedule);

/// The pane beside the backup's form: the schedules, and how often that of the form runs.
class SchedulePanel {
  public:
    explicit SchedulePanel(std::u16string_view taskName);

    ScheduleType type() const;
    void setType(ScheduleType type);
    LONG minutes() const { return arrows_.pos(); }
    void setMinutes(LONG minutes) const { arrows_.setPos(minutes); }
    void OnOptionChanged();
    /// What the choice means, and for what: until it is saved, a schedule goes on as it was.
    void showMeaning() const;

    void Expand();
    void Condense();
    bool isOpen() const { return isOpen_; }

    void showStored(LONG id);
    /// When each was made last or, of those at work, what they do.
    void refresh(std::vector<BackupAtWork> atWork);
    void reset();
    /// Has the task show that schedule; false when there is none.
    bool open(LONG id);
    bool isCurrent(LONG id) const { return id == current_; }
    /// The user has selected another row.
    void followSelection();
    /// They have clicked the one that is shown: it comes back as it was saved.
    void reopen();
    void DeleteSelected();

  private:
    void FillList() const;
    void setCurrent(LONG id);
    LONG selectedId() const;
    void showType() const;
    std::u16string meaning() const;
    void layOut() const;
    void setOpen(bool isOpen);
    /// Whether that schedule may take the place of what is shown.
    bool mayOpen(LONG id) const;
    std::u16string outcomeOf(const BackupSchedule& schedule) const;
    /// Null for a schedule that rests.
    const plugin::TaskPanes::Step* workOf(LONG id) const;
    std::u16string describe(const plugin::TaskPanes::Step& step) const;
    bool asks(HRESULT (IArchiveTask::*question)(VARIANT_BOOL*)) const;

    const plugin::TaskHost host_;
    const ComPtr<IArchiveTask> task_;
    const Schedules schedules_;
    const ComboBox option_;
    const UpDown arrows_;
    const ListView list_;
    /// The schedule that the task shows.
    LONG current_ = kNoSchedule;
    bool isOpen_ = false;
    std::vector<BackupAtWork> atWork_;
};

}  // namespace tovan::ferrow
