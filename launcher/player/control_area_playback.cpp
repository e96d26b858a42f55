/*
 * Adds to AudioPlayerBase what the full mode's player needs: its child ids, slider places, texts
 * and a Play that knows the quick-find list. Commands come in as a range of ids and go to
 * runCommand as an index. A watcher on the Play button remembers whether the focus came from the
 * list, and Play uses that to choose between the list's selection and the base's way. The factory
 * at the end ties the class to its element name in the skin.
 */
#include "launcher/controls/shown_window.h"
#include "launcher/core/tasks/task_mgr.h"
#include "launcher/foundation/texts.h"
#include "launcher/player/audio_player_base.h"
#include "launcher/skin/xml_window_factory.h"
#include "launcher/suite_skin/command_ids.h"
#include "launcher/suite_skin/string_ids.h"
#include "platform/base/format.h"

namespace tovan::launcher {
namespace {

/// Sees whether a button has got the focus from the quick-find list. Pressing the button takes the
/// focus from there, and still means the list's selection.
class QuickFindFocus final : public CWindowImpl {
  public:
    explicit operator bool() const { return cameFromList_; }

  private:
    const MessageMap& messages() const override {
        static const MessageMap map({
            on<WM_SETFOCUS>(&QuickFindFocus::OnSetFocus),
            on<WM_KILLFOCUS>(&QuickFindFocus::OnKillFocus),
        });
        return map;
    }
    Answer OnSetFocus(HWND before) {
        // Set anew each time the button gets the focus, so an earlier answer does not linger.
        const QuickFindList* const list = findQuickFindList();
        cameFromList_ = list && list->IsListWindow(before);
        return passOn();
    }
    Answer OnKillFocus() {
        // The answer counts only while the button has the focus; later presses must not refer to
        // the list again.
        cameFromList_ = false;
        return passOn();
    }

    bool cameFromList_ = false;
};

/// The player in the full mode's destination bar. It plays what the active task has.
class ControlAreaPlayback final : public AudioPlayerBase {
  public:
    ControlAreaPlayback() : AudioPlayerBase(kIds) {}

  private:
    // Filled by position: the order must be that of ControlIds, with previous before next.
    static constexpr ControlIds kIds{u"fullAudioMute.btn",      u"fullAudioUnmute.btn",
                                     u"fullAudioMinus.btn",     u"fullAudioPlus.btn",
                                     u"fullAudioPlay.btn",      u"fullAudioPause.btn",
                                     u"fullAudioPrevTrack.btn", u"fullAudioNextTrack.btn",
                                     u"fullAudioStop.btn",      u"fullAudioTrackTimeText.stxt"};

    const MessageMap& messages() const override {
        // The range must begin at Play and end at Unmute, because runCommand counts from the first
        // id.
        static const MessageMap map(
            {onCommandRange(command::kFullAudioPlay, command::kFullAudioUnmute,
                            &ControlAreaPlayback::OnCommand)},
            AudioPlayerBase::messages());
        return map;
    }
    void OnCommand(int id) { runCommand(id - command::kFullAudioPlay); }

    // The button's window must exist before it can be watched, so this waits for the children.
    void AttachSkinControls() override { quickFindFocus_.subclass(part(kIds.play)); }

    PlayerSliders::Places sliderPlaces() const override {
        constexpr LONG kGap = 5;
        const POINT back{coordinate(u"volumeLeft", 38), coordinate(u"volumeTop", 45)};
        // The volume slider starts just right of the minus button: with its left edge at 60 and a
        // width of 20, at 85. The track runs from the mute button's left to the next button's
        // right edge; 30 from the right in a window 400 wide ends it at 370.
        const LONG minusRight =
            offsetOf(kIds.minus, kLeft) + GetWindowRect(part(kIds.minus)).width();
        return {.track = {offsetOf(kIds.mute, kLeft), coordinate(u"trackTop", 26)},
                .trackRight = GetClientRect(hwnd()).width() - offsetOf(kIds.next, kRight),
                .thumb = {0, -3},
                .volumeBack = back,
                .volume = {minusRight + kGap, back.y + kGap}};
    }

    // With this, Stop empties the host's list each time, and an idle player never takes ownList as
    // its source.
    bool RoutesToTask() const override { return true; }
    bool isAtQuickFind() const override {
        // Clicking Play moves the focus off the list before the command arrives, so asking the
        // list alone would come too late.
        return quickFindFocus_ || AudioPlayerBase::isAtQuickFind();
    }

    void Play() override {
        const bool resumes = session().host().GetPlayState() == PlayState::paused;
        // A paused track is resumed rather than replaced by the list's selection.
        QuickFindList* const list = isAtQuickFind() && !resumes ? findQuickFindList() : nullptr;
        if (!list) return AudioPlayerBase::Play();
        // Without a current play control nothing starts, and the base is not asked instead.
        if (tasks().GetCurrentPlayControl()) list->PlaySelected();
    }

    void SetInfoText(const TrackInfo& info) override {
        const std::pair<int, const std::u16string&> lines[] = {{text::kPlayerTitle, info.title},
                                                               {text::kPlayerAlbum, info.album},
                                                               {text::kPlayerArtist, info.artist}};
        std::u16string all;
        for (const auto& [pattern, value] : lines) {
            // Empty values leave no blank line: a title and an artist without an album give two
            // lines with one break between them.
            if (value.empty()) continue;
            if (!all.empty()) all += u'\n';
            all += FormatMessage(LoadResString(pattern), {value});
        }
        show(all);
    }
    void ShowNoMediaText() override { show(LoadResString(text::kNothingPlaying)); }
    void show(std::u16string_view info) const {
        // The text is a child of the parent window, not of this one.
        changeText(childWindow(*parent(), u"playbackInfo.stxt"), info);
    }
    std::u16string timeText(int seconds) const override {
        return FormatMessage(LoadResString(text::kPlayerElapsed), {FormatDuration(seconds)});
    }

    QuickFindFocus quickFindFocus_;
};

XMLWindowFactoryImpl<ControlAreaPlayback> controlAreaPlaybackFactory(u"controlAreaPlayback");

}  // namespace
}  // namespace tovan::launcher
