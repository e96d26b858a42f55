/*
 * Dresses the first page of a category when its task is attached. Attach hands the task on to the
 * scroll area, which makes the links, and then sets pictures and title from the category. Without
 * a scroll area or a category, that step is left out.
 */
#include "launcher/panes/links/task_guide.h"

#include "launcher/core/tasks/task_element.h"
#include "launcher/foundation/texts.h"
#include "launcher/panes/links/task_guide_scroll_area.h"
#include "launcher/skin/xml_window_factory.h"
#include "launcher/suite_skin/string_ids.h"
#include "platform/base/format.h"

namespace tovan::launcher {
namespace {

XMLWindowFactoryImpl<TaskGuide> taskGuideFactory(u"taskGuide");

constexpr int kFirstPictureOrder = 2;

}  // namespace

void TaskGuide::Attach(TaskElement* task) {
    // Comes first because decorate relies on category() and Get().
    TaskObject::Attach(task);
    if (auto* const area = child<TaskGuideScrollArea>(u"taskGuideScrollArea")) area->Attach(task);
    if (category()) decorate(*category());
}

void TaskGuide::decorate(const CategoryElement& category) {
    int order = kFirstPictureOrder;
    for (const auto& picture : {category.CreateBackgroundImage(*this, Get()->windowName),
                                category.CreateBannerImage(*this, Get()->windowName)}) {
        // The background gets order 2 and the banner 3; without a background the banner moves up
        // to 2.
        if (picture) setImage(order++, picture);
    }
    SetWindowText(part(u"taskGuide.stxt"),
                  FormatMessage(LoadResString(text::kGuideTitle), {category.GetDisplayString()}));
}

void TaskGuide::OnTaskNotify(const GUID& task, PropBag& properties, PropertyId id) {
    if (id == prop::kActive && properties.GetBool(prop::kActive)) showPageButtons(task, false);
}

}  // namespace tovan::launcher
