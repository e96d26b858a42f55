#pragma once

#include <memory>

#include "outside/player/media.h"
#include "outside/player/playback.h"
#include "platform/window/message_window.h"

namespace tovan::player {

/// Which item of which list is playing, and what follows it.
class Transport {
  public:
    /// May do anything to the transport but destroy it.
    class Listener {
      public:
        virtual void stateChanged(PlayState state) = 0;
        virtual void itemChanged(Media& media) = 0;
        virtual void deviceFailed() = 0;
        virtual void mediaFailed(Media& media) = 0;

      protected:
        ~Listener() = default;
    };

    explicit Transport(Listener& listener) : listener_(listener) {}

    Playlist& list() const { return *list_; }
    /// The list's first until another is chosen; null when it is empty.
    Media* current() const;
    Media* neighbour(int places) const { return list_->beside(current(), places); }
    PlayState state() const { return state_; }
    HRESULT deviceError() const { return deviceError_; }

    void load(ComPtr<Playlist> list, Media* first = nullptr);
    /// False when there is nothing to play.
    bool play();
    void pause();
    void stop();
    /// Goes on playing there if it was playing. False beyond the ends.
    bool skip(int places);

    double position() const;
    void seek(double seconds);
    int volume() const { return volume_; }
    void setVolume(int volume);
    void setMuted(bool muted);

    bool autoStart = true;

  private:
    void begin();
    void end();
    void select(Media* media);
    void enter(PlayState state);
    void finished(HRESULT result);
    /// Brings a report of the present playback to this thread, unless that is over by then.
    template <class Handler>
    auto report(Handler handler);
    double gain() const;

    Listener& listener_;
    ComPtr<Playlist> list_ = makeObject<Playlist>();
    ComPtr<Media> chosen_;
    PlayState state_ = PlayState::undefined;
    /// The device has taken some of the present playback.
    bool heard_ = false;
    HRESULT deviceError_ = S_OK;
    /// The sample at which the next playback begins.
    std::uint64_t start_ = 0;
    int volume_ = 100;
    bool muted_ = false;
    /// Counts the ends of playbacks, by which it shows that a listener has stepped in.
    unsigned turn_ = 0;
    MessageWindow mailbox_;
    std::unique_ptr<Playback> playback_;
};

}  // namespace tovan::player
