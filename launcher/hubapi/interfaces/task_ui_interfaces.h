/*
 * Declares what a task uses to drive its part of the launcher's frame. IHubTaskUI is the way in:
 * it hands out the error, progress and complete panes and the control area, holds properties by
 * typed id, and manages claims on destination paths. A pane is filled through its setters and
 * brought up with Show. Interfaces ending in 2 extend an older one with further slots and ids, so
 * both kinds of caller can use the same object.
 */
#pragma once

#include "launcher/hubapi/interfaces/plugin_api_lib.h"
#include "launcher/hubapi/interfaces/task_types.h"
#include "platform/com/dual_interface.h"

/// A task's share of the launcher's frame: its properties, its panes and its own controls.
namespace tovan {

/// One of the three panes is up at a time. Show with VARIANT_FALSE also resets a pane.
struct IHubErrorPane : IDispatch {
    // Takes a combination: cancel and retry together are 1 + 2 = 3.
    virtual HRESULT put_Flags(ErrorFlagType flags) = 0;
    virtual HRESULT put_Text(std::u16string_view text) = 0;
    // put_Task fills the same text from the engine's error, so the two calls compete for it.
    virtual HRESULT put_AdvancedText(std::u16string_view text) = 0;
    /// The engine's error object, whose sense data becomes the advanced text.
    virtual HRESULT put_Task(IUnknown* error) = 0;
    /// Comes back with CT_Explain.
    virtual HRESULT put_ErrorExplainCode(LONG code) = 0;
    // Because hiding also resets the pane, set flags and texts after a Show with VARIANT_FALSE,
    // not before it. VARIANT_TRUE is -1, so pass the constant and not 1.
    virtual HRESULT Show(VARIANT_BOOL show) = 0;
    // Stands after Show, both here and by its id. Moving it up to the other texts would shift the
    // slot of Show under compiled callers.
    virtual HRESULT put_RetryText(std::u16string_view text) = 0;
};
template <>
inline constexpr GUID idOf<IHubErrorPane> = "{E5A0E327-6C7F-44E5-9B27-97FA45824B48}"_guid;
// A nullptr in the getter's place makes a property write-only, so a task cannot read back what it
// has set on the pane.
template <>
inline constexpr auto membersOf<IHubErrorPane> =
    members(kPluginApiLibrary, property<nullptr, &IHubErrorPane::put_Flags>(1, u"Flags"),
            property<nullptr, &IHubErrorPane::put_Text>(2, u"Text"),
            property<nullptr, &IHubErrorPane::put_AdvancedText>(3, u"AdvancedText"),
            property<nullptr, &IHubErrorPane::put_Task>(4, u"Task"),
            property<nullptr, &IHubErrorPane::put_ErrorExplainCode>(5, u"ErrorExplainCode"),
            method<&IHubErrorPane::Show>(6, u"Show"),
            property<nullptr, &IHubErrorPane::put_RetryText>(7, u"RetryText"));

// What a task shows while it runs. Apart from get_Aborted, its properties can only be set.
struct IHubProgressPane : IDispatch {
    virtual HRESULT put_Flags(ProgressScreenFlagType flags) = 0;
    virtual HRESULT put_Title(std::u16string_view title) = 0;
    virtual HRESULT put_Status(std::u16string_view status) = 0;
    virtual HRESULT put_Percent(LONG percent) = 0;
    virtual HRESULT put_SecondsRemaining(LONG seconds) = 0;
    virtual HRESULT put_ExtraProgressInfo(std::u16string_view text) = 0;
    // The answer holds for the moment of the call, so a long run has to ask again as it goes on.
    virtual HRESULT get_Aborted(VARIANT_BOOL* aborted) = 0;
    virtual HRESULT Show(VARIANT_BOOL show) = 0;
};
template <>
inline constexpr GUID idOf<IHubProgressPane> = "{1D09C8F1-2479-417E-B07F-9C14C55669DE}"_guid;
// The ids go from 1 to 3, with no member at 2. Closing the gap would renumber the rest and break
// callers that have stored ids.
template <>
inline constexpr auto membersOf<IHubProgressPane> =
    members(kPluginApiLibrary, property<nullptr, &IHubProgressPane::put_Flags>(1, u"Flags"),
            property<nullptr, &IHubProgressPane::put_Title>(3, u"Title"),
            property<nullptr, &IHubProgressPane::put_Status>(4, u"Status"),
            property<nullptr, &IHubProgressPane::put_Percent>(5, u"Percent"),
            property<nullptr, &IHubProgressPane::put_SecondsRemaining>(6, u"SecondsRemaining"),
            property<nullptr, &IHubProgressPane::put_ExtraProgressInfo>(7, u"ExtraProgressInfo"),
            property<&IHubProgressPane::get_Aborted>(8, u"Aborted"),
            method<&IHubProgressPane::Show>(9, u"Show"));

// Works like the other panes: set flags and text, then Show.
struct IHubCompletePane : IDispatch {
    virtual HRESULT put_Flags(CompleteFlagType flags) = 0;
    virtual HRESULT put_Text(std::u16string_view text) = 0;
    virtual HRESULT Show(VARIANT_BOOL show) = 0;
};
template <>
inline constexpr GUID idOf<IHubCompletePane> = "{83038DC0-EF1E-45A2-B5CB-3B7ECD513350}"_guid;
template <>
inline constexpr auto membersOf<IHubCompletePane> =
    members(kPluginApiLibrary, property<nullptr, &IHubCompletePane::put_Flags>(1, u"Flags"),
            property<nullptr, &IHubCompletePane::put_Text>(2, u"Text"),
            method<&IHubCompletePane::Show>(3, u"Show"));

/// Controls at the bottom of the full view. `node` names an element below the root of the plug-in's
/// skin.
struct IHubControlArea : IDispatch {
    // A control can be added with CAST_None and brought up later through Show, which finds it by
    // the same `node`.
    virtual HRESULT Add(std::u16string_view node, std::u16string_view name,
                        ControlAreaStyleType flags) = 0;
    virtual HRESULT Show(std::u16string_view node, VARIANT_BOOL show) = 0;
    /// The plug-in's own object behind the control.
    virtual HRESULT GetInterface(std::u16string_view node, ComPtr<IUnknown>* object) = 0;
};
template <>
inline constexpr GUID idOf<IHubControlArea> = "{642FCF48-CAED-456B-8938-A8C3D1EB4259}"_guid;
template <>
inline constexpr auto membersOf<IHubControlArea> =
    members(kPluginApiLibrary, method<&IHubControlArea::Add>(1, u"Add"),
            method<&IHubControlArea::Show>(2, u"Show"),
            method<&IHubControlArea::GetInterface>(3, u"GetInterface"));

// Reaches into a control that has been added. A caller that holds an IHubControlArea gets here
// through QueryInterface.
struct IHubControlArea2 : IHubControlArea {
    using Older = IHubControlArea;

    // `node` picks the control, `windowId` a window in it, and `id` the interface wanted. The
    // result is typed as IUnknown whatever `id` says, so the caller still has to turn it into that
    // interface.
    virtual HRESULT FindChildXMLWindow(std::u16string_view node, std::u16string_view windowId,
                                       GUID id, ComPtr<IUnknown>* object) = 0;
    virtual HRESULT Select(std::u16string_view node) = 0;
};
template <>
inline constexpr GUID idOf<IHubControlArea2> = "{A846917A-3F2F-4349-B9A6-A35EB18B3CDA}"_guid;
// Continues the ids of the older table, which end at 3.
template <>
inline constexpr auto membersOf<IHubControlArea2> =
    members(membersOf<IHubControlArea>,
            method<&IHubControlArea2::FindChildXMLWindow>(4, u"FindChildXMLWindow"),
            method<&IHubControlArea2::Select>(5, u"Select"));

// The panes and the control area come as ComPtr, so a caller holds a reference of its own to each.
// The properties have one pair of methods for each kind of value, and the enum of the id keeps a
// call from mixing the kinds.
struct IHubTaskUI : IDispatch {
    virtual HRESULT get_ErrorPane(ComPtr<IHubErrorPane>* pane) = 0;
    virtual HRESULT get_ProgressPane(ComPtr<IHubProgressPane>* pane) = 0;
    virtual HRESULT get_CompletePane(ComPtr<IHubCompletePane>* pane) = 0;
    /// As IHubXMLWindow, IHubViewManager or IPluginXMLWindow; "parent" is the task's window itself.
    virtual HRESULT FindChildXMLWindow(std::u16string_view windowId, GUID id,
                                       ComPtr<IUnknown>* object) = 0;
    virtual HRESULT SetPropertyLong(TaskUIPropertyLongType id, LONG value) = 0;
    // The caller brings the value to fall back on, so it need not know beforehand whether the
    // property has one. The string, truth value and variant getters take one too.
    virtual HRESULT GetPropertyLong(TaskUIPropertyLongType id, LONG fallback, LONG* value) = 0;
    virtual HRESULT SetPropertyString(TaskUIPropertyStringType id, std::u16string_view value) = 0;
    virtual HRESULT GetPropertyString(TaskUIPropertyStringType id, std::u16string_view fallback,
                                      BSTR* value) = 0;
    // Values are VARIANT_BOOL, in which true is -1. Compare with VARIANT_FALSE rather than with 1.
    virtual HRESULT SetPropertyBool(TaskUIPropertyBoolType id, VARIANT_BOOL value) = 0;
    virtual HRESULT GetPropertyBool(TaskUIPropertyBoolType id, VARIANT_BOOL fallback,
                                    VARIANT_BOOL* value) = 0;
    virtual HRESULT SetPropertyVariant(TaskUIPropertyVariantType id, const VARIANT& value) = 0;
    // The caller owns the resulting VARIANT and clears it.
    virtual HRESULT GetPropertyVariant(TaskUIPropertyVariantType id, const VARIANT& fallback,
                                       VARIANT* value) = 0;
    /// Claims a destination, or tells which task has it.
    virtual HRESULT UsePath(std::u16string_view path, BSTR* owner, VARIANT_BOOL* ok) = 0;
    // Gives back a path claimed with UsePath. That call reports a refusal through `ok` and
    // `owner`, so a successful HRESULT alone does not prove that there is a claim to give back.
    virtual HRESULT UnusePath(std::u16string_view path) = 0;
    // Takes no path, so a task need not keep a list of its claims to drop them together.
    virtual HRESULT UnusePaths() = 0;
    // TCT_New is the one command defined for it.
    virtual HRESULT SendTaskCmd(TaskCmdType command) = 0;
    // Typed as the older interface. Select and the search inside a control need IHubControlArea2,
    // which the caller has to query for.
    virtual HRESULT get_ControlArea(ComPtr<IHubControlArea>* area) = 0;
};
template <>
inline constexpr GUID idOf<IHubTaskUI> = "{CDB837A0-E65C-4668-A8E7-D27F9A0A9EDC}"_guid;
// Panes and control area have a getter and no setter: a task changes the objects it is given but
// cannot put others in their place.
template <>
inline constexpr auto membersOf<IHubTaskUI> = members(
    kPluginApiLibrary, property<&IHubTaskUI::get_ErrorPane>(1, u"ErrorPane"),
    property<&IHubTaskUI::get_ProgressPane>(2, u"ProgressPane"),
    property<&IHubTaskUI::get_CompletePane>(3, u"CompletePane"),
    method<&IHubTaskUI::FindChildXMLWindow>(4, u"FindChildXMLWindow"),
    method<&IHubTaskUI::SetPropertyLong>(5, u"SetPropertyLong"),
    method<&IHubTaskUI::GetPropertyLong>(6, u"GetPropertyLong"),
    method<&IHubTaskUI::SetPropertyString>(7, u"SetPropertyString"),
    method<&IHubTaskUI::GetPropertyString>(8, u"GetPropertyString"),
    method<&IHubTaskUI::SetPropertyBool>(9, u"SetPropertyBool"),
    method<&IHubTaskUI::GetPropertyBool>(10, u"GetPropertyBool"),
    method<&IHubTaskUI::SetPropertyVariant>(11, u"SetPropertyVariant"),
    method<&IHubTaskUI::GetPropertyVariant>(12, u"GetPropertyVariant"),
    method<&IHubTaskUI::UsePath>(13, u"UsePath"), method<&IHubTaskUI::UnusePath>(14, u"UnusePath"),
    method<&IHubTaskUI::UnusePaths>(15, u"UnusePaths"),
    method<&IHubTaskUI::SendTaskCmd>(16, u"SendTaskCmd"),
    property<&IHubTaskUI::get_ControlArea>(17, u"ControlArea"));

/// The task's own entries in the destination selector.
struct IHubTaskUI2 : IHubTaskUI {
    using Older = IHubTaskUI;

    // `text` is also the key for RemoveDestinationItem, which gets neither the data nor the
    // position. Entries with equal texts could not be told apart there, so keep the texts
    // distinct.
    virtual HRESULT AddDestinationItem(VARIANT_BOOL afterDrives, std::u16string_view text,
                                       std::u16string_view data) = 0;
    virtual HRESULT RemoveDestinationItem(std::u16string_view text) = 0;
    virtual HRESULT RefreshDestinationItems() = 0;
};
template <>
inline constexpr GUID idOf<IHubTaskUI2> = "{0EF668B4-16A9-44DC-BB9E-A40EB3FD0E98}"_guid;
// Goes on from id 17, the last of the older table.
template <>
inline constexpr auto membersOf<IHubTaskUI2> = members(
    membersOf<IHubTaskUI>, method<&IHubTaskUI2::AddDestinationItem>(18, u"AddDestinationItem"),
    method<&IHubTaskUI2::RemoveDestinationItem>(19, u"RemoveDestinationItem"),
    method<&IHubTaskUI2::RefreshDestinationItems>(20, u"RefreshDestinationItems"));

}  // namespace tovan
