/*
 * Shows and hides the parts of the media area as a MediaDisplay asks, and fills in its texts and
 * progress. The progress bar depends on two callers: show() says whether the layout has one,
 * setProgress() whether there is a value, and showBar() joins both. The status line changes its
 * width with the box beside it, so show() has to run again when that box comes or goes.
 */
#include "launcher/frames/full/media_area.h"

#include <algorithm>

#include "launcher/controls/shown_window.h"
#include "launcher/foundation/texts.h"
#include "launcher/frames/run_status.h"
#include "launcher/skin/font_element.h"
#include "launcher/skin/xml_skin.h"
#include "launcher/suite_skin/string_ids.h"
#include "platform/base/text.h"
#include "platform/controls/progress_bar.h"

namespace tovan::launcher {

namespace {

/// A text with more lines than the field runs on instead: the counts of all kinds of discs.
std::u16string withinInfoLines(std::u16string text) {
    constexpr int kInfoLines = 3;
    if (std::ranges::count(text, u'\n') < kInfoLines) return text;
    // A count stays with its name.
    std::ranges::replace(text, u' ', u'\u00A0');
    // The search starts behind the first line break, which stays: "All\nCD 1\nDVD 2\nBD 3" becomes
    // "All" and, below it, "CD 1 · DVD 2 · BD 3". The spaces around the dots are ordinary ones, so
    // the line can still wrap there.
    for (std::size_t at = text.find(u'\n') + 1; (at = text.find(u'\n', at)) != text.npos;) {
        text.replace(at, 1, u" · ");
    }
    return text;
}

}  // namespace

MediaArea::MediaArea(const XMLWindow& view)
    : view_(view),
      bar_(childWindow(view, u"progress.pbar")),
      timeLeft_(childWindow(view, u"progressTimeLeft.stxt")),
      status_(view.FindChildWindow(u"mediaStatus.stxt")),
      narrowStatus_(status_ ? status_->layoutSize().cx : 0) {
    // setProgress() passes its percentage on as the position.
    ProgressBar(bar_).setRange(0, 100);
}

void MediaArea::show(const MediaDisplay& display, const MediaLines& lines) {
    using Symbol = MediaDisplay::Symbol;
    const std::pair<std::u16string_view, bool> shown[] = {
        {u"bitbudget.ctl", display.symbol == Symbol::gauge},
        {u"spanning.simg", display.symbol == Symbol::spanning},
        {u"harddrive.simg", display.symbol == Symbol::hardDisk},
        {u"mediaInfo.stxt", display.info},
        {u"progressTimeLeft.stxt", display.progress},
        {u"playbackInfo.stxt", display.playback},
        {u"controlAreaPlayback", display.playback},
    };
    for (const auto& [id, isShown] : shown) presentWindow(childWindow(view_, id), isShown);
    presentWindow(childWindow(view_, u"mainSel.cmb"), display.box, display.boxEnabled);
    presentWindow(childWindow(view_, u"eject.btn"), display.eject);
    // Stored before showBar(), which reads it.
    progressLayout_ = display.progress;
    showBar();
    fitStatus();

    // While playing, the heading takes the place of the status; without the info field there is
    // neither.
    changeText(childWindow(view_, u"mediaStatus.stxt"), display.playback
                                                            ? LoadResString(text::kNowPlaying)
                                                        : display.info ? lines.status
                                                                       : u"");
    changeText(childWindow(view_, u"mediaInfo.stxt"), withinInfoLines(lines.info));
    showAsWarning(view_, u"mediaInfo.stxt", lines.isOverfull);
}

void MediaArea::fitStatus() const {
    const XMLWindow* const below = view_.FindChildWindow(u"mediaInfo.stxt");
    if (!status_ || !below) return;
    const HWND tabs = childWindow(view_, u"midcontrol.cmb");
    // Reads the box's own style, so it counts as shown even while a parent is hidden.
    const bool hasTabs = tabs && GetWindowStyle(tabs) & WS_VISIBLE;
    // narrowStatus_ is the skin's width from construction; the layout size cannot serve for that,
    // as it is overwritten below.
    const SIZE size{hasTabs ? narrowStatus_ : below->layoutSize().cx, status_->layoutSize().cy};
    if (size.cx == status_->layoutSize().cx) return;
    status_->setLayoutSize(size);
    DeferredPositions positions;
    status_->Reposition(positions);
}

void MediaArea::setProgress(int percent) {
    percent_ = percent;
    ProgressBar(bar_).setPos(percent);
    // A negative percentage means that there is nothing to show, and hides the bar.
    showBar();
}

void MediaArea::showBar() const {
    presentWindow(bar_, progressLayout_ && percent_ >= 0);
}

void MediaArea::SetProgressTimeLeft(std::u16string_view status, int seconds) {
    const std::u16string timeLeft = timeLeftText(seconds);
    std::u16string text(status);
    if (!text.empty() && !timeLeft.empty()) text += u'\n';
    text += timeLeft;
    // Stores the new text and compares it with the old one in one step, so an unchanged text is
    // not measured again.
    if (std::exchange(lastTimeLeftText_, text) == text) return;

    MemoryDC dc(SIZE{1, 1});
    // Measures in the skin's text font, since the height decides how much of the text stays.
    if (const auto font = view_.GetSkin()->findFont(u"text.efont")) dc.SelectFont(font->GetHFont());
    const RECT room = GetClientRect(timeLeft_);
    changeText(timeLeft_, shortenToFit(text, [&](std::u16string_view candidate) {
                   return dc.MeasureText(candidate, room, DT_WORDBREAK | DT_CENTER).height() <=
                          room.height();
               }));
}

// Takes characters off the end until the rest fits with its dots, and drops spaces before them. If
// 11 characters fit, "Writing disc" becomes "Writing....". When not even the dots fit, the result
// is empty.
std::u16string shortenToFit(std::u16string text,
                            const std::function<bool(std::u16string_view)>& fits) {
    if (fits(text)) return text;
    while (!text.empty()) {
        text.pop_back();
        while (!text.empty() && isSpace(text.back())) text.pop_back();
        if (fits(text + u"....")) return text + u"....";
    }
    return {};
}

}  // namespace tovan::launcher
