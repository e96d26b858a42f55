/*
 * Gives a plug-in control over windows that the launcher has built from its skin: one interface
 * places, shows and sizes a window, the other runs a file view with its container, paths and
 * volume label. A task gets both through FindChildXMLWindow of its IHubTaskUI. Layout changes are
 * collected by the setters and applied together by Update, while the file view has its own
 * Refresh. As the launcher owns the windows, a held pointer can outlive its window, and each
 * HRESULT needs checking.
 */
#pragma once

#include "launcher/hubapi/interfaces/plugin_api_lib.h"
#include "platform/com/dual_interface.h"

/// Windows that the launcher has made from a plug-in's skin. Once the window is gone, calls fail.
namespace tovan {

/// Bounds, offsets and sizes mean what they mean in a skin, and take effect with Update.
struct IHubXMLWindow : IDispatch {
    // A bound is given as a string id and an offset as a number. Each of the four edges has one of
    // both, so moving an edge may take two calls before Update.
    virtual HRESULT put_BoundLeft(std::u16string_view id) = 0;
    virtual HRESULT put_BoundRight(std::u16string_view id) = 0;
    virtual HRESULT put_BoundTop(std::u16string_view id) = 0;
    virtual HRESULT put_BoundBottom(std::u16string_view id) = 0;
    virtual HRESULT put_OffsetLeft(LONG offset) = 0;
    virtual HRESULT put_OffsetRight(LONG offset) = 0;
    virtual HRESULT put_OffsetTop(LONG offset) = 0;
    virtual HRESULT put_OffsetBottom(LONG offset) = 0;
    /// The number of an HWND.
    virtual HRESULT get_hWnd(LONG* window) = 0;
    virtual HRESULT put_Visible(VARIANT_BOOL visible) = 0;
    virtual HRESULT put_Enabled(VARIANT_BOOL enabled) = 0;
    // Set all edges and sizes first and call this once, so that the window goes straight to its
    // final place. Without the call, new bounds, offsets and sizes stay without effect.
    virtual HRESULT Update() = 0;
    virtual HRESULT SizeWindowToText(LONG padding) = 0;
    // Although it stands after Update in the interface, a new width needs an Update afterwards
    // like the bounds do.
    virtual HRESULT put_Width(LONG width) = 0;
    virtual HRESULT put_Height(LONG height) = 0;
};
template <>
inline constexpr GUID idOf<IHubXMLWindow> = "{FAF03B76-B443-4A9C-8F00-F3CDDBB30DE0}"_guid;
// hWnd is the one property that can be read; the others have nullptr for a getter. A LONG is
// enough for it on 64-bit Windows too, where window handles have only 32 significant bits.
template <>
inline constexpr auto membersOf<IHubXMLWindow> =
    members(kPluginApiLibrary, property<nullptr, &IHubXMLWindow::put_BoundLeft>(1, u"BoundLeft"),
            property<nullptr, &IHubXMLWindow::put_BoundRight>(2, u"BoundRight"),
            property<nullptr, &IHubXMLWindow::put_BoundTop>(3, u"BoundTop"),
            property<nullptr, &IHubXMLWindow::put_BoundBottom>(4, u"BoundBottom"),
            property<nullptr, &IHubXMLWindow::put_OffsetLeft>(5, u"OffsetLeft"),
            property<nullptr, &IHubXMLWindow::put_OffsetRight>(6, u"OffsetRight"),
            property<nullptr, &IHubXMLWindow::put_OffsetTop>(7, u"OffsetTop"),
            property<nullptr, &IHubXMLWindow::put_OffsetBottom>(8, u"OffsetBottom"),
            property<&IHubXMLWindow::get_hWnd>(9, u"hWnd"),
            property<nullptr, &IHubXMLWindow::put_Visible>(10, u"Visible"),
            property<nullptr, &IHubXMLWindow::put_Enabled>(11, u"Enabled"),
            method<&IHubXMLWindow::Update>(12, u"Update"),
            method<&IHubXMLWindow::SizeWindowToText>(13, u"SizeWindowToText"),
            property<nullptr, &IHubXMLWindow::put_Width>(14, u"Width"),
            property<nullptr, &IHubXMLWindow::put_Height>(15, u"Height"));

/// A file view.
struct IHubViewManager : IDispatch {
    /// A file container of the engine.
    virtual HRESULT put_FileContainer(IUnknown* container) = 0;
    virtual HRESULT put_BootablePath(std::u16string_view path) = 0;
    // The caller frees the BSTR, as with the other strings read from the view.
    virtual HRESULT get_BootablePath(BSTR* path) = 0;
    virtual HRESULT put_VolumeLabel(std::u16string_view label) = 0;
    virtual HRESULT get_VolumeLabel(BSTR* label) = 0;
    /// Where the dialog of AddFiles starts.
    virtual HRESULT put_BrowsePath(std::u16string_view path) = 0;
    virtual HRESULT get_BrowsePath(BSTR* path) = 0;
    virtual HRESULT put_TipText(std::u16string_view text) = 0;
    // Set BrowsePath before this call, since the dialog takes its starting folder from there.
    virtual HRESULT AddFiles() = 0;
    virtual HRESULT Refresh() = 0;
    // Can only be read; the interface has no member that sets or clears the mark directly.
    virtual HRESULT get_Modified(VARIANT_BOOL* modified) = 0;
    virtual HRESULT Empty() = 0;
    virtual HRESULT put_VolLabelMaxLen(LONG length) = 0;
    virtual HRESULT ClearNavHistory() = 0;
    virtual HRESULT put_EnableVolumeLabel(VARIANT_BOOL enable) = 0;
    // Separate from BrowsePath, which concerns the dialog of AddFiles: setting one is no
    // substitute for setting the other.
    virtual HRESULT put_CurrentPath(std::u16string_view path) = 0;
    virtual HRESULT get_CurrentPath(BSTR* path) = 0;
};
template <>
inline constexpr GUID idOf<IHubViewManager> = "{8640121A-114E-43E5-91BE-B4EA7C4F43B1}"_guid;
// Paths and the volume label can be read and set under one id each. The container, tip text, label
// length and label switch are write-only, so a caller that needs them later must remember them
// itself.
template <>
inline constexpr auto membersOf<IHubViewManager> = members(
    kPluginApiLibrary, property<nullptr, &IHubViewManager::put_FileContainer>(1, u"FileContainer"),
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
    property<nullptr, &IHubViewManager::put_VolLabelMaxLen>(10, u"VolLabelMaxLen"),
    method<&IHubViewManager::ClearNavHistory>(11, u"ClearNavHistory"),
    property<nullptr, &IHubViewManager::put_EnableVolumeLabel>(12, u"EnableVolumeLabel"),
    property<&IHubViewManager::get_CurrentPath, &IHubViewManager::put_CurrentPath>(13,
                                                                                   u"CurrentPath"));

}  // namespace tovan
