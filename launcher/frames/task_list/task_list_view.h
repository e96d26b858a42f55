#pragma once

#include <memory>

#include "launcher/core/shell.h"
#include "launcher/core/tasks/task_news.h"
#include "launcher/frames/task_list/category_layout.h"
#include "launcher/hubcontrols/task_list_style.h"
#include "launcher/skin/xml_window_impl.h"

namespace tovan::launcher {

class HubCategory;
class HubMoreTab;
class TaskMgr;

/// The column of categories, of which one is open and shows its tasks. Whoever wants a task
/// selected in full mode does that here.
class TaskListView : public XMLWindowImpl, public TaskList, TaskNews::Listener {
  public:
    void ReadAttributes(const XMLAttributeParser& attributes) override;
    /// Once. The list enters itself with the task manager.
    void CreateCategories(TaskMgr& tasks);
    /// The focus comes along.
    void Show(bool show);

    // Each is true when the task is the active one afterwards. A command task is carried out, and
    // never is.
    bool SelectTask(const GUID& task) override;
    /// The task's window takes the focus.
    bool SelectTaskAndNotify(const GUID& task) override;
    /// Only if the task agrees to begin a new project.
    bool SelectTaskIfAllowed(const GUID& task);
    /// False for a command task, which stays alone.
    bool SelectTaskInCategory(std::u16string_view category, int index);
    /// The one that the settings name, else Home, else the first there is.
    void SelectStartTask();
    void FocusSelectedCategory();

    /// A marked task shows its value, a percentage.
    void SetTaskMark(const GUID& task, bool mark);
    void SetTaskValue(const GUID& task, int value);
    void SetTaskOutcome(const GUID& task, Outcome outcome);

    /// Whatever its case; null when there is none.
    HubCategory* FindCategoryByName(std::u16string_view name) const;
    const TaskListStyle& style() const { return style_; }

  protected:
    const MessageMap& messages() const override;

  private:
    HubCategory* categoryOf(const GUID& task) const;
    std::optional<GUID> configuredStartTask() const;
    bool activate(const GUID& task);
    void markCurrentTask();
    /// Marks the task on the screen, and flashes those that have something to tell.
    void OnNewsChange() override;
    void open(HubCategory& category);

    void layOut(bool animated);
    void layOutTabs();
    void placeCategories();

    LRESULT OnCreate();
    LRESULT OnSize();
    Answer OnTimer(WPARAM timer);
    void OnClick(NMHDR& click);
    void OnSwitchToCategoryList();

    TaskMgr* tasks_ = nullptr;
    TaskListStyle style_;
    // They are among the children.
    std::vector<HubCategory*> categories_;
    HubMoreTab* upTab_ = nullptr;
    HubMoreTab* downTab_ = nullptr;

    CategoryPage page_;
    CategorySlideAnimation animation_;
    bool selecting_ = false;
    Subscription entered_;
    Subscription news_;
};

}  // namespace tovan::launcher
