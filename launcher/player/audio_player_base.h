#pragma once

#include "launcher/panes/task_pane.h"
#include "launcher/player/player_session.h"
#include "launcher/player/player_sliders.h"

namespace tovan::launcher {

/// Null while there is none.
QuickFindList* findQuickFindList();

/// Base of the player's two windows: the buttons, sliders and texts that show the PlayerSession,
/// and the way of their commands.
class AudioPlayerBase : public TaskPane, private PlayerListener {
  public:
    /// Fails in a launcher without a player.
    bool CreateFromXML(const XMLNode& node, XMLWindow& parent, int id) override;
    void PaintBackground(DC& dc) override;
    void PaintDoubleBuffered(DC& dc, const RECT& area) override;

  protected:
    /// The children, by their ids in the skin.
    struct ControlIds {
        std::u16string_view mute, unmute, minus, plus, play, pause, previous, next, stop, time;
    };

    explicit AudioPlayerBase(const ControlIds& ids) : ids_(ids) {}
    const MessageMap& messages() const override;
    /// Answers the nine commands that begin with that of Play, in the order of command_ids.h.
    void runCommand(int index);

    virtual void Play();
    void OnPause();
    void Stop();
    void Next();
    void Previous();
    void OnVolumeUp() { changeVolume(kVolumeStep); }
    void OnVolumeDown() { changeVolume(-kVolumeStep); }
    void OnMute();
    void OnUnmute();

    /// Once the children exist.
    virtual void AttachSkinControls() = 0;
    virtual PlayerSliders::Places sliderPlaces() const = 0;
    virtual void DrawSliderBacks(DC& dc);
    virtual void SetInfoText(const TrackInfo& info) = 0;
    virtual void ShowNoMediaText() = 0;
    virtual std::u16string timeText(int seconds) const = 0;
    /// Whether commands go to the active task while nothing is being played.
    virtual bool RoutesToTask() const = 0;
    virtual bool isAtQuickFind() const;

    PlayerSession& session() const { return *session_; }
    PlaySource GetPlaySource() const;
    void UpdateButtons();
    /// The element may move a slider, by "trackTop", "volumeLeft" and "volumeTop".
    LONG coordinate(std::u16string_view attribute, LONG usual) const;
    /// Of a child, from that edge.
    LONG offsetOf(std::u16string_view id, Edge edge) const;

  private:
    static constexpr int kVolumeStep = 4;
    enum class Grip { none, thumb, volume };

    LRESULT OnCreate();
    Answer OnDestroy();
    LRESULT OnSize();
    Answer OnShowWindow();
    Answer OnLButtonDown(unsigned keys, POINT at);
    Answer OnMouseMove(unsigned keys, POINT at);
    Answer OnLButtonUp(unsigned keys, POINT at);
    void OnCaptureChanged();

    void OnPlayerChange() override;
    void UpdatePosition();
    void UpdateTimeText();
    void changeVolume(int by);
    void seekTo(LONG x);
    void dragTo(LONG x);
    /// Of two buttons in one place. The focus stays there.
    void showOneOf(std::u16string_view shown, std::u16string_view hidden, bool enabled = true);
    /// Nothing while there is no place in a track to show.
    std::optional<double> positionShare() const;

    const ControlIds ids_;
    PlayerSession* session_ = nullptr;
    std::optional<PlayerSliders> sliders_;
    Grip grip_ = Grip::none;
    bool ticking_ = false;
    // In seconds
    double position_ = 0;
    double duration_ = 0;
    Subscription listening_;
};

}  // namespace tovan::launcher
