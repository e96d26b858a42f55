#include "launcher/core/tasks/task_catalog.h"

#include <algorithm>

#include "launcher/core/task_objects/hub_play_control.h"
#include "launcher/core/task_objects/hub_task_ui.h"
#include "platform/base/text.h"

namespace tovan::launcher {
namespace {

bool standsBefore(const FullTaskElement* a, const FullTaskElement* b) {
    if (a->priority != b->priority) return a->priority > b->priority;
    return lstrcmpi(a->displayName, b->displayName) < 0;
}

/// Null when none matches.
template <class Categories, class Matches>
auto* findIn(Categories& categories, const Matches& matches) {
    const auto found = std::ranges::find_if(categories, matches);
    return found == categories.end() ? nullptr : &*found;
}

auto named(std::u16string_view name) {
    return [name](const CategoryTasks& each) {
        return equalIgnoringCase(each.category->GetName(), name);
    };
}

auto holdingWindow(std::u16string_view name) {
    return [name](const CategoryTasks& each) {
        return std::ranges::count(each.tasks, name, &FullTaskElement::windowName) > 0;
    };
}

}  // namespace

PluginTaskInfo::PluginTaskInfo(TaskElement& element) : element(element) {}

PluginTaskInfo::~PluginTaskInfo() {
    if (taskUI) taskUI->disconnect();
    if (playControl) playControl->SetListener(nullptr);
}

MiniTaskElement* PluginTaskInfo::miniTask() const {
    const FullTaskElement* const full = GetFullTask();
    return full ? full->miniTask : dynamic_cast<MiniTaskElement*>(&element);
}

bool TaskCatalog::AddTask(FullTaskElement& task) {
    if (records_.contains(task.guid)) return false;
    records_[task.guid] = std::make_unique<PluginTaskInfo>(task);
    auto& tasks = AddCategory(task.category).tasks;
    tasks.insert(std::ranges::upper_bound(tasks, &task, standsBefore), &task);
    return true;
}

void TaskCatalog::AddMiniTask(MiniTaskElement& task) {
    auto& record = records_[task.guid];
    if (!record) record = std::make_unique<PluginTaskInfo>(task);
    if (FullTaskElement* const full = record->GetFullTask()) full->miniTask = &task;
    miniTasks_.push_back(&task);
}

void TaskCatalog::AddOptionPage(const PluginOptionPage& page) {
    CategoryTasks* category = findIn(categories_, named(page.taskWindowName));
    if (!category) category = findIn(categories_, holdingWindow(page.taskWindowName));
    if (!category) return;
    auto& pages = category->optionPages;
    pages.insert(
        std::ranges::upper_bound(pages, page.priority, std::greater(), &PluginOptionPage::priority),
        &page);
}

CategoryTasks& TaskCatalog::AddCategory(ref_ptr<CategoryElement> category) {
    if (auto* const known = findIn(categories_, named(category->GetName()))) return *known;
    return categories_.emplace_back(CategoryTasks{.category = std::move(category)});
}

void TaskCatalog::SortCategories(std::u16string_view first, std::u16string_view last) {
    const auto shownBefore = [&](const ref_ptr<CategoryElement>& a, const auto& b) {
        const int order =
            CompareCategoryNames(a->GetDisplayString(), b->GetDisplayString(), first, last);
        return order != 0 ? order < 0 : lstrcmpi(a->GetName(), b->GetName()) < 0;
    };
    std::ranges::sort(categories_, shownBefore, &CategoryTasks::category);
}

void TaskCatalog::clear() {
    categories_.clear();
    miniTasks_.clear();
    // Out of the map first: what the records hold may look for a task while it ends.
    const auto ending = std::exchange(records_, {});
}

PluginTaskInfo* TaskCatalog::FindTaskInfo(const GUID& task) const {
    const auto found = records_.find(task);
    return found == records_.end() ? nullptr : found->second.get();
}

const CategoryTasks* TaskCatalog::FindCategoryTasks(std::u16string_view name) const {
    return findIn(categories_, named(name));
}

int CompareCategoryNames(std::u16string_view a, std::u16string_view b, std::u16string_view first,
                         std::u16string_view last) {
    const auto rank = [&](std::u16string_view name) {
        if (lstrcmpi(name, first) == 0) return -1;
        return lstrcmpi(name, last) == 0 ? 1 : 0;
    };
    return rank(a) != rank(b) ? rank(a) - rank(b) : lstrcmpi(a, b);
}

}  // namespace tovan::launcher
