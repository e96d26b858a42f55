/*
 * Connects a task to the launcher through interfaces that are looked up by the name of the task's
 * window. The copies made by in() and speakingFor() use the same launcher objects, but differ in
 * their panes and wait counter, or in how their messages are phrased. Whoever asks through
 * dialogs() adds to that counter, and comparing two values of waits() tells whether there was a
 * wait in between.
 */
#include "plugins/framework/task_host.h"

#include "launcher/hubapi/interfaces/own_question.h"
#include "launcher/hubapi/interfaces/window_interfaces.h"

namespace tovan::plugin {
namespace {

// Turns a missing service into an exception, so that a constructed host can use ui_ and dialogs_
// without checking them.
template <class Interface>
ComPtr<Interface> required(ComPtr<Interface> service) {
    if (!service) throw _com_error(E_NOINTERFACE);
    return service;
}

HWND GetTaskWindowHandle(IHubTaskUI& ui, std::u16string_view xmlId) {
    ComPtr<IUnknown> object;
    ui.FindChildXMLWindow(xmlId, idOf<IHubXMLWindow>, &object);
    LONG number = 0;
    if (const auto window = object.query<IHubXMLWindow>()) window->get_hWnd(&number);
    return HWND::from(number);
}

}  // namespace

// This relies on the order in which the members are declared: taskService() needs name_, and
// panes_ needs ui_.
TaskHost::TaskHost(const PluginHost& plugin, std::u16string_view taskWindowName)
    : PluginHost(plugin),
      name_(taskWindowName),
      ui_(required(taskService<IHubTaskUI>())),
      dialogs_(required(taskService<IHubCommonDlg>())),
      panes_(*ui_) {}

TaskHost TaskHost::in(TaskPanes::Place place) const {
    TaskHost host(*this);
    host.panes_ = panes_.forRun(place);
    // Copies share the counter through its pointer. A run needs one of its own, or the waits of
    // the task and its other runs would count here too; speakingFor() keeps the shared one.
    host.waits_ = std::make_shared<int>(0);
    return host;
}

TaskHost TaskHost::speakingFor(Phrase phrase) const {
    TaskHost host(*this);
    host.phrase_ = std::move(phrase);
    return host;
}

// An empty text stays empty, so that `phrase_` cannot make a message out of nothing.
std::u16string TaskHost::phrased(const std::u16string& text) const {
    return phrase_ && !text.empty() ? phrase_(text) : text;
}

LONG TaskHost::get(TaskUIPropertyLongType property) const {
    LONG value = 0;
    ui_->GetPropertyLong(property, 0, &value);
    return value;
}

bool TaskHost::get(TaskUIPropertyBoolType property) const {
    VARIANT_BOOL value;
    ui_->GetPropertyBool(property, false, &value);
    return value;
}

std::u16string TaskHost::get(TaskUIPropertyStringType property) const {
    BSTR value;
    ui_->GetPropertyString(property, {}, &value);
    return value.str();
}

void TaskHost::set(TaskUIPropertyLongType property, LONG value) const {
    ui_->SetPropertyLong(property, value);
}

void TaskHost::set(TaskUIPropertyBoolType property, bool value) const {
    ui_->SetPropertyBool(property, value);
}

void TaskHost::set(TaskUIPropertyStringType property, std::u16string_view value) const {
    ui_->SetPropertyString(property, value);
}

HWND TaskHost::control(std::u16string_view xmlId) const {
    return GetTaskWindowHandle(*ui_, xmlId);
}

int TaskHost::messageBox(std::u16string_view text, LONG flags, const Verbs& verbs) const {
    nameButtons(verbs);
    LONG button = IDCANCEL;
    return SUCCEEDED(dialogs().ShowMsgBox(phrased(std::u16string(text)), flags, &button))
               ? button
               : int{IDCANCEL};
}

int TaskHost::ask(CDialogImpl& dialog) const {
    int button = IDCANCEL;
    // Calling dialogs() counts the wait. The launcher supplies the owner window through the
    // callback; if that is never called, the answer remains IDCANCEL.
    if (const auto questions = ComPtr(&dialogs()).query<IHubOwnQuestion>())
        questions->Ask(phrased(dialog.firstText()),
                       [&](HWND owner) { button = dialog.DoModal(owner); });
    return button;
}

Verbs TaskHost::verbs(int first, int second) const {
    return {hubText(first), hubText(second)};
}

// Uses dialogs_ directly, since naming buttons is no wait. Through dialogs(), one messageBox()
// would count as two.
void TaskHost::nameButtons(const Verbs& verbs) const {
    if (const auto names = dialogs_.query<IHubButtonNames>()) {
        names->NameButtons(verbs.first, verbs.second);
    }
}

void TaskHost::applyProductSettings() const {
    set(TPST_DeviceExcludes, product(u"DeviceExclude"));
    set(TPBT_ShowTutorialBtn, true);
    set(TPBT_ShowHelpBtn, true);
}

}  // namespace tovan::plugin
