/*
 * Turns Qt's events for a window into the program's own events and delivers them, with places
 * converted from the desktop's coordinates to the program's. Qt's handlers cover mouse and keys,
 * while event() picks out closing, input methods and drags before QWindow sees them. The server is
 * told of presses and keystrokes as well, and supplies the caret that input methods ask about. A
 * drag from outside lives in drag_ from its first event until it leaves or drops.
 */
#include <QDragMoveEvent>
#include <QInputMethodEvent>
#include <QWheelEvent>
#include <cmath>

#include "platform/display/display_server.h"
#include "platform/display/frame.h"
#include "platform/display/keyboard.h"

/// What the user does with a window, as events for the program.
namespace tovan::display {

namespace {

// Further buttons, such as those for back and forward, become none, and the handlers then tell the
// program nothing.
MouseButton toButton(Qt::MouseButton button) {
    switch (button) {
        case Qt::LeftButton:
            return MouseButton::left;
        case Qt::RightButton:
            return MouseButton::right;
        case Qt::MiddleButton:
            return MouseButton::middle;
        default:
            return MouseButton::none;
    }
}

/// The unit that a pixel lies in. Rounding would reach over the edges of windows.
QPoint unitAt(QPointF place) {
    // A place that should be 3 may arrive as 2.9995 after scaling; with the addition it gives 3
    // and not 2. A true 2.9 still gives 2.
    constexpr double kInexact = 0.001;
    return {static_cast<int>(std::floor(place.x() + kInexact)),
            static_cast<int>(std::floor(place.y() + kInexact))};
}

}  // namespace

// The caller sets the kind and what belongs to it; window, place and held keys are filled in here.
void Frame::tellMouse(MouseEvent event, const QSinglePointEvent& from) {
    event.window = window_;
    event.screen = server_.appearance().toSuite(unitAt(from.globalPosition()));
    event.held = heldKeys(from.modifiers());
    deliver(event);
}

void Frame::mousePressEvent(QMouseEvent* event) {
    const MouseButton button = toButton(event->button());
    if (button == MouseButton::none) return;
    server_.used(event->timestamp());
    server_.clicked(*this);
    tellMouse({.kind = MouseEvent::press, .button = button}, *event);
    server_.pressed(unitAt(event->globalPosition()));
}

void Frame::mouseReleaseEvent(QMouseEvent* event) {
    const MouseButton button = toButton(event->button());
    if (button != MouseButton::none)
        tellMouse({.kind = MouseEvent::release, .button = button}, *event);
}

void Frame::mouseMoveEvent(QMouseEvent* event) {
    tellMouse({.kind = MouseEvent::move}, *event);
}

void Frame::wheelEvent(QWheelEvent* event) {
    const int turned = event->angleDelta().y();
    // A wheel that turns sideways has no vertical part and is not passed on.
    if (turned) tellMouse({.kind = MouseEvent::wheel, .turned = turned}, *event);
}

void Frame::keyPressEvent(QKeyEvent* event) {
    server_.used(event->timestamp());
    server_.typed(*this);
    const KeyEvent stroke = toKeyEvent(*event, keyboardWindow());
    // Text without a key counts too; a stroke with neither is dropped.
    if (stroke.key || !stroke.text.empty()) deliver(stroke);
}

void Frame::keyReleaseEvent(QKeyEvent* event) {
    // A key that is held is pressed again and again, but released once.
    const KeyEvent stroke = toKeyEvent(*event, keyboardWindow());
    if (stroke.key && !event->isAutoRepeat()) deliver(stroke);
}

bool Frame::event(QEvent* event) {
    switch (event->type()) {
        case QEvent::Close:
            // An accepted event would let Qt close the window. The program decides, once it gets
            // the CloseEvent.
            event->ignore();
            deliver(CloseEvent{window_});
            return true;
        case QEvent::Leave:
            // A leave event carries no position, so tellMouse cannot serve here and the cursor is
            // asked.
            deliver(MouseEvent{.kind = MouseEvent::leave,
                               .window = window_,
                               .screen = server_.appearance().toSuite(QCursor::pos())});
            return true;
        case QEvent::WindowStateChange:
            stateAgreed();
            // QWindow still has to see it: it emits windowStateChanged, which the constructor has
            // tied to noticePlace.
            return QWindow::event(event);
        case QEvent::InputMethodQuery:
            answer(static_cast<QInputMethodQueryEvent&>(*event));
            return true;
        case QEvent::InputMethod:
            compose(static_cast<const QInputMethodEvent&>(*event));
            return true;
        case QEvent::DragEnter:
        case QEvent::DragMove:
        case QEvent::Drop:
            followDrag(static_cast<QDropEvent&>(*event));
            return true;
        case QEvent::DragLeave:
            drag_.reset();
            return true;
        default:
            return QWindow::event(event);
    }
}

void Frame::compose(const QInputMethodEvent& event) {
    // An empty preedit string takes away what was shown, so a commit also clears the composition.
    showComposition(event.preeditString());
    const std::u16string text = event.commitString().toStdU16String();
    if (!text.empty()) deliver(KeyEvent{.window = keyboardWindow(), .text = text});
}

void Frame::answer(QInputMethodQueryEvent& query) {
    const std::optional<RECT>& caret = server_.caret();
    // Input methods count from the window's corner: a caret at 500, 300 on the desktop in a window
    // at 400, 250 is told as 100, 50.
    const QRect place =
        caret ? server_.appearance().toDesktop(*caret).translated(-position()) : QRect();
    query.setValue(Qt::ImEnabled, caret.has_value());
    query.setValue(Qt::ImCursorRectangle, place);
    query.setValue(Qt::ImAnchorRectangle, place);
    query.accept();
}

void Frame::followDrag(QDropEvent& event) {
    // An enter starts afresh even if an earlier drag never said that it left. The other events
    // need a drag as well, since it may have been reset in between.
    if (event.type() == QEvent::DragEnter || !drag_) drag_.emplace(window_, *event.mimeData());
    const POINT place = server_.appearance().toSuite(unitAt(mapToGlobal(event.position())));
    const DWORD keys = heldKeys(event.buttons(), event.modifiers());
    // Other programs must not take a copy for a move, and delete what they have. Qt answers with
    // nothing but what was offered, so one that offers no copy is refused.
    const bool welcome = event.possibleActions() & Qt::CopyAction && drag_->wanted();
    // The answer is what the target said to earlier moves; the place of this event is passed on
    // below and counts for a later one.
    event.setDropAction(welcome ? Qt::CopyAction : Qt::IgnoreAction);
    event.setAccepted(welcome);
    if (event.type() == QEvent::Drop) {
        if (welcome) drag_->drop(place, keys);
        drag_.reset();
    } else {
        drag_->move(place, keys);
    }
}

}  // namespace tovan::display
