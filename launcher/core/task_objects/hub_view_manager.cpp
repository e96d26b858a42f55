/*
 * Passes a plug-in's calls on to a file view that is known only by its window handle. Nearly all
 * the work is the view's own; this object keeps no copy of paths, labels or state. The view is
 * looked up anew for each use, inside resultOf() or give(), so a failed lookup reaches the plug-in
 * as an HRESULT and not as an exception.
 */
#include "launcher/core/task_objects/hub_view_manager.h"

#include "engine/interfaces/ostrel_lib.h"
#include "launcher/core/task_objects/hosted_windows.h"
#include "launcher/core/task_objects/out_value.h"
#include "launcher/skin/xml_window.h"

namespace tovan::launcher {

// Throws E_FAIL if the handle leads to no window or to one of another kind; the cast passes null
// through, so one test covers both. Call it only where exceptions become results.
FileView& HubViewManager::view() const {
    auto* const found = dynamic_cast<FileView*>(CWindowImpl::of<XMLWindow>(view_));
    if (!found) throw E_FAIL;
    return *found;
}

HRESULT HubViewManager::put_FileContainer(IUnknown* container) {
    const auto files = ComPtr<IUnknown>(container).query<Ostrel::IFileContainerQv>();
    // The container is judged before the view is looked up, so an unsuitable one gives
    // E_INVALIDARG even if the view has ended.
    if (!files) return E_INVALIDARG;
    return resultOf([&] { view().SetFileContainer(*files); });
}

HRESULT HubViewManager::put_BootablePath(std::u16string_view path) {
    return resultOf([&] { view().SetBootablePath(path); });
}

HRESULT HubViewManager::get_BootablePath(BSTR* path) {
    return give(path, [&] { return view().bootablePath(); });
}

HRESULT HubViewManager::put_VolumeLabel(std::u16string_view label) {
    return resultOf([&] { view().SetVolumeLabel(label); });
}

HRESULT HubViewManager::get_VolumeLabel(BSTR* label) {
    return give(label, [&] { return view().GetVolumeLabel(); });
}

HRESULT HubViewManager::put_BrowsePath(std::u16string_view path) {
    return resultOf([&] { view().setBrowsePath(path); });
}

HRESULT HubViewManager::get_BrowsePath(BSTR* path) {
    return give(path, [&] { return view().browsePath(); });
}

HRESULT HubViewManager::put_TipText(std::u16string_view text) {
    return resultOf([&] { view().SetTipText(text); });
}

HRESULT HubViewManager::AddFiles() {
    return resultOf([&] { view().AddFiles(); });
}

HRESULT HubViewManager::Refresh() {
    // Shows the folder that is open now once more, without the NavigateTo() that put_CurrentPath()
    // uses.
    return resultOf([&] { view().ShowFolder(view().currentPath()); });
}

HRESULT HubViewManager::get_Modified(VARIANT_BOOL* modified) {
    return give(modified, [&] { return view().IsModified(); });
}

HRESULT HubViewManager::Empty() {
    return resultOf([&] { view().Empty(); });
}

HRESULT HubViewManager::put_VolLabelMaxLen(LONG length) {
    return resultOf([&] { view().SetLabelMaxLength(length); });
}

HRESULT HubViewManager::ClearNavHistory() {
    return resultOf([&] { view().ClearNavHistory(); });
}

HRESULT HubViewManager::put_EnableVolumeLabel(VARIANT_BOOL enable) {
    return resultOf([&] { view().enableVolumeLabel(enable); });
}

HRESULT HubViewManager::put_CurrentPath(std::u16string_view path) {
    return resultOf([&] { view().NavigateTo(path); });
}

HRESULT HubViewManager::get_CurrentPath(BSTR* path) {
    return give(path, [&] { return view().currentPath(); });
}

}  // namespace tovan::launcher
