/*
 * Passes a task's requests on to the quick-find pane of the launcher's full view. pane() looks it
 * up anew for each request, so no pointer is kept that could outlive the view. When the pane is
 * missing, the lookup throws E_FAIL, and the wrapper around the request turns that into the
 * result. Only get_Expanded() takes another way, through the window handle that the constructor
 * stores.
 */
#include "launcher/hubapi/hub_quick_find.h"

#include "launcher/core/services.h"
#include "launcher/core/task_objects/hosted_windows.h"
#include "launcher/core/task_objects/out_value.h"
#include "launcher/skin/xml_window.h"

namespace tovan::launcher {
namespace {

// Throws, so an interface method has to call it inside the function that it gives to resultOf() or
// give(). Outside, the exception would leave the method instead of becoming its HRESULT.
QuickFindPane& pane() {
    QuickFindPane* const found = findQuickFindPane();
    if (!found) throw E_FAIL;
    return *found;
}

}  // namespace

QuickFindPane* findQuickFindPane() {
    const XMLWindow* view = findFullView();
    return view ? view->child<QuickFindPane>(u"taskQuickFind") : nullptr;
}

HubQuickFind::HubQuickFind(const GUID& task) : task_(task) {
    if (!pane().IsEnabled()) throw E_FAIL;
    // The handle is taken while the view can still be found, because get_Expanded() needs it
    // later. A pane that is no XMLWindow would make this cast throw std::bad_cast.
    window_ = dynamic_cast<XMLWindow&>(pane()).hwnd();
}

HRESULT HubQuickFind::put_Expanded(VARIANT_BOOL expanded) {
    return resultOf([&] { pane().SetExpanded(task_, expanded); });
}

HRESULT HubQuickFind::get_Expanded(VARIANT_BOOL* expanded) {
    // Tasks ask as they are unloaded, when the closing view can no longer be found.
    const auto* const closing = dynamic_cast<QuickFindPane*>(CWindowImpl::of<XMLWindow>(window_));
    // A null pointer stays null through the cast, so no window object and one of another class
    // both end in E_FAIL.
    return closing ? give(expanded, [&] { return closing->IsExpanded(task_); }) : E_FAIL;
}

HRESULT HubQuickFind::put_Visible(VARIANT_BOOL visible) {
    return resultOf([&] { pane().SetVisible(task_, visible); });
}

HRESULT HubQuickFind::put_EnableAudioCDView(VARIANT_BOOL enable) {
    return resultOf([&] { pane().EnableAudioCDView(task_, enable); });
}

HRESULT HubQuickFind::put_HideAudioLength(LONG seconds) {
    return resultOf([&] { pane().hideShorterThan(seconds); });
}

HRESULT HubQuickFind::put_ScanEntireSystem(VARIANT_BOOL everything) {
    return resultOf([&] { pane().setScanEntireSystem(everything); });
}

HRESULT HubQuickFind::put_ScanPath(std::u16string_view path) {
    return resultOf([&] { pane().SetScanPath(path); });
}

HRESULT HubQuickFind::put_EnableCDLookup(VARIANT_BOOL enable) {
    return resultOf([&] { pane().enableCdLookup(enable); });
}

HRESULT HubQuickFind::StopScan() {
    return resultOf([&] { pane().stopScan(); });
}

HRESULT HubQuickFind::StopLoad() {
    return resultOf([&] { pane().stopLoad(); });
}

HRESULT HubQuickFind::get_Scanning(VARIANT_BOOL* scanning) {
    return give(scanning, [&] { return pane().IsScanRunning(); });
}

HRESULT HubQuickFind::get_Loading(VARIANT_BOOL* loading) {
    return give(loading, [&] { return pane().IsCacheLoading(); });
}

HRESULT HubQuickFind::AddFileToQF(std::u16string_view path) {
    return resultOf([&] { pane().AddFile(path); });
}

HRESULT HubQuickFind::put_ShowFileSizes(VARIANT_BOOL show) {
    return resultOf([&] { pane().ShowFileSizes(task_, show); });
}

HRESULT HubQuickFind::get_Enabled(VARIANT_BOOL* enabled) {
    return give(enabled, [&] { return pane().IsEnabled(); });
}

HRESULT HubQuickFind::get_HasAudioFiles(VARIANT_BOOL* has) {
    return give(has, [&] { return pane().hasAudioFiles(); });
}

HRESULT HubQuickFind::ShowSettings() {
    return resultOf([&] { pane().ShowSettings(); });
}

}  // namespace tovan::launcher
