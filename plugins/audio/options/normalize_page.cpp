/*
 * Edits the normalizing switch, its level and the pre-emphasis switch. InitPage() and
 * RestoreDefaults() pass their values to show(), which ends in showLevel(), and the slider and the
 * normalize box call showLevel() again when the user changes them.
 */
#include "plugins/audio/options/normalize_page.h"

#include "platform/controls/track_bar.h"
#include "platform/dialogs/dialog.h"
#include "plugins/audio/settings/settings.h"

namespace tovan::brantor {

using namespace setting;

const MessageMap& NormalizePage::messages() const {
    static const MessageMap map{
        on<WM_HSCROLL>(&NormalizePage::showLevel),
        onCommand(kNormalize, &NormalizePage::showLevel),
    };
    return map;
}

void NormalizePage::InitPage() {
    const TrackBar slider(item(kLevel));
    // Set before the position, which the slider keeps within its range.
    slider.setRange(1, 100);
    slider.setTicFrequency(5);
    // Makes the Down key lower the level, as Left does.
    ModifyStyle(slider, 0, TBS_DOWNISLEFT);
    // Has to be read before show(), which overwrites the label with the finished text and so
    // removes the place for the number.
    levelText_ = GetDlgItemText(hwnd(), kLevelText);
    show(host().get(kNormalizeTracks), host().get(kNormalizeLevel),
         host().get(setting::kPreEmphasis));
}

void NormalizePage::RestoreDefaults() {
    show(kNormalizeTracks.fallback, kNormalizeLevel.fallback, setting::kPreEmphasis.fallback);
}

void NormalizePage::save() {
    host().set(kNormalizeTracks, IsDlgButtonChecked(hwnd(), kNormalize));
    host().set(kNormalizeLevel, TrackBar(item(kLevel)).pos());
    host().set(setting::kPreEmphasis, IsDlgButtonChecked(hwnd(), kPreEmphasis));
}

void NormalizePage::show(bool normalizes, LONG level, bool preEmphasis) {
    CheckDlgButton(hwnd(), kNormalize, normalizes);
    CheckDlgButton(hwnd(), kPreEmphasis, preEmphasis);
    TrackBar(item(kLevel)).setPos(level);
    // Setting the controls from code sends neither WM_HSCROLL nor a click, so the label is brought
    // up to date here.
    showLevel();
}

void NormalizePage::showLevel() {
    SetDlgItemText(hwnd(), kLevelText, FormatMessage(levelText_, {TrackBar(item(kLevel)).pos()}));
    enable({kLevel, kLevelText}, IsDlgButtonChecked(hwnd(), kNormalize));
}

}  // namespace tovan::brantor
