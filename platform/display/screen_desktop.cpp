/*
 * Carries the program's calls over to Qt's thread. What changes the display is queued by leave and
 * done in the order of the calls; what asks about it is answered at once from DisplayState.
 * Pictures take a shorter way: paint writes into a ShownPicture that both sides share, and queues
 * a refresh only when none is due. Reading the clipboard is the exception, as fetch queues the
 * reading and waits for the result.
 */
#include "platform/display/screen_desktop.h"

#include <QGuiApplication>
#include <future>

#include "platform/display/x_display.h"
#include "platform/system/path_list.h"

namespace tovan::display {

namespace {

Qt::CursorShape toQt(const Cursor& cursor) {
    struct Shape {
        SystemCursor cursor;
        Qt::CursorShape shape;
    };
    constexpr Shape kShapes[] = {
        {SystemCursor::arrow, Qt::ArrowCursor},
        {SystemCursor::ibeam, Qt::IBeamCursor},
        {SystemCursor::wait, Qt::WaitCursor},
        {SystemCursor::cross, Qt::CrossCursor},
        {SystemCursor::upArrow, Qt::UpArrowCursor},
        {SystemCursor::sizeNWSE, Qt::SizeFDiagCursor},
        {SystemCursor::sizeNESW, Qt::SizeBDiagCursor},
        {SystemCursor::sizeWE, Qt::SizeHorCursor},
        {SystemCursor::sizeNS, Qt::SizeVerCursor},
        {SystemCursor::sizeAll, Qt::SizeAllCursor},
        {SystemCursor::no, Qt::ForbiddenCursor},
        {SystemCursor::hand, Qt::PointingHandCursor},
        {SystemCursor::appStarting, Qt::BusyCursor},
    };
    // No cursor means a hidden pointer, not the arrow.
    if (!cursor) return Qt::BlankCursor;
    // A shape that programs can use needs its row in kShapes, as the search counts on finding one.
    return std::ranges::find(kShapes, cursor.shape(), &Shape::cursor)->shape;
}

}  // namespace

// The work is queued even if the caller is on Qt's thread already, so it runs after the caller has
// gone on. It must own what it needs, which is why the callers capture by value.
void ScreenDesktop::leave(std::function<void(DisplayServer&)> work) {
    QMetaObject::invokeMethod(
        qGuiApp, [this, work = std::move(work)] { work(server_); }, Qt::QueuedConnection);
}

// Makes the picture at the first call for a window, whether that comes from show or from paint, so
// both use the same one. The lock guards the map; the picture has its own.
std::shared_ptr<ShownPicture> ScreenDesktop::pictureOf(HWND window) {
    std::scoped_lock lock(changing_);
    auto& picture = pictures_[window];
    if (!picture) picture = std::make_shared<ShownPicture>();
    return picture;
}

Screen ScreenDesktop::screen() const {
    return state_.get(&DisplayState::Values::screen);
}

void ScreenDesktop::show(HWND window, const TopLevel& how) {
    // The picture is looked up here, on the caller's thread, and the work holds a share of it, so
    // it stays alive even if remove drops it from the map meanwhile.
    leave([window, how, picture = pictureOf(window)](DisplayServer& server) {
        server.show(window, how, picture);
    });
}

void ScreenDesktop::remove(HWND window) {
    {
        // Locked just for the map. If the handle is used again later, pictureOf starts it with a
        // fresh picture.
        std::scoped_lock lock(changing_);
        pictures_.erase(window);
    }
    leave([window](DisplayServer& server) { server.remove(window); });
}

void ScreenDesktop::raise(HWND window) {
    leave([window](DisplayServer& server) { server.raise(window); });
}

void ScreenDesktop::paint(HWND window, const Bitmap& picture, const Region& changed) {
    // put says whether the display had no changes waiting. Three paints before the display takes
    // them lead to one refresh, which finds the changes of all three.
    const bool news = pictureOf(window)->put(picture, changed);
    if (news) leave([window](DisplayServer& server) { server.refresh(window); });
}

void ScreenDesktop::activate(HWND window) {
    // Set before the display acts, so that activeWindow gives this window right after the call.
    // The display may still correct it when it gets to the work.
    state_.set(&DisplayState::Values::active, window);
    leave([window](DisplayServer& server) { server.activate(window); });
}

void ScreenDesktop::activateForUser(HWND window) {
    // Cleared at once, so that an activate that follows is not turned down because the user was
    // elsewhere.
    state_.set(&DisplayState::Values::isUserElsewhere, false);
    leave([window](DisplayServer& server) { server.activateForUser(window); });
}

void ScreenDesktop::callAttention(HWND window) {
    leave([window](DisplayServer& server) { server.callAttention(window); });
}

HWND ScreenDesktop::activeWindow() const {
    return state_.get(&DisplayState::Values::active);
}

bool ScreenDesktop::isUserElsewhere() const {
    return state_.get(&DisplayState::Values::isUserElsewhere);
}

void ScreenDesktop::grabMouse(HWND window) {
    leave([window](DisplayServer& server) { server.grabMouse(window); });
}

bool ScreenDesktop::drag(HWND window, int part, SIZE least, SIZE most) {
    // With false nothing has been queued, and the caller has to move or size the window itself.
    if (!state_.get(&DisplayState::Values::dragsFrames)) return false;
    leave([=](DisplayServer& server) { server.drag(window, part, least, most); });
    return true;
}

void ScreenDesktop::setCursor(const Cursor& cursor) {
    leave([shape = toQt(cursor)](DisplayServer&) {
        // The same over all windows, as the program's windows have agreed on it already.
        if (QGuiApplication::overrideCursor()) {
            // Qt keeps override cursors on a stack. Changing the top one keeps it at a single
            // entry, where setting would add one with each call.
            QGuiApplication::changeOverrideCursor(shape);
        } else {
            QGuiApplication::setOverrideCursor(shape);
        }
    });
}

// Must not be called on Qt's thread, which would wait for a task that it has to run itself. Empty
// data comes back when the clipboard has none or the display is lost.
ForeignData ScreenDesktop::fetch(QClipboard::Mode which) const {
    // Shared, because a packaged task cannot be copied, and because the queued call may outlive a
    // caller that has given up.
    const auto reading = std::make_shared<std::packaged_task<ForeignData()>>([which] {
        const QMimeData* data = QGuiApplication::clipboard()->mimeData(which);
        return data ? ForeignData::read(*data) : ForeignData();
    });
    std::future<ForeignData> read = reading->get_future();
    QMetaObject::invokeMethod(
        qGuiApp, [reading] { (*reading)(); }, Qt::QueuedConnection);
    constexpr std::chrono::milliseconds kPollInterval(100);
    // Once the display is lost its thread may never run the task, so the wait is broken off every
    // 100 ms to look for that.
    while (read.wait_for(kPollInterval) != std::future_status::ready) {
        if (state_.get(&DisplayState::Values::lost)) return {};
    }
    return read.get();
}

std::u16string ScreenDesktop::clipboardText() const {
    return fetch(QClipboard::Clipboard).text;
}

std::vector<std::u16string> ScreenDesktop::clipboardFiles() const {
    return fromHostPaths(fetch(QClipboard::Clipboard).hostPaths);
}

void ScreenDesktop::setClipboardText(std::u16string_view text) {
    // The view may end with the call, so the text is copied before the work is queued.
    leave([text = QStringView(text).toString()](DisplayServer&) {
        QGuiApplication::clipboard()->setText(text);
    });
}

std::u16string ScreenDesktop::primarySelection() const {
    return fetch(QClipboard::Selection).text;
}

void ScreenDesktop::setPrimarySelection(std::u16string_view text) {
    leave([text = QStringView(text).toString()](DisplayServer&) {
        QGuiApplication::clipboard()->setText(text, QClipboard::Selection);
    });
}

std::vector<Monitor> ScreenDesktop::monitors() const {
    return state_.get(&DisplayState::Values::monitors);
}

void ScreenDesktop::setLeastSize(HWND window, SIZE least) {
    leave([=](DisplayServer& server) { server.setLeastSize(window, least); });
}

// Queued like the rest, although it needs no server, so that the bell rings on Qt's thread.
void ScreenDesktop::beep() {
    leave([](DisplayServer&) { ringBell(); });
}

void ScreenDesktop::setCaret(const std::optional<RECT>& caret) {
    leave([caret](DisplayServer& server) { server.setCaret(caret); });
}

}  // namespace tovan::display
