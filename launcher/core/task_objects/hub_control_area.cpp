/*
 * Keeps the list of a task's own controls and makes their windows from the plug-in's skin on
 * demand. Add(), Show() and Select() only change the list or a flag and announce the node through
 * change(); the windows themselves are made, shown and hidden by ShowEntry(), or made by
 * GetInterface(). Plug-ins name an entry by its node, while ShowEntry() goes by the GUID that
 * Add() gives it.
 */
#include "launcher/core/task_objects/hub_control_area.h"

#include "launcher/core/plugins/plugin_skin.h"
#include "launcher/core/services.h"
#include "launcher/core/task_objects/child_objects.h"
#include "launcher/hubapi/interfaces/plugin_interfaces.h"
#include "launcher/hubapi/interfaces/window_interfaces.h"
#include "launcher/skin/automatic_ids.h"
#include "launcher/skin/xml_window.h"
#include "platform/base/text.h"

namespace tovan::launcher {
namespace {

/// Every control gets the same place in the view.
constexpr std::pair<std::u16string_view, std::u16string_view> kPlace[] = {
    {u"boundLeft", u"parent"}, {u"boundBottom", u"parent"}, {u"boundRight", u"parent"},
    {u"offsetLeft", u"220"},   {u"offsetRight", u"235"},    {u"offsetBottom", u"47"},
    {u"height", u"82"},        {u"visible", u"0"},
};

// Null for a missing entry as well as for one whose window is not made yet, so callers can pass on
// what FindEntry() returns unchecked.
XMLWindow* windowOf(const HubControlArea::Entry* entry) {
    return entry ? CWindowImpl::of<XMLWindow>(entry->window) : nullptr;
}

// A hidden control is disabled as well, so it takes no mouse or keyboard input.
void showWindow(HWND window, bool show) {
    ShowWindow(window, show ? Show::show : Show::hide);
    EnableWindow(window, show);
}

}  // namespace

HRESULT HubControlArea::Add(std::u16string_view node, std::u16string_view name,
                            ControlAreaStyleType flags) {
    return resultOf([&] {
        // The window is left out and so starts as null. Nodes are not checked for duplicates; the
        // new GUID keeps two entries with the same node apart.
        const Entry entry{.name = std::u16string(name),
                          .node = std::u16string(node),
                          .flags = flags,
                          .guid = CoCreateGuid()};
        // With A and B in the list, a C that has CAST_AddToFront gives C, A, B. The entry has to
        // be in the list before the change is announced, so that a listener can find it by its
        // node.
        entries_.insert(flags & CAST_AddToFront ? entries_.begin() : entries_.end(),
                        std::make_shared<Entry>(entry));
        return change(area_prop::kAdded, node);
    });
}

HRESULT HubControlArea::Show(std::u16string_view node, VARIANT_BOOL show) {
    Entry* const entry = FindEntry(node);
    if (!entry) return E_INVALIDARG;
    // Only the flag changes here; an existing window stays as it is until ShowEntry() is called.
    entry->flags = show ? entry->flags | CAST_Visible : entry->flags & ~CAST_Visible;
    return change(area_prop::kVisibilityChanged, node);
}

HRESULT HubControlArea::GetInterface(std::u16string_view node, ComPtr<IUnknown>* object) {
    Entry* const entry = FindEntry(node);
    if (!entry) return E_INVALIDARG;
    return resultOf([&] {
        if (!windowOf(entry)) CreateEntryWindow(*entry);
        // CreateEntryWindow() returns without a window when there is no skin or no full view, so
        // this has to be checked again.
        if (!windowOf(entry)) return E_INVALIDARG;
        return findChildObject(windowOf(entry), u"parent", idOf<IPluginXMLWindow>, object);
    });
}

HRESULT HubControlArea::FindChildXMLWindow(std::u16string_view node, std::u16string_view windowId,
                                           GUID id, ComPtr<IUnknown>* object) {
    // Unlike GetInterface(), this makes no window: an unknown node and an entry without a window
    // both end in E_FAIL.
    XMLWindow* const window = windowOf(FindEntry(node));
    // Refused here because findChildObject() would hand out a view manager for a file view.
    if (window && id == idOf<IHubViewManager>) return E_INVALIDARG;
    return findChildObject(window, windowId, id, object);
}

HRESULT HubControlArea::Select(std::u16string_view node) {
    return FindEntry(node) ? change(area_prop::kSelected, node) : E_FAIL;
}

// With three entries, 0 to 2 are valid, while -1 and 3 give null. The entries are held by pointer,
// so the result stays good when Add() moves the vector's elements.
HubControlArea::Entry* HubControlArea::GetEntryAt(int index) const {
    return index >= 0 && index < std::ssize(entries_) ? entries_[index].get() : nullptr;
}

HubControlArea::Entry* HubControlArea::FindEntry(std::u16string_view node) const {
    const auto found = std::ranges::find_if(
        entries_, [&](const auto& entry) { return equalIgnoringCase(entry->node, node); });
    return found == entries_.end() ? nullptr : found->get();
}

HubControlArea::Entry* HubControlArea::FindEntryByGuid(const GUID& guid) const {
    const auto found = std::ranges::find(entries_, guid, &Entry::guid);
    return found == entries_.end() ? nullptr : found->get();
}

void HubControlArea::ShowEntry(const GUID& guid, bool show) {
    Entry* const entry = FindEntryByGuid(guid);
    // Only showing makes a missing window; hiding one that was never made does nothing.
    if (entry && show && !windowOf(entry)) CreateEntryWindow(*entry);
    if (windowOf(entry)) showWindow(entry->window, show);
}

void HubControlArea::CreateEntryWindow(Entry& entry) const {
    auto* const skin = dynamic_cast<PluginSkin*>(Get() ? Get()->skin : nullptr);
    XMLWindow* const view = findFullView();
    if (!skin || !view) return;

    const XMLNode node = skin->windowElement(entry.node);
    if (!node) throw E_POINTER;
    entry.id = node.attribute(u"id").value_or(u"");
    // The place has to be in the node before the window is created from it.
    for (const auto& [name, value] : kPlace) node.setAttribute(name, value);

    const ref_ptr<XMLWindow> window =
        skin->CreateXMLWindow(*view, node, nextAutomaticId(view->hwnd(), *skin));
    if (!window) return;
    entry.window = window->hwnd();
    // Starts hidden, so that GetInterface() can make a window without it appearing; ShowEntry()
    // shows it.
    showWindow(entry.window, false);
    view->addChildWindow(window);
    view->RepositionChildren();
}

}  // namespace tovan::launcher
