/*
 * Gives the gallery's pages their shared window, heading and reporting. open() creates the window,
 * and its WM_CREATE leads to created(), which adds the page's name and hint before it calls the
 * derived page's fill(). What the controls then send to the page ends in report(), which writes to
 * the control kStatusLine of the page's parent, so that parent must have one.
 */
#include "tools/gallery/page.h"

#include "platform/base/format.h"
#include "platform/controls/look.h"
#include "platform/controls/row_look.h"
#include "platform/controls/static_text.h"
#include "platform/dialogs/dialog.h"
#include "tools/gallery/texts.h"

namespace tovan::gallery {

namespace {

// A negative height counts the characters alone, without the leading of their cell.
Font semibold(LONG height) {
    return Font({.height = -height, .weight = 600, .face = Font::system().description().face});
}

// The control keeps the handle without owning the font, so the font must outlive it; the callers
// pass static ones.
void setFont(HWND control, const Font& font) {
    SendMessage(control, WM_SETFONT, font.handle().wparam());
}

}  // namespace

ImageList drawIcons(std::initializer_list<std::u16string_view> paths) {
    constexpr SIZE kSize{20, 20};
    ImageList icons(kSize);
    // Index -1 appends, so a picture's index is its path's place in the list. The ink is that of
    // this moment.
    for (const std::u16string_view path : paths)
        icons.ReplaceIcon(-1, look::drawLines(path, 24, kSize.cx, look::ink()));
    return icons;
}

void Page::open(HWND frame) {
    create({.exStyle = WS_EX_CONTROLPARENT, .parent = frame, .id = number_});
}

WNDCLASSEX& Page::windowClass() const {
    static WNDCLASSEX kind{.className = u"Gallery page",
                           .cursor = Cursor(SystemCursor::arrow),
                           .background = Brush(SysColor::window)};
    return kind;
}

const MessageMap& Page::messages() const {
    static const MessageMap map{
        on<WM_CREATE>(&Page::created),
        on<WM_CTLCOLORSTATIC>(&Page::colorText),
        on<WM_COMMAND>(&Page::showCommand),
        on<WM_NOTIFY>(&Page::showNotification),
    };
    return map;
}

// Ids and strings share numbers: page 12 has its name as 1 string 12, its hint as 1200, and its
// controls from 1201 on.
void Page::created() {
    static const Font font = semibold(16);
    setFont(add(u"STATIC", number_, {kLeft, 20, kLeft + 600, 44}), font);
    add(u"STATIC", number_ * 100, {kLeft, 44, kLeft + 600, 64});
    fill();
}

HWND Page::add(std::u16string_view kind, int id, const RECT& place, DWORD style) const {
    return CreateWindowEx({.className = kind,
                           .text = galleryText(id),
                           .style = WS_CHILD | WS_VISIBLE | WS_CLIPSIBLINGS | style,
                           .x = place.left,
                           .y = place.top,
                           .cx = place.width(),
                           .cy = place.height(),
                           .parent = hwnd(),
                           .id = id});
}

void Page::addTitle(int id, POINT at) const {
    static const Font font = semibold(13);
    setFont(add(u"STATIC", id, RECT::at(at, {240, 20})), font);
}

// Read-only and disabled edit fields send this message too; the id singles out the hint. The brush
// is static because it is used after the return.
Answer Page::colorText(DC& dc, HWND control) {
    if (GetDlgCtrlID(control) != number_ * 100) return passOn();
    static const Brush paper(SysColor::window);
    dc.SetTextColor(look::quietText());
    return paper.handle().lparam();
}

void Page::showCommand(int, int code, HWND control) {
    report(kCommandReport, control, code);
}

Answer Page::showNotification(int, NMHDR& record) {
    // Painting would report itself again and again.
    if (record.code != NM_CUSTOMDRAW) report(kNotifyReport, record.hwndFrom, record.code);
    return passOn();
}

// No style here asks for WS_VISIBLE, so what controls send while fill() sets them up is dropped.
void Page::report(int text, HWND control, int code) const {
    if (!IsWindowVisible(hwnd())) return;
    const std::u16string report =
        FormatMessage(galleryText(text), {GetClassName(control), GetDlgCtrlID(control), code});
    SetDlgItemText(GetParent(hwnd()), kStatusLine, report);
}

}  // namespace tovan::gallery
