/*
 * Gathers what is shown of a category: its own name, title, tooltip and icon, then one guid and
 * caption per task, in the order of the category's task list.
 */
#include "launcher/frames/task_list/category_content.h"

#include "launcher/core/tasks/task_catalog.h"
#include "launcher/foundation/texts.h"
#include "launcher/suite_skin/string_ids.h"
#include "platform/base/format.h"
#include "platform/base/text.h"

namespace tovan::launcher {

CategoryContent contentOf(const CategoryTasks& category) {
    const CategoryElement& element = *category.category;
    CategoryContent content{.name = element.GetName(),
                            .title = element.GetDisplayString(),
                            .toolTip = element.GetToolTip(),
                            .icon = element.GetIcon()};
    for (const FullTaskElement* task : category.tasks) {
        // Such a task is captioned from content.title, not its own display name, so the title must
        // be filled in before this loop.
        const bool isGuide = !task->skin && equalIgnoringCase(task->windowName, u"taskGuide");
        content.items.push_back(
            {task->guid, isGuide ? FormatMessage(LoadResString(text::kGuideTitle), {content.title})
                                 : task->displayName});
    }
    return content;
}

}  // namespace tovan::launcher
