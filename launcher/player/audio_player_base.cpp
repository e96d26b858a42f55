/*
 * Shows one PlayerSession as buttons, sliders and texts, and carries clicks and commands back to
 * it. Commands go to the session's host or, as CT_ messages, to the active task; OnPlayerChange
 * then reads the state back and refreshes the window. CreateFromXML must find the session before
 * any other method uses it. sliders_ exists only from OnCreate to OnDestroy, so refreshing, sizing
 * and painting test it first. position_ and duration_ feed the painting, and grip_ decides whether
 * position_ follows the host or the mouse.
 */
#include "launcher/player/audio_player_base.h"

#include <cmath>

#include "launcher/controls/shown_window.h"
#include "launcher/core/task_objects/hosted_windows.h"
#include "launcher/core/task_objects/hub_play_control.h"
#include "launcher/foundation/texts.h"
#include "launcher/skin/xml_attribute_parser.h"
#include "launcher/suite_skin/string_ids.h"
#include "platform/window/input.h"
#include "platform/window/paint.h"

namespace tovan::launcher {
namespace {

constexpr WPARAM kPositionTimer = 3;
constexpr DWORD kPositionInterval = 500;

struct Usable {
    bool next = false;
    bool previous = false;
    bool play = false;
};

// The host answers for its own list, and the task's bag for the other two sources. With no bag, or
// one that does not ask for controls, all three stay false. The braces fill Usable by position, so
// the order must remain next, previous, play.
Usable usableButtons(PlaySource source, const AudioPlayerHost& host, const PropBag* task) {
    using namespace play_prop;
    using enum AudioPlayerHost::Command;
    if (source == PlaySource::ownList) {
        return {host.IsAvailable(next), host.IsAvailable(previous), host.IsAvailable(play)};
    }
    if (!task || !task->GetBool(kShowControls)) return {};
    if (source == PlaySource::task) {
        return {task->GetBool(kEnableNext), task->GetBool(kEnablePrevious),
                task->GetBool(kEnablePlay)};
    }
    return {task->GetBool(kQuickFindEnableNext), task->GetBool(kQuickFindEnablePrevious),
            task->GetBool(kQuickFindEnablePlay)};
}

/// Sound is heard, or about to be.
bool isRunning(PlayState state) {
    // Transitioning counts, so the Pause button and the timer stay as they are between two tracks.
    return state == PlayState::playing || state == PlayState::transitioning;
}

}  // namespace

QuickFindList* findQuickFindList() {
    // The cast gives null for a missing pane and for a pane of another type alike.
    return dynamic_cast<QuickFindList*>(findQuickFindPane());
}

const MessageMap& AudioPlayerBase::messages() const {
    static const MessageMap map(
        {
            on<WM_CREATE>(&AudioPlayerBase::OnCreate),
            on<WM_DESTROY>(&AudioPlayerBase::OnDestroy),
            on<WM_SIZE>(&AudioPlayerBase::OnSize),
            on<WM_SHOWWINDOW>(&AudioPlayerBase::OnShowWindow),
            on<WM_TIMER>(&AudioPlayerBase::UpdatePosition),
            on<WM_LBUTTONDOWN>(&AudioPlayerBase::OnLButtonDown),
            on<WM_MOUSEMOVE>(&AudioPlayerBase::OnMouseMove),
            on<WM_LBUTTONUP>(&AudioPlayerBase::OnLButtonUp),
            on<WM_CAPTURECHANGED>(&AudioPlayerBase::OnCaptureChanged),
        },
        TaskPane::messages());
    return map;
}

// Beginning and end

bool AudioPlayerBase::CreateFromXML(const XMLNode& node, XMLWindow& parent, int id) {
    // A missing player or one of another type gives null here, and creation stops before the pane
    // is made. The other methods rely on this and use session_ without a test.
    session_ = dynamic_cast<PlayerSession*>(thePlayer.get());
    return session_ && TaskPane::CreateFromXML(node, parent, id);
}

LRESULT AudioPlayerBase::OnCreate() {
    const LRESULT result = TaskPane::OnCreate();
    // The sliders must be placed before the tooltip below reads the volume area from them.
    sliders_.emplace(*GetSkin()).place(sliderPlaces());
    AttachSkinControls();
    GetToolTipWindow().addTool({.flags = TTF_SUBCLASS,
                                .window = hwnd(),
                                .rect = sliders_->volumeBack(),
                                .text = LoadResString(text::kTipVolume)});
    // Listening begins once sliders and children are ready. The call after it shows the state that
    // was reached before, which would otherwise stay hidden until the next change.
    listening_ = session_->addListener(*this);
    OnPlayerChange();
    return result;
}

Answer AudioPlayerBase::OnDestroy() {
    // Listening ends first, so that no change is reported to a window whose sliders are gone.
    listening_ = {};
    sliders_.reset();
    return passOn();
}

LRESULT AudioPlayerBase::OnSize() {
    if (sliders_) sliders_->place(sliderPlaces());
    return TaskPane::OnSize();
}

Answer AudioPlayerBase::OnShowWindow() {
    OnPlayerChange();
    return passOn();
}

LONG AudioPlayerBase::coordinate(std::u16string_view attribute, LONG usual) const {
    return XMLAttributeParser(GetXMLNode()).getCoordinate(attribute, usual);
}

LONG AudioPlayerBase::offsetOf(std::u16string_view id, Edge edge) const {
    const XMLWindow* const child = FindChildWindow(id);
    // A skin may leave the child out; the offset is then 0, the window's own edge.
    return child ? child->offset(edge) : 0;
}

// Commands

bool AudioPlayerBase::isAtQuickFind() const {
    const QuickFindList* const list = findQuickFindList();
    return list && list->IsListFocused();
}

PlaySource AudioPlayerBase::GetPlaySource() const {
    // What is already playing keeps its source, even if the focus has since moved to another list.
    // Only an idle session lets the focus and the kind of window decide.
    if (session_->isBusy()) return session_->source();
    if (!RoutesToTask()) return PlaySource::ownList;
    return isAtQuickFind() ? PlaySource::quickFind : PlaySource::task;
}

void AudioPlayerBase::runCommand(int index) {
    using Base = AudioPlayerBase;
    // The index is the distance from the Play command, so 0 is Play and 8 is OnUnmute. It must lie
    // in that range, and the table must keep the order of the command ids.
    constexpr void (Base::*kCommands[])() = {
        &Base::Play,       &Base::OnPause,      &Base::Stop,   &Base::Next,    &Base::Previous,
        &Base::OnVolumeUp, &Base::OnVolumeDown, &Base::OnMute, &Base::OnUnmute};
    constexpr WORD kAccelerator = 1;
    const auto command = kCommands[index];
    // The high word is 0 for a click or menu and 1 for an accelerator. Higher values are other
    // notifications, such as a button's change of focus, and run nothing.
    if (HIWORD(currentMessage().wparam) <= kAccelerator) (this->*command)();
}

void AudioPlayerBase::Play() {
    // A paused player resumes whatever the source is. Otherwise the source decides, and quickFind
    // does nothing here: a derived class has to handle it.
    if (session_->host().GetPlayState() == PlayState::paused) {
        session_->host().Play();
    } else if (GetPlaySource() == PlaySource::ownList) {
        session_->playOwnList();
    } else if (GetPlaySource() == PlaySource::task) {
        session_->send(CT_Play);
    }
}

void AudioPlayerBase::OnPause() {
    session_->host().pause();
}

// The host is told to empty its list unless this window does not route to the task and the list is
// itself the source.
void AudioPlayerBase::Stop() {
    // The mini player keeps its own list for another time.
    session_->host().Stop(RoutesToTask() || GetPlaySource() != PlaySource::ownList);
}

void AudioPlayerBase::Next() {
    const PlaySource source = GetPlaySource();
    if (source == PlaySource::ownList) session_->host().Next();
    if (source == PlaySource::task) session_->send(CT_PlayNext);
}

void AudioPlayerBase::Previous() {
    const PlaySource source = GetPlaySource();
    if (source == PlaySource::ownList) session_->host().Previous();
    if (source == PlaySource::task) session_->send(CT_PlayPrevious);
}

void AudioPlayerBase::changeVolume(int by) {
    // The host limits the sum to 0 to 100 and ends muting. From 98, one step of 4 up gives 100.
    session_->host().SetVolume(session_->host().GetVolume() + by);
    const RECT area = sliders_->volumeArea();
    InvalidateRect(hwnd(), &area);
}

void AudioPlayerBase::OnMute() {
    session_->host().SetMute(true);
    // The focus goes to the button that takes this one's place, so the same key pressed again
    // undoes the muting.
    SetFocus(part(ids_.unmute));
}

void AudioPlayerBase::OnUnmute() {
    session_->host().SetMute(false);
    SetFocus(part(ids_.mute));
}

// The sliders

Answer AudioPlayerBase::OnLButtonDown(unsigned, POINT at) {
    const std::optional<double> share = positionShare();
    // The thumb lies over the track, so it is tested first: pressing it starts a drag, while the
    // bare track jumps at once. Without a known position neither reacts.
    if (share && sliders_->thumbAt(*share).contains(at)) {
        grip_ = Grip::thumb;
        SetCapture(hwnd());
    } else if (share && sliders_->trackArea().contains(at)) {
        seekTo(at.x);
    } else if (sliders_->volumeArea().contains(at)) {
        grip_ = Grip::volume;
        // The capture keeps moves and the button's release coming when the mouse leaves the
        // window.
        SetCapture(hwnd());
        dragTo(at.x);
    } else {
        return passOn();
    }
    return 0;
}

Answer AudioPlayerBase::OnMouseMove(unsigned, POINT at) {
    if (grip_ != Grip::none) dragTo(at.x);
    return passOn();
}

Answer AudioPlayerBase::OnLButtonUp(unsigned, POINT at) {
    // The seek must come before the release. ReleaseCapture sends WM_CAPTURECHANGED at once, which
    // clears grip_, and the drag would be lost.
    if (grip_ == Grip::thumb) seekTo(at.x);
    if (grip_ != Grip::none) ReleaseCapture();
    return passOn();
}

void AudioPlayerBase::OnCaptureChanged() {
    // Each drag ends here, also when another window takes the capture. The thumb then returns to
    // the host's position without a seek, which needs grip_ cleared before the update.
    grip_ = Grip::none;
    UpdatePosition();
}

void AudioPlayerBase::seekTo(LONG x) {
    // A quarter of the way along a track of 200 seconds seeks to 50.
    session_->host().SetPosition(sliders_->trackShareAt(x) * duration_);
    UpdatePosition();
}

void AudioPlayerBase::dragTo(LONG x) {
    if (grip_ == Grip::volume) {
        const auto wanted = static_cast<int>(std::lround(100 * sliders_->volumeShareAt(x)));
        // changeVolume takes a difference. At 40, a drag to a share of 0.65 wants 65 and passes
        // 25.
        return changeVolume(wanted - session_->host().GetVolume());
    }
    // Only the shown position moves during the drag; the host hears of it when the button is
    // released.
    position_ = sliders_->trackShareAt(x) * duration_;
    UpdatePosition();
}

// What is shown

void AudioPlayerBase::OnPlayerChange() {
    if (!sliders_) return;
    UpdateButtons();
    session_->info() ? SetInfoText(*session_->info()) : ShowNoMediaText();
    UpdatePosition();
    const bool runs = isRunning(session_->host().GetPlayState());
    // The timer is touched only when running starts or ends. Going from playing to transitioning
    // leaves it alone.
    if (std::exchange(ticking_, runs) == runs) return;
    runs ? void(SetTimer(hwnd(), kPositionTimer, kPositionInterval))
         : void(KillTimer(hwnd(), kPositionTimer));
}

void AudioPlayerBase::UpdateButtons() {
    const AudioPlayerHost& host = session_->host();
    const PlayState state = host.GetPlayState();
    const Usable usable = usableButtons(GetPlaySource(), host, session_->playControl());
    if (isRunning(state)) {
        showOneOf(ids_.pause, ids_.play);
    } else {
        // A paused player can be resumed even when its source offers nothing to play.
        showOneOf(ids_.play, ids_.pause, usable.play || state == PlayState::paused);
    }
    presentWindow(part(ids_.stop), true, session_->isBusy() || session_->isOpening());
    presentWindow(part(ids_.next), true, usable.next);
    presentWindow(part(ids_.previous), true, usable.previous);
    host.muted() ? showOneOf(ids_.unmute, ids_.mute) : showOneOf(ids_.mute, ids_.unmute);
}

void AudioPlayerBase::showOneOf(std::u16string_view shown, std::u16string_view hidden,
                                bool enabled) {
    presentWindow(part(shown), true, enabled);
    // The shown button must be visible and enabled before it can take the focus, and must take it
    // before the other is hidden. GetFocus can be null, so a missing child must not be compared
    // with it.
    if (enabled && part(hidden) && GetFocus() == part(hidden)) SetFocus(part(shown));
    presentWindow(part(hidden), false);
}

void AudioPlayerBase::UpdatePosition() {
    if (!sliders_) return;
    // While the thumb is held, position_ belongs to the mouse; reading the host on each tick would
    // pull the thumb back.
    if (grip_ != Grip::thumb) position_ = session_->host().GetPosition();
    duration_ = session_->host().GetDuration();
    UpdateTimeText();
    const RECT area = sliders_->trackArea();
    InvalidateRect(hwnd(), &area);
}

void AudioPlayerBase::UpdateTimeText() {
    const bool hasTime = session_->isBusy() || position_ > 0;
    // Fractions are cut off, so 59.9 shows as 59 seconds. An idle player at 0 shows no time.
    changeText(part(ids_.time), hasTime ? timeText(static_cast<int>(position_)) : u"");
}

std::optional<double> AudioPlayerBase::positionShare() const {
    // An unknown duration would divide by zero, and a position past the end has no place on the
    // track. Otherwise 30 of 120 seconds gives 0.25.
    if (duration_ <= 0 || position_ > duration_) return std::nullopt;
    return position_ / duration_;
}

void AudioPlayerBase::PaintBackground(DC& dc) {
    TaskPane::PaintBackground(dc);
    if (sliders_) DrawSliderBacks(dc);
}

void AudioPlayerBase::DrawSliderBacks(DC& dc) {
    sliders_->paintBacks(dc);
}

void AudioPlayerBase::PaintDoubleBuffered(DC& dc, const RECT& area) {
    TaskPane::PaintDoubleBuffered(dc, area);
    // The sliders go on top of what the pane has painted. A volume of 45 is passed as 0.45.
    if (sliders_) sliders_->paint(dc, positionShare(), session_->host().GetVolume() / 100.0);
}

}  // namespace tovan::launcher
