#pragma once

#include <functional>
#include <map>

#include "launcher/core/config/settings.h"
#include "launcher/hubapi/interfaces/plugin_interfaces.h"
#include "platform/base/format.h"
#include "platform/base/text.h"
#include "platform/com/activation.h"
#include "platform/system/modules.h"
#include "platform/system/registry.h"
#include "platform/testing/temporary_folder.h"
#include "platform/testing/zip_writer.h"

namespace tovan::launcher {

/// What one task of a ScriptedPlugin does, and what has happened to it.
struct TaskScript {
    GUID id = CoCreateGuid();

    /// Takes the place of the window object that plays this script.
    ComPtr<IUnknown> ownObject;

    bool mayClose = true;
    bool mayEject = true;
    /// What it writes when it saves, and what it has read last.
    std::string project = "abc";
    bool saves = true;
    bool loads = true;
    /// The answer to any other command; without this it stays as it was preset.
    std::function<LONG(CmdType, const VARIANT& data)> onCommand;
    std::function<void(TaskNotifyType)> onNotify;
    /// True takes the message away from the launcher.
    std::function<bool(UINT message)> onMessage;
    /// The same for every message of the loop.
    std::function<bool(const MSG&)> onPreTranslate;

    std::vector<CmdType> commands;
    std::vector<TaskNotifyType> notifications;
    /// The last file that it was told to load or to save.
    std::u16string file;
};

/// A plug-in inside the test's own process, which a launcher that starts while this lives loads.
/// One at a time. Unless the test writes a skin of its own it has, by their window names:
///
/// - "burn" and "rip" in the category Audio; "burn" also has a window for the mini mode,
/// - "copy" in Copy, which is a disc task in mini mode,
/// - "tool" in Tools, a command task.
///
/// Every element with a "task" gets its own script, and so does a child with the tag "inner".
class ScriptedPlugin {
  public:
    static constexpr GUID kClass = "{5C21B7ED-0A37-4E58-9B1C-7D0E3F6A8C42}"_guid;
    /// The command of the child "note".
    static constexpr LONG kNoteCommand = 700;
    static constexpr std::string_view kSkin = R"(
        <buttons/>
        <categories>
          <audio type="Audio"/> <copying type="Copy"/> <tools type="Tools"/>
        </categories>
        <tasks>
          <burnTask string="Burn" category="audio" priority="50"/>
          <ripTask string="Rip" category="audio" priority="20"/>
          <copyTask string="Copy" category="copying"/>
          <toolTask string="Tool" category="tools" addQuickLink="false"/>
        </tasks>
        <miniTasks>
          <burnMini button="audioCd.mini.ebtn" tooltip="Burn" fullTask="burn"/>
          <copyMini button="copyDisc.mini.ebtn" tooltip="Copy" fullTask="copy" template="discTask"/>
        </miniTasks>
        <burn task="burnTask">
          <inner id="list" width="50" height="20"/>
          <control id="note" class="Static" width="50" height="20"/>
        </burn>
        <rip task="ripTask"/>
        <copy task="copyTask"/>
        <tool cmdTask="toolTask"/>
        <miniBurn miniTask="burnMini"><control id="small" class="Static"/></miniBurn>
        <miniCopy miniTask="copyMini"/>)";

    explicit ScriptedPlugin(std::string_view skin = kSkin) {
        std::filesystem::create_directory(folder_.host() / "Skins");
        writeZip(
            folder_.host() / "Skins" / "Scripted.skn",
            {{"Skin.xml", "<TovanSkinDefinition>" + std::string(skin) + "</TovanSkinDefinition>"}});
        living_ = this;
        registerBuiltInClass(kClass, createObject<App>);
        CheckError(pluginList().set(registryName(), u"") ? S_OK : E_FAIL);
    }
    ~ScriptedPlugin() { pluginList().deleteValue(registryName()); }

    static std::u16string registryName() { return StringFromGUID2(kClass); }
    TaskScript& operator[](std::u16string_view window) { return tasks_[std::u16string(window)]; }

    VARIANT_BOOL initOk = true;
    /// The texts of its skin: each is its own name.
    std::vector<std::u16string> texts{u"Burn", u"Rip", u"Copy", u"Tool"};
    /// What each of its option pages belongs to, and the page's priority. Their ids count from 1.
    std::vector<std::pair<std::u16string, LONG>> optionPages;
    /// Set once it has been loaded.
    IHubApp* hubApp = nullptr;
    /// Everything but window messages, such as "InitInstance ENU" and "burn NotifyPostCreate".
    std::vector<std::string> calls;

  private:
    class Window;
    class App;

    static RegistryKey pluginList() { return RegistryKey::create(Hive::localMachine, kPluginsKey); }
    static HRESULT note(std::u16string_view what, std::u16string_view more = {}) {
        living_->calls.push_back(toUtf8(what) + (more.empty() ? "" : " ") + toUtf8(more));
        return S_OK;
    }

    static inline ScriptedPlugin* living_ = nullptr;
    TemporaryFolder folder_;
    std::map<std::u16string, TaskScript> tasks_;
};

class ScriptedPlugin::Window final
    : public ComObject<IPluginXMLWindow, IPluginTask, IPluginCmdTarget, IPluginDriveNotify,
                       IPluginPreTranslateMessage> {
  public:
    explicit Window(std::u16string_view name) : name_(name), script_((*living_)[name]) {}

    HRESULT ProcessPluginWndMsg(HWND, HWND, UINT message, WPARAM, LPARAM, LRESULT*,
                                VARIANT_BOOL* processed) override {
        *processed = script_.onMessage && script_.onMessage(message);
        return S_OK;
    }
    HRESULT NotifyPreTranslateMessage(MSG* message, VARIANT_BOOL* handled) override {
        *handled = script_.onPreTranslate && script_.onPreTranslate(*message);
        return S_OK;
    }
    HRESULT GetClassInfo(BSTR*, BSTR*, DWORD*, LONG*) override { return E_NOTIMPL; }
    HRESULT SetTaskNodeName(std::u16string_view task) override {
        return note(name_ + u" SetTaskNodeName", task);
    }
    HRESULT NotifyPostCreate() override { return note(name_, u"NotifyPostCreate"); }
    HRESULT NotifyDestroy() override { return note(name_, u"NotifyDestroy"); }

    HRESULT SetTaskID(const GUID&) override { return note(name_, u"SetTaskID"); }
    HRESULT NotifyUIChange(UIChangeNotifyType) override { return note(name_, u"NotifyUIChange"); }
    HRESULT NotifyTask(TaskNotifyType type, const VARIANT&, LONG* answer) override {
        script_.notifications.push_back(type);
        if (script_.onNotify) script_.onNotify(type);
        if (type == TNT_QueryClose && !script_.mayClose) *answer = 0;
        return S_OK;
    }

    HRESULT ExecCmd(CmdType command, const VARIANT& data, LONG* answer) override {
        script_.commands.push_back(command);
        if (script_.onCommand) *answer = script_.onCommand(command, data);
        if (command == CT_SaveProject || command == CT_LoadProject) {
            script_.file = data.get<BSTR>()->str();
            *answer = command == CT_SaveProject ? save() : load();
        }
        return S_OK;
    }

    HRESULT NotifyPreMoveMedia(std::u16string_view drive, VARIANT_BOOL,
                               VARIANT_BOOL* allowed) override {
        *allowed = script_.mayEject;
        return note(name_ + u" NotifyPreMoveMedia", drive);
    }
    HRESULT NotifyPostMoveMedia(std::u16string_view drive, VARIANT_BOOL) override {
        return note(name_ + u" NotifyPostMoveMedia", drive);
    }

  private:
    bool save() const {
        std::ofstream(toHostPath(script_.file), std::ios::binary) << script_.project;
        return script_.saves;
    }
    bool load() const {
        std::ifstream file(toHostPath(script_.file), std::ios::binary);
        if (script_.loads) script_.project.assign(std::istreambuf_iterator<char>(file), {});
        return script_.loads;
    }

    const std::u16string name_;
    TaskScript& script_;
};

class ScriptedPlugin::App final : public ComObject<IPluginApp, IPluginXMLMap, IPluginOptions> {
  public:
    HRESULT SetHubApp(IHubApp* hubApp) override {
        living_->hubApp = hubApp;
        return note(u"SetHubApp");
    }
    HRESULT GetPluginInfo(BSTR* name, BSTR*, BSTR*, BSTR*, BSTR*, BSTR*) override {
        *name = u"Scripted";
        return note(u"GetPluginInfo");
    }
    HRESULT InitInstance(std::u16string_view language, VARIANT_BOOL* ok) override {
        *ok = living_->initOk;
        return note(u"InitInstance", language);
    }
    HRESULT ExitInstance() override { return note(u"ExitInstance"); }
    HRESULT GetSkinInfo(BSTR* folder, BSTR* name) override {
        *folder = living_->folder_.path(u"");
        *name = u"Scripted";
        return note(u"GetSkinInfo");
    }
    HRESULT QueryLoadTask(std::u16string_view window, VARIANT_BOOL*) override {
        return note(u"QueryLoadTask", window);
    }
    HRESULT GetTaskID(std::u16string_view window, GUID* id) override {
        *id = (*living_)[window].id;
        return note(u"GetTaskID", window);
    }
    HRESULT SetupWindow(std::u16string_view name, ComPtr<IUnknown>* window) override {
        if (name != u"inner" && !living_->tasks_.contains(std::u16string(name))) return E_FAIL;
        *window = (*living_)[name].ownObject;
        if (!*window) *window = makeObject<Window>(name).query<IUnknown>();
        return S_OK;
    }
    HRESULT ExecPluginCommand(PluginCmdType, const VARIANT& data, LONG*) override {
        return note(u"ExecPluginCommand", *data.get<BSTR>());
    }

    HRESULT GetMap(XMLMapType type, VARIANT* ids, VARIANT* items) override {
        if (type == XMT_String) *ids = *items = SAFEARRAY(living_->texts);
        if (type == XMT_Cmd) {
            *ids = SAFEARRAY(std::vector<BSTR>{u"note"});
            *items = SAFEARRAY(std::vector<LONG>{kNoteCommand});
        }
        return note(format(u"GetMap %d", LONG{type}));
    }

    HRESULT GetOptionsWindowCount(LONG* count) override {
        *count = static_cast<LONG>(living_->optionPages.size());
        return note(u"GetOptionsWindowCount");
    }
    HRESULT GetOptionsWindow(LONG index, HMODULE* templates, LONG* id, BSTR* owner,
                             LONG* priority) override {
        // Any dialog will do for a page.
        *templates = GetModuleHandle(u"MainrENU.dll");
        *id = index + 1;
        std::tie(*owner, *priority) = living_->optionPages[index];
        return S_OK;
    }
    HRESULT InitOptionDlg(HWND, LONG id) override { return note(format(u"InitOptionDlg %d", id)); }
    HRESULT CloseOptionDlg(HWND, LONG id, VARIANT_BOOL save) override {
        return note(format(u"CloseOptionDlg %d", id), save ? u"save" : u"");
    }
    HRESULT RestoreDefaultsOptionDlg(HWND, LONG id) override {
        return note(format(u"RestoreDefaultsOptionDlg %d", id));
    }
    HRESULT DeleteOptionDlg(LONG id) override { return note(format(u"DeleteOptionDlg %d", id)); }
};

}  // namespace tovan::launcher
