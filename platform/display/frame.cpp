#include "platform/display/frame.h"

#include <QIcon>
#include <tuple>

#include "platform/display/display_server.h"
#include "platform/display/x_display.h"
#include "platform/drawing/canvas.h"

/// What the desktop is told about a window, and when it is there.
namespace tovan::display {

namespace {

Qt::WindowFlags kindOf(const TopLevel& how) {
    // Programs cannot hold the mouse under Wayland, so they hear of a click on the desktop only
    // when the compositor closes their popups for it.
    const bool closesOutside = how.passive && !how.untouchable && !isXDisplay();
    Qt::WindowFlags kind = closesOutside   ? Qt::Popup
                           : how.passive   ? Qt::ToolTip
                           : how.owner     ? Qt::Dialog
                           : how.auxiliary ? Qt::Tool
                                           : Qt::Window;
    if (!how.captioned) kind |= Qt::FramelessWindowHint;
    if (how.passive) kind |= Qt::WindowDoesNotAcceptFocus;
    if (how.topmost) kind |= Qt::WindowStaysOnTopHint;
    return kind;
}

bool canFade() {
    return isXDisplay() && hasCompositor();
}

QIcon toQt(const Icon& icon) {
    if (!icon) return {};
    const BitmapData& picture = *icon.picture().data();
    QPixmap pixels = QPixmap::fromImage(picture.image());
    pixels.setDevicePixelRatio(picture.scale());
    return pixels;
}

}  // namespace

Frame::Frame(HWND window, std::shared_ptr<ShownPicture> picture, DisplayServer& server)
    : window_(window), picture_(std::move(picture)), server_(server) {
    constexpr int kSettling = 200;
    settling_.setSingleShot(true);
    settling_.setInterval(kSettling);
    QObject::connect(&settling_, &QTimer::timeout, [this] {
        if (!isVisible()) appear();
        checkPlace();
    });
    QObject::connect(this, &QWindow::windowStateChanged, [this] { noticePlace(); });
    QObject::connect(&fading_, &QVariantAnimation::valueChanged,
                     [this](const QVariant& opacity) { setOpacity(opacity.toDouble()); });
    QObject::connect(&fading_, &QVariantAnimation::finished, [this] {
        if (!how_.visible) hide();
        if (ending_) deleteLater();
    });
}

void Frame::stand(const TopLevel& how, QWindow* owner) {
    const TopLevel before = std::exchange(how_, how);
    const bool isNew = !handle();
    const bool placed = isNew || how.placings != before.placings;
    // Until the program places it anew, the window stays where the desktop has put it.
    if (!placed) std::tie(how_.place, how_.extent) = std::tie(before.place, before.extent);

    if (isNew || kindOf(how) != kindOf(before)) setFlags(kindOf(how));
    if (transientParent() != owner) setTransientParent(owner);
    if (how.title != before.title) setTitle(QString::fromStdU16String(how.title));
    if (how.icon != before.icon) setIcon(toQt(how.icon));
    if (how.outline != before.outline) followOutline();
    if (placed) place();
    if (how.visible != before.visible) {
        how.visible ? appear() : disappear();
    } else if (how.alpha != before.alpha) {
        setOpacity(fullOpacity());
    }
}

void Frame::followOutline() {
    edgeSize_ = {};
    // A window gets its outline when it is known whether it can be translucent.
    if (!handle()) return;
    const QRegion outline = how_.outline ? tovan::toQt(*how_.outline) : QRegion();
    // A window manager that composes windows keeps the shape that it was told last, and would cut
    // off what grows later. It finds none: a translucent window is painted in its outline.
    if (!translucent_ || !isXDisplay()) return setMask(outline);
    limitInput(static_cast<std::uint32_t>(winId()), outline, devicePixelRatio());
}

bool Frame::awaitsOwner() const {
    const auto* const owner = static_cast<const Frame*>(transientParent());
    return owner && owner->how_.visible && !owner->how_.place.empty() && !owner->isVisible();
}

void Frame::appear() {
    if (!how_.visible || picture_->empty() || awaitsOwner()) return;
    fading_.stop();
    if (!handle()) {
        // A frame of the program's own drawing may get its outline later.
        translucent_ = !how_.captioned && hasCompositor();
        QSurfaceFormat format;
        format.setAlphaBufferSize(translucent_ ? 8 : 0);
        setFormat(format);
        create();
        followOutline();
    }
    const bool fades = how_.fade && canFade();
    setOpacity(fades ? 0 : fullOpacity());
    // Qt leaves the hint as it was when the user restores a window that the program has minimised.
    if (handle())
        setInitialState(static_cast<std::uint32_t>(winId()), how_.extent == SizeKind::minimized);
    mapWindow();
    if (fades) fade(0, fullOpacity());
    for (QWindow* window : QGuiApplication::topLevelWindows()) {
        if (window->transientParent() == this && !window->isVisible())
            static_cast<Frame*>(window)->appear();
    }
}

void Frame::mapWindow() {
    const bool staysBehind = server_.isUserElsewhere();
    // Otherwise window managers give the keyboard to whatever is new.
    setProperty("_q_showWithoutActivating", !server_.wantsKeyboard(*this) || staysBehind);
    // show() would take away that it is maximised.
    const auto map = [this] { setVisible(true); };
    if (!staysBehind || how_.passive) return map();
    // Without its owner it counts as a window of its own.
    const bool isDialog = transientParent() && transientParent()->isVisible();
    mapBehind(static_cast<std::uint32_t>(winId()), isDialog, server_.lastUse(), map);
}

void Frame::disappear() {
    fading_.stop();
    if (isVisible() && how_.fade && canFade()) return fade(opacity(), 0);
    hide();
}

void Frame::fade(double from, double to) {
    fading_.setStartValue(from);
    fading_.setEndValue(to);
    fading_.setDuration(static_cast<int>(how_.fade));
    fading_.start();
}

void Frame::setModal(bool modal) {
    // Not Qt's own modality, which cannot change while a window is shown. The window manager
    // forgets the mark of a window that is hidden.
    modal = modal && isExposed();
    if (std::exchange(modal_, modal) != modal && isVisible())
        markState(static_cast<std::uint32_t>(winId()), "_NET_WM_STATE_MODAL", modal);
}

void Frame::setCalling(bool calls) {
    // Openbox crashes when a window goes away whose mark has just been taken back and set again.
    if (!isVisible() || std::exchange(calling_, calls) == calls) return;
    markState(static_cast<std::uint32_t>(winId()), "_NET_WM_STATE_DEMANDS_ATTENTION", calls);
}

void Frame::hideEvent(QHideEvent*) {
    // The window manager forgets the mark.
    calling_ = false;
}

void Frame::exposeEvent(QExposeEvent*) {
    if (isExposed()) server_.appeared(*this);
}

void Frame::screenChanged() {
    checkPlace();
    deliver(AppearanceEvent{window_});
}

void Frame::end() {
    ending_ = true;
    const bool fadesAway = !how_.visible && fading_.state() == QAbstractAnimation::Running;
    if (!fadesAway) deleteLater();
}

}  // namespace tovan::display
