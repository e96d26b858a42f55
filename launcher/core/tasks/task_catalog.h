#pragma once

#include <vector>

#include "launcher/core/plugins/plugin_option_page.h"
#include "launcher/core/tasks/prop_bag.h"
#include "launcher/core/tasks/task_element.h"

namespace tovan::launcher {

class HubPlayControl;
class HubTaskUI;

/// All that the launcher has of one task.
struct PluginTaskInfo {
    explicit PluginTaskInfo(TaskElement& element);
    ~PluginTaskInfo();

    const GUID& id() const { return element.guid; }
    /// Null for a task that exists only in mini mode.
    FullTaskElement* GetFullTask() const { return dynamic_cast<FullTaskElement*>(&element); }
    /// Null for one that exists only in full mode.
    MiniTaskElement* miniTask() const;
    bool HasMiniForm() const { return miniTask() != nullptr; }
    bool isCommandTask() const { return GetFullTask() && GetFullTask()->isCommandTask; }
    bool noBackground() const { return GetFullTask() && GetFullTask()->noBackground; }

    TaskElement& element;
    // Each is made at its first use.
    ComPtr<HubTaskUI> taskUI;
    ComPtr<HubPlayControl> playControl;
    /// It belongs to the view that shows it.
    std::weak_ptr<XMLWindow> window;
};

/// A category with what stands in it, in the order in which that is shown.
struct CategoryTasks {
    ref_ptr<CategoryElement> category;
    std::vector<FullTaskElement*> tasks;
    std::vector<const PluginOptionPage*> optionPages;
};

/// Which tasks there are, and their order. The definitions belong to whoever adds them.
class TaskCatalog {
  public:
    /// False, and nothing is added, when there is a task with its id.
    bool AddTask(FullTaskElement& task);
    /// Becomes the mini form of the task with its id, if there is one.
    void AddMiniTask(MiniTaskElement& task);
    /// It names its category, or a task in that. Left out when there is none.
    void AddOptionPage(const PluginOptionPage& page);
    /// The one that has its name already stays.
    CategoryTasks& AddCategory(ref_ptr<CategoryElement> category);
    /// By their display strings, but for the two that are named.
    void SortCategories(std::u16string_view first, std::u16string_view last);
    void clear();

    /// Null for an unknown id.
    PluginTaskInfo* FindTaskInfo(const GUID& task) const;
    const CategoryTasks* FindCategoryTasks(std::u16string_view name) const;

    const TaskMap<std::unique_ptr<PluginTaskInfo>>& records() const { return records_; }
    const std::vector<CategoryTasks>& categories() const { return categories_; }
    const std::vector<MiniTaskElement*>& miniTasks() const { return miniTasks_; }

  private:
    TaskMap<std::unique_ptr<PluginTaskInfo>> records_;
    std::vector<CategoryTasks> categories_;
    std::vector<MiniTaskElement*> miniTasks_;
};

/// Negative when `a` is shown before `b`, 0 when they read the same.
int CompareCategoryNames(std::u16string_view a, std::u16string_view b, std::u16string_view first,
                         std::u16string_view last);

}  // namespace tovan::launcher
