#pragma once

#include "launcher/dialogs/options/option_page.h"

namespace tovan::launcher {

class Config;

class GeneralOptDlg final : public OptionPage {
  public:
    explicit GeneralOptDlg(Config& config);

    void restoreDefaults() override;
    void close(bool save) override;

  private:
    const MessageMap& messages() const override;
    void OnInitDialog();
    void showStart(bool atHome);

    Config& config_;
};

}  // namespace tovan::launcher
