#include "launcher/controls/digit_edit.h"

#include <algorithm>
#include <limits>

#include "platform/base/format.h"
#include "platform/controls/edit.h"
#include "platform/window/input.h"

namespace tovan::launcher {
namespace {

bool isDigit(char16_t character) {
    return character >= u'0' && character <= u'9';
}

/// Digits of full width become ordinary ones.
char16_t narrowed(char16_t character) {
    const bool isWide = character >= u'０' && character <= u'９';
    return isWide ? static_cast<char16_t>(character - u'０' + u'0') : character;
}

/// 0 for what is no number. Numbers too long for a field end at its limits all the same.
std::int64_t ParseInteger(std::u16string_view text) {
    constexpr std::int64_t kEnough = std::int64_t{1} << 40;
    std::u16string plain(text);
    std::erase(plain, u' ');
    const bool negative = plain.starts_with(u'-');
    if (negative || plain.starts_with(u'+')) plain.erase(0, 1);
    if (!std::ranges::all_of(plain, isDigit)) return 0;
    std::int64_t number = 0;
    for (const char16_t digit : plain) number = std::min(number * 10 + (digit - u'0'), kEnough);
    return negative ? -number : number;
}

std::u16string written(std::int64_t number) {
    return format(u"%d", number);
}

}  // namespace

const MessageMap& DigitEdit::messages() const {
    static const MessageMap map{
        on<WM_KILLFOCUS>(&DigitEdit::OnKillFocus),
        on<WM_KEYDOWN>(&DigitEdit::OnKeyDown),
        on<WM_CHAR>(&DigitEdit::OnChar),
        on<WM_CONTEXTMENU>(&DigitEdit::OnContextMenu),
    };
    return map;
}

int DigitEdit::limited(std::int64_t value) const {
    using Limits = std::numeric_limits<int>;
    return static_cast<int>(std::clamp<std::int64_t>(value, hasRange_ ? minimum_ : Limits::min(),
                                                     hasRange_ ? maximum_ : Limits::max()));
}

int DigitEdit::GetValue() const {
    return limited(ParseInteger(GetWindowText(hwnd())));
}

int DigitEdit::ValueFromText(std::u16string_view text) const {
    return static_cast<int>(std::clamp<std::int64_t>(ParseInteger(text), minimum_, maximum_));
}

void DigitEdit::SetRange(int minimum, int maximum) {
    minimum_ = minimum;
    maximum_ = std::max(minimum, maximum);
}

void DigitEdit::SetValue(std::int64_t value) {
    const int allowed = limited(value);
    if (allowed != value) MessageBeep(Beep::warning);
    show(written(allowed), Edit(hwnd()).selection().end);
}

void DigitEdit::show(std::u16string_view text, std::size_t caret) {
    SetWindowText(hwnd(), text);
    const int place = static_cast<int>(std::min(caret, text.size()));
    Edit(hwnd()).select(place, place);
    SendMessage(hwnd(), EM_SCROLLCARET);
}

void DigitEdit::remove(TextRange part) {
    std::u16string rest = GetWindowText(hwnd());
    rest.erase(part.begin, part.length());
    show(rest.empty() ? rest : written(ParseInteger(rest)), part.begin);
}

void DigitEdit::type(char16_t digit) {
    const TextRange chosen = Edit(hwnd()).selection();
    std::u16string text = GetWindowText(hwnd());
    text.replace(chosen.begin, chosen.length(), 1, digit);
    const std::int64_t number = ParseInteger(text);
    const bool canGrow = number < minimum_ && number * 10 <= maximum_;
    const bool fits = limited(number) == number || canGrow;
    if (!fits || text.size() > written(maximum_).size()) return MessageBeep(Beep::warning);
    show(written(number), chosen.begin + 1);
}

Answer DigitEdit::OnKillFocus() {
    const std::u16string text = GetWindowText(hwnd());
    if (const std::int64_t number = ParseInteger(text); text != written(limited(number))) {
        SetValue(number);
    }
    return passOn();
}

Answer DigitEdit::OnKeyDown(int key, LPARAM) {
    const TextRange chosen = Edit(hwnd()).selection();
    const std::size_t length = GetWindowText(hwnd()).size();
    switch (key) {
        case VK_UP:
            SetValue(std::int64_t{GetValue()} + 1);
            return 0;
        case VK_DOWN:
            SetValue(std::int64_t{GetValue()} - 1);
            return 0;
        case VK_INSERT:
            return 0;
        case VK_DELETE:
            if (!chosen.empty()) {
                remove(chosen);
            } else if (chosen.end < length) {
                remove({chosen.end, chosen.end + 1});
            }
            return 0;
        default:
            return passOn();
    }
}

void DigitEdit::OnChar(char16_t character) {
    const TextRange chosen = Edit(hwnd()).selection();
    if (const char16_t digit = narrowed(character); isDigit(digit)) {
        type(digit);
    } else if (character == VK_BACK && !chosen.empty()) {
        remove(chosen);
    } else if (character == VK_BACK && chosen.begin > 0) {
        remove({chosen.begin - 1, chosen.begin});
    } else if (character == VK_BACK) {
        MessageBeep(Beep::warning);
    }
}

}  // namespace tovan::launcher
