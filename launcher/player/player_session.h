#pragma once

#include <optional>

#include "launcher/core/player.h"
#include "launcher/core/tasks/task_listeners.h"
#include "launcher/core/tasks/task_news.h"
#include "launcher/hubapi/interfaces/task_types.h"
#include "launcher/player/audio_player_host.h"
#include "launcher/player/disc_claim.h"
#include "launcher/player/player_messages.h"
#include "platform/com/event_sink.h"
#include "platform/window/background_question.h"
#include "platform/window/message_window.h"

namespace tovan::launcher {

class HubPlayControl;
class TaskMgr;

/// Who says what is played next.
enum class PlaySource { none, ownList, task, quickFind };

/// The playback that both of the player's windows show and steer: who has asked for it, the drive
/// that it holds, and what tasks are told about it.
class PlayerSession final : public Player,
                            private AudioEventListener,
                            private PropChangeListener,
                            private TaskWindowNotify {
  public:
    explicit PlayerSession(TaskMgr& tasks);

    std::u16string GetCurrentMedia() const override { return disc_.root(); }
    void stop() override { host_.Stop(true); }
    bool isBusy() const override { return source_ != PlaySource::none; }
    bool IsVersion9OrLater() const override { return host_.IsVersion9OrLater(); }
    Subscription addListener(PlayerListener& listener) override { return listeners_.add(listener); }

    AudioPlayerHost& host() { return host_; }
    /// None while nothing is being played.
    PlaySource source() const { return source_; }
    /// That of the task which is playing, else that of the active one.
    HubPlayControl* playControl() const;
    /// Nothing without current media.
    const std::optional<TrackInfo>& info() const { return info_; }

    /// As the player's own list, for the mini player. That begins once their disks have answered.
    void PlayFiles(std::vector<std::u16string> paths);
    bool isOpening() const { return opening_.running(); }
    void playOwnList();
    /// To the task which is playing, else to the active one; gives its answer.
    LONG send(CmdType command);

  private:
    using Events = ITovanAudioPlayerEvents;

    // What tasks ask for
    void OnPropChange(NotifierType kind, const GUID& task, PropBag& bag, PropertyId id) override;
    void OnTaskNotify(const GUID& task, PropBag& properties, PropertyId id) override;
    bool PlayFile(std::u16string_view path);
    bool PlayCdTrack(const GUID& task, std::u16string_view path);
    void begin(PlaySource source, const GUID& owner);

    /// The name of the first file stands for all when there is no music in any.
    void play(const PlayableMusic& music, std::u16string_view firstGiven);
    bool claimForOwnList(const std::u16string& root);

    // What the player reports
    void OnPlayStateChange(PlayState state);
    void OnCurrentItemChange();
    void OnPlayerError();
    void OnMediaError(IWMPMedia* media);
    void OnMuteChanged() override { tellListeners(); }
    void OnStopped(bool emptied) override;
    void OnHostDestroyed() override { events_.unadvise(); }

    void ShowPlaybackError(const ComPtr<IWMPErrorItem>& error, std::u16string_view song);
    /// To whom has asked for the music, once they can listen.
    void tell(std::u16string_view text) const;
    void tellWhyTaken(const std::u16string& drive) const;
    void askForNext();
    void tellOwnerStopped();
    void tellListeners() const;
    TrackInfo describe(const ComPtr<IWMPMedia>& media) const;
    /// That of the file, or of a CD's track.
    std::u16string nameToTell(const ComPtr<IWMPMedia>& media) const;

    TaskMgr& tasks_;
    /// Whoever plays the own list goes on with it in any window.
    GUID askedBy_ = kLauncherItself;
    PlaySource source_ = PlaySource::none;
    std::optional<GUID> owner_;
    bool ownerKnowsOfStop_ = false;
    /// What the task has said about its file.
    TrackInfo given_;
    std::optional<TrackInfo> info_;
    SkippedSongs skipped_;
    Subscribers<PlayerListener> listeners_;
    MessageWindow later_;
    BackgroundQuestion opening_;
    DiscClaim disc_{[this] { stop(); }};
    AudioPlayerHost host_;
    EventSink<Events> events_;
    std::vector<Subscription> subscriptions_;
};

}  // namespace tovan::launcher
