#pragma once

#include <memory>

#include "launcher/core/shell.h"
#include "launcher/core/tasks/task_news.h"
#include "launcher/frames/mini/mini_display.h"
#include "launcher/frames/view_base.h"

namespace tovan::launcher {

class MiniTaskElement;
class MiniTaskSelector;

/// What fills the mini-mode frame: one task, its progress, its end, or the selector of tasks.
class MiniView final : public ViewBase, public MiniTaskArea, TaskNews::Listener {
  public:
    MiniView();
    ~MiniView() override;

    XMLWindow& areaWindow() override { return *this; }
    void AddPane(ref_ptr<XMLWindow> pane) override;
    ref_ptr<XMLWindow> RemovePane(const XMLWindow* pane) override;
    bool SelectTask(const GUID& task) override;

    /// For a task that has no mini form: the selector comes up.
    void ShowMiniMode();
    void ShowTaskSelector();
    void OnHelp();
    MiniState state() const { return state_; }
    /// Of a disc task: what it says of its files, and how they fit.
    std::u16string dropAreaText() const;

    void UpdateForCurrentTask() override;
    void OnPropChange(NotifierType kind, const GUID& task, PropBag& bag, PropertyId id) override;
    void OnTaskNotify(const GUID& task, PropBag& properties, PropertyId id) override;
    void PaintBackground(DC& dc) override;

  private:
    struct Parts;

    const MessageMap& messages() const override;
    void PreTranslateMessage(const MSG& message) override;

    /// Null unless the current task has a mini form.
    const MiniTaskElement* currentMiniTask() const;
    void createSelector();
    void wearButtonsOf(const MiniTaskElement& task);
    void UpdateState();
    /// Shows and hides the parts as the state asks.
    void apply();
    void placeTaskWindow(const MiniDisplay& display);
    void placeDropArea(const MiniDisplay& display);
    void keepFocusInSight();
    void onTaskUIChange(HubTaskUI& task, PropertyId id);
    /// Marks the ways to the tasks that have something to tell.
    void OnNewsChange() override;

    LRESULT OnCreate();
    Answer OnDestroy();
    void OnLButtonDown();
    void OnSwitchToFull();
    void OnClose();
    void OnMinimize();
    void OnOpenFile();
    void OnCompleteButton(int id);
    Answer OnDestinationChosen(int id, int code, HWND control);

    /// From WM_CREATE to WM_DESTROY.
    std::unique_ptr<Parts> parts_;
    MiniTaskSelector* selector_ = nullptr;
    MiniState state_ = MiniState::none;
    /// Where the user returns to if no task is chosen here.
    std::optional<GUID> leftInFullMode_;
    Subscription entered_;
    Subscription news_;
};

}  // namespace tovan::launcher
