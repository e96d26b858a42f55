#include <algorithm>
#include <array>
#include <utility>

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
};

struct DateForm {
    std::array<Field, 3> fields{{{&SYSTEMTIME::day, 2, 1, 31},
                                 {&SYSTEMTIME::month, 2, 1, 12},
                                 {&SYSTEMTIME::year, 4, 1601, 9999}}};
    char16_t separator = u'-';
};

/// Read off a date whose parts all differ.
DateForm usersDateForm() {
    const SYSTEMTIME sample{.year = 2033, .month = 11, .day = 22};
    const std::u16string text = GetDateFormat(sample);
    DateForm form;
    std::ranges::sort(form.fields, {}, [&](const Field& field) {
        return text.find(format(u"%d", sample.*field.part));
    });
    if (const std::size_t at = text.find_first_of(u"./-"); at != text.npos)
        form.separator = text[at];
    return form;
}

class DatePickerControl final : public Control {
  public:
    using Control::Control;

  private:
    const MessageMap& messages() const override;
    void paint(DC& dc) override;

    SYSTEMTIME date() const { return date_; }
    bool setDate(const SYSTEMTIME& date);
    LRESULT dialogCode() const { return DLGC_WANTARROWS | DLGC_WANTCHARS; }
    void press(unsigned keys, POINT point);
    Answer pressKey(int key);
    void type(char16_t character);
    Answer loseFocus();

    RECT fieldRect(int field) const;
    RECT arrowsRect() const;
    void goTo(int field);
    void step(int delta);
    void change(int value);

    const DateForm form_ = usersDateForm();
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
            on<WM_GETDLGCODE>(&DatePickerControl::dialogCode),
            on<WM_LBUTTONDOWN>(&DatePickerControl::press),
            on<WM_KEYDOWN>(&DatePickerControl::pressKey),
            on<WM_CHAR>(&DatePickerControl::type),
            on<WM_KILLFOCUS>(&DatePickerControl::loseFocus),
        },
        commonMessages());
    return map;
}

RECT DatePickerControl::fieldRect(int field) const {
    MemoryDC dc;
    dc.SelectFont(font());
    const LONG digit = dc.GetTextExtent(u"0").cx;
    const auto width = [&](int each) { return form_.fields[each].digits * digit + 2; };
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

    for (int each = 0; each < std::ssize(form_.fields); ++each) {
        const RECT place = fieldRect(each);
        dc.SetTextColor(ink);
        if (each > 0) {
            const RECT between{place.left - kSeparatorWidth, place.top, place.left, place.bottom};
            dc.DrawText({&form_.separator, 1}, between, kCentered);
        }
        const bool chosen = each == current_ && focused();
        if (chosen) {
            dc.FillRect(place, GetSysColor(SysColor::highlight));
            dc.SetTextColor(GetSysColor(SysColor::highlightText));
        }
        const std::u16string number = format(u"%02d", date_.*form_.fields[each].part);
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
    while (field + 1 < std::ssize(form_.fields) && point.x >= fieldRect(field + 1).left) ++field;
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
    if (character == form_.separator && !typed_.empty()) return goTo(current_ + 1);
    if (character < u'0' || character > u'9') return;
    typed_ += character;
    redraw();
    if (std::ssize(typed_) == form_.fields[current_].digits) goTo(current_ + 1);
}

Answer DatePickerControl::loseFocus() {
    goTo(current_);
    return passOn();
}

void DatePickerControl::goTo(int field) {
    if (!typed_.empty()) change(wcstol(std::exchange(typed_, {})));
    current_ = std::clamp<int>(field, 0, form_.fields.size() - 1);
    redraw();
}

void DatePickerControl::step(int delta) {
    goTo(current_);
    change(date_.*form_.fields[current_].part + delta);
}

void DatePickerControl::change(int value) {
    const Field& field = form_.fields[current_];
    if (value < field.lowest || value > field.highest) return MessageBeep();
    SYSTEMTIME wanted = date_;
    wanted.*field.part = static_cast<WORD>(value);
    // A shorter month takes its last day.
    while (!setDate(wanted) && wanted.day > 1) --wanted.day;
    notify(DTN_DATETIMECHANGE);
}

}  // namespace
}  // namespace tovan
