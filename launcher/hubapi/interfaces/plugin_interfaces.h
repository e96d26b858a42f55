#pragma once

#include "launcher/hubapi/interfaces/task_types.h"
#include "platform/com/variant.h"
#include "platform/system/modules.h"
#include "platform/window/message_record.h"

/// What plug-ins implement. An answer that is asked for arrives preset to consent.
namespace tovan {

struct IHubApp;

// --- The main object ---

/// The launcher calls SetHubApp, GetPluginInfo, InitInstance and GetSkinInfo in this order, then
/// QueryLoadTask and GetTaskID for each task of the skin.
struct IPluginApp : IUnknown {
    virtual HRESULT GetTaskID(std::u16string_view windowName, GUID* taskId) = 0;
    /// The object behind a task window or a child window of that name.
    virtual HRESULT SetupWindow(std::u16string_view windowName, ComPtr<IUnknown>* window) = 0;
    virtual HRESULT InitInstance(std::u16string_view language, VARIANT_BOOL* initOk) = 0;
    /// Also after an InitInstance that failed or declined.
    virtual HRESULT ExitInstance() = 0;
    virtual HRESULT GetSkinInfo(BSTR* folder, BSTR* name) = 0;
    virtual HRESULT GetPluginInfo(BSTR* name, BSTR* version, BSTR* build, BSTR* fourthText,
                                  BSTR* fifthText, BSTR* additionalInfo) = 0;
    virtual HRESULT SetHubApp(IHubApp* hubApp) = 0;
    virtual HRESULT ExecPluginCommand(PluginCmdType type, const VARIANT& data, LONG* result) = 0;
    virtual HRESULT QueryLoadTask(std::u16string_view nodeName, VARIANT_BOOL* load) = 0;
};
template <>
inline constexpr GUID idOf<IPluginApp> = "{CD95EC87-8B0A-498B-AC44-0BF12061E03F}"_guid;

/// Pages in the launcher's options.
struct IPluginOptions : IUnknown {
    virtual HRESULT GetOptionsWindowCount(LONG* count) = 0;
    /// `resources` is the module that holds the dialog template.
    virtual HRESULT GetOptionsWindow(LONG index, HMODULE* resources, LONG* dialogId,
                                     BSTR* taskWindowName, LONG* priority) = 0;
    virtual HRESULT InitOptionDlg(HWND dialog, LONG dialogId) = 0;
    virtual HRESULT CloseOptionDlg(HWND dialog, LONG dialogId, VARIANT_BOOL save) = 0;
    virtual HRESULT RestoreDefaultsOptionDlg(HWND dialog, LONG dialogId) = 0;
    virtual HRESULT DeleteOptionDlg(LONG dialogId) = 0;
};
template <>
inline constexpr GUID idOf<IPluginOptions> = "{CFB1760D-9222-4A11-AA83-372D68383FC8}"_guid;

struct IPluginXMLMap : IUnknown {
    /// Two parallel arrays: ids of the skin, and what each stands for.
    virtual HRESULT GetMap(XMLMapType type, VARIANT* xmlIds, VARIANT* items) = 0;
};
template <>
inline constexpr GUID idOf<IPluginXMLMap> = "{1A18691B-60D3-4BCF-BC78-DC9BA095D69C}"_guid;

// --- A window object has one of these three ---

/// The launcher makes a skinned window and shows its messages to the plug-in first.
struct IPluginXMLWindow : IUnknown {
    virtual HRESULT ProcessPluginWndMsg(HWND host, HWND receiver, UINT message, WPARAM wparam,
                                        LPARAM lparam, LRESULT* result,
                                        VARIANT_BOOL* processed) = 0;
    virtual HRESULT GetClassInfo(BSTR* name, BSTR* superclassName, DWORD* style,
                                 LONG* backgroundBrush) = 0;
    virtual HRESULT SetTaskNodeName(std::u16string_view name) = 0;
    virtual HRESULT NotifyPostCreate() = 0;
    virtual HRESULT NotifyDestroy() = 0;
};
template <>
inline constexpr GUID idOf<IPluginXMLWindow> = "{EFA9D9DC-DDFB-4360-AF3C-9906945D1B6C}"_guid;

/// The plug-in makes its own window.
struct IPluginCreatedWindow : IUnknown {
    virtual HRESULT GetHWND(HWND* window) = 0;
};
template <>
inline constexpr GUID idOf<IPluginCreatedWindow> = "{6BE5A450-2B30-4C10-95C0-0C5AC4D7B070}"_guid;

/// The task is a page in the launcher's web pane.
struct IPluginWebWindow : IUnknown {
    virtual HRESULT SetTaskWebBrowser(IUnknown* browser) = 0;
};
template <>
inline constexpr GUID idOf<IPluginWebWindow> = "{6EA2CA79-655B-4D21-9999-D7B0AF283156}"_guid;

// --- And any of these ---

struct IPluginTask : IUnknown {
    virtual HRESULT NotifyTask(TaskNotifyType type, const VARIANT& data, LONG* result) = 0;
    virtual HRESULT NotifyUIChange(UIChangeNotifyType type) = 0;
    virtual HRESULT SetTaskID(const GUID& taskId) = 0;
};
template <>
inline constexpr GUID idOf<IPluginTask> = "{F7CAE84E-EE21-4C44-9AB3-007EE9DAC732}"_guid;

struct IPluginCmdTarget : IUnknown {
    virtual HRESULT ExecCmd(CmdType command, const VARIANT& data, LONG* result) = 0;
};
template <>
inline constexpr GUID idOf<IPluginCmdTarget> = "{3A7665FC-355E-4E9A-8D09-9839480E1E91}"_guid;

/// Around each move of a tray by the launcher.
struct IPluginDriveNotify : IUnknown {
    virtual HRESULT NotifyPreMoveMedia(std::u16string_view drive, VARIANT_BOOL ejecting,
                                       VARIANT_BOOL* allowMove) = 0;
    virtual HRESULT NotifyPostMoveMedia(std::u16string_view drive, VARIANT_BOOL ejecting) = 0;
};
template <>
inline constexpr GUID idOf<IPluginDriveNotify> = "{9FAF0010-93EC-416A-9DC3-5DAF2E0826ED}"_guid;

struct IPluginQuickFindNotify : IUnknown {
    virtual HRESULT NotifyAddFile(std::u16string_view files) = 0;
    virtual HRESULT NotifyStartScan() = 0;
    virtual HRESULT NotifySetBusy(VARIANT_BOOL busy) = 0;
};
template <>
inline constexpr GUID idOf<IPluginQuickFindNotify> = "{EBDB0172-755B-460C-902E-5F02846F5B02}"_guid;

/// Events of the file view.
struct IPluginViewManagerEvents : IUnknown {
    virtual HRESULT ContainerChange() = 0;
    virtual HRESULT NavigationChange(std::u16string_view path) = 0;
    virtual HRESULT ContainerChangeBegin() = 0;
    virtual HRESULT ContainerChangeEnd() = 0;
};
template <>
inline constexpr GUID idOf<IPluginViewManagerEvents> =
    "{B6C87212-8C15-456D-8F26-FC24BA80E6CA}"_guid;

struct IPluginViewManagerEvents2 : IPluginViewManagerEvents {
    using Older = IPluginViewManagerEvents;

    virtual HRESULT ContainerOverflow() = 0;
};
template <>
inline constexpr GUID idOf<IPluginViewManagerEvents2> =
    "{0989EC69-DF3A-4F78-8B0E-2906A7BA6D4D}"_guid;

/// Sees every message that the message loop takes.
struct IPluginPreTranslateMessage : IUnknown {
    virtual HRESULT NotifyPreTranslateMessage(MSG* message, VARIANT_BOOL* handled) = 0;
};
template <>
inline constexpr GUID idOf<IPluginPreTranslateMessage> =
    "{C44C7FDA-70BD-4586-AF17-816DA9E05C32}"_guid;

}  // namespace tovan
