#include "platform/window/input.h"
#include "platform/window/internal/activation.h"
#include "platform/window/internal/event_messages.h"
#include "platform/window/message_loop.h"
#include "platform/window/messages.h"
#include "platform/window/window.h"

namespace tovan {

namespace {

constexpr BYTE kDown = 0x80;
constexpr BYTE kSwitchedOn = 0x01;

/// The stroke's details in the second parameter; what it writes stands in the upper half.
constexpr LPARAM kOnce = 1;
constexpr LPARAM kWithAlt = 1 << 29;
constexpr LPARAM kRepeats = 1 << 30;
constexpr LPARAM kReleased = LPARAM(1) << 31;
constexpr int kText = 32;

bool isDown(const InputState& input, int key) {
    return (input.keys[static_cast<BYTE>(key)] & kDown) != 0;
}

/// Nobody types into what is not on the screen: its frame hears the keys instead.
HWND keyboardTarget(const InputState& input) {
    for (const HWND target : {input.focus, input.active}) {
        const WindowData* const window = WindowThread::ownWindow(target);
        if (window && window->shown()) return window->takesInput() ? target : HWND();
    }
    return {};
}

bool isWriting(HWND target, const KeyEvent& event) {
    return event.text >= u" " && SendMessage(target, WM_GETDLGCODE) & DLGC_WANTCHARS;
}

/// Text without a key comes as characters, one after another.
std::optional<MSG> textMessage(WindowThread& thread, KeyEvent event) {
    const HWND target = keyboardTarget(thread.input);
    if (!target || event.text.empty() || isBlind(thread.input, event)) return std::nullopt;
    thread.input.typed = GetTickCount();
    const char16_t character = event.text.front();
    event.text.erase(0, 1);
    if (!event.text.empty()) thread.queue().putBack(event);
    return MSG{target, WM_CHAR, character, kOnce};
}

/// What the keys write that write the same on every keyboard.
char16_t plainCharacterOf(int key, const InputState& input) {
    const bool isLetter = key >= 'A' && key <= 'Z';
    if (isLetter && isDown(input, VK_CONTROL)) return static_cast<char16_t>(key - 'A' + 1);
    if (isLetter) {
        const bool capital =
            isDown(input, VK_SHIFT) != ((input.keys[VK_CAPITAL] & kSwitchedOn) != 0);
        return static_cast<char16_t>(capital ? key : key - 'A' + 'a');
    }
    const bool writesItself = (key >= '0' && key <= '9') || key == VK_SPACE || key == VK_BACK ||
                              key == VK_TAB || key == VK_RETURN || key == VK_ESCAPE;
    return writesItself ? static_cast<char16_t>(key) : u'\0';
}

}  // namespace

void noteHeldKeys(InputState& input, const HeldKeys& held) {
    const auto note = [&](int key, bool down) {
        input.keys[key] = static_cast<BYTE>((input.keys[key] & kSwitchedOn) | (down ? kDown : 0));
    };
    note(VK_SHIFT, held.shift);
    note(VK_CONTROL, held.control);
    note(VK_MENU, held.alt);
}

std::optional<MSG> keyMessage(WindowThread& thread, const KeyEvent& event) {
    if (event.key == 0) return textMessage(thread, event);
    InputState& input = thread.input;
    noteHeldKeys(input, event.held);
    BYTE& state = input.keys[static_cast<BYTE>(event.key)];
    const bool wasDown = (state & kDown) != 0;
    if (event.down && !wasDown) state ^= kSwitchedOn;
    state = static_cast<BYTE>((state & kSwitchedOn) | (event.down ? kDown : 0));

    const HWND target = keyboardTarget(input);
    if (!target || isBlind(input, event)) return std::nullopt;
    if (event.down && !isModifier(event.key)) {
        input.typed = GetTickCount();
        input.acted = isWriting(target, event) ? std::nullopt : std::optional(input.typed);
    }
    const bool alt = isDown(input, VK_MENU) && !isDown(input, VK_CONTROL);
    const bool system = alt || event.key == VK_F10 || event.key == VK_MENU;
    LPARAM details = kOnce | (alt ? kWithAlt : 0) | (event.repeats ? kRepeats : 0);
    if (!event.down) details |= kReleased;
    for (std::size_t i = 0; i < event.text.size() && i < 2; ++i) {
        details |= static_cast<LPARAM>(event.text[i]) << (kText + 16 * i);
    }
    const UINT press = system ? WM_SYSKEYDOWN : WM_KEYDOWN;
    const UINT release = system ? WM_SYSKEYUP : WM_KEYUP;
    return MSG{target, event.down ? press : release, static_cast<WPARAM>(event.key), details};
}

bool isRepeated(const MSG& keyMessage) {
    return (keyMessage.lparam & kRepeats) != 0;
}

std::u16string charactersOf(const MSG& keyMessage) {
    std::u16string text;
    for (auto rest = static_cast<std::uintptr_t>(keyMessage.lparam) >> kText; rest; rest >>= 16) {
        text += static_cast<char16_t>(rest);
    }
    if (!text.empty()) return text;
    const char16_t plain =
        plainCharacterOf(static_cast<int>(keyMessage.wparam), WindowThread::current().input);
    return plain ? std::u16string(1, plain) : std::u16string();
}

std::int16_t GetKeyState(int key) {
    const BYTE state = WindowThread::current().input.keys[static_cast<BYTE>(key)];
    return static_cast<std::int16_t>((state & kDown ? 0x8000 : 0) | (state & kSwitchedOn));
}

}  // namespace tovan
