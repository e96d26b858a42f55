#pragma once

#include <string_view>

#include "launcher/core/subscription.h"
#include "launcher/foundation/ref_ptr.h"
#include "platform/com/unknown.h"

/// What the core asks of frames, views and panes. They implement these interfaces; the core never
/// includes them.
namespace tovan::launcher {

class TaskElement;
class XMLWindow;

/// A window that shows the windows of tasks. The top-level window around it is the frame of its
/// mode.
class TaskArea {
  public:
    virtual XMLWindow& areaWindow() = 0;
    /// Lets the window go without ending it; null when it is not here.
    virtual ref_ptr<XMLWindow> RemovePane(const XMLWindow* pane) = 0;

  protected:
    ~TaskArea() = default;
};

/// That of the full mode: the task view.
class FullTaskArea : public TaskArea {
  public:
    /// Adopts a child window, hidden. With `fullArea` it covers the title bar too.
    virtual void AddPane(ref_ptr<XMLWindow> pane, bool fullArea) = 0;
    /// Makes, shows and adopts what the skin has under that name; null when it has nothing.
    virtual ref_ptr<XMLWindow> CreatePane(std::u16string_view name) = 0;
    virtual void DestroyPane(const ref_ptr<XMLWindow>& pane) = 0;
    virtual void SetDontDrawBackground(bool apply, bool dontDraw) = 0;
    virtual void SetWaitCursor(bool arrow) = 0;

  protected:
    ~FullTaskArea() = default;
};

/// That of the mini mode: the mini view.
class MiniTaskArea : public TaskArea {
  public:
    virtual void AddPane(ref_ptr<XMLWindow> pane) = 0;
    /// As if the user had chosen it.
    virtual bool SelectTask(const GUID& task) = 0;

  protected:
    ~MiniTaskArea() = default;
};

/// The list of tasks of the full mode.
class TaskList {
  public:
    // As if the user had chosen it. True when the task is the active one afterwards.
    virtual bool SelectTask(const GUID& task) = 0;
    /// The task's window takes the focus.
    virtual bool SelectTaskAndNotify(const GUID& task) = 0;

  protected:
    ~TaskList() = default;
};

/// What the frame of the full mode does about projects, and knows of their end.
class ProjectFrame {
  public:
    /// Begins a new project there, after asking about one that is not saved.
    virtual void SwitchToTask(const TaskElement& task) = 0;
    virtual void PostUpdateRecentMenu() = 0;
    /// Whether its user is being asked what would keep the program open.
    virtual bool isClosing() const = 0;
    /// Whether the program or the session ends, and nobody is left whom that waits for.
    virtual bool isEnding() const = 0;

  protected:
    ~ProjectFrame() = default;
};

/// The windows that the core knows. Each is null before it has entered itself and after its end.
struct Shell {
    Subscriber<FullTaskArea> taskView;
    Subscriber<MiniTaskArea> miniView;
    Subscriber<TaskList> taskList;
    Subscriber<ProjectFrame> projectFrame;
};

// The panes that stand in for a task's window. Each is an XMLWindow and a TaskObject as well.

/// "taskProgress"
class ProgressPane {
  public:
    virtual void Reset() = 0;
    virtual void SetStatus(std::u16string_view text) = 0;
    virtual void SetExtraStatus(std::u16string_view text) = 0;
    /// Whether the user means it.
    virtual bool ConfirmCancel() = 0;

  protected:
    ~ProgressPane() = default;
};

/// "taskComplete"
class CompletePane {
  public:
    /// Of CompleteFlagType.
    virtual void SetFlags(LONG flags) = 0;
    virtual void SetText(std::u16string_view text) = 0;

  protected:
    ~CompletePane() = default;
};

/// "taskError"
class ErrorPane {
  public:
    /// Of ErrorFlagType.
    virtual void SetFlags(LONG flags) = 0;
    virtual void SetText(std::u16string_view text) = 0;
    virtual void SetAdvancedText(std::u16string_view text) = 0;
    virtual void SetRetryText(std::u16string_view text) = 0;
    virtual void setExplainCode(LONG code) = 0;
    virtual void OnCancel() = 0;

  protected:
    ~ErrorPane() = default;
};

/// "taskWeb"
class WebPane {
  public:
    virtual void Navigate(std::u16string_view address) = 0;
    virtual void GoBack() = 0;
    virtual void GoForward() = 0;
    virtual void OnActivate() = 0;
    /// Makes the pane the whole window of a plug-in's task.
    virtual void SetPluginTask(IUnknown* windowObject) = 0;

  protected:
    ~WebPane() = default;
};

/// A task's window that can move between the task areas.
class MiniTask {
  public:
    /// Into mini mode.
    virtual void Activate() = 0;
    /// Out of it.
    virtual void Deactivate() = 0;

  protected:
    ~MiniTask() = default;
};

}  // namespace tovan::launcher
