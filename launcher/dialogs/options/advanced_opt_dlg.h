#pragma once

#include <map>
#include <optional>

#include "launcher/controls/digit_edit.h"
#include "launcher/dialogs/options/disc_trial.h"
#include "launcher/dialogs/options/option_page.h"
#include "launcher/dialogs/options/record_speeds.h"
#include "platform/controls/combo_box.h"

namespace tovan::launcher {

/// How discs are recorded: speeds for each recorder, the memory cache, overburning. It also tests
/// the disc in a drive.
class AdvancedOptDlg final : public OptionPage {
  public:
    AdvancedOptDlg(Config& config, ComPtr<Ostrel::IEngineQv> engine);

    void restoreDefaults() override;
    void close(bool save) override;

  private:
    using Events = Ostrel::IEngineQvEvents;

    const MessageMap& messages() const override;
    void OnInitDialog();
    void OnFinalMessage(HWND) override;
    void OnOverburnChange();
    void OnDriveChange();
    Answer OnSpeedChange(int id, int code);
    void OnTest();
    void OnMediaChange(Ostrel::IDriveQv* drive);
    void OnDrivesChange();

    ComboBox comboBox(int id) const { return ComboBox(GetDlgItem(hwnd(), id)); }
    ComPtr<Ostrel::IDriveQv> selectedDrive() const;
    void showCommon(bool overburn, int amount, bool suppressAutoPlay, int cache);
    void fillDrives();
    void showSpeeds();
    void showDisc();
    /// Closes the frames up around the options that the drive has.
    void fitFrames();
    void showTestStatus(const std::u16string& status, bool running);

    Config& config_;
    const ComPtr<Ostrel::IEngineQv> engine_;
    /// As the list has them.
    std::vector<ComPtr<Ostrel::IDriveQv>> recorders_;
    RecordSpeeds speeds_;
    DigitEdit amount_{true};
    // The template's own texts, with a place for what is to be said.
    std::u16string discFormat_;
    std::u16string statusFormat_;
    std::map<int, LONG> frameHeights_;
    LONG frameGap_ = 0;
    /// Of the test button.
    std::u16string testVerb_;
    DiscTrial trial_;
    EventSink<Events> events_;
};

}  // namespace tovan::launcher
