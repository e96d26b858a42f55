/*
 * Declares the COM interfaces through which a task uses the launcher's player and its quick-find
 * pane. The task gets them from IHubApp::QueryTaskObject under its own window name. Settings go in
 * through put_ functions, many of which have no getter, so a task that needs such a value later
 * has to remember it. IHubQuickFind2 extends IHubQuickFind without changing it, so that callers of
 * either can work with the same object.
 */
#pragma once

#include "launcher/hubapi/interfaces/plugin_api_lib.h"
#include "platform/com/dual_interface.h"

/// A task's share of the launcher's player and of its quick-find pane.
namespace tovan {

/// The buttons come back to the task as CT_Play, CT_PlayNext and CT_PlayPrevious.
struct IHubPlayControl : IDispatch {
    /// S_FALSE when the launcher has no player.
    virtual HRESULT put_ShowPlayControls(VARIANT_BOOL show) = 0;
    // Has no getter, like the other three switches, so the task has to keep track of what it has
    // set.
    virtual HRESULT put_EnableNextTrack(VARIANT_BOOL enable) = 0;
    virtual HRESULT put_EnablePrevTrack(VARIANT_BOOL enable) = 0;
    virtual HRESULT put_EnablePlay(VARIANT_BOOL enable) = 0;
    virtual HRESULT PlayFile(std::u16string_view file) = 0;
    // Has a name of its own instead of being a second PlayFile, since IDispatch finds a function
    // by its name and has no overloads.
    virtual HRESULT PlayFile2(std::u16string_view file, std::u16string_view title,
                              std::u16string_view album, std::u16string_view artist) = 0;
};
template <>
inline constexpr GUID idOf<IHubPlayControl> = "{E668FE7C-2A76-49AF-80D9-9D7D80EC561B}"_guid;
// The nullptr stands in the getter's place and makes the property write-only. Left out, it would
// put the setter where the getter is expected.
template <>
inline constexpr auto membersOf<IHubPlayControl> =
    members(kPluginApiLibrary,
            property<nullptr, &IHubPlayControl::put_ShowPlayControls>(1, u"ShowPlayControls"),
            property<nullptr, &IHubPlayControl::put_EnableNextTrack>(2, u"EnableNextTrack"),
            property<nullptr, &IHubPlayControl::put_EnablePrevTrack>(3, u"EnablePrevTrack"),
            property<nullptr, &IHubPlayControl::put_EnablePlay>(4, u"EnablePlay"),
            method<&IHubPlayControl::PlayFile>(5, u"PlayFile"),
            method<&IHubPlayControl::PlayFile2>(6, u"PlayFile2"));

/// All tasks share the pane. Expanded, Visible, EnableAudioCDView and ShowFileSizes are kept for
/// each.
struct IHubQuickFind : IDispatch {
    // The one property of the pane that can be both set and read.
    virtual HRESULT put_Expanded(VARIANT_BOOL expanded) = 0;
    virtual HRESULT get_Expanded(VARIANT_BOOL* expanded) = 0;
    virtual HRESULT put_Visible(VARIANT_BOOL visible) = 0;
    virtual HRESULT put_EnableAudioCDView(VARIANT_BOOL enable) = 0;
    /// Hides files shorter than that; -1 hides none.
    virtual HRESULT put_HideAudioLength(LONG seconds) = 0;
    // Not among the settings kept for each task, so another task may have changed it since, as
    // with ScanPath, HideAudioLength and EnableCDLookup.
    virtual HRESULT put_ScanEntireSystem(VARIANT_BOOL everything) = 0;
    virtual HRESULT put_ScanPath(std::u16string_view path) = 0;
    virtual HRESULT put_EnableCDLookup(VARIANT_BOOL enable) = 0;
    /// Neither waits for the end.
    virtual HRESULT StopScan() = 0;
    virtual HRESULT StopLoad() = 0;
    // The way to learn whether a scan is really over after StopScan; get_Loading does the same for
    // StopLoad.
    virtual HRESULT get_Scanning(VARIANT_BOOL* scanning) = 0;
    virtual HRESULT get_Loading(VARIANT_BOOL* loading) = 0;
    virtual HRESULT AddFileToQF(std::u16string_view path) = 0;
    virtual HRESULT put_ShowFileSizes(VARIANT_BOOL show) = 0;
    virtual HRESULT get_Enabled(VARIANT_BOOL* enabled) = 0;
};
template <>
inline constexpr GUID idOf<IHubQuickFind> = "{BD9C2862-88BF-4384-9996-AC0557451864}"_guid;
// Expanded takes one number for its two functions, so from there on each number is one less than
// the place in the struct: Visible is 2 but the third function.
template <>
inline constexpr auto membersOf<IHubQuickFind> =
    members(kPluginApiLibrary,
            property<&IHubQuickFind::get_Expanded, &IHubQuickFind::put_Expanded>(1, u"Expanded"),
            property<nullptr, &IHubQuickFind::put_Visible>(2, u"Visible"),
            property<nullptr, &IHubQuickFind::put_EnableAudioCDView>(3, u"EnableAudioCDView"),
            property<nullptr, &IHubQuickFind::put_HideAudioLength>(4, u"HideAudioLength"),
            property<nullptr, &IHubQuickFind::put_ScanEntireSystem>(5, u"ScanEntireSystem"),
            property<nullptr, &IHubQuickFind::put_ScanPath>(6, u"ScanPath"),
            property<nullptr, &IHubQuickFind::put_EnableCDLookup>(7, u"EnableCDLookup"),
            method<&IHubQuickFind::StopScan>(8, u"StopScan"),
            method<&IHubQuickFind::StopLoad>(9, u"StopLoad"),
            property<&IHubQuickFind::get_Scanning>(10, u"Scanning"),
            property<&IHubQuickFind::get_Loading>(11, u"Loading"),
            method<&IHubQuickFind::AddFileToQF>(12, u"AddFileToQF"),
            property<nullptr, &IHubQuickFind::put_ShowFileSizes>(13, u"ShowFileSizes"),
            property<&IHubQuickFind::get_Enabled>(14, u"Enabled"));

// The inherited functions come first in the vtable, so a pointer to this also works as an
// IHubQuickFind. `Older` gives templates the name of the base, which they could not find out from
// the type alone.
struct IHubQuickFind2 : IHubQuickFind {
    using Older = IHubQuickFind;

    virtual HRESULT get_HasAudioFiles(VARIANT_BOOL* has) = 0;
    /// Starts a new scan with the pane's settings.
    virtual HRESULT ShowSettings() = 0;
};
// Needs a GUID of its own, so that a plug-in can find out whether the two added functions are
// there before it calls them.
template <>
inline constexpr GUID idOf<IHubQuickFind2> = "{F83584EE-AE5E-41AB-83AF-48A64E0DDFEB}"_guid;
// Starts with the whole table of the base, which ends at 14, so the added members go on from 15. A
// number used there must not appear again here.
template <>
inline constexpr auto membersOf<IHubQuickFind2> = members(
    membersOf<IHubQuickFind>, property<&IHubQuickFind2::get_HasAudioFiles>(15, u"HasAudioFiles"),
    method<&IHubQuickFind2::ShowSettings>(16, u"ShowSettings"));

}  // namespace tovan
