#pragma once

#include "launcher/hubapi/interfaces/audio_interfaces.h"
#include "platform/com/object.h"
#include "platform/window/procedure.h"

namespace tovan::launcher {

/// One task's hold on the quick-find pane. Calls fail once the pane is gone.
class HubQuickFind final : public ComObject<IHubQuickFind2> {
  public:
    /// Throws E_FAIL when the pane is missing or not enabled.
    explicit HubQuickFind(const GUID& task);

    HRESULT put_Expanded(VARIANT_BOOL expanded) override;
    HRESULT get_Expanded(VARIANT_BOOL* expanded) override;
    HRESULT put_Visible(VARIANT_BOOL visible) override;
    HRESULT put_EnableAudioCDView(VARIANT_BOOL enable) override;
    HRESULT put_HideAudioLength(LONG seconds) override;
    HRESULT put_ScanEntireSystem(VARIANT_BOOL everything) override;
    HRESULT put_ScanPath(std::u16string_view path) override;
    HRESULT put_EnableCDLookup(VARIANT_BOOL enable) override;
    HRESULT StopScan() override;
    HRESULT StopLoad() override;
    HRESULT get_Scanning(VARIANT_BOOL* scanning) override;
    HRESULT get_Loading(VARIANT_BOOL* loading) override;
    HRESULT AddFileToQF(std::u16string_view path) override;
    HRESULT put_ShowFileSizes(VARIANT_BOOL show) override;
    HRESULT get_Enabled(VARIANT_BOOL* enabled) override;
    HRESULT get_HasAudioFiles(VARIANT_BOOL* has) override;
    HRESULT ShowSettings() override;

  private:
    const GUID task_;
    HWND window_;
};

}  // namespace tovan::launcher
