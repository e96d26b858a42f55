/*
 * Declares the COM object by which a plug-in works one file view, tied to it by window handle
 * alone.
 */
#pragma once

#include "launcher/hubapi/interfaces/window_interfaces.h"
#include "platform/com/object.h"
#include "platform/window/procedure.h"

namespace tovan::launcher {

class FileView;

/// A plug-in's hold on a file view in its skin. Calls fail once the view is gone.
class HubViewManager final : public ComObject<IHubViewManager> {
  public:
    explicit HubViewManager(HWND view) : view_(view) {}

    HRESULT put_FileContainer(IUnknown* container) override;
    HRESULT put_BootablePath(std::u16string_view path) override;
    HRESULT get_BootablePath(BSTR* path) override;
    HRESULT put_VolumeLabel(std::u16string_view label) override;
    HRESULT get_VolumeLabel(BSTR* label) override;
    HRESULT put_BrowsePath(std::u16string_view path) override;
    HRESULT get_BrowsePath(BSTR* path) override;
    HRESULT put_TipText(std::u16string_view text) override;
    HRESULT AddFiles() override;
    HRESULT Refresh() override;
    HRESULT get_Modified(VARIANT_BOOL* modified) override;
    HRESULT Empty() override;
    HRESULT put_VolLabelMaxLen(LONG length) override;
    HRESULT ClearNavHistory() override;
    HRESULT put_EnableVolumeLabel(VARIANT_BOOL enable) override;
    HRESULT put_CurrentPath(std::u16string_view path) override;
    HRESULT get_CurrentPath(BSTR* path) override;

  private:
    // Never returns null but throws, so each caller has to run it where exceptions are turned into
    // an HRESULT.
    FileView& view() const;

    // Set once. A handle and not a FileView pointer, because the plug-in may keep this object
    // longer than the window lives, and a handle can be looked up again each time.
    const HWND view_;
};

}  // namespace tovan::launcher
