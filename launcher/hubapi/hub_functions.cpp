/*
 * Gives a plug-in the launcher's services: texts and formats, items of its own skin, window
 * commands, the engine, places, help and the log. Values and thrown error codes reach the caller
 * through give and resultOf. Skin items and task names are looked up through plugin_, which may be
 * null. The plug-in can also register the files it opens, and the find methods later return such a
 * registration, completed with the id of its task where that task is to be notified.
 */
#include "launcher/hubapi/hub_functions.h"

#include "engine/interfaces/ostrel_lib.h"
#include "launcher/core/config/config.h"
#include "launcher/core/help.h"
#include "launcher/core/plugins/plugin.h"
#include "launcher/core/plugins/plugin_skin.h"
#include "launcher/core/services.h"
#include "launcher/core/suite.h"
#include "launcher/core/task_objects/hosted_windows.h"
#include "launcher/core/task_objects/out_value.h"
#include "launcher/core/tasks/task_mgr.h"
#include "launcher/core/web_links.h"
#include "launcher/foundation/log.h"
#include "launcher/foundation/places.h"
#include "launcher/foundation/texts.h"
#include "launcher/foundation/window_helpers.h"
#include "launcher/skin/color_element.h"
#include "launcher/skin/font_element.h"
#include "launcher/skin/xml_window.h"
#include "launcher/suite_skin/menu_ids.h"
#include "platform/base/path_text.h"

namespace tovan::launcher {
namespace {

struct WindowCommand {
    WindowCmdType command;
    UINT message;
    WPARAM wparam;
};
// WCT_Save goes out as a menu command, the others as system commands of the window. A command that
// is not in this table does nothing, and SendWindowCmd still returns S_OK for it.
constexpr WindowCommand kWindowCommands[] = {
    {WCT_Restore, WM_SYSCOMMAND, SC_RESTORE},   {WCT_Maximize, WM_SYSCOMMAND, SC_MAXIMIZE},
    {WCT_Minimize, WM_SYSCOMMAND, SC_MINIMIZE}, {WCT_Close, WM_SYSCOMMAND, SC_CLOSE},
    {WCT_Save, WM_COMMAND, menu::kSave},
};

// Throws when there is no engine, so it has to be called inside resultOf, as EnableCDLookup and
// Eject do; elsewhere the error would leave a COM method as an exception.
ComPtr<IEngineQv> requireEngine() {
    ComPtr<IEngineQv> engine = GetSuite().GetEngine();
    if (!engine) throw E_FAIL;
    return engine;
}

// The reference is good only as long as the element is kept alive, so callers read the color or
// the font handle within the same expression.
template <class Element>
const Element& existing(const ref_ptr<Element>& element) {
    if (!element) throw E_INVALIDARG;
    return *element;
}

}  // namespace

// --- Texts ---

HRESULT HubFunctions::GetString(LONG id, BSTR* text) {
    return give(text, [&] { return LoadResString(id); });
}

HRESULT HubFunctions::FormatKB(LONG kilobytes, BSTR* text) {
    return give(text, [&] { return FormatByteSize(kilobytes); });
}

HRESULT HubFunctions::FormatTime(LONG seconds, BSTR* text) {
    return give(text, [&] { return FormatDuration(seconds); });
}

HRESULT HubFunctions::FormatNumber(LONG number, BSTR* text) {
    // The cast reads the LONG as an unsigned count, so -1 is formatted as 4294967295.
    return give(text, [&] { return FormatNumberForLocale(static_cast<std::uint32_t>(number)); });
}

HRESULT HubFunctions::get_AppName(BSTR* name) {
    return give(name, [] { return currentConfig()->GetProductName(); });
}

HRESULT HubFunctions::get_AppFullName(BSTR* name) {
    return give(name, [] { return currentConfig()->GetFullProductName(); });
}

// --- The plug-in's skin ---

template <class Out, class Find>
HRESULT HubFunctions::fromSkin(Out* out, Find find) const {
    // The out value is cleared before the lookup, so the caller finds an empty one after a
    // failure. Past this null check each failure, be it no plug-in, no skin or an unknown id,
    // becomes E_INVALIDARG.
    if (!out) return E_POINTER;
    *out = {};
    if (!plugin_ || !plugin_->GetSkin()) return E_INVALIDARG;
    return SUCCEEDED(give(out, [&] { return find(*plugin_->GetSkin()); })) ? S_OK : E_INVALIDARG;
}

HRESULT HubFunctions::GetXMLColor(std::u16string_view xmlId, LONG* color) {
    return fromSkin(color, [&](XMLSkin& skin) {
        return static_cast<LONG>(existing(skin.GetColor(xmlId)).rgb());
    });
}

HRESULT HubFunctions::GetXMLString(std::u16string_view xmlId, BSTR* text) {
    return fromSkin(text, [&](XMLSkin& skin) { return skin.GetString(xmlId); });
}

HRESULT HubFunctions::GetXMLFont(std::u16string_view xmlId, LONG* font) {
    return fromSkin(font, [&](XMLSkin& skin) {
        return existing(skin.GetFont(xmlId)).GetHFont().handle().number();
    });
}

// --- The frames ---

HRESULT HubFunctions::PumpMessages(LONG milliseconds) {
    // Qualified because the bare name would find this method, which would then call itself without
    // end.
    return resultOf([&] { launcher::PumpMessages(milliseconds); });
}

HRESULT HubFunctions::SendWindowCmd(WindowCmdType command) {
    const auto* found = std::ranges::find(kWindowCommands, command, &WindowCommand::command);
    if (found == std::end(kWindowCommands)) return S_OK;
    return resultOf(
        [&] { SendMessage(GetSuite().fullFrameWindow(), found->message, found->wparam, 0); });
}

HRESULT HubFunctions::get_MiniMode(VARIANT_BOOL* miniMode) {
    return give(miniMode, [] { return requireTaskMgr()->isMiniMode(); });
}

HRESULT HubFunctions::NavigateToTask(std::u16string_view taskWindowName) {
    // An unknown name gives E_INVALIDARG, whereas E_FAIL below means that the plug-in has the task
    // but the list did not select it.
    const std::optional<GUID> task = findTask(taskWindowName);
    if (!task) return E_INVALIDARG;
    return resultOf([&] {
        const ref_ptr<TaskMgr> tasks = requireTaskMgr();
        // A list that does not exist counts as a failed selection. Only the list of the current
        // mode is tried, with no fallback to the other.
        const auto selectIn = [&](const auto& list) { return list && list->SelectTask(*task); };
        const Shell& shell = tasks->shell();
        return (tasks->isMiniMode() ? selectIn(shell.miniView) : selectIn(shell.taskList)) ? S_OK
                                                                                           : E_FAIL;
    });
}

// --- The engine ---

HRESULT HubFunctions::EnableCDLookup(VARIANT_BOOL enable) {
    return resultOf([&] {
        // EnableWMP needs somewhere to put these three values, but nothing here reads them; only
        // its success counts.
        VARIANT_BOOL hasRights, hasPlayer;
        BSTR version;
        return SUCCEEDED(requireEngine()->EnableWMP(enable, &hasRights, &version, &hasPlayer))
                   ? S_OK
                   : E_FAIL;
    });
}

HRESULT HubFunctions::Eject(std::u16string_view drive) {
    return resultOf([&] {
        ComPtr<Ostrel::IDriveQv> found;
        if (FAILED(requireEngine()->get_Drive(drive, &found)) || !found) return E_INVALIDARG;
        BSTR path;
        CheckError(found->get_Path(&path));
        // The engine merely turns the drive's id into a path. The full view does the ejecting, so
        // without one this returns E_FAIL.
        auto* const view = dynamic_cast<DriveEjector*>(findFullView());
        if (!view) return E_FAIL;
        view->EjectDrive(path);
        return S_OK;
    });
}

// --- Places, help and the log ---

HRESULT HubFunctions::GetTempFile(tovan::TempFileType flags, std::u16string_view prefix,
                                  LONG kilobytesNeeded, BSTR* path) {
    // A negative size is raised to 0 before it is passed on, so -5 arrives as 0.
    return give(path, [&] { return GetTempLocation(flags, prefix, std::max(kilobytesNeeded, 0)); });
}

HRESULT HubFunctions::get_SavePath(BSTR* path) {
    return give(path, [] { return currentConfig()->GetProjectSavePath(); });
}

HRESULT HubFunctions::LaunchHelp(std::u16string_view helpPath) {
    return resultOf([&] { ShowHelpTopic(helpPath); });
}

HRESULT HubFunctions::LaunchTutorial(std::u16string_view page) {
    return resultOf([&] { ShowTutorial(joinPath(Config::GetSharedTutorialFolder(), page)); });
}

HRESULT HubFunctions::GetRedirectURL(std::u16string_view redirectType, BSTR* url) {
    return give(url, [&] { return BuildRedirectURL(redirectType); });
}

HRESULT HubFunctions::Trace(std::u16string_view message) {
    return resultOf([&] { logLine(message); });
}

// --- The files that the plug-in opens ---

HRESULT HubFunctions::RegisterLegacyJobLoad(std::u16string_view taskWindowName, JobFileType type,
                                            VARIANT_BOOL notifyTask) {
    return resultOf([&] {
        // No task id is stored here; withTaskId looks it up by the window name each time the
        // registration is found.
        registrations_.add(type, {std::u16string(taskWindowName), {}, notifyTask, true});
    });
}

HRESULT HubFunctions::RegisterOpenFileFilter(std::u16string_view taskWindowName,
                                             std::u16string_view filter, VARIANT_BOOL notifyTask) {
    return resultOf([&] {
        registrations_.add(filter, {std::u16string(taskWindowName), {}, notifyTask, true});
    });
}

HRESULT HubFunctions::RegisterFileAssociations(std::u16string_view taskWindowName,
                                               std::u16string_view filter,
                                               VARIANT_BOOL notifyTask) {
    return resultOf([&] {
        // Differs from RegisterOpenFileFilter in the last value alone, which is true there.
        registrations_.add(filter, {std::u16string(taskWindowName), {}, notifyTask, false});
    });
}

std::optional<FileRegistration> HubFunctions::FindLegacyJobRegistration(JobFileType type) const {
    return withTaskId(registrations_.find(type));
}

std::optional<FileRegistration> HubFunctions::FindFileRegistration(
    std::u16string_view extension) const {
    return withTaskId(registrations_.find(extension));
}

void HubFunctions::GetOpenFileFilters(std::vector<std::u16string>& filters) const {
    // Appends without clearing, so filters from several objects can be gathered in one vector.
    std::ranges::move(registrations_.openFileFilters(), std::back_inserter(filters));
}

std::optional<GUID> HubFunctions::findTask(std::u16string_view windowName) const {
    const TaskElement* task = plugin_ ? plugin_->FindTaskByWindowName(windowName) : nullptr;
    return task ? std::optional(task->guid) : std::nullopt;
}

// Works on a copy, so the stored registration stays without an id. With notifyTask unset the
// window name is not checked; with it set, a name that belongs to no task makes the registration
// count as not found.
std::optional<FileRegistration> HubFunctions::withTaskId(
    const FileRegistration* registration) const {
    if (!registration) return std::nullopt;
    FileRegistration found = *registration;
    if (!found.notifyTask) return found;
    const std::optional<GUID> task = findTask(found.taskWindowName);
    if (!task) return std::nullopt;
    found.taskId = *task;
    return found;
}

}  // namespace tovan::launcher
