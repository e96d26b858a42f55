#pragma once

#include <functional>
#include <string>

#include "launcher/dialogs/options/option_page.h"

namespace tovan::launcher {

class Config;

/// Whether the names of audio CDs are looked up online, and through which proxy.
class InternetOptDlg final : public OptionPage {
  public:
    struct Lookup {
        bool enabled = false;
        bool byProxy = false;
        std::u16string server;
        std::u16string port;

        friend bool operator==(const Lookup&, const Lookup&) = default;
    };

    /// The engine hears what takes effect: no proxy without look-ups, no address without a proxy.
    InternetOptDlg(Config& config, std::function<void(const Lookup&)> tellEngine);

    void restoreDefaults() override;
    void close(bool save) override;

  private:
    const MessageMap& messages() const override;
    void OnInitDialog();
    void OnCheck();
    void show(const Lookup& values);

    Config& config_;
    std::function<void(const Lookup&)> tellEngine_;
};

}  // namespace tovan::launcher
