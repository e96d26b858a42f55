#include <unicode/uchar.h>

#include <algorithm>
#include <array>
#include <utility>
#include <vector>

#include "platform/base/format.h"
#include "platform/base/locale.h"
#include "platform/base/text.h"
#include "platform/controls/control.h"
#include "platform/controls/date_picker.h"
#include "platform/controls/look.h"
#include "platform/window/input.h"
#include "platform/window/keys.h"

namespace tovan {
namespace {

constexpr LONG kPadding = 8;
constexpr LONG kArrowsWidth = 24;
constexpr LONG kSeparatorWidth = 7;

struct Field {
    enum class Form { number, hourOfHalf, half };

    WORD SYSTEMTIME::*part;
    int digits;
    int lowest;
    int highest;
    /// Stands before it.
    char16_t separator = u'-';
    Form form = Form::number;
};

constexpr WORD kNoon = 12;

/// What the user calls the halves of the day, such as "AM" and "PM". Both are empty for who counts
/// the hours through.
using Halves = std::array<std::u16string, 2>;

Halves usersHalves() {
    Halves halves;
    for (WORD half = 0; half < 2; ++half) {
        std::u16string& name = halves[half];
        name = GetTimeFormat(
            {.year = 2033, .month = 11, .day = 22, .hour = static_cast<WORD>(half * kNoon)});
        std::erase_if(
            name, [](char16_t each) { return u_isdigit(each) || isSpace(each) || each == u':'; });
    }
    return halves[0] == halves[1] ? Halves() : halves;
}

/// In the order that is read off a date whose parts all differ.
std::vector<Field> usersDateFields() {
    std::vector<Field> fields{{&SYSTEMTIME::day, 2, 1, 31},
                              {&SYSTEMTIME::month, 2, 1, 12},
                              {&SYSTEMTIME::year, 4, 1601, 9999}};
    const SYSTEMTIME sample{.year = 2033, .month = 11, .day = 22};
    const std::u16string text = GetDateFormat(sample);
    std::ranges::sort(fields, {}, [&](const Field& field) {
        return text.find(format(u"%d", sample.*field.part));
    });
    if (const std::size_t at = text.find_first_of(u"./-"); at != text.npos) {
        for (Field& field : fields) field.separator = text[at];
    }
    return fields;
}

class DatePickerControl final : public Control {
  public:
    explicit DatePickerControl(HWND window) : Control(window) {
        if (!has(kDateWithTime)) return;
        using enum Field::Form;
        const bool hasHalves = !halves_[0].empty();
        fields_.push_back({&SYSTEMTIME::hour, 2, 0, 23, u' ', hasHalves ? hourOfHalf : number});
        fields_.push_back({&SYSTEMTIME::minute, 2, 0, 59, u':'});
        if (hasHalves) fields_.push_back({&SYSTEMTIME::hour, 0, 0, 23, u' ', half});
    }

  private:
    const MessageMap& messages() const override;
    void paint(DC& dc) override;

    SYSTEMTIME date() const { return date_; }
    bool setDate(const SYSTEMTIME& date);
    LRESULT wantedKeys() const { return DLGC_WANTARROWS | DLGC_WANTCHARS; }
    void press(unsigned keys, POINT point);
    Answer pressKey(int key);
    void type(char16_t character);
    Answer focusLeft();

    std::u16string textOf(const Field& field) const;
    RECT fieldRect(int field) const;
    RECT arrowsRect() const;
    void goTo(int field);
    void step(int delta);
    void change(int value);

    const Halves halves_ = usersHalves();
    std::vector<Field> fields_ = usersDateFields();
    SYSTEMTIME date_ = GetLocalTime();
    int current_ = 0;
    /// Digits that don't fill the current field yet.
    std::u16string typed_;
};

const ControlClass<DatePickerControl> kDatePickerClass({.className = u"SysDateTimePick32",
                                                        .style = CS_HREDRAW | CS_VREDRAW});

const MessageMap& DatePickerControl::messages() const {
    static const MessageMap map(
        {
            onRequest(DTM_GETSYSTEMTIME, &DatePickerControl::date),
            onRequest(DTM_SETSYSTEMTIME, &DatePickerControl::setDate),
            on<WM_GETDLGCODE>(&DatePickerControl::wantedKeys),
            on<WM_LBUTTONDOWN>(&DatePickerControl::press),
            on<WM_KEYDOWN>(&DatePickerControl::pressKey),
            on<WM_CHAR>(&DatePickerControl::type),
            on<WM_KILLFOCUS>(&DatePickerControl::focusLeft),
        },
        commonMessages());
    return map;
}

std::u16string DatePickerControl::textOf(const Field& field) const {
    const int value = date_.*field.part;
    if (field.form == Field::Form::half) return halves_[value / kNoon];
    if (field.form == Field::Form::hourOfHalf) return format(u"%d", (value + 11) % kNoon + 1);
    return format(u"%02d", value);
}

RECT DatePickerControl::fieldRect(int field) const {
    MemoryDC dc;
    dc.SelectFont(font());
    const LONG digit = dc.GetTextExtent(u"0").cx;
    const auto width = [&](int each) {
        return fields_[each].form == Field::Form::half
                   ? std::max(dc.GetTextExtent(halves_[0]).cx, dc.GetTextExtent(halves_[1]).cx) + 2
                   : fields_[each].digits * digit + 2;
    };
    LONG left = kPadding;
    for (int each = 0; each < field; ++each) left += width(each) + kSeparatorWidth;
    return {left, 5, left + width(field), client().bottom - 5};
}

RECT DatePickerControl::arrowsRect() const {
    return {client().right - kArrowsWidth, 2, client().right, client().bottom - 2};
}

void DatePickerControl::paint(DC& dc) {
    constexpr unsigned kCentered = DT_SINGLELINE | DT_CENTER | DT_VCENTER;
    paintGround(dc, client(), WM_CTLCOLORSTATIC);
    const COLORREF ink = GetSysColor(enabled() ? SysColor::windowText : SysColor::grayText);
    look::paintBox(dc, client(), {GetSysColor(SysColor::window), GetSysColor(SysColor::light3d)});
    if (showsFocus()) look::paintFocusRing(dc, client());

    for (int each = 0; each < std::ssize(fields_); ++each) {
        const RECT place = fieldRect(each);
        dc.SetTextColor(ink);
        if (each > 0) {
            const RECT between{place.left - kSeparatorWidth, place.top, place.left, place.bottom};
            dc.DrawText({&fields_[each].separator, 1}, between, kCentered);
        }
        const bool chosen = each == current_ && focused();
        if (chosen) {
            dc.FillRect(place, GetSysColor(SysColor::highlight));
            dc.SetTextColor(GetSysColor(SysColor::highlightText));
        }
        dc.DrawText(chosen && !typed_.empty() ? typed_ : textOf(fields_[each]), place, kCentered);
    }
    const RECT arrows = arrowsRect();
    const LONG middle = client().bottom / 2;
    look::paintGlyph(dc, {arrows.left, arrows.top, arrows.right, middle}, look::Glyph::chevronUp,
                     ink);
    look::paintGlyph(dc, {arrows.left, middle, arrows.right, arrows.bottom},
                     look::Glyph::chevronDown, ink);
}

bool DatePickerControl::setDate(const SYSTEMTIME& date) {
    const auto time = SystemTimeToFileTime(date);
    if (!time) return false;
    // With its day of the week.
    date_ = FileTimeToSystemTime(*time).value_or(date);
    redraw();
    return true;
}

void DatePickerControl::press(unsigned, POINT point) {
    SetFocus(window());
    if (arrowsRect().contains(point)) return step(point.y < client().bottom / 2 ? 1 : -1);
    int field = 0;
    while (field + 1 < std::ssize(fields_) && point.x >= fieldRect(field + 1).left) ++field;
    goTo(field);
}

Answer DatePickerControl::pressKey(int key) {
    if (key == VK_LEFT || key == VK_RIGHT) {
        goTo(current_ + (key == VK_LEFT ? -1 : 1));
    } else if (key == VK_UP || key == VK_DOWN) {
        step(key == VK_UP ? 1 : -1);
    } else {
        return passOn();
    }
    return 0;
}

void DatePickerControl::type(char16_t character) {
    const bool isLast = current_ + 1 == std::ssize(fields_);
    if (!isLast && character == fields_[current_ + 1].separator && !typed_.empty())
        return goTo(current_ + 1);
    if (fields_[current_].form == Field::Form::half) {
        for (int half = 0; half < std::ssize(halves_); ++half) {
            if (equalIgnoringCase(halves_[half].substr(0, 1), {&character, 1}))
                change(date_.hour % kNoon + half * kNoon);
        }
        return;
    }
    if (character < u'0' || character > u'9') return;
    typed_ += character;
    redraw();
    if (std::ssize(typed_) == fields_[current_].digits) goTo(current_ + 1);
}

Answer DatePickerControl::focusLeft() {
    goTo(current_);
    return passOn();
}

void DatePickerControl::goTo(int field) {
    if (!typed_.empty()) {
        const int value = wcstol(std::exchange(typed_, {}));
        const bool isOfHalf =
            fields_[current_].form == Field::Form::hourOfHalf && value > 0 && value <= kNoon;
        change(isOfHalf ? value % kNoon + date_.hour / kNoon * kNoon : value);
    }
    current_ = std::clamp<int>(field, 0, std::ssize(fields_) - 1);
    redraw();
}

void DatePickerControl::step(int delta) {
    goTo(current_);
    const Field& field = fields_[current_];
    change(field.form == Field::Form::half ? (date_.hour + kNoon) % 24 : date_.*field.part + delta);
}

void DatePickerControl::change(int value) {
    const Field& field = fields_[current_];
    if (value < field.lowest || value > field.highest) return MessageBeep();
    SYSTEMTIME wanted = date_;
    wanted.*field.part = static_cast<WORD>(value);
    // A shorter month takes its last day.
    while (!setDate(wanted) && wanted.day > 1) --wanted.day;
    notify(DTN_DATETIMECHANGE);
}

}  // namespace
}  // namespace tovan
