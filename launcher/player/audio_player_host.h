#pragma once

#include <string>

#include "launcher/core/subscription.h"
#include "outside/player/audio_player.h"

namespace tovan::launcher {

class AudioEventListener {
  public:
    virtual void OnMuteChanged() = 0;
    /// Through the host, not by itself.
    virtual void OnStopped(bool emptied) = 0;
    /// The listener must let go of the control.
    virtual void OnHostDestroyed() = 0;

  protected:
    ~AudioEventListener() = default;
};

/// Owns the audio-player control, and a playlist of the launcher's own in it. Without a control,
/// commands answer E_FAIL and queries with nothing.
class AudioPlayerHost {
  public:
    AudioPlayerHost() = default;
    AudioPlayerHost(const AudioPlayerHost&) = delete;
    ~AudioPlayerHost() { Destroy(); }

    bool Create();
    void Destroy();
    ComPtr<IAudioPlayerControl> GetControl() const { return control_; }
    Subscription addListener(AudioEventListener& listener) { return listeners_.add(listener); }

    HRESULT Play() { return control_ ? control_->Play() : E_FAIL; }
    HRESULT pause() { return control_ ? control_->Pause() : E_FAIL; }
    HRESULT Next() { return control_ ? control_->Next() : E_FAIL; }
    HRESULT Previous() { return control_ ? control_->Previous() : E_FAIL; }
    HRESULT Stop(bool empty);
    HRESULT PlayFile(std::u16string_view path);
    /// The nearest track that the disc has.
    HRESULT PlayCdTrack(std::u16string_view root, int number);

    /// -1 without a control.
    int GetVolume() const;
    /// Ends muting.
    void SetVolume(int volume);
    void SetMute(bool mute);
    bool muted() const { return muted_; }

    void AttachPlaylist();
    void ClearPlaylist();
    int PlaylistCount() const;
    /// A file or a CD's track. False for a track whose disc is not there.
    bool AddToPlaylist(std::u16string_view path);

    PlayState GetPlayState() const;
    ComPtr<IWMPMedia> GetCurrentMedia() const;
    ComPtr<IWMPPlaylist> GetCurrentPlaylist() const;
    ComPtr<IWMPError> GetError() const;
    // In seconds
    double GetPosition() const;
    void SetPosition(double seconds);
    double GetDuration() const;
    enum class Command { next = 1, previous, play };
    bool IsAvailable(Command which) const;
    std::u16string GetVersion() const;
    bool IsVersion9OrLater() const;

  private:
    ComPtr<IWMPCore3> core() const;
    ComPtr<IWMPMedia> findCdTrack(std::u16string_view root, int number) const;

    ComPtr<IAudioPlayerControl> control_;
    ComPtr<IWMPPlaylist> playlist_;
    bool muted_ = false;
    Subscribers<AudioEventListener> listeners_;
};

}  // namespace tovan::launcher
