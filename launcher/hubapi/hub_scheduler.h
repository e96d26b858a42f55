#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "launcher/hubapi/interfaces/schedule_interfaces.h"
#include "platform/com/object.h"
#include "platform/window/procedure.h"

namespace tovan {
class ScheduleTimer;
}

namespace tovan::launcher {

class ScheduleStore;

/// The schedules of one task, for its plug-in. The launcher keeps one more for itself, which sees
/// those of all tasks and lets them run while the launcher does.
///
/// makeObject() throws where schedules cannot be kept.
class HubScheduler : public ComObject<IHubScheduler> {
  public:
    HubScheduler();
    ~HubScheduler() override;

    HRESULT Init(std::u16string_view callerId) override;
    HRESULT Create(ComPtr<IHubScheduledTask>* schedule) override;
    /// E_INVALIDARG for a schedule that could never run, such as one without a first day.
    HRESULT Add(IHubScheduledTask* schedule, LONG* id) override;
    HRESULT Remove(LONG id) override;
    HRESULT Count(LONG* count) override;
    HRESULT GetFirst(LONG* id, ComPtr<IHubScheduledTask>* schedule) override;
    HRESULT GetNext(LONG* id, ComPtr<IHubScheduledTask>* schedule) override;
    HRESULT Get(LONG id, ComPtr<IHubScheduledTask>* schedule) override;
    HRESULT Set(LONG id, IHubScheduledTask* schedule) override;

    /// Makes this the launcher's own; E_FAIL while there is one. Only that one has the calls below.
    HRESULT RegisterAppScheduler();
    /// Enables the schedules; S_FALSE when that has been done. From now on the full-mode frame is
    /// sent WM_MDIACTIVATE with the id of each that is due, or was missed. Without a frame they
    /// stay due.
    HRESULT ResumeTasks();
    HRESULT ResumeTasks(HWND frame);
    /// For a close that really happens. S_FALSE when they were never resumed.
    HRESULT SuspendTasks();
    /// E_FAIL for VARIANT_TRUE.
    HRESULT RemoveAllTasks(VARIANT_BOOL refuse = VARIANT_FALSE);

  private:
    bool isAppScheduler() const;
    std::u16string_view visibleComponents() const;
    void forgetIds();

    std::unique_ptr<ScheduleStore> store_;
    std::u16string componentId_;
    /// As they were counted last.
    std::vector<LONG> ids_;
    /// Where GetNext() goes on.
    std::optional<std::size_t> next_;
    bool resumed_ = false;
    std::unique_ptr<ScheduleTimer> timer_;
};

}  // namespace tovan::launcher
