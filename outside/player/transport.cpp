/*
 * Plays the items of a list one after the other, with at most one Playback at a time. begin()
 * starts it at start_ and end() stops it, sets start_ back and raises turn_. What the Playback
 * reports is posted to the mailbox and dropped if turn_ has moved on by then. Listeners may call
 * back in the middle of a step, so state is set before they are told.
 */
#include "outside/player/transport.h"

#include <algorithm>
#include <cmath>

namespace tovan::player {

// While something plays, it stays current even if it was taken out of the list.
Media* Transport::current() const {
    if (playback_ || list_->beside(chosen_.get(), 0)) return chosen_.get();
    return list_->items.empty() ? nullptr : list_->items.front().get();
}

void Transport::load(ComPtr<Playlist> list, Media* first) {
    // Must come before chosen_ changes, since end() looks at its URL to choose the timeout.
    end();
    list_ = std::move(list);
    select(first);
    enter(PlayState::ready);
    if (autoStart) play();
}

bool Transport::play() {
    if (!current()) return false;
    if (!playback_) {
        begin();
    } else if (state_ == PlayState::paused) {
        playback_->setPaused(false);
        // If it was paused before the device took any sound, it is still only on its way to
        // playing.
        enter(heard_ ? PlayState::playing : PlayState::transitioning);
    }
    return true;
}

void Transport::pause() {
    if (!playback_) return;
    playback_->setPaused(true);
    enter(PlayState::paused);
}

void Transport::stop() {
    end();
    // A list that was loaded but never started stays ready.
    if (state_ != PlayState::undefined && state_ != PlayState::ready) enter(PlayState::stopped);
}

bool Transport::skip(int places) {
    const ComPtr<Media> wanted = neighbour(places);
    if (!wanted) return false;
    // Asked before end(), which clears playback_. A paused playback counts too, so the new item
    // starts to play.
    const bool goesOn = playback_ != nullptr;
    end();
    chosen_ = wanted;
    if (goesOn) begin();
    listener_.itemChanged(*wanted);
    return true;
}

double Transport::position() const {
    return double(playback_ ? playback_->position() : start_) / kSamplesPerSecond;
}

void Transport::seek(double seconds) {
    if (!current()) return;
    const double length = double(current()->info.samples);
    // Clamped before it is converted, as a negative double has no unsigned value: -2 seconds lead
    // to sample 0.
    const auto sample =
        std::uint64_t(std::llround(std::clamp(seconds * kSamplesPerSecond, 0.0, length)));
    if (playback_) return playback_->seek(sample);
    start_ = sample;
}

void Transport::setVolume(int volume) {
    volume_ = std::clamp(volume, 0, 100);
    if (playback_) playback_->setGain(gain());
}

void Transport::setMuted(bool muted) {
    muted_ = muted;
    if (playback_) playback_->setGain(gain());
}

// Volume 50 gives 0.25. Muting leaves volume_ alone, so the old level is there again afterwards.
double Transport::gain() const {
    // Squared, the steps sound about equal.
    return muted_ ? 0 : std::pow(volume_ / 100.0, 2);
}

// The turn is copied now and compared when the posted call runs: a report made in turn 4 is
// dropped once end() has made it 5.
template <class Handler>
auto Transport::report(Handler handler) {
    return [this, handler, turn = turn_](auto... values) {
        mailbox_.post([this, handler, turn, values...] {
            if (turn == turn_) handler(values...);
        });
    };
}

void Transport::begin() {
    chosen_ = current();
    chosen_->outcome = deviceError_ = S_OK;
    const auto opened = [this](const SoundInfo& info) {
        chosen_->info = info;
        listener_.itemChanged(*chosen_);
    };
    const auto heard = [this] {
        heard_ = true;
        // A pause asked for meanwhile stands; play() finds out from heard_ how to go on.
        if (state_ != PlayState::paused) enter(PlayState::playing);
    };
    heard_ = false;
    playback_ = std::make_unique<Playback>(
        chosen_->url, start_, gain(),
        Playback::Reports{.opened = report(opened),
                          .heard = report(heard),
                          .ended = report([this](HRESULT result) { finished(result); })});
    enter(PlayState::transitioning);
}

void Transport::end() {
    constexpr std::chrono::milliseconds kTimeout(300);
    // Whoever stops a track needs the drive. That may try a damaged place for minutes.
    constexpr std::chrono::milliseconds kDriveTimeout(1000);
    // A playback that does not stop in time is handed to leave(), so the caller waits no longer
    // than the timeout.
    if (playback_ && !playback_->stop(isTrack(chosen_->url) ? kDriveTimeout : kTimeout)) {
        Playback::leave(std::move(playback_));
    }
    playback_.reset();
    start_ = 0;
    // Raised even when nothing was playing, so that finished() also notices a listener's stop().
    ++turn_;
}

void Transport::select(Media* media) {
    chosen_ = media;
    if (const ComPtr<Media> now = current()) listener_.itemChanged(*now);
}

void Transport::enter(PlayState state) {
    if (std::exchange(state_, state) != state) listener_.stateChanged(state);
}

void Transport::finished(HRESULT result) {
    // Both are fetched and held now, because end() and the listeners may change the choice and the
    // list.
    const ComPtr<Media> media = chosen_;
    const ComPtr<Media> next = neighbour(1);
    end();
    const unsigned turn = turn_;
    const bool hasDevice = result != play_error::kNoSoundDevice;
    if (SUCCEEDED(result)) {
        enter(PlayState::mediaEnded);
    } else {
        // Set without an event: the listener hears of the failure instead, and begin() then finds
        // the state unchanged.
        state_ = PlayState::transitioning;
        (hasDevice ? media->outcome : deviceError_) = result;
        hasDevice ? listener_.mediaFailed(*media) : listener_.deviceFailed();
    }
    // A listener has loaded, stopped or started something, and that takes precedence.
    if (turn != turn_ || playback_) return;

    // Without a device the next item would fail as well, so the list ends. The listener may also
    // have removed `next`, hence the second look.
    if (hasDevice && list_->beside(next.get(), 0)) {
        chosen_ = next;
        begin();
        listener_.itemChanged(*next);
    } else {
        select(nullptr);
        enter(PlayState::stopped);
    }
}

}  // namespace tovan::player
