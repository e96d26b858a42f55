#include "plugins/framework/plugin_app.h"

#include <ranges>

#include "platform/base/path_text.h"
#include "platform/com/activation.h"
#include "platform/system/registry.h"
#include "plugins/framework/plugin_wnd_entry.h"

namespace tovan::plugin {
namespace {

IPluginAppImpl* living = nullptr;

template <class Item>
void giveMap(const std::map<std::u16string, Item>& map, VARIANT* xmlIds, VARIANT* items) {
    if (map.empty()) return;
    const auto values = std::views::values(map);
    *xmlIds = SAFEARRAY(std::views::keys(map));
    *items = SAFEARRAY(std::vector<Item>(values.begin(), values.end()));
}

}  // namespace

IPluginAppImpl& thisPlugin() {
    if (!living) throw _com_error(E_UNEXPECTED);
    return *living;
}

IPluginAppImpl::IPluginAppImpl() : folder_(parentFolder(GetModuleFileName(moduleOf(&living)))) {
    living = this;
}

IPluginAppImpl::~IPluginAppImpl() {
    freeLibrary();
    if (living == this) living = nullptr;
}

const PluginHost& IPluginAppImpl::host() const {
    if (!host_) throw _com_error(E_UNEXPECTED);
    return *host_;
}

// Start and end

HRESULT IPluginAppImpl::SetHubApp(IHubApp* hubApp) {
    hubApp_ = hubApp;
    if (!hubApp) {
        if (host_) host_->releaseApp();
        return S_OK;
    }
    return resultOf([&] { host_.emplace(hubApp_, folder_); });
}

HRESULT IPluginAppImpl::GetPluginInfo(BSTR* name, BSTR* version, BSTR* build, BSTR* fourthText,
                                      BSTR* copyright, BSTR* additionalInfo) {
    return resultOf([&] {
        const PluginInfo info = OnGetPluginInfo();
        *name = info.name;
        *version = info.version;
        *build = info.build;
        *fourthText = {};
        *copyright = info.copyright;
        *additionalInfo = info.additionalInfo;
    });
}

PluginInfo IPluginAppImpl::productInfo(std::u16string_view buildKey) const {
    PluginInfo info{.name = host().product(u"FullName"),
                    .version = host().product(u"Version"),
                    .copyright = u"© Zembo"};
    if (const auto key = RegistryKey::open(Hive::localMachine, buildKey)) {
        info.build = key.text(u"BuildNumber").value_or(u"");
        const std::u16string oem = key.text(u"BuildOEM").value_or(u"");
        if (!oem.empty()) info.build += u", " + oem;
    }
    return info;
}

HRESULT IPluginAppImpl::InitInstance(std::u16string_view language, VARIANT_BOOL* initOk) {
    *initOk = false;
    resultOf([&] {
        freeLibrary();
        library_ = LoadLibrary(joinPath(folder_, format(u"Mainr%s.dll", language)));
        if (!library_ || !hubApp_) return;
        host_.emplace(hubApp_, folder_, std::u16string(language), library_);
        *initOk = OnInitInstance();
    });
    return S_OK;
}

HRESULT IPluginAppImpl::ExitInstance() {
    const HRESULT result = resultOf([&] { OnExitInstance(); });
    freeLibrary();
    return result;
}

void IPluginAppImpl::freeLibrary() {
    if (library_) FreeLibrary(std::exchange(library_, {}));
}

// Tasks

HRESULT IPluginAppImpl::GetSkinInfo(BSTR* folder, BSTR* name) {
    return resultOf([&] {
        *folder = folder_;
        *name = GetSkinName();
    });
}

HRESULT IPluginAppImpl::QueryLoadTask(std::u16string_view nodeName, VARIANT_BOOL* load) {
    return resultOf([&] { *load = OnQueryLoadTask(nodeName); });
}

HRESULT IPluginAppImpl::GetTaskID(std::u16string_view windowName, GUID* taskId) {
    const PluginWndInfo* const known = PluginWndEntryBase::FindByName(windowName);
    if (!known) return E_INVALIDARG;
    *taskId = known->taskId;
    return S_OK;
}

HRESULT IPluginAppImpl::SetupWindow(std::u16string_view windowName, ComPtr<IUnknown>* window) {
    const PluginWndInfo* const known = PluginWndEntryBase::FindByName(windowName);
    if (!known) return E_INVALIDARG;
    void* object = nullptr;
    const HRESULT result = CoCreateInstance(known->classId, known->interfaceId, &object);
    if (SUCCEEDED(result)) *window = ComPtr<IUnknown>::attach(static_cast<IUnknown*>(object));
    return result;
}

HRESULT IPluginAppImpl::ExecPluginCommand(PluginCmdType type, const VARIANT& data, LONG* result) {
    return resultOf([&] { OnExecPluginCommand(type, data, result); });
}

// Maps

HRESULT IPluginXMLMapImpl::GetMap(XMLMapType type, VARIANT* xmlIds, VARIANT* items) {
    *xmlIds = *items = VARIANT();
    return resultOf([&] {
        if (type == XMT_Cmd) giveMap(commands_, xmlIds, items);
        if (type == XMT_ToolTip) giveMap(toolTips_, xmlIds, items);
        if (type == XMT_String) giveMap(strings_, xmlIds, items);
    });
}

void IPluginXMLMapImpl::AddCommand(std::u16string_view xmlId, int command) {
    commands_[std::u16string(xmlId)] = command;
}

void IPluginXMLMapImpl::AddToolTip(std::u16string_view xmlId, int text) {
    AddToolTip(xmlId, thisPlugin().host().ownText(text));
}

void IPluginXMLMapImpl::AddToolTip(std::u16string_view xmlId, std::u16string_view text) {
    toolTips_[std::u16string(xmlId)] = text;
}

void IPluginXMLMapImpl::AddString(std::u16string_view stringId, int text) {
    strings_[std::u16string(stringId)] = thisPlugin().host().ownText(text);
}

}  // namespace tovan::plugin
