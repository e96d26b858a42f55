/*
 * Wraps the audio-player control in plain calls and keeps a playlist and the mute state beside it.
 * Music starts in two ways: PlayFile and PlayCdTrack open something directly, while AddToPlaylist
 * fills the list, AttachPlaylist makes it current and Play starts it. Queries ask the control
 * afresh through core() each time. Listeners hear of muting, of stops made here and of the host's
 * end, but not of playing or pausing.
 */
#include "launcher/player/audio_player_host.h"

#include <algorithm>

#include "engine/interfaces/engine_values.h"
#include "launcher/foundation/paths.h"
#include "platform/base/text.h"
#include "platform/com/activation.h"

namespace tovan::launcher {
namespace {

constexpr std::u16string_view kPlaylistName = u"__QX_temp_playlist__";

}  // namespace

bool AudioPlayerHost::Create() {
    // Only a missing control makes this fail; the playlist and settings may be absent.
    if (FAILED(CoCreateInstance(kAudioPlayerClass, &control_))) return false;
    if (const auto player = core()) player->newPlaylist(kPlaylistName, {}, &playlist_);
    if (const auto settings = valueOf(core(), &IWMPCore3::get_settings)) {
        // Opening a file or attaching a list then waits for an explicit Play.
        settings->put_autoStart(false);
    }
    return true;
}

void AudioPlayerHost::Destroy() {
    // The listeners are taken out before they are called, so a second Destroy, as from the
    // destructor, finds none. They are told while the control still exists, because they have to
    // let go of it.
    std::exchange(listeners_, {}).forEach([](auto& each) { each.OnHostDestroyed(); });
    if (control_) control_->Stop();
    ClearPlaylist();
    playlist_ = nullptr;
    control_ = nullptr;
}

ComPtr<IWMPCore3> AudioPlayerHost::core() const {
    return valueOf(control_, &IAudioPlayerControl::GetPlayer);
}

// Transport

HRESULT AudioPlayerHost::Stop(bool empty) {
    if (!control_) return E_FAIL;
    const HRESULT result = control_->Stop();
    // Attaching the emptied list also replaces any other list that was current.
    if (empty) {
        ClearPlaylist();
        AttachPlaylist();
    }
    // Listeners are told even if the control reports a failure, but not when there is no control.
    listeners_.forEach([&](AudioEventListener& each) { each.OnStopped(empty); });
    return result;
}

HRESULT AudioPlayerHost::PlayFile(std::u16string_view path) {
    const HRESULT opened = control_ ? control_->OpenUrl(path) : E_FAIL;
    if (FAILED(opened)) return opened;
    // A control may forget with each new file that it is muted.
    if (std::exchange(muted_, false)) SetMute(true);
    return Play();
}

ComPtr<IWMPMedia> AudioPlayerHost::findCdTrack(std::u16string_view root, int number) const {
    if (!control_ || FAILED(control_->OpenCd(root))) return nullptr;
    const auto tracks = valueOf(control_, &IAudioPlayerControl::GetCdTracks);
    const LONG count = valueOf(tracks, &ICdTracks::Count);
    ComPtr<IWMPMedia> track;
    // Tracks count from 1. On a disc of 12, number 0 gives track 1 and 15 gives track 12. An empty
    // disc is left out, since clamp needs its lower bound not above its upper.
    if (count > 0) tracks->Item(std::clamp<LONG>(number, 1, count), &track);
    return track;
}

HRESULT AudioPlayerHost::PlayCdTrack(std::u16string_view root, int number) {
    const auto track = findCdTrack(root, number);
    const HRESULT chosen = track ? control_->SetCurrentItem(track.get()) : E_FAIL;
    return FAILED(chosen) ? chosen : Play();
}

// Volume

int AudioPlayerHost::GetVolume() const {
    return control_ ? valueOf(control_, &IAudioPlayerControl::GetVolume) : -1;
}

void AudioPlayerHost::SetVolume(int volume) {
    if (!control_) return;
    // In this order, so that the old volume is not heard in between.
    control_->SetVolume(std::clamp(volume, 0, 100));
    SetMute(false);
}

void AudioPlayerHost::SetMute(bool mute) {
    // An unchanged value ends here without a call to the listeners. Without settings muted_ also
    // stays as it was, so it changes only along with the player.
    const auto settings = mute == muted_ ? nullptr : valueOf(core(), &IWMPCore3::get_settings);
    if (!settings) return;
    settings->put_mute(mute);
    muted_ = mute;
    listeners_.forEach([](AudioEventListener& each) { each.OnMuteChanged(); });
}

// The playlist

void AudioPlayerHost::AttachPlaylist() {
    const auto player = core();
    if (!player) return;
    player->put_currentPlaylist(playlist_.get());
    // Muting is put again for the new list. SetMute would do nothing here, because muted_ already
    // has this value.
    if (const auto settings = valueOf(player, &IWMPCore3::get_settings)) settings->put_mute(muted_);
}

void AudioPlayerHost::ClearPlaylist() {
    if (playlist_) playlist_->clear();
}

int AudioPlayerHost::PlaylistCount() const {
    return valueOf(playlist_, &IWMPPlaylist::get_count);
}

bool AudioPlayerHost::AddToPlaylist(std::u16string_view path) {
    // The list is made through core() in Create, so this also covers a host that was never
    // created.
    if (!playlist_) return false;
    ComPtr<IWMPMedia> media;
    // A number of 0 or more means a CD track, which opens the disc in the control; a negative one
    // means an ordinary file.
    if (const int number = GetCdTrackNumber(path); number >= 0) {
        media = findCdTrack(GetPathRoot(path), number);
    } else {
        core()->newMedia(path, &media);
    }
    return media && SUCCEEDED(playlist_->appendItem(media.get()));
}

// Queries

PlayState AudioPlayerHost::GetPlayState() const {
    return valueOf(core(), &IWMPCore3::get_playState);
}

ComPtr<IWMPMedia> AudioPlayerHost::GetCurrentMedia() const {
    return valueOf(core(), &IWMPCore3::get_currentMedia);
}

ComPtr<IWMPPlaylist> AudioPlayerHost::GetCurrentPlaylist() const {
    return valueOf(core(), &IWMPCore3::get_currentPlaylist);
}

ComPtr<IWMPError> AudioPlayerHost::GetError() const {
    return valueOf(core(), &IWMPCore3::get_error);
}

double AudioPlayerHost::GetPosition() const {
    return valueOf(valueOf(core(), &IWMPCore3::get_controls), &IWMPControls::get_currentPosition);
}

void AudioPlayerHost::SetPosition(double seconds) {
    if (const auto controls = valueOf(core(), &IWMPCore3::get_controls)) {
        // A negative time becomes the start of the track.
        controls->put_currentPosition(std::max(seconds, 0.0));
    }
}

double AudioPlayerHost::GetDuration() const {
    return valueOf(GetCurrentMedia(), &IWMPMedia::get_duration);
}

bool AudioPlayerHost::IsAvailable(Command which) const {
    constexpr std::u16string_view kNames[] = {u"next", u"previous", u"play"};
    const auto controls = valueOf(core(), &IWMPCore3::get_controls);
    VARIANT_BOOL available = false;
    // Command begins at 1, so play, which is 3, takes the name at index 2. Without controls the
    // answer stays false.
    if (controls) controls->get_isAvailable(kNames[static_cast<int>(which) - 1], &available);
    return available;
}

std::u16string AudioPlayerHost::GetVersion() const {
    return valueOf(core(), &IWMPCore3::get_versionInfo).str();
}

bool AudioPlayerHost::IsVersion9OrLater() const {
    // Compared as numbers, since as text "10" would sort before "9". An empty version reads as 0
    // and gives false.
    return wcstol(GetVersion()) >= 9;
}

}  // namespace tovan::launcher
