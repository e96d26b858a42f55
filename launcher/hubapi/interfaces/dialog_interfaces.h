#pragma once

#include "launcher/hubapi/interfaces/dialog_types.h"
#include "launcher/hubapi/interfaces/plugin_api_lib.h"
#include "platform/com/dual_interface.h"

namespace tovan {

/// The open, save and folder dialogs. What a cancelled one gives is empty.
struct IHubBrowseForPath : IDispatch {
    virtual HRESULT put_ButtonText(std::u16string_view text) = 0;
    /// Counted from 1.
    virtual HRESULT put_DefaultFilter(LONG index) = 0;
    virtual HRESULT put_DefaultFile(std::u16string_view name) = 0;
    virtual HRESULT put_Title(std::u16string_view title) = 0;
    /// "Images|*.iso;*.gi|All files|*.*|"
    virtual HRESULT put_Filter(std::u16string_view filter) = 0;
    virtual HRESULT put_StartPath(std::u16string_view path) = 0;
    /// OFN_ flags and BrowseForFileDialogType.
    virtual HRESULT put_Flags(LONG flags) = 0;
    virtual HRESULT BrowseForFile(SAFEARRAY* paths) = 0;
    virtual HRESULT BrowseForFolder(BSTR* folder) = 0;
    virtual HRESULT BrowseForFileSave(BSTR* path) = 0;
    /// The number of an HWND; 0 for the main window.
    virtual HRESULT put_Parent(LONG window) = 0;
    /// The filter with which the last save dialog closed.
    virtual HRESULT get_SaveIndex(LONG* index) = 0;
};
template <>
inline constexpr GUID idOf<IHubBrowseForPath> = "{B19C43F8-7111-49FC-AC00-D15419122170}"_guid;
template <>
inline constexpr auto membersOf<IHubBrowseForPath> = members(
    kPluginApiLibrary, property<nullptr, &IHubBrowseForPath::put_ButtonText>(1, u"ButtonText"),
    property<nullptr, &IHubBrowseForPath::put_DefaultFilter>(2, u"DefaultFilter"),
    property<nullptr, &IHubBrowseForPath::put_DefaultFile>(3, u"DefaultFile"),
    property<nullptr, &IHubBrowseForPath::put_Title>(4, u"Title"),
    property<nullptr, &IHubBrowseForPath::put_Filter>(5, u"Filter"),
    property<nullptr, &IHubBrowseForPath::put_StartPath>(6, u"StartPath"),
    property<nullptr, &IHubBrowseForPath::put_Flags>(7, u"Flags"),
    method<&IHubBrowseForPath::BrowseForFile>(8, u"BrowseForFile"),
    method<&IHubBrowseForPath::BrowseForFolder>(9, u"BrowseForFolder"),
    method<&IHubBrowseForPath::BrowseForFileSave>(10, u"BrowseForFileSave"),
    property<nullptr, &IHubBrowseForPath::put_Parent>(11, u"Parent"),
    property<&IHubBrowseForPath::get_SaveIndex>(12, u"SaveIndex"));

/// The dialogs of one task. Each waits until the user has switched to that task, and fails when the
/// program ends first.
struct IHubCommonDlg : IDispatch {
    /// A drive of the engine, and its NeedMediaType bits.
    virtual HRESULT PromptForMedia(IUnknown* drive, LONG neededMedia,
                                   PromptMediaResult* result) = 0;
    virtual HRESULT PromptForMediaWithText(IUnknown* drive, std::u16string_view text,
                                           LONG neededMedia, PromptMediaResult* result) = 0;
    /// MB_ flags in, the id of the button out.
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
};
template <>
inline constexpr GUID idOf<IHubCommonDlg> = "{542588CC-AF17-4EB3-9D9E-AC2610903812}"_guid;
template <>
inline constexpr auto membersOf<IHubCommonDlg> =
    members(kPluginApiLibrary, method<&IHubCommonDlg::PromptForMedia>(1, u"PromptForMedia"),
            method<&IHubCommonDlg::PromptForMediaWithText>(2, u"PromptForMediaWithText"),
            method<&IHubCommonDlg::ShowMsgBox>(3, u"ShowMsgBox"),
            method<&IHubCommonDlg::AddFileToFilesDlg>(4, u"AddFileToFilesDlg"),
            method<&IHubCommonDlg::ShowFilesDlg>(5, u"ShowFilesDlg"),
            method<&IHubCommonDlg::ClearFilesDlg>(6, u"ClearFilesDlg"),
            property<&IHubCommonDlg::get_FileCountFilesDlg>(7, u"FileCountFilesDlg"),
            method<&IHubCommonDlg::ShowYesToAllDlg>(8, u"ShowYesToAllDlg"),
            method<&IHubCommonDlg::ShowAskDlg>(9, u"ShowAskDlg"));

}  // namespace tovan
