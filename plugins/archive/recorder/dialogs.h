#pragma once

#include "platform/dialogs/dialog.h"
#include "plugins/framework/plugin_host.h"

namespace tovan::ferrow {

/// Asks whether a DVD+R with two layers shall be closed, although discs are left open.
class DualLayerPromptDialog final : public CDialogImpl {
  public:
    enum Template : UINT { kWarning = 95, kAdvice = 97 };
    static constexpr int kCloseDisc = 1156;

    DualLayerPromptDialog(const plugin::PluginHost& host, Template id)
        : CDialogImpl(host.library(), id) {}
    /// After IDOK.
    bool closesDisc() const { return closesDisc_; }

  private:
    const MessageMap& messages() const override;
    void OnInitDialog();
    void OnOK();

    bool closesDisc_ = true;
};

}  // namespace tovan::ferrow
