/*
 * Moves two settings between the host and a page's check boxes. InitPage() fills the boxes from
 * the stored values and RestoreDefaults() from the fallbacks, while save() alone writes to the
 * host.
 */
#include "plugins/audio/options/audio_cd_page.h"

#include "platform/dialogs/dialog.h"
#include "plugins/audio/settings/settings.h"
#include "plugins/framework/far_east_text.h"

namespace tovan::brantor {

void AudioCDPage::InitPage() {
    CheckDlgButton(hwnd(), kWarnClosed, host().get(setting::kWarnAudioCDClosed));
    CheckDlgButton(hwnd(), kDoubleByte, host().get(setting::useDbcs()));
    // save() goes by whether this box is enabled, so hide() has to disable it too.
    if (!plugin::IsUserLanguageInDoubleByteCDText()) hide({kDoubleByte});
}

void AudioCDPage::RestoreDefaults() {
    CheckDlgButton(hwnd(), kWarnClosed, setting::kWarnAudioCDClosed.fallback);
    CheckDlgButton(hwnd(), kDoubleByte, setting::useDbcs().fallback);
}

void AudioCDPage::save() {
    host().set(setting::kWarnAudioCDClosed, IsDlgButtonChecked(hwnd(), kWarnClosed));
    // Where the box is hidden the setting is the machine's, and not this user's to change.
    if (IsWindowEnabled(item(kDoubleByte))) {
        host().set(setting::useDbcs(), IsDlgButtonChecked(hwnd(), kDoubleByte));
    }
}

}  // namespace tovan::brantor
