#pragma once

#include <string>
#include <vector>

#include "launcher/core/task_objects/hosted_windows.h"
#include "launcher/core/tasks/task_listeners.h"
#include "launcher/frames/trays.h"
#include "launcher/skin/xml_window_impl.h"
#include "platform/window/message_loop.h"

namespace tovan::launcher {

class BitBudget;
class DriveComboBox;
class HubTaskUI;
class TaskMgr;

/// Base of the views that fill the two frames: it starts and cancels the current task, and keeps
/// the destination box and the gauge in line with it. It listens to the task manager and sees the
/// keys of its own frame for as long as it exists.
///
/// A view's map goes over this one. Its WM_CREATE calls XMLWindowImpl::OnCreate() and then sets
/// the three children below.
class ViewBase : public XMLWindowImpl,
                 public PropChangeListener,
                 public TaskWindowNotify,
                 public DriveEjector {
  public:
    /// Makes the view that the main skin has under that name, "SuiteView", in a frame.
    bool CreateInFrame(HWND frame, std::u16string_view name);

    // Commands
    void StartCurrentTask();
    void CancelCurrentTask();
    void ShowOptions();
    void EjectDestination();
    void EjectDrive(std::u16string_view path) override { trays_.move(path); }
    void OpenWebHome();

    /// Whether a click there goes away from the question that a task asks.
    bool leadsAway(POINT screen) const;

    virtual void OnDestinationChanged(bool fromUser);
    virtual void UpdateForCurrentTask() = 0;

    /// Views that override this call it too.
    void OnPropChange(NotifierType kind, const GUID& task, PropBag& bag, PropertyId id) override;
    void OnTaskNotify(const GUID&, PropBag&, PropertyId) override {}

  protected:
    /// `waysOut` are the parts that can be used while a task asks: they go to other tasks, stop the
    /// run, put the window away or close the program.
    explicit ViewBase(std::vector<std::u16string_view> waysOut);

    const MessageMap& messages() const override;
    WNDCLASSEX& windowClass() const override;
    /// Sees the queued messages of the view's frame, and consumes none.
    virtual void PreTranslateMessage(const MSG& message);

    /// Progress, completion or an error; false for no task.
    static bool IsAnyPaneShowing(const HubTaskUI* task);
    /// With `showBox` the task's style says whether the box is seen; else that stays as it is.
    void ApplyDestinationSelection(HubTaskUI& task, bool showBox);
    void SetDestinationPaths(std::u16string_view fixedPath, std::u16string_view currentPath);
    void EnableDestination(bool enable);
    /// What the box has selected; empty when that is nothing.
    std::u16string destinationPath() const;
    void UpdateBitBudget(HubTaskUI& task);

    const ref_ptr<TaskMgr> taskManager_;
    XMLWindow* actionButton_ = nullptr;
    /// Null in a view without one.
    DriveComboBox* destinationBox_ = nullptr;
    BitBudget* bitBudget_ = nullptr;

  private:
    void relayToToolTip(const MSG& message);

    const std::vector<std::u16string_view> waysOut_;
    bool buttonDown_ = false;
    Trays trays_{*taskManager_};
    MessageFilter filter_;
    Subscription propChanges_;
    Subscription taskNotifications_;
};

}  // namespace tovan::launcher
