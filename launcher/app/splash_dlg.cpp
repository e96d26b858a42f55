/*
 * Shows a picture in a borderless window on a second thread while the caller's thread is busy.
 * Start launches that thread and waits on a promise for the window's handle; Close posts WM_CLOSE
 * and joins. The message merely sets a flag that ends the thread's loop, so the window is faded
 * and destroyed by the thread that created it.
 */
#include "launcher/app/splash_dlg.h"

#include "launcher/foundation/log.h"
#include "platform/base/path_text.h"
#include "platform/dialogs/dialog.h"
#include "platform/system/files.h"
#include "platform/window/error_guard.h"
#include "platform/window/paint.h"

namespace tovan::launcher {
namespace {

constexpr DWORD kFadeTime = 400;
constexpr SIZE kSizeWithoutPicture{320, 120};

// Tries the two names in order. One that is missing or can't be decoded is logged, and an empty
// bitmap comes back when neither works.
Bitmap loadPicture(std::u16string_view folder) {
    for (const char16_t* name : {u"Skins\\splash.png", u"splash.hmp"}) {
        const std::u16string path = joinPath(folder, name);
        const auto file = readFile(path);
        if (const Bitmap picture = file ? Bitmap::decode(*file) : Bitmap()) return picture;
        LogMessage(u"Splash: Couldn't load bitmap file %s.", path);
    }
    return {};
}

class SplashWindow final : public CWindowImpl {
  public:
    explicit SplashWindow(Bitmap picture) : picture_(std::move(picture)) {
        const SIZE size = picture_ ? picture_.size() : kSizeWithoutPicture;
        // With WS_EX_NOACTIVATE it would lie over all windows, like a tool tip.
        create({.exStyle = WS_EX_TOOLWINDOW, .cx = size.cx, .cy = size.cy});
        if (picture_) SetWindowRgn(window_, picture_.opaqueRegion(), false);
        CenterWindow(window_);
    }

    bool isClosing() const { return closing_; }

  private:
    DWORD defaultStyle() const override { return WS_POPUP; }
    WNDCLASSEX& windowClass() const override {
        static WNDCLASSEX kind{.className = std::u16string(SplashDlg::kWindowClass)};
        return kind;
    }

    const MessageMap& messages() const override {
        static const MessageMap map{
            on<WM_PAINT>(&SplashWindow::OnPaint),
            on<WM_CLOSE>(&SplashWindow::OnClose),
        };
        return map;
    }

    void OnPaint() {
        PaintDC dc(window_);
        // Under the soft edge of a picture, anything lighter would show as a fringe.
        const COLORREF ground = picture_ ? RGB(0, 0, 0) : GetSysColor(SysColor::buttonFace);
        dc.FillRect(GetClientRect(window_), ground);
        if (picture_) dc.DrawBitmap(POINT{}, picture_);
    }

    // Destroying the window here would leave run nothing to fade out.
    void OnClose() { closing_ = true; }

    Bitmap picture_;
    bool closing_ = false;
};

}  // namespace

void SplashDlg::Start() {
    // Assigning to a std::thread that is still joinable would terminate the program.
    if (thread_.joinable()) return;
    std::promise<HWND> shown;
    std::future<HWND> window = shown.get_future();
    thread_ = std::thread(&SplashDlg::run, this, std::move(shown));
    window_ = window.get();
}

void SplashDlg::Close() {
    if (!thread_.joinable()) return;
    // Null when the window failed to show; the thread then ends by itself and just needs joining.
    if (window_) PostMessage(std::exchange(window_, {}), WM_CLOSE);
    thread_.join();
}

void SplashDlg::run(std::promise<HWND> shown) const {
    std::optional<SplashWindow> window;
    try {
        window.emplace(loadPicture(folder_));
        if (animate_) AnimateWindow(*window, kFadeTime, AW_BLEND);
        ShowWindow(*window, Show::noActivate);
    } catch (...) {
        // No reason not to start.
        LogMessage(u"Splash: %s", errorText(std::current_exception()));
        window.reset();
    }
    const HWND handle = window ? window->hwnd() : HWND();
    // Reached after a failure too, with a null handle, because Start blocks until the promise is
    // kept.
    shown.set_value(handle);
    if (!handle) return;
    MessageLoop::runUntil([&] { return window->isClosing(); });
    if (animate_) AnimateWindow(handle, kFadeTime, AW_BLEND | AW_HIDE);
}

}  // namespace tovan::launcher
