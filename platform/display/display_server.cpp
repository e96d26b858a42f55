#include "platform/display/display_server.h"

#include <QGuiApplication>
#include <QInputMethod>

#include "platform/display/x_display.h"
#include "platform/window/internal/top_levels.h"

namespace tovan::display {

DisplayServer::DisplayServer(DisplayState& state)
    : state_(state), appearance_(state, [this] {
          for (const auto& [window, frame] : frames_) frame->screenChanged();
      }) {
    lookForWindowManager();
    constexpr int kActivating = 300;
    activating_.setSingleShot(true);
    activating_.setInterval(kActivating);
    QObject::connect(&activating_, &QTimer::timeout, [this] {
        wantsKeyboard_ = {};
        followFocus();
    });
    QObject::connect(qGuiApp, &QGuiApplication::focusWindowChanged, &listener_,
                     [this] { followFocus(); });
    constexpr int kLooking = 30;
    startingKeys_ = pressedKeys();
    starting_.setSingleShot(true);
    QObject::connect(&starting_, &QTimer::timeout, [this] { followStart(); });
    starting_.start(kLooking);
}

DisplayServer::~DisplayServer() {
    for (const auto& [window, frame] : frames_) delete frame;
}

Frame* DisplayServer::find(HWND window) const {
    const auto found = frames_.find(window);
    return found == frames_.end() ? nullptr : found->second;
}

void DisplayServer::show(HWND window, const TopLevel& how,
                         const std::shared_ptr<ShownPicture>& picture) {
    Frame*& frame = frames_[window];
    if (!frame) frame = new Frame(window, picture, *this);
    frame->stand(how, find(how.owner));
    if (!how.visible) forgetWish(window);
    updateModality();
}

void DisplayServer::updateModality() {
    // Some window managers bring to the front what becomes modal.
    if (isUserElsewhere()) return;
    for (const auto& [window, frame] : frames_) {
        const Frame* owner = find(frame->how().owner);
        frame->setModal(owner && !owner->how().enabled && !frame->how().passive);
    }
}

void DisplayServer::setLeastSize(HWND window, SIZE least) {
    if (Frame* frame = find(window)) frame->setLeastSize(least);
}

void DisplayServer::refresh(HWND window) {
    if (Frame* frame = find(window)) frame->refresh();
}

void DisplayServer::remove(HWND window) {
    Frame* frame = find(window);
    if (!frame) return;
    frames_.erase(window);
    frame->end();
    forgetWish(window);
}

void DisplayServer::raise(HWND window) {
    Frame* const raised = find(window);
    if (!raised || (isUserElsewhere() && !raised->how().passive)) return;
    if (hasWindowManager_) return raised->raise();
    // Nobody else keeps dialogs above their owners.
    const auto windows = TopLevels::all().list();
    for (auto entry = windows.rbegin(); entry != windows.rend(); ++entry) {
        if (Frame* frame = find(entry->window)) frame->raise();
    }
}

void DisplayServer::drag(HWND window, int part, SIZE least, SIZE most) {
    if (Frame* frame = find(window)) frame->drag(part, least, most);
}

void DisplayServer::setCaret(const std::optional<RECT>& caret) {
    caret_ = caret;
    QGuiApplication::inputMethod()->update(Qt::ImEnabled | Qt::ImCursorRectangle);
}

void DisplayServer::appeared(const Frame& frame) {
    lookForWindowManager();
    if (wantsKeyboard(frame)) activate(wantsKeyboard_);
    updateGrab();
    updateModality();
}

void DisplayServer::lookForWindowManager() {
    hasWindowManager_ = display::hasWindowManager();
    state_.set(&DisplayState::Values::dragsFrames, hasWindowManager_);
}

// Keyboard

bool DisplayServer::hasUserJustLeft() const {
    // What was closed or hidden has given the keyboard away itself.
    const auto* before = static_cast<const Frame*>(QGuiApplication::focusWindow());
    return (before ? before->how().visible : isWritingElsewhere()) && isOtherProgramActive();
}

void DisplayServer::used(std::uint64_t time) {
    // Who closes a window by a key lets go of that a moment later.
    constexpr DWORD kLettingGo = 500;
    lastUse_ = static_cast<std::uint32_t>(time);
    ownKeysUntil_ = GetTickCount() + kLettingGo;
    state_.set(&DisplayState::Values::isUserElsewhere, false);
}

bool DisplayServer::isWritingElsewhere() const {
    // Before the display is asked, whose answer may take its time.
    const DWORD now = GetTickCount();
    const auto pause = sinceLastKey();
    return pause && startingKeys_.none() && static_cast<LONG>(now - *pause - ownKeysUntil_) > 0;
}

void DisplayServer::followStart() {
    if (startingKeys_.any()) {
        startingKeys_ &= pressedKeys();
        ownKeysUntil_ = GetTickCount();
    }
    if (QGuiApplication::focusWindow() || state_.get(&DisplayState::Values::isUserElsewhere)) {
        startingKeys_.reset();
        return;
    }
    if (wantsKeyboard_ || !hasUserJustLeft()) return starting_.start();
    state_.set(&DisplayState::Values::isUserElsewhere, true);
    // What has come up before they went on writing, such as a splash.
    for (const auto& [window, frame] : frames_) frame->lower();
}

bool DisplayServer::isUserElsewhere() const {
    return state_.get(&DisplayState::Values::isUserElsewhere) || hasUserJustLeft();
}

void DisplayServer::activate(HWND window) {
    // They may have left since the program has asked.
    if (isUserElsewhere()) {
        wantsKeyboard_ = {};
        state_.set(&DisplayState::Values::isUserElsewhere, true);
        state_.set(&DisplayState::Values::active, HWND());
        deliver(ActivationEvent{});
        return callAttention(window);
    }
    wantsKeyboard_ = window;
    Frame* frame = find(window);
    // Else it asks when it appears.
    if (!frame || !frame->isVisible()) return;
    frame->requestActivate();
    activating_.start();
}

void DisplayServer::activateForUser(HWND window) {
    const Frame* const frame = find(window);
    if (frame && frame->isVisible())
        display::activateForUser(static_cast<std::uint32_t>(frame->winId()));
}

void DisplayServer::callAttention(HWND window) {
    Frame* caller = find(window);
    // Only frames stand in the list of running programs.
    while (Frame* const owner = caller ? find(caller->how().owner) : nullptr) caller = owner;
    if (caller) caller->setCalling(true);
}

void DisplayServer::forgetWish(HWND window) {
    if (wantsKeyboard_ != window) return;
    wantsKeyboard_ = {};
    followFocus();
}

void DisplayServer::followFocus() {
    const auto* frame = static_cast<const Frame*>(QGuiApplication::focusWindow());
    const HWND window = frame ? frame->keyboardWindow() : HWND();
    // On its way to the window that asked last, the keyboard may pass others.
    if (wantsKeyboard_ && window != wantsKeyboard_) return;
    wantsKeyboard_ = {};
    activating_.stop();
    if (window) {
        for (const auto& [each, called] : frames_) called->setCalling(false);
    }
    // Not every window manager keeps the keyboard at a modal dialog.
    const HWND open = TopLevels::all().openWindowOf(window);
    if (Frame* dialog = find(open); dialog && open != window && dialog->isVisible()) {
        dialog->requestActivate();
    }
    // A window that was closed or hidden has given the keyboard away itself.
    const Frame* const before = find(state_.get(&DisplayState::Values::active));
    if (window || (before && before->how().visible))
        state_.set(&DisplayState::Values::isUserElsewhere, !window);
    updateModality();
    setActive(window);
}

void DisplayServer::setActive(HWND window) {
    if (state_.set(&DisplayState::Values::active, window)) deliver(ActivationEvent{window});
}

void DisplayServer::typed(const Frame& frame) {
    // Else the program has asked for it, and what was typed before that is on its way.
    if (!state_.get(&DisplayState::Values::active)) setActive(frame.keyboardWindow());
}

void DisplayServer::clicked(const Frame& frame) {
    // A dialog keeps the keyboard from its owner.
    if (frame.how().passive || !frame.how().enabled) return;
    setActive(frame.keyboardWindow());
}

// Mouse

void DisplayServer::grabMouse(HWND window) {
    wantsMouse_ = window;
    updateGrab();
}

void DisplayServer::updateGrab() {
    // Elsewhere the mouse stays with a window while a button is held, and no longer.
    if (!isXDisplay()) return;
    if (wantsMouse_ == hasMouse_) return;
    if (Frame* frame = find(hasMouse_)) frame->setMouseGrabEnabled(false);
    Frame* frame = find(wantsMouse_);
    const bool grabbed = frame && frame->isExposed() && frame->setMouseGrabEnabled(true);
    hasMouse_ = grabbed ? wantsMouse_ : HWND();
}

void DisplayServer::pressed(QPoint place) {
    lookForWindowManager();
    if (QGuiApplication::topLevelAt(place)) return;
    // A click somewhere else closes what is open. The next one belongs to the others, even if this
    // program is too busy to say so.
    grabMouse({});
}

}  // namespace tovan::display
