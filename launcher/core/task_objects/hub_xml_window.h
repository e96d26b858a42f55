/*
 * Declares the COM object by which a plug-in arranges one window of its skin, tied to it by window
 * handle alone.
 */
#pragma once

#include "launcher/hubapi/interfaces/window_interfaces.h"
#include "platform/com/object.h"
#include "platform/window/procedure.h"

namespace tovan::launcher {

class XMLWindow;

/// A plug-in's hold on a window of its skin. Calls fail once the window is gone.
class HubXMLWindow final : public ComObject<IHubXMLWindow> {
  public:
    explicit HubXMLWindow(HWND window) : window_(window) {}

    HRESULT put_BoundLeft(std::u16string_view id) override;
    HRESULT put_BoundRight(std::u16string_view id) override;
    HRESULT put_BoundTop(std::u16string_view id) override;
    HRESULT put_BoundBottom(std::u16string_view id) override;
    HRESULT put_OffsetLeft(LONG offset) override;
    HRESULT put_OffsetRight(LONG offset) override;
    HRESULT put_OffsetTop(LONG offset) override;
    HRESULT put_OffsetBottom(LONG offset) override;
    HRESULT get_hWnd(LONG* handle) override;
    HRESULT put_Visible(VARIANT_BOOL visible) override;
    HRESULT put_Enabled(VARIANT_BOOL enabled) override;
    HRESULT Update() override;
    HRESULT SizeWindowToText(LONG padding) override;
    HRESULT put_Width(LONG width) override;
    HRESULT put_Height(LONG height) override;

  private:
    // Throws when the lookup finds nothing, so callers need no null test but have to run it where
    // exceptions become an HRESULT.
    XMLWindow& window() const;

    // Not a pointer, since the window can end while the plug-in still holds this object.
    const HWND window_;
};

}  // namespace tovan::launcher
