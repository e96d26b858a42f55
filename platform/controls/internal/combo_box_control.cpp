/*
 * Runs the window class "COMBOBOX": a closed field that shows the selected item, or holds an edit
 * to write in, and a list that drops down from it. The control keeps the items and the selection;
 * the list is filled anew from them at each opening and is no more than a copy. A choice goes
 * through close() to choose(), which selects it, updates the text and tells the owner.
 * settingText_ and textChanged_ tell what the program puts into the edit from what the user types.
 */
#include "platform/controls/internal/combo_box_control.h"

#include <utility>

#include "platform/controls/look.h"
#include "platform/controls/row_look.h"
#include "platform/window/input.h"
#include "platform/window/metrics.h"
#include "platform/window/paint.h"

namespace tovan {

namespace {

const ControlClass<ComboBoxControl> kComboBoxClass({
    .className = u"COMBOBOX",
    .style = CS_DBLCLKS | CS_HREDRAW | CS_VREDRAW,
});

/// Above and below the item in the closed field, with the line.
constexpr LONG kFrame = 3;
constexpr LONG kTextAt = 12;
constexpr LONG kArrowWidth = 28;
/// Above and below a text together.
constexpr LONG kFieldAir = 8;
constexpr LONG kRowAir = 14;
/// So many items are seen whatever height the owner has given.
constexpr LONG kLeastRows = 8;

}  // namespace

const MessageMap& ComboBoxControl::messages() const {
    using Box = ComboBoxControl;
    // Stands before the other map, which falls back on it for the requests about items and for
    // what is common to controls.
    static const MessageMap items = itemMessages(kComboBoxRequests, commonMessages());
    static const MessageMap map{
        {
            on<WM_CREATE>(&Box::created),
            on<WM_WINDOWPOSCHANGING>(&Box::choosePlace),
            on<WM_SIZE>(&Box::resized),
            onRequest(kComboBoxRequests.height, &Box::itemHeight),
            onRequest(kComboBoxRequests.setHeight, &Box::setItemHeight),
            onRequest(CB_SETDROPPEDWIDTH, &Box::setDroppedWidth),
            onRequest(CB_GETITEMRECT, &Box::fieldRect),

            onRequest(CB_SHOWDROPDOWN, &Box::showDropDown),
            onRequest(CB_GETDROPPEDSTATE, &Box::isOpen),
            on<WM_DRAWITEM>(&Box::letOwnerPaint),
            onMessage(WM_CTLCOLORLISTBOX, &Box::askListColors),
            onMessage(WM_CTLCOLORSTATIC, &Box::colorEdit),

            on<WM_LBUTTONDOWN>(&Box::press),
            on<WM_LBUTTONDBLCLK>(&Box::press),
            on<WM_KEYDOWN>(&Box::pressKey),
            on<WM_SYSKEYDOWN>(&Box::pressSystemKey),
            on<WM_CHAR>(&Box::type),
            onMessage(WM_GETDLGCODE, &Box::dialogCode),
            on<WM_SETFOCUS>(&Box::focusCame),
            on<WM_KILLFOCUS>(&Box::focusLeft),
            on<WM_ENABLE>(&Box::enabledChanged),

            on<WM_COMMAND>(&Box::editTells),
            on<WM_GETTEXT>(&Box::getText),
            on<WM_GETTEXTLENGTH>(&Box::textLength),
            on<WM_SETTEXT>(&Box::setText),
        },
        items,
    };
    return map;
}

// Painting

void ComboBoxControl::paint(DC& dc) {
    const RECT area = client();
    paintBehind(window(), dc);
    // A field to write in looks like an edit; one that is disabled or only lets the user choose
    // looks like a button.
    if (isWritable() && enabled()) {
        look::paintBox(dc, area,
                       {GetSysColor(SysColor::window),
                        GetSysColor(focused() ? SysColor::darkShadow3d : SysColor::buttonShadow)});
    } else {
        unsigned state = 0;
        if (!enabled()) state |= DFCS_INACTIVE;
        if (isOpen()) state |= DFCS_PUSHED;
        if (hot()) state |= DFCS_HOT;
        dc.DrawButtonFrame(area, state);
    }
    const COLORREF text = GetSysColor(enabled() ? SysColor::windowText : SysColor::grayText);
    const RECT arrow{area.right - kArrowWidth, area.top, area.right - 4, area.bottom};
    look::paintGlyph(dc, arrow, look::Glyph::chevronDown, enabled() ? look::quietText() : text);
    if (showsFocus()) look::paintFocusRing(dc, area);
    dc.SetTextColor(text);
    // Keeps a long text, or an owner's painting, off the arrow. The focus ring goes around the
    // whole control and is therefore painted before.
    dc.IntersectClipRect(fieldRect());
    paintField(dc, fieldRect());
}

void ComboBoxControl::paintField(DC& dc, const RECT& rect) {
    // The edit is a window of its own and paints its text itself.
    if (isWritable()) return;
    if (!ownerDraws()) {
        dc.DrawText(text(), rect, look::cellFormat(0));
        return;
    }
    DRAWITEMSTRUCT item{.type = kind(),
                        .item = selected(),
                        .action = ODA_DRAWENTIRE,
                        .state = ODS_COMBOBOXEDIT,
                        .dc = &dc,
                        .rect = rect};
    if (!enabled()) item.state |= ODS_DISABLED;
    // With nothing selected the owner is still asked to paint the field, but no data is filled in.
    if (items().has(selected())) item.data = items()[selected()].data;
    askOwner(item);
}

void ComboBoxControl::letOwnerPaint(DRAWITEMSTRUCT& item) {
    // The question comes from the list inside. The owner knows the combo box and not that list, so
    // the type is changed to this control's.
    item.type = kind();
    askOwner(item);
}

LRESULT ComboBoxControl::askListColors(const MSG& question) {
    return SendMessage(parent(), question.message, question.wparam, question.lparam);
}

LRESULT ComboBoxControl::colorEdit(const MSG& question) {
    // An edit that is read-only asks with WM_CTLCOLORSTATIC. As long as the combo box is enabled,
    // it gets the colours of an ordinary edit.
    return DefWindowProc(window(), enabled() ? WM_CTLCOLOREDIT : question.message, question.wparam,
                         question.lparam);
}

// Places

Answer ComboBoxControl::created(const CREATESTRUCT& create) {
    // Meant for the list, which has a scroll bar whenever it needs one.
    ModifyStyle(window(), WS_VSCROLL, 0);
    if (isWritable()) {
        edit_ = std::make_unique<ComboEdit>(window());
        SetWindowText(edit(), create.text);
    }
    if (ownerDraws()) measureItems();
    // The height given at creation is that of field and list together. It is kept for the list,
    // and fitHeight() then shrinks the window to the field.
    openHeight_ = create.cy;
    fitHeight();
    return passOn();
}

void ComboBoxControl::measureItems() {
    // Asks once for the field, -1, and once for the rows, 0. The usual height is filled in
    // beforehand, so an owner that does not answer leaves it as it is.
    for (const int item : {-1, 0}) {
        MEASUREITEMSTRUCT measure{.type = kind(), .item = item, .height = itemHeight(item)};
        askOwner(measure);
        (item < 0 ? fieldHeight_ : itemHeight_) = measure.height;
    }
}

LONG ComboBoxControl::lineHeight() const {
    MemoryDC dc;
    dc.SelectFont(font());
    return dc.GetTextMetrics().height;
}

LONG ComboBoxControl::itemHeight(int item) const {
    // A stored height of 0 means that none was set. With a line of 16 the field then gets 16 + 8 =
    // 24 and a row 16 + 14 = 30.
    if (item < 0) return fieldHeight_ > 0 ? fieldHeight_ : lineHeight() + kFieldAir;
    return itemHeight_ > 0 ? itemHeight_ : lineHeight() + kRowAir;
}

void ComboBoxControl::setItemHeight(int item, LONG height) {
    (item < 0 ? fieldHeight_ : itemHeight_) = height;
    fitHeight();
}

LONG ComboBoxControl::closedHeight() const {
    // For a field of 24 this makes 24 + 2 * 3 = 30.
    return itemHeight(-1) + 2 * kFrame;
}

void ComboBoxControl::fitHeight() {
    // Asks for the size the window already has. What counts is the WM_WINDOWPOSCHANGING that this
    // sends, in which choosePlace puts the closed height; SWP_NOSIZE would defeat that.
    SetWindowPos(window(), {}, GetPlace(window()), SWP_NOZORDER | SWP_NOACTIVATE | SWP_NOMOVE);
}

void ComboBoxControl::choosePlace(WINDOWPOS& next) {
    const LONG closed = closedHeight();
    const LONG height = next.place.height();
    // Who only moves the closed field says nothing about the list.
    if (!(next.flags & SWP_NOSIZE) && height != closed && height != GetPlace(window()).height()) {
        openHeight_ = height;
    }
    next.place.bottom = next.place.top + closed;
}

void ComboBoxControl::fontChanged() {
    // The edit gets the font first; the new closed height then follows from the same font.
    if (edit()) SendMessage(edit(), WM_SETFONT, font().handle().wparam());
    fitHeight();
}

Answer ComboBoxControl::resized() {
    layOutField();
    return passOn();
}

RECT ComboBoxControl::fieldRect() const {
    const RECT area = client();
    return {area.left + kTextAt, area.top + kFrame, area.right - kArrowWidth, area.bottom - kFrame};
}

void ComboBoxControl::layOutField() {
    if (!edit()) return;
    RECT place = fieldRect();
    place.left += textIndent();
    MoveWindow(edit(), place);
}

// The list

void ComboBoxControl::showDropDown(bool show) {
    if (show) {
        open();
    } else {
        close(false);
    }
}

void ComboBoxControl::open() {
    if (isOpen()) return;
    if (edit()) endEdit(EditEnd::dropDown);
    // The owner may fill in the items while it answers, so they are counted and copied only after
    // this. With none, no list opens.
    command(CBN_DROPDOWN);
    if (items().count() == 0 || !IsWindow(window())) return;
    if (!list_) {
        list_ = std::make_unique<DropDown>(window(), listStyle(),
                                           [this](bool chosen) { close(chosen); });
    }
    const ListBox& list = list_->list();
    // Throws away the rows of the last opening, since items may have come, gone or changed.
    list.resetContent();
    for (int i = 0; i < items().count(); ++i) {
        list.addString(items()[i].text);
        list.setItemData(i, items()[i].data);
    }
    const LONG row = itemHeight(0);
    list.setItemHeight(row);
    // The list is at least as wide as the field. With an open height of 200, a closed one of 30
    // and rows of 30, the owner's 170 is less than eight rows, so it gets 240.
    list_->open({std::max(client().width(), droppedWidth_),
                 std::max(openHeight_ - closedHeight(), kLeastRows * row)});
    list.select(selected());
    redraw();
}

void ComboBoxControl::close(bool chosen) {
    // Makes a second call harmless: the edit losing the focus also closes the list, and the owner
    // must not hear of a closing twice.
    if (!isOpen()) return;
    const HWND box = window();
    // Read before the list closes. Without a choice the index is dropped, and the control's own
    // selection stays as it was.
    const int index = list_->list().selected();
    list_->close();
    redraw();
    // The owner hears how the choice ended, then that the list is closed, and CBN_SELCHANGE comes
    // after both from choose().
    command(chosen ? CBN_SELENDOK : CBN_SELENDCANCEL);
    command(CBN_CLOSEUP);
    if (chosen) choose(index);
    SendMessage(box, CBM_CLOSED);
}

void ComboBoxControl::choose(int index) {
    // The list may close with no row selected; then nothing changes.
    if (!items().has(index)) return;
    const bool other = index != selected();
    select(index);
    showSelectedText();
    // Choosing the same item again still puts its text back over what the user has typed, but is
    // no change to tell of.
    if (!other) return;
    SendMessage(window(), CBM_CHOSEN);
    command(CBN_SELCHANGE);
}

void ComboBoxControl::selectionChanged() {
    showSelectedText();
    redraw();
}

// The text

void ComboBoxControl::endEdit(EditEnd why) {
    // An owner that sets a text in answer to this goes through setText, which clears textChanged_.
    // That is how the next step knows to leave the text alone.
    editEnded(why);
    // Unless the owner has put another text there.
    if (why == EditEnd::escape && textChanged_) showSelectedText();
    textChanged_ = false;
}

void ComboBoxControl::editTells(int, int code, HWND) {
    switch (code) {
        case EN_CHANGE:
            // SetWindowText in setText also brings EN_CHANGE. Without this it would pass for
            // typing and reach the owner as CBN_EDITCHANGE.
            if (settingText_) return;
            textChanged_ = true;
            command(CBN_EDITCHANGE);
            return;
        case EN_SETFOCUS:
            redraw();
            command(CBN_SETFOCUS);
            return;
        case EN_KILLFOCUS:
            redraw();
            // The list closes and the editing ends before the owner is told that the focus is
            // gone, so it finds the text settled.
            close(false);
            endEdit(EditEnd::killFocus);
            command(CBN_KILLFOCUS);
            return;
        default:
            return;
    }
}

void ComboBoxControl::showSelectedText() {
    if (edit() && items().has(selected())) setText(items()[selected()].text);
}

LRESULT ComboBoxControl::setText(std::u16string_view text) {
    // Without an edit the text is that of the selected item and cannot be set.
    if (!edit()) return false;
    settingText_ = true;
    SetWindowText(edit(), text);
    // While the user is in the edit, the new text is selected, so that the next character replaces
    // it.
    if (GetFocus() == edit()) Edit(edit()).selectAll();
    settingText_ = textChanged_ = false;
    return true;
}

LRESULT ComboBoxControl::getText(std::u16string& text) const {
    if (edit()) {
        text = GetWindowText(edit());
    } else {
        // Nothing selected gives an empty text.
        text = items().has(selected()) ? items()[selected()].text : std::u16string();
    }
    return static_cast<LRESULT>(text.size());
}

LRESULT ComboBoxControl::textLength(WPARAM, LPARAM) const {
    return static_cast<LRESULT>(text().size());
}

}  // namespace tovan
