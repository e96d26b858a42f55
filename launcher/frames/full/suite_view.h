#pragma once

#include <memory>

#include "launcher/frames/view_base.h"

namespace tovan::launcher {

class CategoryList;
class HubControlArea;
class MainMenu;
class TaskListView;
class TaskView;

/// What fills the full-mode frame: the title band, the task list or the category list, the task
/// view, and below them the media area and the action area.
class SuiteView final : public ViewBase {
  public:
    /// Its items are enabled along with the buttons.
    explicit SuiteView(MainMenu& menu);
    ~SuiteView() override;

    TaskListView& taskList() const { return *taskList_; }
    CategoryList& categoryList() const { return *categoryList_; }
    TaskView& taskView() const { return *taskView_; }

    // For the frame
    void setTitle(std::u16string_view title);
    void OnFrameActivation(bool active);
    void setMaximized(bool maximized);
    bool isCategoryMode() const { return categoryMode_; }
    void SetCategoryMode(bool showCategories);
    void SwitchToMiniMode();

    /// Adopts a window that was made for a plug-in.
    void AddChildWindow(ref_ptr<XMLWindow> window) { addChildWindow(std::move(window)); }
    /// Without waiting for an event, as after a change of the options.
    void rereadDiscs();

    void OnDestinationChanged(bool fromUser) override;
    void UpdateForCurrentTask() override;
    void OnPropChange(NotifierType kind, const GUID& task, PropBag& bag, PropertyId id) override;
    void OnTaskNotify(const GUID& task, PropBag& properties, PropertyId id) override;
    void PaintBackground(DC& dc) override;

  private:
    class DriveListener;
    struct Parts;

    const MessageMap& messages() const override;
    void PreTranslateMessage(const MSG& message) override;

    LRESULT OnCreate();
    Answer OnDestroy();
    void OnSetFocus();
    void OnTimer(WPARAM id);
    void OnGetDispInfo(NMTTDISPINFO& tip);
    Answer OnNcHitTest(POINT at);
    void OnNcLButtonDown(int part, POINT at);
    void OnLButtonDown(unsigned keys, POINT at);
    void OnLButtonDblClk(unsigned keys, POINT at);
    void OnRButtonDown(unsigned keys, POINT at);
    void OnWindowButton(int id);
    void OnHelpButton(int id);
    Answer OnDestinationChosen();
    Answer OnControlAreaChosen();

    void findChildren();
    void addToolTips();
    void drivesRescanned();
    void disksChanged();

    // What the current task and the player report
    void followCurrentTask(HubTaskUI& task, NotifierType kind, PropertyId id);
    void onTaskUIChange(HubTaskUI& ui, PropertyId id);
    void onPlayControlChange(const HubTaskUI& task, PropertyId id);
    void onProgressChange(HubTaskUI& task, PropertyId id);
    void onControlAreaChange(const HubControlArea& areas, PropertyId id);
    void followPlayer();

    /// Shows the current task's state in the area that is selected.
    void apply();
    void showProgress(HubTaskUI& task);
    void showNavigation(const HubTaskUI& task);

    MainMenu& menu_;
    /// From WM_CREATE to WM_DESTROY.
    std::unique_ptr<Parts> parts_;
    TaskListView* taskList_ = nullptr;
    CategoryList* categoryList_ = nullptr;
    TaskView* taskView_ = nullptr;
    bool categoryMode_ = false;
};

}  // namespace tovan::launcher
