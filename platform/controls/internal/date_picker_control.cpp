#include <algorithm>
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
    WORD SYSTEMTIME::*part;
    int digits;
    int lowest;
    int highest;
    /// Stands before it.
    char16_t separator = u'-';
};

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
        fields_.push_back({&SYSTEMTIME::hour, 2, 0, 23, u' '});
        fields_.push_back({&SYSTEMTIME::minute, 2, 0, 59, u':'});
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

    RECT fieldRect(int field) const;
    RECT arrowsRect() const;
    void goTo(int field);
    void step(int delta);
    void change(int value);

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

RECT DatePickerControl::fieldRect(int field) const {
    MemoryDC dc;
    dc.SelectFont(font());
    const LONG digit = dc.GetTextExtent(u"0").cx;
    const auto width = [&](int each) { return fields_[each].digits * digit + 2; };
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
        const std::u16string number = format(u"%02d", date_.*fields_[each].part);
        dc.DrawText(chosen && !typed_.empty() ? typed_ : number, place, kCentered);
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
    if (!typed_.empty()) change(wcstol(std::exchange(typed_, {})));
    current_ = std::clamp<int>(field, 0, std::ssize(fields_) - 1);
    redraw();
}

void DatePickerControl::step(int delta) {
    goTo(current_);
    change(date_.*fields_[current_].part + delta);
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
