#include <QGuiApplication>

#include "platform/display/display_server.h"
#include "platform/display/frame.h"
#include "platform/display/x_display.h"

/// Where a window lies and how much of the screen it takes: what the program wants, and what the
/// user and the desktop make of it.
namespace tovan::display {

namespace {

constexpr SIZE kAnySize{INT16_MAX, INT16_MAX};

constexpr Qt::WindowStates kLarge = Qt::WindowMaximized | Qt::WindowFullScreen;

SizeKind extentOf(Qt::WindowStates states) {
    if (states & Qt::WindowMinimized) return SizeKind::minimized;
    return states & kLarge ? SizeKind::maximized : SizeKind::restored;
}

}  // namespace

void Frame::limitSize(SIZE least, SIZE most) {
    setMinimumSize({least.cx, least.cy});
    setMaximumSize({most.cx, most.cy});
}

void Frame::limitSize() {
    const SIZE size = how_.place.size();
    // A Wayland compositor maximises any window, and ends programs that do not take the size.
    if (hasFixedSize()) return limitSize(size, isXDisplay() ? size : kAnySize);
    // The program itself may go below.
    limitSize({std::min(least_.cx, size.cx), std::min(least_.cy, size.cy)}, kAnySize);
}

void Frame::setLeastSize(SIZE least) {
    least_ = least;
    limitSize();
}

void Frame::place() {
    settling_.start();
    // Wayland cannot move a popup that is shown. It comes up again where it has come to rest.
    const bool staysPut = how_.passive && isVisible() && !isXDisplay();
    if (staysPut && server_.appearance().toDesktop(how_.place).topLeft() != position()) hide();
    limitSize();
    if (!server_.hasWindowManager()) {
        // Nobody could bring it back.
        if (how_.extent == SizeKind::minimized) return tellPlace(how_.place, SizeKind::restored);
        setGeometry(server_.appearance().toDesktop(how_.place));
        return;
    }
    const bool minimizes = how_.extent == SizeKind::minimized;
    if (std::exchange(minimized_, minimizes && !isXDisplay()) && !minimizes) reappear();
    switch (how_.extent) {
        case SizeKind::minimized:
            setWindowStates(windowStates() | Qt::WindowMinimized);
            break;
        case SizeKind::maximized:
            setWindowStates(Qt::WindowMaximized);
            break;
        case SizeKind::restored:
            awaitsState_ =
                isVisible() && !isXDisplay() && (awaitsState_ || windowStates() & kLarge);
            setWindowStates(Qt::WindowNoState);
            if (!awaitsState_) setGeometry(server_.appearance().toDesktop(how_.place));
            break;
    }
}

void Frame::reappear() {
    if (!isVisible()) return;
    hide();
    setVisible(true);
    // They have been minimised together with this window, and lost it.
    for (QWindow* window : QGuiApplication::topLevelWindows()) {
        if (window->transientParent() == this) static_cast<Frame*>(window)->reappear();
    }
}

void Frame::focusInEvent(QFocusEvent*) {
    if (std::exchange(minimized_, false)) noticePlace();
}

void Frame::stateAgreed() {
    if (!std::exchange(awaitsState_, false)) return;
    if (!(windowStates() & kLarge)) setGeometry(server_.appearance().toDesktop(how_.place));
    noticePlace();
}

bool Frame::nativeEvent(const QByteArray& type, void* event, qintptr* result) {
    // Qt looks for itself when it hears of a change. It goes on taking a window for minimised that
    // is back by then.
    if (windowStates() & Qt::WindowMinimized && isXDisplay() && tellsOfReturn(event))
        setWindowStates(windowStates() & ~Qt::WindowMinimized);
    // A program that dies while it drags leaves no window, and Qt takes the next drag for the same.
    if (isXDisplay() && tellsOfDrag(event)) drag_.reset();
    return QWindow::nativeEvent(type, event, result);
}

void Frame::noticePlace() {
    // Place, size and state often change together but are told one after the other.
    if (std::exchange(placeNoticed_, true)) return;
    const auto check = [this] {
        placeNoticed_ = false;
        checkPlace();
    };
    QMetaObject::invokeMethod(this, check, Qt::QueuedConnection);
}

void Frame::checkPlace() {
    if (!isVisible() || settling_.isActive() || awaitsState_) return;
    if (hasFixedSize() && windowStates() & kLarge) return setWindowStates(Qt::WindowNoState);
    const SizeKind extent = minimized_                   ? SizeKind::minimized
                            : server_.hasWindowManager() ? extentOf(windowStates())
                                                         : how_.extent;
    const RECT place =
        extent == SizeKind::minimized ? how_.place : server_.appearance().toSuite(geometry());
    if (place != how_.place || extent != how_.extent) tellPlace(place, extent);
}

void Frame::tellPlace(const RECT& place, SizeKind extent) {
    how_.place = place;
    how_.extent = extent;
    deliver(PlacementEvent{window_, place, extent, how_.placings});
}

void Frame::drag(int part, SIZE least, SIZE most) {
    // Without a held button the window would stick to the mouse.
    if (!(QGuiApplication::mouseButtons() & Qt::LeftButton)) return;
    limitSize(least, most);
    const bool left = part == HTLEFT || part == HTTOPLEFT || part == HTBOTTOMLEFT;
    const bool right = part == HTRIGHT || part == HTTOPRIGHT || part == HTBOTTOMRIGHT;
    const bool top = part == HTTOP || part == HTTOPLEFT || part == HTTOPRIGHT;
    const bool bottom = part == HTBOTTOM || part == HTBOTTOMLEFT || part == HTBOTTOMRIGHT;
    Qt::Edges edges;
    edges.setFlag(Qt::LeftEdge, left).setFlag(Qt::RightEdge, right);
    edges.setFlag(Qt::TopEdge, top).setFlag(Qt::BottomEdge, bottom);
    const bool begun = edges ? startSystemResize(edges) : startSystemMove();
    // The release goes to the window manager.
    if (begun) {
        deliver(MouseEvent{.kind = MouseEvent::release,
                           .window = window_,
                           .screen = server_.appearance().toSuite(QCursor::pos()),
                           .button = MouseButton::left});
    }
}

}  // namespace tovan::display
