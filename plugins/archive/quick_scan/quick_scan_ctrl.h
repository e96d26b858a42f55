#pragma once

#include "plugins/archive/quick_scan/quick_scan_panel.h"
#include "plugins/framework/plugin_task.h"

namespace tovan::ferrow {

/// The window of the QuickScanPanel.
class QuickScanCtrl final
    : public ComObject<IQuickScanCtrl, plugin::PluginXMLWindowImpl, IPluginXMLWindow> {
  public:
    using Interface = IQuickScanCtrl;
    static constexpr GUID kClassId = kQuickScanCtrlClass;

  private:
    std::u16string_view windowClassName() const override { return u"QuickScanCtrl"; }
    const MessageMap& messages() const override;
    void OnPostCreate() override;
    void OnDestroy() override { panel_.reset(); }

    Answer OnCommand(int id, int code);
    Answer OnTaskMessage(const MSG& message);
    Answer OnSetCursor();

    /// Shared with a scan, during which the window may go.
    std::shared_ptr<QuickScanPanel> panel_;
};

}  // namespace tovan::ferrow
