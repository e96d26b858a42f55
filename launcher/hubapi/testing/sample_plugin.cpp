#include "launcher/hubapi/testing/sample_plugin.h"

#include "launcher/hubapi/interfaces/app_interfaces.h"
#include "launcher/hubapi/interfaces/audio_interfaces.h"
#include "launcher/hubapi/interfaces/dialog_interfaces.h"
#include "launcher/hubapi/interfaces/label_interfaces.h"
#include "launcher/hubapi/interfaces/plugin_interfaces.h"
#include "launcher/hubapi/interfaces/schedule_interfaces.h"
#include "launcher/hubapi/interfaces/task_ui_interfaces.h"
#include "launcher/hubapi/interfaces/window_interfaces.h"
#include "platform/base/format.h"
#include "platform/base/path_text.h"
#include "platform/com/server.h"
#include "platform/dialogs/message_box.h"
#include "platform/window/messages.h"

/// A small plug-in that knows the launcher only through the interfaces, as a real one does.
namespace tovan::sample {
namespace {

using Text = std::u16string_view;

Journal notes;

template <class... Arguments>
HRESULT note(Text pattern, const Arguments&... arguments) {
    notes.push_back(format(pattern, arguments...));
    return S_OK;
}

/// Like some real plug-ins, it takes the pointer that it gets for the interface.
template <class Interface, class Query>
ComPtr<Interface> take(Query query) {
    ComPtr<IUnknown> object;
    CheckError(query(idOf<Interface>, &object));
    return static_cast<Interface*>(object.get());
}

template <class Interface>
ComPtr<Interface> service(IHubApp& hub) {
    return take<Interface>([&](GUID id, auto* to) { return hub.QueryPluginObject(id, to); });
}

class Task final : public ComObject<IPluginXMLWindow, IPluginTask, IPluginCmdTarget> {
  public:
    Task(ComPtr<IHubApp> hub, Text name) : hub_(std::move(hub)), name_(name) {}

    HRESULT ProcessPluginWndMsg(HWND, HWND, UINT message, WPARAM wparam, LPARAM, LRESULT*,
                                VARIANT_BOOL* processed) override {
        *processed = message == WM_COMMAND && LOWORD(wparam) == kFinish;
        return *processed ? resultOf([&] { finish(); }) : S_OK;
    }
    HRESULT GetClassInfo(BSTR* name, BSTR*, DWORD*, LONG*) override {
        *name = u"SampleTask";
        return S_OK;
    }
    HRESULT SetTaskNodeName(Text) override { return S_OK; }
    HRESULT NotifyPostCreate() override { return S_OK; }
    HRESULT NotifyDestroy() override { return S_OK; }

    HRESULT NotifyTask(TaskNotifyType, const VARIANT&, LONG*) override { return S_OK; }
    HRESULT NotifyUIChange(UIChangeNotifyType) override { return S_OK; }
    HRESULT SetTaskID(const GUID&) override { return S_OK; }

    HRESULT ExecCmd(CmdType command, const VARIANT& data, LONG*) override {
        return resultOf([&] {
            if (command == CT_Go) start();
            if (command == CT_New) arrange();
            if (command == CT_Help) describeHost();
            if (command == CT_Play) own<IHubPlayControl>()->PlayFile(u"C:\\a.flac");
            if (command == CT_Explain) ask();
            if (command == CT_OpenAddFiles) browse();
            if (command == CT_Complete_Save) schedule();
            if (command == CT_Scheduled_Task) runSchedule(*data.get<LONG>());
        });
    }

  private:
    template <class Interface>
    ComPtr<Interface> own() const {
        return take<Interface>(
            [&](GUID id, auto* to) { return hub_->QueryTaskObject(name_, id, to); });
    }
    template <class Part>
    ComPtr<Part> part(HRESULT (IHubTaskUI::*get)(ComPtr<Part>*)) const {
        ComPtr<Part> found;
        CheckError((*own<IHubTaskUI>().*get)(&found));
        return found;
    }

    void start() const {
        BSTR owner;
        VARIANT_BOOL free;
        own<IHubTaskUI>()->UsePath(u"D:\\", &owner, &free);
        if (free) {
            const auto progress = part(&IHubTaskUI::get_ProgressPane);
            progress->put_Percent(40);
            progress->Show(true);
        } else {
            const auto error = part(&IHubTaskUI::get_ErrorPane);
            error->put_Text(format(u"In use by %s", owner.view()));
            error->Show(true);
        }
    }

    void finish() const {
        own<IHubTaskUI>()->UnusePaths();
        part(&IHubTaskUI::get_ProgressPane)->Show(false);
        part(&IHubTaskUI::get_CompletePane)->Show(true);
    }

    void arrange() const {
        const auto button = take<IHubXMLWindow>([&](GUID id, auto* to) {
            return own<IHubTaskUI>()->FindChildXMLWindow(u"finish.btn", id, to);
        });
        button->put_OffsetLeft(30);
        button->Update();
        part(&IHubTaskUI::get_ControlArea)->Add(u"levels", u"Levels", CAST_Visible);
    }

    void describeHost() const {
        const auto functions = service<IHubFunctions>(*hub_);
        BSTR size, title, stored;
        functions->FormatKB(1'048'576, &size);
        functions->GetXMLString(u"fromMap", &title);
        service<IHubConfig>(*hub_)->GetConfigItem(true, u"Language", &stored);
        note(u"%s, %s, %s", size.view(), title.view(), stored.view());

        VARIANT_BOOL labels;
        JobFileType job{};
        service<IHubDiscLabeler>(*hub_)->IsInstalled(&labels);
        service<IHubTaskFile>(*hub_)->get_JobType(&job);
        const bool product = SUCCEEDED(service<IHubPConfig>(*hub_)->Load(u"C:\\none.dcf"));
        note(u"labels %d, job %d, product %d", labels.raw(), LONG{job}, product);
    }

    void ask() const {
        LONG button = 0;
        const HRESULT result = own<IHubCommonDlg>()->ShowMsgBox(u"Go on?", MB_YESNO, &button);
        note(u"asked: %X, button %d", result, button);
    }

    void browse() const {
        SAFEARRAY files;
        CheckError(service<IHubBrowseForPath>(*hub_)->BrowseForFile(&files));
        note(u"%d files", files.size());
    }

    void schedule() const {
        const auto scheduler = own<IHubScheduler>();
        ComPtr<IHubScheduledTask> daily;
        CheckError(scheduler->Create(&daily));
        daily->put_TaskName(u"Photos");
        daily->put_ScheduleType(ST_Daily);
        daily->SetRepeatDaily(1);
        daily->put_ScheduleFlags(SFT_NoEndDate);
        daily->SetValidBegin(2009, 1, 1);
        LONG id = 0;
        CheckError(scheduler->Add(daily.get(), &id));
    }

    void runSchedule(LONG id) const {
        ComPtr<IHubScheduledTask> due;
        CheckError(own<IHubScheduler>()->Get(id, &due));
        BSTR name;
        due->get_TaskName(&name);
        note(u"%s runs %s", name_, name.view());
    }

    const ComPtr<IHubApp> hub_;
    const std::u16string name_;
};

class App final : public ComObject<IPluginApp, IPluginXMLMap, IPluginOptions> {
  public:
    HRESULT SetHubApp(IHubApp* hub) override {
        hub_ = hub;
        return S_OK;
    }
    HRESULT GetPluginInfo(BSTR* name, BSTR*, BSTR*, BSTR*, BSTR*, BSTR*) override {
        *name = u"Sample";
        return S_OK;
    }
    HRESULT InitInstance(Text language, VARIANT_BOOL*) override {
        return resultOf([&] {
            service<IHubConfig>(*hub_)->SetConfigItem(true, u"Language", language);
            service<IHubFunctions>(*hub_)->RegisterOpenFileFilter(u"burnTask", u"Music|*.mp3|",
                                                                  true);
        });
    }
    HRESULT ExitInstance() override { return note(u"exit"); }
    HRESULT GetSkinInfo(BSTR* folder, BSTR* name) override {
        *folder = parentFolder(GetModuleFileName(moduleOf(&notes)));
        *name = u"Sample";
        return S_OK;
    }
    HRESULT QueryLoadTask(Text, VARIANT_BOOL*) override { return S_OK; }
    HRESULT GetTaskID(Text windowName, GUID* id) override {
        *id = windowName == u"burnTask" ? kBurnTask : kBackupTask;
        return S_OK;
    }
    HRESULT SetupWindow(Text name, ComPtr<IUnknown>* window) override {
        if (name != u"burnTask" && name != u"backupTask" && name != u"levels") return E_FAIL;
        *window = ComPtr<IPluginXMLWindow>(makeObject<Task>(hub_, name));
        return S_OK;
    }
    HRESULT ExecPluginCommand(PluginCmdType, const VARIANT&, LONG*) override { return E_NOTIMPL; }

    HRESULT GetMap(XMLMapType type, VARIANT* ids, VARIANT* items) override {
        const auto one = [](Text text) { return SAFEARRAY(std::vector<BSTR>{text}); };
        *ids = one(type == XMT_String ? u"fromMap" : u"finish.btn");
        *items = type == XMT_Cmd ? SAFEARRAY(std::vector<LONG>{kFinish}) : one(u"Mapped");
        return S_OK;
    }

    HRESULT GetOptionsWindowCount(LONG* count) override {
        *count = 1;
        return S_OK;
    }
    HRESULT GetOptionsWindow(LONG, HMODULE* resources, LONG* dialog, BSTR* task, LONG*) override {
        *resources = moduleOf(&notes);
        *dialog = kOptionsDialog;
        *task = u"burnTask";
        return S_OK;
    }
    HRESULT InitOptionDlg(HWND, LONG) override { return S_OK; }
    HRESULT CloseOptionDlg(HWND, LONG, VARIANT_BOOL) override { return S_OK; }
    HRESULT RestoreDefaultsOptionDlg(HWND, LONG) override { return S_OK; }
    HRESULT DeleteOptionDlg(LONG) override { return S_OK; }

  private:
    ComPtr<IHubApp> hub_;
};

constexpr TypeLibrary kLibrary{"{5A3F00F0-7C1E-4B52-9D55-0C6B1E2F4A10}"_guid, u"Sample"};

}  // namespace

MODULE_ENTRY Journal* journal() {
    return &notes;
}

}  // namespace tovan::sample

const tovan::Server tovan::thisServer{
    .name = u"Sample",
    .library = sample::kLibrary,
    .classes = {{sample::kSamplePlugin, u"App", createObject<sample::App>}},
};
