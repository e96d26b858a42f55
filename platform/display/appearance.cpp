/*
 * Reads the screens and the desktop's colour settings into the suite's own terms. The constructor
 * takes both once. Later changes of the screens start a timer, whose end calls readScreen() and,
 * if that finds news, changed_(). The colours are not followed. origin_ links the two systems of
 * coordinates and has to be current before any rectangle is converted.
 */
#include "platform/display/appearance.h"

#include <QDBusArgument>
#include <QDBusConnection>
#include <QDBusMessage>
#include <QGuiApplication>
#include <QScreen>

#include "platform/drawing/color.h"
#include "platform/drawing/scale.h"

namespace tovan::display {

namespace {

constexpr auto kService = "org.freedesktop.portal.Desktop";
constexpr auto kPath = "/org/freedesktop/portal/desktop";
constexpr auto kSettings = "org.freedesktop.portal.Settings";

/// Not every desktop has such settings, and the program's start does not wait for a slow one.
constexpr int kTimeout = 250;

constexpr auto kAppearance = "org.freedesktop.appearance";
constexpr auto kAccessibility = "org.gnome.desktop.a11y.interface";

using Settings = QMap<QString, QVariantMap>;

Settings desktopSettings() {
    QDBusMessage question = QDBusMessage::createMethodCall(kService, kPath, kSettings, "ReadAll");
    question << QStringList{kAppearance, kAccessibility};
    const QDBusMessage answer =
        QDBusConnection::sessionBus().call(question, QDBus::Block, kTimeout);
    // An error, a timeout or an empty answer gives an empty map, which wantedScheme() reads as the
    // standard scheme.
    if (answer.type() != QDBusMessage::ReplyMessage || answer.arguments().isEmpty()) return {};
    return qdbus_cast<Settings>(answer.arguments().front());
}

ColorScheme wantedScheme() {
    const Settings settings = desktopSettings();
    const QVariantMap appearance = settings.value(kAppearance);
    // Either source is enough. A missing entry turns into 0 or false and so asks for nothing.
    const bool strong = appearance.value("contrast").toUInt() == 1 ||
                        settings.value(kAccessibility).value("high-contrast").toBool();
    constexpr unsigned kPrefersDark = 1;
    const bool dark = appearance.value("color-scheme").toUInt() == kPrefersDark;
    // Dark alone changes nothing: a color-scheme of 1 without strong contrast still gives the
    // standard scheme.
    if (!strong) return ColorScheme::standard;
    return dark ? ColorScheme::highContrastDark : ColorScheme::highContrastLight;
}

}  // namespace

Appearance::Appearance(DisplayState& state, std::function<void()> changed)
    : state_(state), changed_(std::move(changed)) {
    watchScreen();
    readColors();
}

void Appearance::watchScreen() {
    // The first reading fills the state and its result is dropped, so changed_ is not called from
    // here.
    readScreen();
    screenChanges_.setSingleShot(true);
    QObject::connect(&screenChanges_, &QTimer::timeout, [this] {
        if (readScreen()) changed_();
    });
    // Starting a timer that already runs begins it anew, so a burst of signals ends in one reading
    // once the event loop is back.
    const auto noteChange = [this] { screenChanges_.start(); };
    const auto watch = [this, noteChange](const QScreen* screen) {
        // With the timer as their context these connections end together with it, and the captured
        // `this` is not used afterwards.
        for (const auto signal : {&QScreen::geometryChanged, &QScreen::availableGeometryChanged})
            QObject::connect(screen, signal, &screenChanges_, noteChange);
        QObject::connect(screen, &QScreen::logicalDotsPerInchChanged, &screenChanges_, noteChange);
    };
    for (const QScreen* screen : QGuiApplication::screens()) watch(screen);
    // A new screen needs both: its own signals are watched from here on, and the connection below
    // has the screens read again.
    QObject::connect(qGuiApp, &QGuiApplication::screenAdded, &screenChanges_, watch);
    for (const auto signal : {&QGuiApplication::primaryScreenChanged, &QGuiApplication::screenAdded,
                              &QGuiApplication::screenRemoved})
        QObject::connect(qGuiApp, signal, &screenChanges_, noteChange);
}

bool Appearance::readScreen() {
    const QScreen* screen = QGuiApplication::primaryScreen();
    if (!screen) return false;
    // Must come before the calls of toSuite(), which subtract origin_. With the main screen at
    // 1920, 0 a second one at 0, 0 gets the left edge -1920.
    const QPoint origin = std::exchange(origin_, screen->geometry().topLeft());
    const double scale = screenScale();
    setScreenScale(screen->devicePixelRatio());
    std::vector<Monitor> monitors;
    for (const QScreen* each : QGuiApplication::screens()) {
        monitors.push_back({toSuite(each->geometry()), toSuite(each->availableGeometry())});
    }
    state_.set(&DisplayState::Values::monitors, std::move(monitors));
    const QSize size = screen->size();
    const bool news =
        state_.set(&DisplayState::Values::screen,
                   Screen{{size.width(), size.height()}, toSuite(screen->availableGeometry())});
    // The main screen can move or change its scale while its size stays the same, so both are
    // compared with the values from before.
    return news || origin != origin_ || scale != screenScale();
}

/// Once: skins choose their pictures when they are loaded, and would stay behind a later change.
void Appearance::readColors() {
    // Without a session there is nobody to ask, and Qt would try to start one.
    if (qEnvironmentVariableIsSet("DBUS_SESSION_BUS_ADDRESS")) setColorScheme(wantedScheme());
}

}  // namespace tovan::display
