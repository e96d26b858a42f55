#pragma once

#include "plugins/archive/backup/schedules/schedules.h"

namespace tovan::ferrow {

class ScheduleNameDialog final : public CDialogImpl {
  public:
    static constexpr int kName = 1175;

    ScheduleNameDialog(const plugin::PluginHost& host, std::u16string name);
    const std::u16string& name() const { return name_; }

  private:
    const MessageMap& messages() const override;
    void OnInitDialog();
    void OnNameChange();
    void OnOK();

    const std::u16string title_;
    std::u16string name_;
};

/// Has the user name a schedule; the name it comes with is proposed. It gets the id of the schedule
/// that they agree to replace, or none. False when they cancel.
bool askForScheduleName(const plugin::TaskHost& host, const Schedules& schedules,
                        BackupSchedule& schedule);

}  // namespace tovan::ferrow
