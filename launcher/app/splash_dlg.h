#pragma once

#include <future>
#include <string>
#include <thread>

#include "platform/window/procedure.h"

namespace tovan::launcher {

/// The picture that shows while the launcher starts. The start handles no messages for long, so its
/// window has a thread of its own.
class SplashDlg {
  public:
    /// What plug-ins tell of their loading; the splash shows none of it.
    static constexpr UINT kProgressMessage = 501;
    static constexpr std::u16string_view kWindowClass = u"MavelinSplash";

    /// The picture is "Skins\splash.png" or "splash.hmp" in the folder.
    explicit SplashDlg(std::u16string_view folder) : folder_(folder) {}
    ~SplashDlg() { Close(); }

    /// Whether it fades in and out.
    void SetAnimate(bool animate) { animate_ = animate; }
    /// Returns when the window shows.
    void Start();
    /// Returns when it is gone.
    void Close();

    HWND hwnd() const { return window_; }

  private:
    void run(std::promise<HWND> shown) const;

    std::u16string folder_;
    bool animate_ = false;
    HWND window_;
    std::thread thread_;
};

}  // namespace tovan::launcher
