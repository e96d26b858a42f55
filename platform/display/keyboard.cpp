/*
 * Translates Qt's keys, buttons and modifiers into virtual keys, text and flags for the window
 * system. toKeyEvent puts a stroke together: numberOf finds the key, and textOf what it writes.
 * numberOf goes from the sure to the less sure: the number pad, named keys, Latin letters and
 * digits, function keys, then the key's place on the keyboard, and signs last. A key that none of
 * these knows gets 0.
 */
#include "platform/display/keyboard.h"

#include <algorithm>
#include <string_view>

#include "platform/window/keys.h"

namespace tovan::display {

namespace {

struct Key {
    int qt;
    int number;
};

// Several Qt keys may share one number: Qt tells Shift+Tab as Key_Backtab, which is still VK_TAB
// here, with Shift held.
constexpr Key kKeys[] = {
    {Qt::Key_Backspace, VK_BACK},   {Qt::Key_Tab, VK_TAB},       {Qt::Key_Backtab, VK_TAB},
    {Qt::Key_Return, VK_RETURN},    {Qt::Key_Enter, VK_RETURN},  {Qt::Key_Shift, VK_SHIFT},
    {Qt::Key_Control, VK_CONTROL},  {Qt::Key_Alt, VK_MENU},      {Qt::Key_Pause, VK_PAUSE},
    {Qt::Key_CapsLock, VK_CAPITAL}, {Qt::Key_Escape, VK_ESCAPE}, {Qt::Key_Space, VK_SPACE},
    {Qt::Key_PageUp, VK_PRIOR},     {Qt::Key_PageDown, VK_NEXT}, {Qt::Key_End, VK_END},
    {Qt::Key_Home, VK_HOME},        {Qt::Key_Left, VK_LEFT},     {Qt::Key_Up, VK_UP},
    {Qt::Key_Right, VK_RIGHT},      {Qt::Key_Down, VK_DOWN},     {Qt::Key_Insert, VK_INSERT},
    {Qt::Key_Delete, VK_DELETE},    {Qt::Key_Menu, VK_APPS},
};

// Sought after the place. Where Shift and the key at place 10 write a plus, the key is therefore 1
// and not VK_OEM_PLUS.
constexpr Key kSigns[] = {{Qt::Key_Plus, VK_OEM_PLUS}, {Qt::Key_Minus, VK_OEM_MINUS}};

// The pad's decimal key writes a period or a comma depending on the language, and is the same key
// either way.
constexpr Key kNumberPad[] = {
    {Qt::Key_Asterisk, VK_MULTIPLY}, {Qt::Key_Plus, VK_ADD},      {Qt::Key_Minus, VK_SUBTRACT},
    {Qt::Key_Period, VK_DECIMAL},    {Qt::Key_Comma, VK_DECIMAL}, {Qt::Key_Slash, VK_DIVIDE},
};

/// What an English keyboard has at the places from kFirstPlace on. Some keyboards write digits only
/// with Shift, and others have no Latin letters, but programs want the same keys for their
/// commands.
constexpr std::string_view kPlaces = "1234567890    QWERTYUIOP    ASDFGHJKL     ZXCVBNM";
// Place 10 is the 1, and place 24 has index 14, the Q. The blanks in kPlaces stand for keys
// without an entry and keep the rest in step.
constexpr std::uint32_t kFirstPlace = 10;

int keyAtPlace(std::uint32_t place, int key) {
    // A place below 10 wraps around to a huge index and so falls outside kPlaces, like one past
    // its end.
    const std::uint32_t index = place - kFirstPlace;
    const char english = index < kPlaces.size() ? kPlaces[index] : ' ';
    // Beyond ASCII, but below Key_Escape, where Qt's keys without a character begin.
    const bool foreignLetter = key > 0x7F && key < Qt::Key_Escape;
    // The blank and the digits sort up to '9' and are returned whatever the key writes: an
    // ampersand at place 10 gives 1. An English letter is returned only for a foreign one, so a
    // Cyrillic letter at place 24 gives Q, but a comma at the place of M gives a blank.
    return english <= '9' || foreignLetter ? english : ' ';
}

template <std::size_t count>
int find(const Key (&keys)[count], int key) {
    const auto found = std::ranges::find(keys, key, &Key::qt);
    return found == std::end(keys) ? 0 : found->number;
}

int numberOf(const QKeyEvent& event) {
    const int key = event.key();
    const bool digit = key >= Qt::Key_0 && key <= Qt::Key_9;
    // The pad comes first because its digits and signs have numbers of their own: its 5 is
    // VK_NUMPAD0 + 5. Its Enter and arrows are not in kNumberPad and go on to kKeys.
    if (event.modifiers() & Qt::KeypadModifier) {
        if (digit) return VK_NUMPAD0 + key - Qt::Key_0;
        if (const int number = find(kNumberPad, key)) return number;
    }
    if (const int number = find(kKeys, key)) return number;
    // Qt's codes for these are the virtual keys already. Latin letters are settled here, before
    // the place is asked, so they follow the user's own layout.
    if (digit || (key >= Qt::Key_A && key <= Qt::Key_Z)) return key;
    if (key >= Qt::Key_F1 && key <= Qt::Key_F24) return VK_F1 + key - Qt::Key_F1;
    const int english = keyAtPlace(event.nativeScanCode(), key);
    return english == ' ' ? find(kSigns, key) : english;
}

/// What a key writes on its own: control characters follow from the key.
std::u16string textOf(const QKeyEvent& event) {
    const bool command = event.modifiers() & (Qt::ControlModifier | Qt::AltModifier);
    const auto characters = event.text().toUcs4();
    // Only the first character decides. It is taken as UCS-4, since one beyond 16 bits would
    // otherwise be half a pair.
    const bool writes = !command && !characters.isEmpty() && QChar::isPrint(characters.front());
    return writes ? event.text().toStdU16String() : std::u16string();
}

}  // namespace

HeldKeys heldKeys(Qt::KeyboardModifiers modifiers) {
    return {(modifiers & Qt::ShiftModifier) != 0, (modifiers & Qt::ControlModifier) != 0,
            (modifiers & Qt::AltModifier) != 0};
}

// Alt is left out, as mouse messages have no flag for it.
DWORD heldKeys(Qt::MouseButtons buttons, Qt::KeyboardModifiers modifiers) {
    DWORD held = 0;
    const auto add = [&](bool down, DWORD flag) { held |= down ? flag : 0; };
    add(buttons & Qt::LeftButton, MK_LBUTTON);
    add(buttons & Qt::RightButton, MK_RBUTTON);
    add(buttons & Qt::MiddleButton, MK_MBUTTON);
    add(modifiers & Qt::ShiftModifier, MK_SHIFT);
    add(modifiers & Qt::ControlModifier, MK_CONTROL);
    return held;
}

// A release has the same key as its press but no text, so that nothing is written twice.
KeyEvent toKeyEvent(const QKeyEvent& event, HWND window) {
    // The plain event has the keys that were held before this one.
    const auto before = static_cast<const QInputEvent&>(event).modifiers();
    const bool down = event.type() == QEvent::KeyPress;
    return {.window = window,
            .key = numberOf(event),
            .down = down,
            .repeats = event.isAutoRepeat(),
            .text = down ? textOf(event) : std::u16string(),
            .held = heldKeys(before)};
}

}  // namespace tovan::display
