/*
 * Lets a plug-in bind, size, show and enable one window of its skin through the window's handle.
 * An edge has a target and an offset, and each edge setter changes one of them and keeps the
 * other. The setters ask for no new layout, so a plug-in can make several changes and then call
 * Update() once.
 */
#include "launcher/core/task_objects/hub_xml_window.h"

#include "launcher/core/task_objects/out_value.h"
#include "launcher/skin/xml_window.h"

namespace tovan::launcher {
namespace {

// bind() takes both halves, so the present offset is handed back: an edge at "a" with 5, set to
// "b", ends at "b" with 5.
void setBinding(XMLWindow& window, XMLWindow::Edge edge, std::u16string_view to) {
    window.bind(edge, to, window.offset(edge));
}

void setOffset(XMLWindow& window, XMLWindow::Edge edge, int offset) {
    // The target is copied into a string of its own before bind() writes the edge it was read
    // from.
    window.bind(edge, std::u16string(window.binding(edge)), offset);
}

void layOut(const XMLWindow& window) {
    // Placing is the parent's work, which takes in the siblings too; a window without a parent is
    // left alone.
    if (window.parent()) window.parent()->RepositionChildren();
}

}  // namespace

XMLWindow& HubXMLWindow::window() const {
    XMLWindow* const found = CWindowImpl::of<XMLWindow>(window_);
    // Thrown for resultOf() or give() to turn into the call's result.
    if (!found) throw E_FAIL;
    return *found;
}

HRESULT HubXMLWindow::put_BoundLeft(std::u16string_view id) {
    return resultOf([&] { setBinding(window(), XMLWindow::kLeft, id); });
}

HRESULT HubXMLWindow::put_BoundRight(std::u16string_view id) {
    return resultOf([&] { setBinding(window(), XMLWindow::kRight, id); });
}

HRESULT HubXMLWindow::put_BoundTop(std::u16string_view id) {
    return resultOf([&] { setBinding(window(), XMLWindow::kTop, id); });
}

HRESULT HubXMLWindow::put_BoundBottom(std::u16string_view id) {
    return resultOf([&] { setBinding(window(), XMLWindow::kBottom, id); });
}

HRESULT HubXMLWindow::put_OffsetLeft(LONG offset) {
    return resultOf([&] { setOffset(window(), XMLWindow::kLeft, offset); });
}

HRESULT HubXMLWindow::put_OffsetRight(LONG offset) {
    return resultOf([&] { setOffset(window(), XMLWindow::kRight, offset); });
}

HRESULT HubXMLWindow::put_OffsetTop(LONG offset) {
    return resultOf([&] { setOffset(window(), XMLWindow::kTop, offset); });
}

HRESULT HubXMLWindow::put_OffsetBottom(LONG offset) {
    return resultOf([&] { setOffset(window(), XMLWindow::kBottom, offset); });
}

HRESULT HubXMLWindow::get_hWnd(LONG* handle) {
    return give(handle, [&] { return window().hwnd().number(); });
}

HRESULT HubXMLWindow::put_Visible(VARIANT_BOOL visible) {
    return resultOf([&] { ShowWindow(window().hwnd(), visible ? Show::show : Show::hide); });
}

HRESULT HubXMLWindow::put_Enabled(VARIANT_BOOL enabled) {
    return resultOf([&] { EnableWindow(window().hwnd(), enabled); });
}

HRESULT HubXMLWindow::Update() {
    return resultOf([&] { layOut(window()); });
}

HRESULT HubXMLWindow::SizeWindowToText(LONG padding) {
    return resultOf([&] {
        // Measures the text the window has at this moment, so a new text must be set before. The
        // layout follows the new size, or the parent would place the window by the old one.
        window().SizeWindowToText(GetWindowText(window_), padding);
        layOut(window());
    });
}

HRESULT HubXMLWindow::put_Width(LONG width) {
    // The size is set as a pair, so the height is read back and kept.
    return resultOf([&] { window().setLayoutSize({width, window().layoutSize().cy}); });
}

HRESULT HubXMLWindow::put_Height(LONG height) {
    return resultOf([&] { window().setLayoutSize({window().layoutSize().cx, height}); });
}

}  // namespace tovan::launcher
