#pragma once

#include "plugins/archive/backup/schedules/schedule_panel.h"
#include "plugins/framework/plugin_task.h"

namespace tovan::ferrow {

/// The window of the SchedulePanel.
class SchedulerCtrl final
    : public ComObject<ISchedulerCtrl, plugin::PluginXMLWindowImpl, IPluginXMLWindow> {
  public:
    using Interface = ISchedulerCtrl;
    static constexpr GUID kClassId = kSchedulerCtrlClass;

  private:
    std::u16string_view windowClassName() const override { return u"SchedulerCtrl"; }
    const MessageMap& messages() const override;
    void OnPostCreate() override { Init(); }
    void OnDestroy() override { panel_.reset(); }

    /// The task is loaded before this window hears that it is complete, and asks for it then.
    SchedulePanel& Init();

    LRESULT OnTaskMessage(const MSG& message);
    void OnCondense() { Init().Condense(); }
    void OnDelete() { Init().DeleteSelected(); }
    void OnOptionChanged() { Init().OnOptionChanged(); }
    void OnSave();
    void OnItemChanged();
    void OnClick(const NMLISTVIEW& click);
    void OnShowReport();
    void OnListKeyDown(const NMLVKEYDOWN& key);
    void OnTimer(WPARAM timer);

    std::optional<SchedulePanel> panel_;
};

}  // namespace tovan::ferrow
