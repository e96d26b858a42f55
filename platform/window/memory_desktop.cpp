/*
 * Plays the display, mouse, keyboard, clipboard and clock for the window system, all in memory. An
 * action of the person becomes an event in sendMouse() or sendKey(), which deliver it and then
 * pump the thread's messages. In the other direction paint() keeps a copy of each window's
 * picture, and picture() puts the copies together. The mutex changing_ is not recursive, so it
 * must be free whenever handlers or steps run. The constructor installs the object as the desktop
 * and the destructor puts the former one back, so several of them must end in reverse order.
 */
#include "platform/window/memory_desktop.h"

#include <algorithm>
#include <utility>

#include "platform/base/time.h"
#include "platform/drawing/dc.h"
#include "platform/drawing/scale.h"
#include "platform/window/input.h"
#include "platform/window/internal/top_levels.h"
#include "platform/window/internal/window_thread.h"
#include "platform/window/keys.h"
#include "platform/window/message_loop.h"
#include "platform/window/window.h"

namespace tovan {

namespace {

constexpr LONG kTaskBar = 40;
// A FILETIME counts steps of 100 nanoseconds.
constexpr FILETIME kMillisecond = 10'000;

}  // namespace

// The task bar is taken off the bottom of the second rectangle: 1280 x 1024 leaves 1280 x 984.
MemoryDesktop::MemoryDesktop(SIZE size, double scale)
    : screen_{size, {0, 0, size.cx, size.cy - kTaskBar}}, before_(setDesktop(this)) {
    setScreenScale(scale);
}

MemoryDesktop::~MemoryDesktop() {
    if (clockStopped_) setTestTime(std::nullopt);
    setScreenScale(1);
    setDesktop(before_);
}

// What there is to see

Bitmap MemoryDesktop::picture() const {
    MemoryDC screen(screen_.size);
    screen.FillRect(RECT::at({}, screen_.size), GetSysColor(SysColor::background));
    // The list is walked backwards, so its first window is drawn last and lies on top.
    const auto windows = TopLevels::all().onScreen();
    std::scoped_lock lock(changing_);
    for (auto entry = windows.rbegin(); entry != windows.rend(); ++entry) {
        const TopLevel& how = entry->how;
        const auto shown = pictures_.find(entry->window);
        // A window that has not painted yet has no picture and leaves what is behind it visible.
        if (shown == pictures_.end()) continue;
        const auto saved = screen.save();
        if (how.outline) screen.IntersectClipRegion(how.outline->movedBy(how.place.origin()));
        screen.DrawBitmap(how.place.origin(), shown->second, how.alpha);
    }
    return screen.bitmap();
}

// Cut out of the whole screen, so whatever covers the window is in the picture too.
Bitmap MemoryDesktop::picture(HWND window) const {
    const RECT place = GetWindowRect(window);
    MemoryDC part(place.size());
    part.DrawBitmap(RECT::at({}, place.size()), picture(), place);
    return part.bitmap();
}

Cursor MemoryDesktop::cursor() const {
    std::scoped_lock lock(changing_);
    return cursor_;
}

HWND MemoryDesktop::callingWindow() const {
    std::scoped_lock lock(changing_);
    return calling_;
}

int MemoryDesktop::beeps() const {
    std::scoped_lock lock(changing_);
    return beeps_;
}

// The person

void MemoryDesktop::sendMouse(MouseEvent event) {
    // A person who looks has seen the new windows before pressing. The last press is forgotten
    // unless it was in the window that is under the mouse now.
    if (looks_ && event.kind == MouseEvent::press) {
        InputState& input = WindowThread::current().input;
        input.newcomers.clear();
        if (WindowFromPoint(mouse_) != input.lastPress.window) input.lastPress = {};
    }
    event.screen = mouse_;
    event.held = held_;
    const HWND below = TopLevels::all().at(mouse_);
    // A grab goes before a pressed button, and that before the place. Pressed in A and dragged
    // over B, the mouse still reports to A until the release.
    event.window = grab_ ? grab_ : pressed_ ? pressed_ : below;
    if (hovered_ && hovered_ != event.window) {
        deliver(MouseEvent{.kind = MouseEvent::leave, .window = hovered_, .screen = mouse_});
    }
    hovered_ = event.window;
    if (event.window) deliver(event);
    // Changed after the delivery, so that the release still goes to the window that got the press,
    // and before pump(), so that remove() can clear it if the window goes away there.
    if (event.kind == MouseEvent::press) pressed_ = event.window;
    if (event.kind == MouseEvent::release) pressed_ = {};
    MessageLoop::pump(0);
}

void MemoryDesktop::moveMouse(POINT to) {
    mouse_ = to;
    sendMouse({.kind = MouseEvent::move});
}

void MemoryDesktop::press(MouseButton button) {
    sendMouse({.kind = MouseEvent::press, .button = button});
}

void MemoryDesktop::release(MouseButton button) {
    sendMouse({.kind = MouseEvent::release, .button = button});
}

void MemoryDesktop::click(POINT at, MouseButton button) {
    moveMouse(at);
    press(button);
    release(button);
}

void MemoryDesktop::clickBlindly(POINT at) {
    looks_ = false;
    click(at);
    looks_ = true;
}

// The second click is blind, so sendMouse() leaves the newcomers and the last press as the first
// click left them.
void MemoryDesktop::doubleClick(POINT at) {
    click(at);
    clickBlindly(at);
}

void MemoryDesktop::turnWheel(int notches) {
    sendMouse({.kind = MouseEvent::wheel, .turned = notches * WHEEL_DELTA});
}

void MemoryDesktop::sendKey(int key, bool down, std::u16string_view text, bool repeats) {
    // The event carries the modifiers from before this stroke: pressing Shift itself arrives with
    // shift not yet held.
    const HeldKeys before = held_;
    if (key == VK_SHIFT) held_.shift = down;
    if (key == VK_CONTROL) held_.control = down;
    if (key == VK_MENU) held_.alt = down;
    if (looks_) WindowThread::current().input.unnoticed.reset();
    deliver(KeyEvent{activeWindow(), key, down, repeats, std::u16string(text), before});
    MessageLoop::pump(0);
}

void MemoryDesktop::pressKey(int key) {
    // A key that is already in down_ is not inserted again, which marks this press as a repeat.
    const bool repeats = !down_.insert(key).second;
    sendKey(key, true, {}, repeats);
}

void MemoryDesktop::releaseKey(int key) {
    down_.erase(key);
    sendKey(key, false);
}

// With VK_F4 and VK_MENU held, the order is Alt down, F4 down, F4 up, Alt up. Several held keys
// are released in the order they were pressed.
void MemoryDesktop::tap(int key, std::initializer_list<int> held) {
    for (const int other : held) pressKey(other);
    // Not by pressKey(): what the key opens may wait for its user within the press, and the key is
    // up by then.
    sendKey(key, true);
    sendKey(key, false);
    for (const int other : held) releaseKey(other);
}

void MemoryDesktop::type(std::u16string_view text) {
    for (std::size_t i = 0; i < text.size(); ++i) {
        // Keys are numbered by capitals, while the text keeps its case: "a" is sent as key 0x41
        // with the text "a". Shift is not pressed for a capital. A character such as "!" goes as
        // key 0 and has no release.
        const char16_t letter =
            text[i] >= u'a' && text[i] <= u'z' ? text[i] - u'a' + u'A' : text[i];
        const bool hasKey = (letter >= u'A' && letter <= u'Z') ||
                            (letter >= u'0' && letter <= u'9') || letter == u' ';
        const int key = hasKey ? letter : 0;
        sendKey(key, true, text.substr(i, 1));
        if (key) releaseKey(key);
    }
}

void MemoryDesktop::typeBlindly(std::u16string_view text) {
    looks_ = false;
    type(text);
    looks_ = true;
}

void MemoryDesktop::switchTo(HWND window) {
    // activate() clears isElsewhere_, so the flag for another program has to be set after it.
    activate(window);
    isElsewhere_ = !window;
    deliver(ActivationEvent{window});
    MessageLoop::pump(0);
}

void MemoryDesktop::copyFiles(std::vector<std::u16string> paths) {
    std::scoped_lock lock(changing_);
    clipboardText_.clear();
    clipboardFiles_ = std::move(paths);
}

// The step belongs to the calling thread; idle() on another thread passes it over.
void MemoryDesktop::then(std::function<void()> step) {
    std::scoped_lock lock(changing_);
    steps_.push_back({std::this_thread::get_id(), std::move(step)});
}

// Time

void MemoryDesktop::stopClock() {
    clockStopped_ = true;
    setTestTime(GetSystemTimeAsFileTime());
}

void MemoryDesktop::passTime(DWORD milliseconds) {
    // 1500 milliseconds move the clock by 15,000,000. The pump then handles what has become due.
    setTestTime(GetSystemTimeAsFileTime() + milliseconds * kMillisecond);
    MessageLoop::pump(0);
}

// A waiting step goes first, one for each call and in the order they were added. Without one, a
// stopped clock jumps to the time waited for. False means that neither could end the wait.
bool MemoryDesktop::idle(std::optional<DWORD> until) {
    std::unique_lock lock(changing_);
    const auto step = std::ranges::find(steps_, std::this_thread::get_id(), &Step::thread);
    if (step != steps_.end()) {
        // Taken out of the list and unlocked before it runs: the step may use functions that lock
        // changing_, or open a dialog that comes back here for the next step.
        const std::function<void()> run = std::move(step->run);
        steps_.erase(step);
        lock.unlock();
        run();
        return true;
    }
    if (!clockStopped_ || !until) return false;
    // The signed difference stays right when the tick count wraps: from 0xFFFFFFFB until 5 is 10.
    // A time already past gives zero or less, and the clock stays.
    const auto missing = static_cast<LONG>(*until - GetTickCount());
    if (missing > 0)
        setTestTime(GetSystemTimeAsFileTime() + static_cast<DWORD>(missing) * kMillisecond);
    return true;
}

// What the window system asks for

Screen MemoryDesktop::screen() const {
    return screen_;
}

// Nothing to keep here or in raise(), since picture() asks TopLevels for places and order each
// time.
void MemoryDesktop::show(HWND, const TopLevel&) {}

void MemoryDesktop::raise(HWND) {}

void MemoryDesktop::remove(HWND window) {
    std::scoped_lock lock(changing_);
    pictures_.erase(window);
    // A closed window must not keep a role, or later input would be addressed to it.
    for (HWND* role : {&active_, &calling_, &grab_, &pressed_, &hovered_}) {
        if (*role == window) *role = {};
    }
}

void MemoryDesktop::paint(HWND window, const Bitmap& picture, const Region& changed) {
    std::scoped_lock lock(changing_);
    Bitmap& own = pictures_[window];
    // The first paint and a change of size start with a new bitmap, so the old content is not
    // carried over.
    if (!own || own.size() != picture.size()) own = Bitmap::createForScreen(picture.size());
    // Only what is said to have changed, as on a display: what is forgotten there is missing here.
    MemoryDC copy(own);
    copy.IntersectClipRegion(changed);
    copy.BitBlt(RECT::at({}, picture.size()), MemoryDC(picture), {});
}

void MemoryDesktop::activate(HWND window) {
    std::scoped_lock lock(changing_);
    active_ = window;
    calling_ = {};
    isElsewhere_ = false;
}

void MemoryDesktop::callAttention(HWND window) {
    std::scoped_lock lock(changing_);
    calling_ = window;
}

HWND MemoryDesktop::activeWindow() const {
    std::scoped_lock lock(changing_);
    return active_;
}

bool MemoryDesktop::isUserElsewhere() const {
    std::scoped_lock lock(changing_);
    return isElsewhere_;
}

void MemoryDesktop::grabMouse(HWND window) {
    std::scoped_lock lock(changing_);
    grab_ = window;
}

void MemoryDesktop::setCursor(const Cursor& cursor) {
    std::scoped_lock lock(changing_);
    cursor_ = cursor;
}

std::u16string MemoryDesktop::clipboardText() const {
    std::scoped_lock lock(changing_);
    return clipboardText_;
}

// The clipboard holds text or files, not both; copyFiles() clears the text in turn.
void MemoryDesktop::setClipboardText(std::u16string_view text) {
    std::scoped_lock lock(changing_);
    clipboardText_ = text;
    clipboardFiles_.clear();
}

std::vector<std::u16string> MemoryDesktop::clipboardFiles() const {
    std::scoped_lock lock(changing_);
    return clipboardFiles_;
}

void MemoryDesktop::beep() {
    std::scoped_lock lock(changing_);
    ++beeps_;
}

}  // namespace tovan
