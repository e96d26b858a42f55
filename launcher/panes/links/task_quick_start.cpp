/*
 * Puts up to six quick links on home as the pane is created. CollectTasks gathers the candidates
 * with their use counts, mostUsed ranks and cuts them, and AddLinks builds a button for each,
 * bound below the one before. The ranking is not repeated later, so new use counts show when the
 * pane is next made.
 */
#include "launcher/panes/links/task_quick_start.h"

#include <algorithm>
#include <tuple>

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

constexpr std::size_t kMostLinks = 6;
constexpr int kGapBelowHeading = 5;
constexpr int kLinkGap = 2;

// Must give the same key that the counts are stored under, or a task would seem unused.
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
    // Stops a failing link from failing the pane's creation; links made before it stay.
    try {
        AddLinks(mostUsed(CollectTasks()));
    } catch (...) {
        // Home is of use with some of its links too.
        reportError();
    }
    return result;
}

std::vector<TaskQuickStart::Candidate> TaskQuickStart::CollectTasks() {
    std::vector<Candidate> candidates;
    for (const CategoryTasks& category : tasks().categories()) {
        int place = 0;
        for (FullTaskElement* task : category.tasks) {
            // Skipped before the place is counted, so the first task that can be offered has place
            // 0 even if others precede it.
            if (!task->addQuickLink || !task->quickLinkTask.empty()) continue;
            const int uses = GetSuite().GetConfig()->GetTaskUseCount(useCountKey(*task));
            // A new user finds one task of every category before the second of any.
            candidates.push_back({place == 0 && uses == 0 ? 1 : uses, place, task});
            ++place;
        }
    }
    return candidates;
}

std::vector<TaskQuickStart::Candidate> TaskQuickStart::mostUsed(std::vector<Candidate> candidates) {
    // By what has no language, or a German user would be offered other tasks than an English one.
    std::ranges::stable_sort(candidates, {}, [](const Candidate& each) {
        // Negated so that more uses come first. Among equals the place decides before the
        // category: unused categories of four and three tasks give places 0, 0, 1, 1, 2, 2, and
        // the fourth task of the larger one is cut.
        return std::tuple(-each.uses, each.place, each.task->category->GetName());
    });
    if (candidates.size() > kMostLinks) candidates.resize(kMostLinks);
    // Runs after the cut, so the translated name affects only the order of the links shown, not
    // which ones they are.
    std::ranges::stable_sort(candidates, {}, [](const Candidate& each) {
        return std::tuple(-each.uses, each.task->displayName);
    });
    return candidates;
}

void TaskQuickStart::AddLinks(const std::vector<Candidate>& candidates) {
    int index = 0;
    for (const Candidate& each : candidates) AddLink(*each.task, index++);
}

void TaskQuickStart::AddLink(FullTaskElement& task, int index) {
    if (task.linkText.empty()) return;
    const std::u16string icon = task.smallIconId.empty() ? u"default.ico.bmp" : task.smallIconId;
    const auto link = std::make_shared<TaskGuideBtn>();
    link->SetSkin(task.skinOrMain());
    link->SetTitle(task.linkText);
    // The same icon serves for up and glow, so hovering does not change the picture.
    link->defineLook(index, {{u"up", icon}, {u"glow", icon}, {u"upText", u"text.eclr"}});
    link->TaskObject::Attach(&task);
    const bool made =
        LinkButton::place(link, *this, TaskGuideBtn::kTag, index + 1, LinkButton::idOfLink(index));
    CheckError(made ? S_OK : E_POINTER);
    if (index == 0) {
        link->bind(kTop, u"quickLinks.stxt", kGapBelowHeading);
    } else {
        // Relies on the links being added in order of their index, since the one above has to
        // exist already.
        link->bind(kTop, LinkButton::idOfLink(index - 1), kLinkGap);
    }
    // Must follow place: creating the window has just set its text to the description.
    SetWindowText(*link, task.linkText);
    link->fitToTitle();
}

void TaskQuickStart::OnTaskNotify(const GUID& task, PropBag& properties, PropertyId id) {
    if (id == prop::kActive && properties.GetBool(prop::kActive)) showPageButtons(task, true);
}

}  // namespace tovan::launcher
