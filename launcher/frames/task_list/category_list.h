#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "launcher/core/tasks/task_news.h"
#include "launcher/skin/xml_window_impl.h"
#include "platform/base/guid.h"

namespace tovan::launcher {

class CategoryPopup;
class HubTovanButton;
class TaskListView;

/// The narrow twin of the task list, beside which it stands in the view: a button for each
/// category, which opens a pop-up with its tasks.
class CategoryList : public XMLWindowImpl, TaskNews::Listener {
  public:
    CategoryList();
    ~CategoryList() override;

    /// The focus comes along.
    void Show(bool show);
    void ClosePopup();
    void FocusCurrentCategoryButton();
    /// At the category of the current task, unless a pop-up shows another.
    void pointAtCurrent();
    /// Below the button of a category that has a task at work: how far that is.
    void showWork();

  protected:
    void PaintDoubleBuffered(DC& dc, const RECT& area) override;
    const MessageMap& messages() const override;

  private:
    TaskListView* taskList() const;
    void addButtonElements(int count);
    /// None where the current task belongs to no category.
    HWND currentButton() const;
    void showPointerAt(HWND button);
    void choose(const GUID& task);
    /// Marks the categories whose tasks have something to tell.
    void OnNewsChange() override;

    LRESULT OnCreate();
    Answer OnCategoryButton(int id);
    void OnSwitchToTaskList();

    /// In the order of the categories; they are among the children.
    std::vector<HubTovanButton*> buttons_;
    /// A percentage for each of them, as long as there is a task at work.
    std::vector<std::optional<int>> work_;
    std::unique_ptr<CategoryPopup> popup_;
    Subscription news_;
};

}  // namespace tovan::launcher
