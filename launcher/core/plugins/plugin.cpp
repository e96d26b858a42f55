/*
 * Loads one plug-in, keeps what it offers and passes the launcher's requests on to it. A COM
 * plug-in is created, started, and then asked for its skin, tasks and option pages; a launcher
 * plug-in has only the skin and the tasks. A step that fails ends the loading with false. Methods
 * of the plug-in are called through callPlugin(), so a missing interface or an exception arrives
 * here as a failed HRESULT.
 */
#include "launcher/core/plugins/plugin.h"

#include <algorithm>

#include "launcher/core/config/config.h"
#include "launcher/core/plugins/call_plugin.h"
#include "launcher/core/plugins/plugin_hub.h"
#include "launcher/core/plugins/skin_tasks.h"
#include "launcher/core/suite.h"
#include "launcher/foundation/log.h"
#include "launcher/hubapi/interfaces/plugin_interfaces.h"
#include "platform/base/path_text.h"
#include "platform/com/activation.h"

namespace tovan::launcher {
namespace {

constexpr std::u16string_view kSkinEntry = u"Skin.XML";

// Explanations that LoadComPlugin() adds to the log when creation ends in one of these results.
// Other failures get only the general line.
constexpr std::pair<HRESULT, std::u16string_view> kCreationFailures[] = {
    {E_NOINTERFACE,
     u"The specified class does not implement the requested interface, or the controlling IUnknown "
     u"does not expose the requested interface."},
    {CLASS_E_NOAGGREGATION, u"This class cannot be created as part of an aggregate."},
    {REGDB_E_CLASSNOTREG, u"A specified class is not registered in the registration database."},
};

// A leading brace marks a class id written out; any other name is looked up as a ProgID. Nothing
// comes back when that look-up fails, which createObject() turns into E_FAIL.
std::optional<GUID> ResolveClassId(std::u16string_view registryName) {
    if (registryName.starts_with(u'{')) return parseGuid(registryName);
    GUID id;
    return SUCCEEDED(CLSIDFromProgID(registryName, &id)) ? std::optional(id) : std::nullopt;
}

void AddXMLMap(PluginSkin& skin, XMLMapType type, const SAFEARRAY& idArray,
               const SAFEARRAY& items) {
    // Ids and items belong together by position, so lists of different length are dropped whole:
    // three ids with two items add nothing. Both loops below advance the same `id`, which relies
    // on `items` yielding elements for just one of the two types.
    const auto ids = idArray.elements<BSTR>();
    if (ids.size() != items.size()) return;
    auto id = ids.begin();
    for (const LONG number : items.elements<LONG>()) skin.AddCommandMapEntry(type, *id++, number);
    for (const BSTR& text : items.elements<BSTR>()) skin.AddMapEntry(type, *id++, text);
}

void LoadXMLMaps(PluginSkin& skin, const ComPtr<IPluginXMLMap>& maps) {
    for (const XMLMapType type : {XMT_Cmd, XMT_ToolTip, XMT_String}) {
        VARIANT ids;
        VARIANT items;
        // Each map is optional. One that is refused, or is not an array, is passed over and the
        // next type is still tried; a plug-in without IPluginXMLMap fails all three calls and
        // simply has no maps.
        if (FAILED(callPlugin(maps, &IPluginXMLMap::GetMap, type, &ids, &items))) continue;
        if (!ids.get<SAFEARRAY>() || !items.get<SAFEARRAY>()) continue;
        AddXMLMap(skin, type, *ids.get<SAFEARRAY>(), *items.get<SAFEARRAY>());
    }
}

bool CreateComTask(const ComPtr<IPluginApp>& app, FullTaskElement& task) {
    // Starts as true, so a plug-in that succeeds without touching it keeps the task. A failed call
    // counts as a refusal.
    VARIANT_BOOL wanted = true;
    if (FAILED(callPlugin(app, &IPluginApp::QueryLoadTask, task.windowName, &wanted)) || !wanted) {
        return false;
    }
    if (!task.isCommandTask) {
        return SUCCEEDED(callPlugin(app, &IPluginApp::GetTaskID, task.windowName, &task.guid));
    }
    // The plug-in is not asked for the id of a command task. It gets a new one at each load, so
    // this id must not be stored for a later run.
    task.guid = CoCreateGuid();
    return true;
}

std::u16string_view wasOrNot(bool loaded) {
    return loaded ? u"was" : u"was not";
}

}  // namespace

// makeHub() receives this object half made: the members declared after hubApp_, such as skin_ and
// tasks_, are not constructed yet and must not be touched there.
Plugin::Plugin() : hubApp_(GetSuite().makeHub(*this)) {}

Plugin::~Plugin() {
    // The order matters: the plug-in ends while its references and the hub still stand, then the
    // references go, and the hub is cut off last. The hub object can outlive this one and would
    // otherwise keep a dangling pointer. After a failed creation app_ is null and the first call
    // does nothing.
    callPlugin(app_, &IPluginApp::ExitInstance);
    app_ = nullptr;
    options_ = nullptr;
    hubApp_->SetPlugin(nullptr);
}

// Loading

bool Plugin::LoadComPlugin(std::u16string_view registryName, std::u16string_view language,
                           const std::function<void(const BSTR& name)>& announce) {
    registryName_ = registryName;
    const HRESULT created = createObject();
    // The name is known only once createObject() has asked for it, and it is to be announced
    // before InitInstance runs, which is why this stands between the two.
    if (SUCCEEDED(created)) announce(info_.name);
    const bool loaded = SUCCEEDED(created) && start(language) && loadComTasks();
    LogMessage(u"Plugin %s %s loaded.", loaded ? GetName() : registryName_, wasOrNot(loaded));
    for (const auto& [failure, reason] : kCreationFailures) {
        if (failure == created) logLine(reason);
    }
    return loaded;
}

HRESULT Plugin::createObject() {
    const auto classId = ResolveClassId(registryName_);
    if (!classId) return E_FAIL;
    const HRESULT result = resultOf([&] { return CoCreateInstance(*classId, &app_); });
    if (FAILED(result)) return result;
    // Null if the plug-in has no options; later calls through it then give E_NOINTERFACE.
    options_ = app_.query<IPluginOptions>();
    // The results of these two calls are not checked: a plug-in that fails to describe itself is
    // still loaded, with those texts left as they are. The hub is handed over before InitInstance,
    // so the plug-in has it when it starts.
    callPlugin(app_, &IPluginApp::SetHubApp, hubApp_.get());
    callPlugin(app_, &IPluginApp::GetPluginInfo, &info_.name, &info_.version, &info_.build,
               &info_.unused, &info_.rightsNotice, &info_.additionalInfo);
    return S_OK;
}

bool Plugin::start(std::u16string_view language) {
    // There are two ways to stay out, a failed call and a success that sets this to false, and
    // each has its own line in the log.
    VARIANT_BOOL willing = true;
    if (FAILED(callPlugin(app_, &IPluginApp::InitInstance, language, &willing))) {
        LogMessage(u"Calling IPluginApp::InitInstance failed");
        return false;
    }
    if (!willing) LogMessage(u"Plugin elected to not load");
    return willing;
}

bool Plugin::loadComTasks() {
    BSTR folder;
    BSTR name;
    if (FAILED(callPlugin(app_, &IPluginApp::GetSkinInfo, &folder, &name))) return false;
    if (!loadSkin(folder, name, u"Error reading or loading plugin skin file for %s plugin!")) {
        return false;
    }
    // Needs the skin, and LoadMiniTasks() in turn needs these tasks. A plug-in left with no task
    // is refused, while one without option pages or mini tasks is not.
    tasks_ = LoadTasks(*skin_, [&](FullTaskElement& task) { return CreateComTask(app_, task); });
    if (tasks_.empty()) return false;
    LoadOptionPages();
    miniTasks_ = LoadMiniTasks(*skin_, tasks_);
    return true;
}

bool Plugin::loadSkin(std::u16string_view folder, std::u16string_view name,
                      std::u16string_view failure) {
    if (folder.empty() || name.empty()) return false;
    // Whatever is thrown while the skin is built or read becomes a failed result here, so one bad
    // skin costs only its own plug-in. The maps go in before Load(), to be in place when the skin
    // is read.
    const HRESULT result = resultOf([&] {
        skin_ = std::make_shared<PluginSkin>(folder, this, bool(app_));
        LoadXMLMaps(*skin_, app_.query<IPluginXMLMap>());
        skin_->Load(name, kSkinEntry);
    });
    if (FAILED(result)) LogMessage(failure, registryName_);
    return SUCCEEDED(result);
}

void Plugin::LoadOptionPages() {
    LONG count = 0;
    if (FAILED(callPlugin(options_, &IPluginOptions::GetOptionsWindowCount, &count))) return;
    for (LONG index = 0; index < count; ++index) {
        PluginOptionPage page{.registryName = registryName_};
        BSTR taskWindowName;
        // A page whose description fails is skipped, and those after it are still asked for; the
        // list may therefore be shorter than `count`.
        const HRESULT result =
            callPlugin(options_, &IPluginOptions::GetOptionsWindow, index, &page.module,
                       &page.dialogId, &taskWindowName, &page.priority);
        page.taskWindowName = taskWindowName.str();
        if (SUCCEEDED(result)) optionPages_.push_back(std::move(page));
    }
}

bool Plugin::LoadLauncherPlugin(std::u16string_view registryName) {
    registryName_ = registryName;
    const std::u16string path = GetSuite().GetConfig()->GetLauncherSkinPath(registryName);
    const std::u16string folder = parentFolder(path);
    // app_ and options_ stay null for this kind of plug-in, so SetupWindow() gives null and
    // Notify() reaches nobody. An empty folder skips the skin and leads straight to the line that
    // says it was not loaded.
    if (!folder.empty() &&
        loadSkin(folder, fileName(path),
                 u"Error reading or loading plugin skin file for %s launcher plugin!")) {
        tasks_ = LoadTasks(
            *skin_, [&](FullTaskElement& task) { return CreateLauncherTask(registryName, task); });
    }
    LogMessage(u"Launcher plugin %s %s loaded.", registryName, wasOrNot(!tasks_.empty()));
    return !tasks_.empty();
}

// Running

FullTaskElement* Plugin::FindTaskByGuid(const GUID& task) const {
    const auto found = std::ranges::find(tasks_, task, &TaskElement::guid);
    return found == tasks_.end() ? nullptr : found->get();
}

FullTaskElement* Plugin::FindTaskByWindowName(std::u16string_view name) const {
    const auto found = std::ranges::find(tasks_, name, &TaskElement::windowName);
    return found == tasks_.end() ? nullptr : found->get();
}

ComPtr<IUnknown> Plugin::SetupWindow(std::u16string_view name) const {
    ComPtr<IUnknown> window;
    return SUCCEEDED(callPlugin(app_, &IPluginApp::SetupWindow, name, &window)) ? window : nullptr;
}

void Plugin::Notify(const PropBag& properties, PluginRequest request) const {
    const HWND page = HWND::from(properties.GetPointer(prop::kOptionPageWindow));
    const LONG pageId = properties.GetLong(prop::kOptionPageId);
    // The argument is read from the property that belongs to the command. Neither the result nor
    // `answer` goes back to the caller, so a failed command passes unnoticed.
    const auto execute = [&](PluginCmdType command, Property<BSTR> argument) {
        LONG answer = 0;
        callPlugin(app_, &IPluginApp::ExecPluginCommand, command, properties.GetBSTR(argument),
                   &answer);
    };
    switch (request) {
        case PluginRequest::initOptionPage:
            callPlugin(options_, &IPluginOptions::InitOptionDlg, page, pageId);
            break;
        case PluginRequest::restoreOptionDefaults:
            callPlugin(options_, &IPluginOptions::RestoreDefaultsOptionDlg, page, pageId);
            break;
        case PluginRequest::closeOptionPage:
            callPlugin(options_, &IPluginOptions::CloseOptionDlg, page, pageId,
                       properties.GetBool(prop::kSaveOptions));
            break;
        case PluginRequest::deleteOptionPage:
            callPlugin(options_, &IPluginOptions::DeleteOptionDlg, pageId);
            break;
        case PluginRequest::executeCommandTask:
            execute(PCT_ExecuteCommandTask, prop::kCommandTask);
            break;
        case PluginRequest::loadProjectFile:
            execute(PCT_LoadProjectFile, prop::kLoadProject);
            break;
    }
}

}  // namespace tovan::launcher
