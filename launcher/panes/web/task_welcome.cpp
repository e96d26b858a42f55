/*
 * Joins the welcome page with the pane's own navigation buttons, the quick start part and a note
 * on disc images. Task notifications go on to the inner page, and after an activation this pane
 * adjusts the task's UI. The buttons send commands through the task manager, whose notifications
 * reach the page by the same path. The back and forward buttons follow the history flags that the
 * page writes into the task's UI.
 */
#include "launcher/panes/web/task_welcome.h"

#include "launcher/core/task_objects/hub_task_ui.h"
#include "launcher/core/tasks/task_mgr.h"
#include "launcher/panes/web/image_note.h"
#include "launcher/skin/xml_window_factory.h"
#include "launcher/suite_skin/command_ids.h"

namespace tovan::launcher {
namespace {

XMLWindowFactoryImpl<TaskWelcome> taskWelcomeFactory(u"taskWelcome");

constexpr std::u16string_view kPage = u"taskWelcomeWeb";
constexpr std::u16string_view kQuickStart = u"taskQuickStart";
constexpr std::u16string_view kBack = u"welcome.back.btn";
constexpr std::u16string_view kForward = u"welcome.fwd.btn";
constexpr std::u16string_view kHome = u"welcome.home.btn";
constexpr std::u16string_view kImageNote = u"welcome.imageNote.stxt";

// OnCreate() lines the windows up in this order, which is the order in which the Tab key visits
// them.
constexpr std::u16string_view kTabOrder[] = {kForward, kHome, kBack, kPage, kQuickStart};

}  // namespace

const MessageMap& TaskWelcome::messages() const {
    static const MessageMap map(
        {
            on<WM_CREATE>(&TaskWelcome::OnCreate),
            onPress(command::kWelcomeBack, &TaskWelcome::OnBack),
            onPress(command::kWelcomeForward, &TaskWelcome::OnForward),
            onPress(command::kWelcomeHome, &TaskWelcome::OnHome),
        },
        TaskPane::messages());
    return map;
}

LRESULT TaskWelcome::OnCreate() {
    const LRESULT result = TaskPane::OnCreate();
    HWND before;
    for (const auto id : kTabOrder) {
        // Each window goes behind the last one that exists. If the skin has no home button, before
        // still holds the forward button, and the back button follows that one.
        if (before) SetWindowPos(part(id), before, {}, SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE);
        if (part(id)) before = part(id);
    }
    return result;
}

void TaskWelcome::Attach(TaskElement* task) {
    for (const auto id : {kQuickStart, kPage}) {
        if (auto* const inner = child<TaskObject>(id)) inner->Attach(task);
    }
    // From here on OnPropChange() hears of changes for as long as changes_ holds the subscription.
    changes_ = tasks().AddPropChangeListener(*this);
}

void TaskWelcome::OnTaskNotify(const GUID& task, PropBag& properties, PropertyId id) {
    const bool activated = id == prop::kActive && properties.GetBool(prop::kActive);
    // The page goes first: on activation it turns the navigation buttons of the task's UI on, and
    // the lines below turn them off again. In the other order both sets would show.
    if (auto* const page = child<TaskWindowNotify>(kPage)) page->OnTaskNotify(task, properties, id);
    if (!activated) return;
    showPageButtons(task, true);
    HubTaskUI& ui = *tasks().GetTaskUI(task);
    // This pane has buttons of its own for that.
    ui.SetBool(ui_prop::kShowNavigation, false);
    // Changes are heard only as they happen, so on activation the buttons take over the present
    // state.
    followHistory(ui, ui_prop::kCanGoBack);
    followHistory(ui, ui_prop::kCanGoForward);
    showImageNote();
}

void TaskWelcome::OnPropChange(NotifierType kind, const GUID&, PropBag& bag, PropertyId id) {
    if (kind == NotifierType::taskUI) followHistory(bag, id);
}

void TaskWelcome::followHistory(const PropBag& ui, PropertyId id) {
    using namespace ui_prop;
    // The bag is read only for the property that has changed; other ids leave both buttons alone.
    if (id == kCanGoBack) EnableWindow(part(kBack), ui.GetBool(kCanGoBack));
    if (id == kCanGoForward) EnableWindow(part(kForward), ui.GetBool(kCanGoForward));
}

void TaskWelcome::showImageNote() {
    // Asked anew on each activation, so the note fits the drives of that moment. An empty note
    // hides the line, and the layout comes last to reckon with that.
    const std::u16string note = imageNote();
    SetWindowText(part(kImageNote), note);
    offer({kImageNote}, !note.empty());
    RepositionChildren();
}

void TaskWelcome::OnBack() {
    // TaskWeb::execute() answers this command with GoBack().
    tasks().sendCommand(CT_Back);
}

void TaskWelcome::OnForward() {
    tasks().sendCommand(CT_Forward);
}

void TaskWelcome::OnHome() {
    tasks().sendCommand(CT_Home);
}

}  // namespace tovan::launcher
