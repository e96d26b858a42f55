#include "platform/browser/web_browser.h"

#include "platform/base/format.h"
#include "platform/base/last_error.h"
#include "platform/browser/internal/addresses.h"
#include "platform/browser/internal/page_view.h"
#include "platform/com/activation.h"
#include "platform/com/event_source.h"
#include "platform/controls/object_host.h"
#include "platform/shell/execute.h"
#include "platform/window/input.h"

namespace tovan {
namespace {

using Events = DWebBrowserEvents2;

class WebBrowser final : public ComObject<IWebBrowser2, IOleObject, EventSource<Events>> {
  public:
    HRESULT activateInPlace(HWND host) override {
        return view_.create({.parent = host}) ? S_OK : E_FAIL;
    }

    HRESULT Navigate(std::u16string_view address) override;
    HRESULT GoBack() override { return goTo(current_ - 1); }
    HRESULT GoForward() override { return goTo(current_ + 1); }
    HRESULT get_LocationURL(BSTR* address) override {
        if (!address) return E_POINTER;
        *address = history_.empty() ? std::u16string() : history_[current_];
        return S_OK;
    }
    HRESULT get_Offline(VARIANT_BOOL* offline) override {
        if (!offline) return E_POINTER;
        *offline = offline_;
        return S_OK;
    }
    HRESULT put_Offline(VARIANT_BOOL offline) override {
        offline_ = bool(offline);
        return S_OK;
    }
    HRESULT put_Silent(VARIANT_BOOL silent) override {
        silent_ = bool(silent);
        return S_OK;
    }

  private:
    void follow(const std::u16string& address);
    HRESULT goTo(int entry);
    bool mayNavigate(std::u16string_view address);
    void handOver(std::u16string_view address) const;
    bool load(const std::u16string& address);
    void arrived();

    PageView view_{[this](const std::u16string& address) { follow(address); }};
    std::vector<std::u16string> history_;
    int current_ = -1;
    bool offline_ = false;
    bool silent_ = false;
};

const bool kRegistered = (registerBuiltInClass(CLSID_WebBrowser, createObject<WebBrowser>), true);

HRESULT WebBrowser::Navigate(std::u16string_view given) {
    // Whoever hears an event may let go of the browser.
    const ComPtr<IWebBrowser2> alive(this);
    const std::u16string address = resolveAddress({}, given);
    if (!mayNavigate(address)) return S_OK;
    if (isWebAddress(address) && !offline_) handOver(address);
    if (!load(address)) return S_OK;
    if (history_.empty() || history_[current_] != address) {
        history_.resize(++current_);
        history_.push_back(address);
    }
    arrived();
    return S_OK;
}

/// The page stays when one of its links leads to the web.
void WebBrowser::follow(const std::u16string& address) {
    const ComPtr<IWebBrowser2> alive(this);
    if (!isWebAddress(address)) return void(Navigate(address));
    if (mayNavigate(address)) handOver(address);
}

HRESULT WebBrowser::goTo(int entry) {
    if (entry < 0 || entry >= std::ssize(history_)) return E_FAIL;
    const ComPtr<IWebBrowser2> alive(this);
    const std::u16string address = history_[entry];
    if (!mayNavigate(address) || !load(address)) return S_OK;
    current_ = std::min<int>(entry, std::ssize(history_) - 1);
    arrived();
    return S_OK;
}

bool WebBrowser::mayNavigate(std::u16string_view address) {
    VARIANT_BOOL cancel = false;
    fire(Events::BeforeNavigate2, address, &cancel);
    return !cancel;
}

void WebBrowser::handOver(std::u16string_view address) const {
    openOrTell(view_, {}, address, {}, [silent = silent_] {
        if (!silent) MessageBeep(Beep::warning);
    });
}

bool WebBrowser::load(const std::u16string& address) {
    if (const auto html = readLocalFile(address)) {
        view_.show(std::make_unique<HtmlPage>(*html, address));
        return true;
    }
    const bool local = isLocalAddress(address);
    VARIANT_BOOL cancel = false;
    fire(Events::NavigateError, address, local ? HTTP_STATUS_NOT_FOUND : INET_E_RESOURCE_NOT_FOUND,
         &cancel);
    if (!cancel) {
        view_.show(HtmlPage::saying(systemMessage(ERROR_FILE_NOT_FOUND)));
        fire(Events::NavigateComplete2, address);
    }
    return false;
}

void WebBrowser::arrived() {
    const std::u16string address = history_[current_];
    fire(Events::CommandStateChange, CSC_NAVIGATEBACK, current_ > 0);
    fire(Events::CommandStateChange, CSC_NAVIGATEFORWARD, current_ + 1 < std::ssize(history_));
    fire(Events::NavigateComplete2, address);
}

}  // namespace
}  // namespace tovan
