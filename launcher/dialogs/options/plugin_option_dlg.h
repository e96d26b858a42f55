#pragma once

#include "launcher/core/tasks/task_mgr.h"
#include "launcher/dialogs/options/option_page.h"

namespace tovan::launcher {

/// A page from a plug-in's own template. The plug-in fills it, and is told all that happens to it.
class PluginOptionDlg final : public OptionPage {
  public:
    /// An empty title leaves that of the template.
    PluginOptionDlg(TaskMgr& tasks, const PluginOptionPage& page, std::u16string title);

    void restoreDefaults() override;
    void close(bool save) override;

  private:
    const MessageMap& messages() const override;
    void OnInitDialog();
    void OnFinalMessage(HWND) override;
    void tell(PluginRequest request);

    TaskMgr& tasks_;
    const PluginOptionPage& page_;
    std::u16string title_;
};

}  // namespace tovan::launcher
