#pragma once

#include <functional>

#include "launcher/frames/full/task_display.h"
#include "launcher/frames/media/task_media.h"
#include "launcher/skin/xml_window.h"

namespace tovan::launcher {

/// The part of the full-mode view that tells where the result goes, or how far it has come.
class MediaArea {
  public:
    explicit MediaArea(const XMLWindow& view);

    void show(const MediaDisplay& display, const MediaLines& lines);
    /// A negative percentage hides the bar.
    void setProgress(int percent);
    /// 0 seconds are unknown.
    void SetProgressTimeLeft(std::u16string_view status, int seconds);

  private:
    void showBar() const;
    void fitStatus() const;

    const XMLWindow& view_;
    const HWND bar_;
    const HWND timeLeft_;
    XMLWindow* const status_;
    /// Beside the tabs that choose between the areas.
    const LONG narrowStatus_;
    bool progressLayout_ = false;
    int percent_ = 0;
    /// Before it was fitted.
    std::u16string lastTimeLeftText_;
};

/// The text if it fits, else as much of it as does with "...." behind.
std::u16string shortenToFit(std::u16string text,
                            const std::function<bool(std::u16string_view)>& fits);

}  // namespace tovan::launcher
