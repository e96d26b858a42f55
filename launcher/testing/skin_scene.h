#pragma once

#include "launcher/skin/xml_window_impl.h"
#include "launcher/testing/test_skin.h"
#include "platform/window/memory_desktop.h"
#include "platform/window/paint.h"

namespace tovan::launcher {

/// A top-level window that shows what the element "window" of a skin holds.
class SkinnedFrame final : public XMLWindowImpl {
  public:
    SkinnedFrame(XMLSkin& skin, SIZE size) {
        SetSkin(&skin);
        SetXMLNode(skin.SelectSingleNode(u"//window"));
        create({.cx = size.cx, .cy = size.cy});
        UpdateWindow(hwnd());
    }

    HWND operator[](std::u16string_view id) const { return *FindChildWindow(id, true); }

  protected:
    DWORD defaultStyle() const override { return WS_POPUP | WS_VISIBLE | WS_CLIPCHILDREN; }
};

/// A person in front of a skinned window that a test writes down.
template <class Skin = XMLSkin>
class SkinScene {
  public:
    explicit SkinScene(const std::string& definition, SIZE size = {200, 100},
                       std::map<std::string, std::string> entries = {})
        : skin(definition, std::move(entries)), frame(skin, size) {}

    /// What stands on the screen there, in the window's coordinates.
    COLORREF colorAt(HWND window, POINT point = {1, 1}) {
        UpdateWindow(frame);
        return MemoryDC(desktop.picture()).GetPixel(ClientToScreen(window, point));
    }

    MemoryDesktop desktop;
    TestSkinOf<Skin> skin;
    SkinnedFrame frame;
};

}  // namespace tovan::launcher
