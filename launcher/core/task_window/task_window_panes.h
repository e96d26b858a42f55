#pragma once

#include "launcher/core/shell.h"
#include "launcher/core/tasks/task_listeners.h"
#include "platform/window/window_object.h"

namespace tovan::launcher {

class HubPane;
class HubTaskUI;
class TaskMgr;

/// The panes that take the place of a plug-in's task window: progress, completion, error and web.
/// It makes them follow what the plug-in sets on its task UI.
class TaskWindowPanes {
  public:
    TaskWindowPanes(const CWindow& taskWindow, TaskMgr& tasks, TaskElement& task)
        : taskWindow_(taskWindow), tasks_(tasks), task_(task) {}

    void follow(NotifierType kind, const PropBag& bag, PropertyId id);
    /// The task has become the active one, or is it no longer.
    void activate();
    void deactivate();

    /// The user wants to stop. Whether the run is to be aborted; nothing when there is none.
    std::optional<bool> requestCancel();
    /// Lets the web pane do what a command means to it.
    void navigate(LONG command);

  private:
    /// A pane's window, which belongs to the task view.
    template <class Interface>
    struct Pane {
        std::u16string_view name;
        std::weak_ptr<XMLWindow> window;

        /// Null while there is none.
        ref_ptr<Interface> get() const;
    };

    void OnProgressPaneChange(PropertyId id);
    void OnCompletePaneChange(const PropBag& bag);
    void OnErrorPaneChange(const PropBag& bag);
    void showWebPage(const std::u16string& address);

    /// Makes the pane unless it exists, and puts it in the place of the task's window.
    template <class Interface>
    ref_ptr<Interface> raise(Pane<Interface>& pane);
    void destroy(std::weak_ptr<XMLWindow>& pane);
    void hideOthers(const HubPane& shown);
    /// `withKeys`: the pane before it had the focus.
    void restoreTaskWindow(bool withKeys = false);
    bool confirmCancel() const;

    HubTaskUI& ui() const;
    bool isCurrent() const;

    const CWindow& taskWindow_;
    TaskMgr& tasks_;
    TaskElement& task_;
    Pane<ProgressPane> progress_{u"taskProgress"};
    Pane<CompletePane> complete_{u"taskComplete"};
    Pane<ErrorPane> error_{u"taskError"};
    Pane<WebPane> web_{u"taskWeb"};
};

}  // namespace tovan::launcher
