#pragma once

#include "launcher/hubapi/interfaces/app_interfaces.h"
#include "launcher/hubapi/interfaces/dialog_types.h"
#include "launcher/hubapi/interfaces/schedule_interfaces.h"
#include "launcher/hubapi/interfaces/task_types.h"

namespace tovan {

/// VnPluginAPI, the older edition of the plug-in interface: the same names as the launcher's, with
/// other ids and other members. The launcher does not serve it; the adapters of this folder do.
namespace ferrow::vn {

inline constexpr TypeLibrary kVnPluginApi{kPluginApiLibrary.id, u"PluginAPI 1.0 Type Library"};

// For these the launcher's own object of that name is handed out.
inline constexpr GUID kIHubPConfig = "{E3C50A44-584C-485B-A3DB-F63D3E455DE9}"_guid;
inline constexpr GUID kIHubConfig = "{9BAA8CF2-29E0-4168-82F0-FE77A8DB5ACF}"_guid;
inline constexpr GUID kIHubXMLWindow = "{542BE1D6-D063-4406-8216-CA4ED068FAAF}"_guid;
inline constexpr GUID kIHubBrowseForPath = "{97F8340B-AFBE-44FF-B74F-969DBFB84C33}"_guid;
inline constexpr GUID kIHubBrowseForPath2 = "{AE71E918-6B0C-48FA-8408-3077AD4112D4}"_guid;

/// All versions have all members.
struct IHubApp : IDispatch {
    virtual HRESULT GetTempFile(TempFileType flags, std::u16string_view prefix, LONG kilobytes,
                                BSTR* path) = 0;
    virtual HRESULT GetString(LONG id, BSTR* text) = 0;
    /// IHubTaskUI, IHubCommonDlg or IHubScheduler; the last also as the launcher has it.
    virtual HRESULT QueryTaskObject(std::u16string_view windowName, GUID id,
                                    ComPtr<IUnknown>* object) = 0;
    virtual HRESULT QueryPluginObject(GUID id, ComPtr<IUnknown>* object) = 0;
    virtual HRESULT FormatKB(LONG kilobytes, BSTR* text) = 0;
    virtual HRESULT FormatTime(LONG seconds, BSTR* text) = 0;
    virtual HRESULT FormatNumber(LONG number, BSTR* text) = 0;
    virtual HRESULT SendWindowCmd(WindowCmdType command) = 0;
    virtual HRESULT get_AppName(BSTR* name) = 0;
    virtual HRESULT PumpMessages(LONG milliseconds) = 0;
    virtual HRESULT QueryPluginObjectForClass(GUID classId, GUID id, ComPtr<IUnknown>* object) = 0;
    virtual HRESULT GetXMLColor(std::u16string_view xmlId, LONG* color) = 0;
    virtual HRESULT GetXMLString(std::u16string_view xmlId, BSTR* text) = 0;
    virtual HRESULT GetXMLFont(std::u16string_view xmlId, LONG* font) = 0;
    virtual HRESULT EnableCDLookup(VARIANT_BOOL enable) = 0;
    virtual HRESULT LaunchHelp(std::u16string_view topic) = 0;
    virtual HRESULT reserved23(LONG unused) = 0;
    virtual HRESULT get_AppFullName(BSTR* name) = 0;
    virtual HRESULT LaunchTutorial(std::u16string_view page) = 0;
    virtual HRESULT RegisterLegacyJobLoad(std::u16string_view windowName, JobFileType type,
                                          VARIANT_BOOL notifyTask) = 0;
    virtual HRESULT RegisterOpenFileFilter(std::u16string_view windowName,
                                           std::u16string_view filter, VARIANT_BOOL notifyTask) = 0;
    virtual HRESULT Eject(std::u16string_view drive) = 0;
    virtual HRESULT get_MiniMode(VARIANT_BOOL* miniMode) = 0;
    virtual HRESULT reserved30(LONG unused) = 0;
    virtual HRESULT reserved31(LONG unused) = 0;
    virtual HRESULT RegisterFileAssociations(std::u16string_view windowName,
                                             std::u16string_view filter,
                                             VARIANT_BOOL notifyTask) = 0;
    virtual HRESULT reserved33(LONG unused) = 0;
};
struct IHubApp2 : IHubApp {
    using Older = IHubApp;
};
struct IHubApp3 : IHubApp2 {
    using Older = IHubApp2;
};
struct IHubApp4 : IHubApp3 {
    using Older = IHubApp3;
};
struct IHubApp5 : IHubApp4 {
    using Older = IHubApp4;
};

enum class TaskFlag : LONG { modified = 1, enableSaveMenu = 2 };
enum class SpanMedia : LONG { cd = 1, dvd = 2, dvd9 = 3, bd = 4, hdDvd = 5 };
/// Bits of a bit budget's style. With the first the destinations include a browse entry.
inline constexpr LONG kBudgetWithBrowse = 0x2000;
inline constexpr LONG kBudgetBD = 0x8000;

/// All versions have all members.
struct IHubTaskUI : IDispatch {
    virtual HRESULT SetActionStatus(std::u16string_view text) = 0;
    virtual HRESULT SetActionTitle(std::u16string_view text) = 0;
    virtual HRESULT SetCustomBitbudgetText(std::u16string_view text) = 0;
    virtual HRESULT ShowActionButton(VARIANT_BOOL show) = 0;
    virtual HRESULT EnableActionButton(VARIANT_BOOL enable) = 0;
    virtual HRESULT ShowProgress(VARIANT_BOOL show, VARIANT_BOOL cancelAllowed) = 0;
    virtual HRESULT UpdateProgress(std::u16string_view title, std::u16string_view status,
                                   LONG percent, LONG secondsLeft, VARIANT_BOOL* aborted) = 0;
    virtual HRESULT ShowComplete(CompleteFlagType flags, std::u16string_view text) = 0;
    virtual HRESULT HideComplete() = 0;
    virtual HRESULT GetChildWindowHandle(std::u16string_view xmlId, LONG unused, LONG* window) = 0;
    virtual HRESULT ShowError(ErrorFlagType flags, std::u16string_view text,
                              std::u16string_view advancedText) = 0;
    virtual HRESULT HideError() = 0;
    virtual HRESULT reserved19(LONG first, LONG second, LONG third) = 0;
    /// A mode of BitbudgetStyleType, with its bits up to BBST_UsedOverTotal and those above.
    virtual HRESULT SetBitbudgetStyle(LONG style) = 0;
    virtual HRESULT SetUsedKB(LONG kilobytes) = 0;
    virtual HRESULT SetUsedTime(LONG time) = 0;
    virtual HRESULT GetCurrentPath(BSTR* path) = 0;
    virtual HRESULT SetCurrentPath(std::u16string_view path) = 0;
    virtual HRESULT GetFixedPath(BSTR* path) = 0;
    /// It becomes the current path too.
    virtual HRESULT SetFixedPath(std::u16string_view path) = 0;
    virtual HRESULT ShowHelpButton(VARIANT_BOOL show) = 0;
    virtual HRESULT GetCursor(CursorType* cursor) = 0;
    virtual HRESULT SetCursor(CursorType cursor) = 0;
    virtual HRESULT FindChildXMLWindow(std::u16string_view xmlId, GUID id,
                                       ComPtr<IUnknown>* object) = 0;
    virtual HRESULT UsePath(std::u16string_view path, BSTR* owner, VARIANT_BOOL* ok) = 0;
    virtual HRESULT UnusePaths() = 0;
    virtual HRESULT reserved33() = 0;
    virtual HRESULT SetTaskFlag(TaskFlag which, VARIANT_BOOL value) = 0;
    virtual HRESULT GetParentWindow(ComPtr<IUnknown>* object) = 0;
    virtual HRESULT SetSpanCount(SpanMedia media, LONG count) = 0;
    virtual HRESULT SendTaskCmd(TaskCmdType command) = 0;
    virtual HRESULT EnableDestination(VARIANT_BOOL enable) = 0;
    virtual HRESULT SetDVDOnlyDestination(VARIANT_BOOL only) = 0;
    virtual HRESULT ShowProgressWithFlags(ProgressScreenFlagType flags) = 0;
    virtual HRESULT HideProgress() = 0;
    virtual HRESULT GetXMLWindow(std::u16string_view xmlId, ComPtr<IUnknown>* object) = 0;
    virtual HRESULT SetMiniDropText(std::u16string_view text) = 0;
    virtual HRESULT ShowMiniOpenFile(VARIANT_BOOL show) = 0;
    virtual HRESULT ShowTutorialButton(VARIANT_BOOL show) = 0;
    virtual HRESULT NavigateToURL(std::u16string_view url) = 0;
    virtual HRESULT SetDeviceExcludes(std::u16string_view letters) = 0;
    virtual HRESULT SetExtraProgressInfo(std::u16string_view text) = 0;
    virtual HRESULT FlashTask(VARIANT_BOOL flash) = 0;
    virtual HRESULT GetDialogShowing(LONG* dialog) = 0;
    virtual HRESULT SetErrorExplainCode(LONG code) = 0;
    virtual HRESULT ShowDestination(VARIANT_BOOL show) = 0;
};
struct IHubTaskUI2 : IHubTaskUI {
    using Older = IHubTaskUI;
};
struct IHubTaskUI3 : IHubTaskUI2 {
    using Older = IHubTaskUI2;
};
struct IHubTaskUI4 : IHubTaskUI3 {
    using Older = IHubTaskUI3;
};

struct IHubCommonDlg : IDispatch {
    virtual HRESULT PromptForMedia(IUnknown* drive, LONG neededMedia,
                                   PromptMediaResult* result) = 0;
    virtual HRESULT ShowMsgBox(std::u16string_view message, LONG flags, LONG* result) = 0;
    virtual HRESULT AddFileToFilesDlg(std::u16string_view file, std::u16string_view reason) = 0;
    virtual HRESULT ShowFilesDlg(std::u16string_view title, std::u16string_view okText,
                                 FileDialogType flags, LONG explainCode, ReturnType* result) = 0;
    virtual HRESULT ClearFilesDlg() = 0;
    virtual HRESULT get_FileCountFilesDlg(LONG* count) = 0;
    virtual HRESULT ShowYesToAllDlg(std::u16string_view title, std::u16string_view text,
                                    ReturnType* result) = 0;
    virtual HRESULT ShowAskDlg(std::u16string_view title, std::u16string_view message,
                               AskDlgType flags, VARIANT_BOOL* dontAsk, AskDlgResult* result) = 0;
    virtual HRESULT PromptForMediaWithText(IUnknown* drive, std::u16string_view text,
                                           LONG neededMedia, PromptMediaResult* result) = 0;
};

/// The launcher's members, in its order.
struct IHubScheduledTask : tovan::IHubScheduledTask {};

struct IHubScheduler : IDispatch {
    virtual HRESULT Init(std::u16string_view callerId) = 0;
    virtual HRESULT Create(ComPtr<IHubScheduledTask>* schedule) = 0;
    virtual HRESULT Add(IHubScheduledTask* schedule, LONG* id) = 0;
    virtual HRESULT Remove(LONG id) = 0;
    virtual HRESULT Count(LONG* count) = 0;
    virtual HRESULT GetFirst(LONG* id, ComPtr<IHubScheduledTask>* schedule) = 0;
    virtual HRESULT GetNext(LONG* id, ComPtr<IHubScheduledTask>* schedule) = 0;
    virtual HRESULT Get(LONG id, ComPtr<IHubScheduledTask>* schedule) = 0;
    virtual HRESULT Set(LONG id, IHubScheduledTask* schedule) = 0;
};

struct IHubViewManager : IDispatch {
    /// Quillet's.
    virtual HRESULT put_FileContainer(IUnknown* container) = 0;
    virtual HRESULT put_BootablePath(std::u16string_view path) = 0;
    virtual HRESULT get_BootablePath(BSTR* path) = 0;
    virtual HRESULT put_VolumeLabel(std::u16string_view label) = 0;
    virtual HRESULT get_VolumeLabel(BSTR* label) = 0;
    virtual HRESULT put_BrowsePath(std::u16string_view path) = 0;
    virtual HRESULT get_BrowsePath(BSTR* path) = 0;
    virtual HRESULT put_TipText(std::u16string_view text) = 0;
    virtual HRESULT AddFiles() = 0;
    virtual HRESULT Refresh() = 0;
    virtual HRESULT get_Modified(VARIANT_BOOL* modified) = 0;
    virtual HRESULT Empty() = 0;
};
struct IHubViewManager2 : IHubViewManager {
    using Older = IHubViewManager;

    virtual HRESULT put_CurrentPath(std::u16string_view path) = 0;
    virtual HRESULT get_CurrentPath(BSTR* path) = 0;
};

// What tasks implement

struct IContainerNotify : IUnknown {
    virtual HRESULT OnContainerChange() = 0;
    virtual HRESULT OnNavigationChange(std::u16string_view path) = 0;
};

struct IDestinationNotify : IUnknown {
    virtual HRESULT OnDestinationChange(std::u16string_view destination) = 0;
    virtual HRESULT OnEjectRequest(std::u16string_view drive, VARIANT_BOOL* allow) = 0;
};

struct IDeviceNotify : IUnknown {
    virtual HRESULT OnMediaChange(std::u16string_view drive) = 0;
};

struct IMiniModeNotify : IUnknown {
    virtual HRESULT EnterMiniMode() = 0;
    virtual HRESULT LeaveMiniMode() = 0;
};

// Their members by number and name. The reserved ones have a number, but no name.

inline constexpr auto kAppMembers = members(
    kVnPluginApi, method<&IHubApp::GetTempFile>(1, u"GetTempFile"),
    method<&IHubApp::GetString>(2, u"GetString"),
    method<&IHubApp::QueryTaskObject>(3, u"QueryTaskObject"),
    method<&IHubApp::QueryPluginObject>(4, u"QueryPluginObject"),
    method<&IHubApp::FormatKB>(5, u"FormatKB"), method<&IHubApp::FormatTime>(6, u"FormatTime"),
    method<&IHubApp::FormatNumber>(7, u"FormatNumber"),
    method<&IHubApp::SendWindowCmd>(8, u"SendWindowCmd"),
    property<&IHubApp::get_AppName>(9, u"AppName"),
    method<&IHubApp::PumpMessages>(10, u"PumpMessages"),
    method<&IHubApp::QueryPluginObjectForClass>(11, u"QueryPluginObjectForClass"),
    method<&IHubApp::GetXMLColor>(12, u"GetXMLColor"),
    method<&IHubApp::GetXMLString>(13, u"GetXMLString"),
    method<&IHubApp::GetXMLFont>(14, u"GetXMLFont"),
    method<&IHubApp::EnableCDLookup>(15, u"EnableCDLookup"),
    method<&IHubApp::LaunchHelp>(16, u"LaunchHelp"),
    property<&IHubApp::get_AppFullName>(18, u"AppFullName"),
    method<&IHubApp::LaunchTutorial>(19, u"LaunchTutorial"),
    method<&IHubApp::RegisterLegacyJobLoad>(20, u"RegisterLegacyJobLoad"),
    method<&IHubApp::RegisterOpenFileFilter>(21, u"RegisterOpenFileFilter"),
    method<&IHubApp::Eject>(22, u"Eject"), property<&IHubApp::get_MiniMode>(23, u"MiniMode"),
    method<&IHubApp::RegisterFileAssociations>(26, u"RegisterFileAssociations"));
inline constexpr auto kTaskUIMembers =
    members(kVnPluginApi, method<&IHubTaskUI::SetActionStatus>(1, u"SetActionStatus"),
            method<&IHubTaskUI::SetActionTitle>(2, u"SetActionTitle"),
            method<&IHubTaskUI::SetCustomBitbudgetText>(3, u"SetCustomBitbudgetText"),
            method<&IHubTaskUI::ShowActionButton>(4, u"ShowActionButton"),
            method<&IHubTaskUI::EnableActionButton>(5, u"EnableActionButton"),
            method<&IHubTaskUI::ShowProgress>(6, u"ShowProgress"),
            method<&IHubTaskUI::UpdateProgress>(7, u"UpdateProgress"),
            method<&IHubTaskUI::ShowComplete>(8, u"ShowComplete"),
            method<&IHubTaskUI::HideComplete>(9, u"HideComplete"),
            method<&IHubTaskUI::GetChildWindowHandle>(10, u"GetChildWindowHandle"),
            method<&IHubTaskUI::ShowError>(11, u"ShowError"),
            method<&IHubTaskUI::HideError>(12, u"HideError"),
            method<&IHubTaskUI::SetBitbudgetStyle>(14, u"SetBitbudgetStyle"),
            method<&IHubTaskUI::SetUsedKB>(15, u"SetUsedKB"),
            method<&IHubTaskUI::SetUsedTime>(16, u"SetUsedTime"),
            method<&IHubTaskUI::GetCurrentPath>(17, u"GetCurrentPath"),
            method<&IHubTaskUI::SetCurrentPath>(18, u"SetCurrentPath"),
            method<&IHubTaskUI::GetFixedPath>(19, u"GetFixedPath"),
            method<&IHubTaskUI::SetFixedPath>(20, u"SetFixedPath"),
            method<&IHubTaskUI::ShowHelpButton>(21, u"ShowHelpButton"),
            method<&IHubTaskUI::GetCursor>(22, u"GetCursor"),
            method<&IHubTaskUI::SetCursor>(23, u"SetCursor"),
            method<&IHubTaskUI::FindChildXMLWindow>(24, u"FindChildXMLWindow"),
            method<&IHubTaskUI::UsePath>(25, u"UsePath"),
            method<&IHubTaskUI::UnusePaths>(26, u"UnusePaths"),
            method<&IHubTaskUI::SetTaskFlag>(28, u"SetTaskFlag"),
            method<&IHubTaskUI::GetParentWindow>(29, u"GetParentWindow"),
            method<&IHubTaskUI::SetSpanCount>(30, u"SetSpanCount"),
            method<&IHubTaskUI::SendTaskCmd>(31, u"SendTaskCmd"),
            method<&IHubTaskUI::EnableDestination>(32, u"EnableDestination"),
            method<&IHubTaskUI::SetDVDOnlyDestination>(33, u"SetDVDOnlyDestination"),
            method<&IHubTaskUI::ShowProgressWithFlags>(34, u"ShowProgressWithFlags"),
            method<&IHubTaskUI::HideProgress>(35, u"HideProgress"),
            method<&IHubTaskUI::GetXMLWindow>(36, u"GetXMLWindow"),
            method<&IHubTaskUI::SetMiniDropText>(37, u"SetMiniDropText"),
            method<&IHubTaskUI::ShowMiniOpenFile>(38, u"ShowMiniOpenFile"),
            method<&IHubTaskUI::ShowTutorialButton>(39, u"ShowTutorialButton"),
            method<&IHubTaskUI::NavigateToURL>(40, u"NavigateToURL"),
            method<&IHubTaskUI::SetDeviceExcludes>(41, u"SetDeviceExcludes"),
            method<&IHubTaskUI::SetExtraProgressInfo>(42, u"SetExtraProgressInfo"),
            method<&IHubTaskUI::FlashTask>(43, u"FlashTask"),
            method<&IHubTaskUI::GetDialogShowing>(44, u"GetDialogShowing"),
            method<&IHubTaskUI::SetErrorExplainCode>(45, u"SetErrorExplainCode"),
            method<&IHubTaskUI::ShowDestination>(46, u"ShowDestination"));
inline constexpr auto kCommonDlgMembers =
    members(kVnPluginApi, method<&IHubCommonDlg::PromptForMedia>(1, u"PromptForMedia"),
            method<&IHubCommonDlg::ShowMsgBox>(2, u"ShowMsgBox"),
            method<&IHubCommonDlg::AddFileToFilesDlg>(3, u"AddFileToFilesDlg"),
            method<&IHubCommonDlg::ShowFilesDlg>(4, u"ShowFilesDlg"),
            method<&IHubCommonDlg::ClearFilesDlg>(5, u"ClearFilesDlg"),
            property<&IHubCommonDlg::get_FileCountFilesDlg>(6, u"FileCountFilesDlg"),
            method<&IHubCommonDlg::ShowYesToAllDlg>(7, u"ShowYesToAllDlg"),
            method<&IHubCommonDlg::ShowAskDlg>(8, u"ShowAskDlg"),
            method<&IHubCommonDlg::PromptForMediaWithText>(9, u"PromptForMediaWithText"));
inline constexpr auto kSchedulerMembers = members(
    kVnPluginApi, method<&IHubScheduler::Init>(1, u"Init"),
    method<&IHubScheduler::Create>(2, u"Create"), method<&IHubScheduler::Add>(3, u"Add"),
    method<&IHubScheduler::Remove>(4, u"Remove"), method<&IHubScheduler::Count>(5, u"Count"),
    method<&IHubScheduler::GetFirst>(6, u"GetFirst"),
    method<&IHubScheduler::GetNext>(7, u"GetNext"), method<&IHubScheduler::Get>(8, u"Get"),
    method<&IHubScheduler::Set>(9, u"Set"));
inline constexpr auto kViewManagerMembers = members(
    kVnPluginApi, property<nullptr, &IHubViewManager::put_FileContainer>(1, u"FileContainer"),
    property<&IHubViewManager::get_BootablePath, &IHubViewManager::put_BootablePath>(
        2, u"BootablePath"),
    property<&IHubViewManager::get_VolumeLabel, &IHubViewManager::put_VolumeLabel>(3,
                                                                                   u"VolumeLabel"),
    property<&IHubViewManager::get_BrowsePath, &IHubViewManager::put_BrowsePath>(4, u"BrowsePath"),
    property<nullptr, &IHubViewManager::put_TipText>(5, u"TipText"),
    method<&IHubViewManager::AddFiles>(6, u"AddFiles"),
    method<&IHubViewManager::Refresh>(7, u"Refresh"),
    property<&IHubViewManager::get_Modified>(8, u"Modified"),
    method<&IHubViewManager::Empty>(9, u"Empty"),
    property<&IHubViewManager2::get_CurrentPath, &IHubViewManager2::put_CurrentPath>(
        10, u"CurrentPath"));

}  // namespace ferrow::vn

template <>
inline constexpr GUID idOf<ferrow::vn::IHubApp> = "{CD86C557-B27B-45C7-A221-CD8A334E36AE}"_guid;
template <>
inline constexpr GUID idOf<ferrow::vn::IHubApp2> = "{6149CEDD-6F25-403F-A2D0-F47AA60C32A5}"_guid;
template <>
inline constexpr GUID idOf<ferrow::vn::IHubApp3> = "{D4FB7A2F-9FF9-4676-9083-007D03A96617}"_guid;
template <>
inline constexpr GUID idOf<ferrow::vn::IHubApp4> = "{A75A13B5-4DBF-4B0C-999B-D3DB4E4A5564}"_guid;
template <>
inline constexpr GUID idOf<ferrow::vn::IHubApp5> = "{7B64C029-F3AD-4D21-8747-A795DE3CB416}"_guid;
template <>
inline constexpr GUID idOf<ferrow::vn::IHubTaskUI> = "{054FFB9A-A7FD-4F09-AFA7-0CED1D89A4A0}"_guid;
template <>
inline constexpr GUID idOf<ferrow::vn::IHubTaskUI2> = "{96C3B60B-5D3F-4E7D-875E-AF7355F6C8B2}"_guid;
template <>
inline constexpr GUID idOf<ferrow::vn::IHubTaskUI3> = "{48C1C209-5778-4491-A64B-B26BF408BAE5}"_guid;
template <>
inline constexpr GUID idOf<ferrow::vn::IHubTaskUI4> = "{8A0A7D0E-5597-48A0-8263-C533A7D5383B}"_guid;
template <>
inline constexpr GUID idOf<ferrow::vn::IHubCommonDlg> =
    "{CE97149F-3C9F-4C8A-8AB3-7D0502CB837F}"_guid;
template <>
inline constexpr GUID idOf<ferrow::vn::IHubScheduler> =
    "{137DBF2C-52B3-41E4-B454-42864335B36C}"_guid;
template <>
inline constexpr GUID idOf<ferrow::vn::IHubScheduledTask> =
    "{897642A6-17D5-4446-92E5-C643989CB509}"_guid;
template <>
inline constexpr GUID idOf<ferrow::vn::IHubViewManager> =
    "{7E4E348E-A187-4E12-ACFC-727C948800AB}"_guid;
template <>
inline constexpr GUID idOf<ferrow::vn::IHubViewManager2> =
    "{61243E99-DBF7-4AEC-900E-6C183ECA65B7}"_guid;
template <>
inline constexpr GUID idOf<ferrow::vn::IContainerNotify> =
    "{D0A7F4BF-D2F2-46E3-BB02-4A5E0E0BB85B}"_guid;
template <>
inline constexpr GUID idOf<ferrow::vn::IDestinationNotify> =
    "{D77F6F6F-B98E-4410-834A-471989876BD6}"_guid;
template <>
inline constexpr GUID idOf<ferrow::vn::IDeviceNotify> =
    "{40803EC7-29B3-407F-8A5E-1938BAB8F175}"_guid;
template <>
inline constexpr GUID idOf<ferrow::vn::IMiniModeNotify> =
    "{70E75B3D-8174-4FB3-A5E3-CC1687EE7527}"_guid;

template <>
inline constexpr auto membersOf<ferrow::vn::IHubApp5> = ferrow::vn::kAppMembers;
template <>
inline constexpr auto membersOf<ferrow::vn::IHubTaskUI4> = ferrow::vn::kTaskUIMembers;
template <>
inline constexpr auto membersOf<ferrow::vn::IHubCommonDlg> = ferrow::vn::kCommonDlgMembers;
template <>
inline constexpr auto membersOf<ferrow::vn::IHubScheduler> = ferrow::vn::kSchedulerMembers;
template <>
inline constexpr auto membersOf<ferrow::vn::IHubScheduledTask> = membersOf<IHubScheduledTask>;
template <>
inline constexpr auto membersOf<ferrow::vn::IHubViewManager2> = ferrow::vn::kViewManagerMembers;

}  // namespace tovan
