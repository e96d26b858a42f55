#include "launcher/core/tasks/built_in_tasks.h"

#include <algorithm>
#include <limits>

#include "launcher/foundation/texts.h"
#include "launcher/suite_skin/string_ids.h"
#include "launcher/suite_skin/suite_skin.h"

namespace tovan::launcher {
namespace {

constexpr std::u16string_view kHome = u"Home";

FullTaskElement page(std::u16string_view windowName, std::u16string name, int priority) {
    FullTaskElement task;
    task.windowName = windowName;
    task.displayName = task.longName = std::move(name);
    task.priority = priority;
    return task;
}

bool introducesItself(const FullTaskElement* task) {
    return !task->buttonId.empty() && !task->description.empty();
}

}  // namespace

void BuiltInTasks::addMiniAudio() {
    auto task = std::make_unique<MiniTaskElement>();
    task->guid = kMiniAudioTask;
    task->windowName = u"taskMiniAudio";
    task->buttonId = u"miniAudioBtn.ebtn";
    task->toolTip = LoadResString(text::kTipMiniPlayer);
    task->openFileToolTip = LoadResString(text::kTipMiniOpenMusic);
    task->loaded = true;
    catalog_.AddMiniTask(*task);
    tasks_.push_back(std::move(task));
}

void BuiltInTasks::addHome(bool resources, bool applications) {
    if (!mainSkin() || !mainSkin()->GetCategoryTypeNode(kHome)) return;
    const auto home = std::make_shared<CategoryElement>(std::u16string(kHome));
    int priority = 0;
    if (resources) {
        auto task = page(u"taskRedirectPage", LoadResString(text::kResourcesTask), ++priority);
        task.linkKey = u"Resources";
        AddBuiltInTask(task, home);
    }
    if (applications) {
        AddBuiltInTask(
            page(u"taskApplications", LoadResString(text::kApplicationsTask), ++priority), home);
    }
    auto welcome = page(u"taskWelcome", LoadResString(text::kWelcome), ++priority);
    welcome.noBackground = true;
    AddBuiltInTask(welcome, home);
}

void BuiltInTasks::addGuides() {
    auto guide = page(u"taskGuide", u"", std::numeric_limits<int>::max());
    guide.noBackground = true;
    for (const CategoryTasks& each : catalog_.categories()) {
        if (std::ranges::any_of(each.tasks, introducesItself)) AddBuiltInTask(guide, each.category);
    }
}

void BuiltInTasks::AddBuiltInTask(FullTaskElement task, ref_ptr<CategoryElement> category) {
    task.guid = CoCreateGuid();
    task.category = catalog_.AddCategory(std::move(category)).category;
    task.loaded = true;
    auto kept = std::make_unique<FullTaskElement>(std::move(task));
    catalog_.AddTask(*kept);
    tasks_.push_back(std::move(kept));
}

}  // namespace tovan::launcher
