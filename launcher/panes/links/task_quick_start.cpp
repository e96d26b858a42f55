#include "launcher/panes/links/task_quick_start.h"

#include <algorithm>

#include "launcher/core/config/config.h"
#include "launcher/core/suite.h"
#include "launcher/core/tasks/task_mgr.h"
#include "launcher/panes/links/task_guide_btn.h"
#include "launcher/skin/xml_window_factory.h"
#include "platform/base/com_error.h"
#include "platform/window/error_guard.h"

namespace tovan::launcher {
namespace {

XMLWindowFactoryImpl<TaskQuickStart> taskQuickStartFactory(u"taskQuickStart");

constexpr int kMostLinks = 6;
constexpr int kGapBelowHeading = 5;
constexpr int kLinkGap = 2;

std::u16string useCountKey(const FullTaskElement& task) {
    return task.isCommandTask ? task.category->GetName() + task.windowName
                              : StringFromGUID2(task.guid);
}

}  // namespace

const MessageMap& TaskQuickStart::messages() const {
    static const MessageMap map({on<WM_CREATE>(&TaskQuickStart::OnCreate)}, TaskPane::messages());
    return map;
}

LRESULT TaskQuickStart::OnCreate() {
    const LRESULT result = TaskPane::OnCreate();
    try {
        AddLinks(CollectTasks());
    } catch (...) {
        // Home is of use with some of its links too.
        reportError();
    }
    return result;
}

std::vector<TaskQuickStart::Candidate> TaskQuickStart::CollectTasks() {
    std::vector<Candidate> candidates;
    for (const CategoryTasks& category : tasks().categories()) {
        bool first = true;
        for (FullTaskElement* task : category.tasks) {
            if (!task->addQuickLink || !task->quickLinkTask.empty()) continue;
            const int uses = GetSuite().GetConfig()->GetTaskUseCount(useCountKey(*task));
            // A new user finds one task of every category before the second of any.
            candidates.push_back({std::exchange(first, false) && uses == 0 ? 1 : uses, task});
        }
    }
    std::ranges::stable_sort(candidates, [](const Candidate& a, const Candidate& b) {
        return a.uses != b.uses ? a.uses > b.uses : a.task->displayName < b.task->displayName;
    });
    return candidates;
}

void TaskQuickStart::AddLinks(const std::vector<Candidate>& candidates) {
    for (int i = 0; i < kMostLinks && i < std::ssize(candidates); ++i) {
        AddLink(*candidates[i].task, i);
    }
}

void TaskQuickStart::AddLink(FullTaskElement& task, int index) {
    if (task.linkText.empty()) return;
    const std::u16string icon = task.smallIconId.empty() ? u"default.ico.bmp" : task.smallIconId;
    const auto link = std::make_shared<TaskGuideBtn>();
    link->SetSkin(task.skinOrMain());
    link->SetTitle(task.linkText);
    link->defineLook(index, {{u"up", icon}, {u"glow", icon}, {u"upText", u"text.eclr"}});
    link->TaskObject::Attach(&task);
    const bool made =
        LinkButton::place(link, *this, TaskGuideBtn::kTag, index + 1, LinkButton::idOfLink(index));
    CheckError(made ? S_OK : E_POINTER);
    if (index == 0) {
        link->bind(kTop, u"quickLinks.stxt", kGapBelowHeading);
    } else {
        link->bind(kTop, LinkButton::idOfLink(index - 1), kLinkGap);
    }
    SetWindowText(*link, task.linkText);
    link->fitToTitle();
}

void TaskQuickStart::OnTaskNotify(const GUID& task, PropBag& properties, PropertyId id) {
    if (id == prop::kActive && properties.GetBool(prop::kActive)) showPageButtons(task, true);
}

}  // namespace tovan::launcher
