#include "launcher/dialogs/options/internet_opt_dlg.h"

#include "launcher/core/config/config.h"
#include "launcher/dialogs/control_helpers.h"
#include "launcher/dialogs/dialog_templates.h"

namespace tovan::launcher {
namespace {

enum InternetControl {
    kLookup = 153,
    kUseProxy = 154,
    kPort = 156,
    kServer = 157,
    kPortLabel = 158,
    kServerLabel = 159,
};

}  // namespace

InternetOptDlg::InternetOptDlg(Config& config, std::function<void(const Lookup&)> tellEngine)
    : OptionPage(languageLibrary(), dialog::kInternetOptions),
      config_(config),
      tellEngine_(std::move(tellEngine)) {}

const MessageMap& InternetOptDlg::messages() const {
    static const MessageMap map{
        on<WM_INITDIALOG>(&InternetOptDlg::OnInitDialog),
        onCommandRange(kLookup, kUseProxy, &InternetOptDlg::OnCheck),
    };
    return map;
}

void InternetOptDlg::OnInitDialog() {
    show({config_.GetEnableInternetLookup(), config_.GetUseProxyServer(), config_.GetProxyServer(),
          config_.GetProxyPort()});
}

void InternetOptDlg::restoreDefaults() {
    show({.enabled = config_.GetAudioCDLookupDefault()});
}

void InternetOptDlg::show(const Lookup& values) {
    CheckDlgButton(hwnd(), kLookup, values.enabled);
    CheckDlgButton(hwnd(), kUseProxy, values.byProxy);
    SetDlgItemText(hwnd(), kServer, values.server);
    SetDlgItemText(hwnd(), kPort, values.port);
    OnCheck();
}

void InternetOptDlg::OnCheck() {
    const bool lookup = IsDlgButtonChecked(hwnd(), kLookup);
    enableControls(hwnd(), {kUseProxy}, lookup);
    enableControls(hwnd(), {kServer, kPort, kServerLabel, kPortLabel},
                   lookup && IsDlgButtonChecked(hwnd(), kUseProxy));
}

void InternetOptDlg::close(bool save) {
    if (!save) return;
    const Lookup shown{IsDlgButtonChecked(hwnd(), kLookup), IsDlgButtonChecked(hwnd(), kUseProxy),
                       GetDlgItemText(hwnd(), kServer), GetDlgItemText(hwnd(), kPort)};
    config_.SetEnableInternetLookup(shown.enabled);
    config_.SetUseProxyServer(shown.byProxy);
    config_.SetProxyServer(shown.server);
    config_.SetProxyPort(shown.port);
    tellEngine_(shown.enabled && shown.byProxy ? shown : Lookup{.enabled = shown.enabled});
}

}  // namespace tovan::launcher
