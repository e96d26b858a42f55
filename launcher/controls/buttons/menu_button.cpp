#include "launcher/controls/buttons/menu_button.h"

#include <utility>

#include "launcher/controls/parent_messages.h"
#include "launcher/skin/font_list.h"
#include "launcher/skin/xml_attribute_parser.h"
#include "platform/controls/button.h"
#include "platform/controls/control_styles.h"
#include "platform/controls/edit.h"
#include "platform/window/input.h"
#include "platform/window/message_loop.h"

namespace tovan::launcher {
namespace {

std::u16string replaced(std::u16string text, std::u16string_view from, std::u16string_view to) {
    for (auto at = text.find(from); at != text.npos; at = text.find(from, at + to.size())) {
        text.replace(at, from.size(), to);
    }
    return text;
}

/// Lets the items show their ampersands.
void FixupPrefixChars(const Menu& menu) {
    for (MenuItem& item : menu.items()) {
        item.text = replaced(item.text, u"&", u"&&");
        FixupPrefixChars(item.popup);
    }
}

}  // namespace

/// Lies over the button while a number is typed. It holds the mouse, to see a click beside it.
class MenuButton::Field final : public CWindowImpl {
  public:
    Field(MenuButton& button, const RECT& place) : button_(button) {
        subclass(
            CreateWindowEx({.className = u"EDIT",
                            .text = button.text(),
                            .style = WS_CHILD | WS_VISIBLE | WS_BORDER | ES_WANTRETURN | ES_NUMBER,
                            .x = place.left,
                            .y = place.top,
                            .cx = place.width(),
                            .cy = place.height(),
                            .parent = button,
                            .id = 1}));
        if (const Font font = button.font())
            SendMessage(hwnd(), WM_SETFONT, font.handle().wparam());
        SetFocus(hwnd());
        SetCapture(hwnd());
        Edit(hwnd()).selectAll();
    }
    ~Field() override { DestroyWindow(unsubclass()); }

  private:
    const MessageMap& messages() const override {
        static const MessageMap map{
            on<WM_GETDLGCODE>(&Field::OnGetDlgCode),
            on<WM_CHAR>(&Field::OnChar),
            on<WM_LBUTTONDOWN>(&Field::OnButtonDown),
            on<WM_RBUTTONDOWN>(&Field::OnButtonDown),
            on<WM_LBUTTONUP>(&Field::OnLButtonUp),
            on<WM_CAPTURECHANGED>(&Field::OnCaptureChanged),
            on<WM_CLOSE>(&Field::OnClose),
        };
        return map;
    }

    LRESULT end(bool commit) {
        commit_ = commit;
        ReleaseCapture();
        return 0;
    }

    LRESULT OnGetDlgCode() const { return DLGC_WANTALLKEYS; }

    Answer OnChar(char16_t character) {
        if (character == u'\t' || character == u'\r') return end(true);
        return character == VK_ESCAPE ? end(false) : passOn();
    }

    Answer OnButtonDown(unsigned, POINT at) {
        return GetClientRect(hwnd()).contains(at) ? passOn() : end(true);
    }

    /// A text field lets the mouse go after it has placed the caret; that is not the end.
    void OnLButtonUp() {
        if (GetCapture() != hwnd()) return;
        placingCaret_ = true;
        callReplaced();
        SetCapture(hwnd());
        placingCaret_ = false;
    }

    Answer OnCaptureChanged(HWND holder) {
        if (!placingCaret_ && holder != hwnd()) PostMessage(hwnd(), WM_CLOSE);
        return passOn();
    }

    void OnClose() {
        MenuButton& button = button_;
        const auto typed = commit_ ? std::optional(GetWindowText(hwnd())) : std::nullopt;
        if (GetFocus() == hwnd()) SetFocus(button);
        button.field_.reset();
        if (!typed) return;
        SetWindowText(button, *typed);
        button.notify(MBN_EDITED);
    }

    MenuButton& button_;
    bool commit_ = false;
    bool placingCaret_ = false;
};

MenuButton::MenuButton() = default;
MenuButton::~MenuButton() = default;

const MessageMap& MenuButton::messages() const {
    static const MessageMap map(
        {
            onReflected<WM_COMMAND>(&MenuButton::OnReflectedClick),
            onReflectedNotify(MBN_SHOW, &MenuButton::OnShowMenu),
            on<WM_KEYDOWN>(&MenuButton::OnKeyDown),
        },
        TovanButton::messages());
    return map;
}

void MenuButton::ReadAttributes(const XMLAttributeParser& attributes) {
    TovanButton::ReadAttributes(attributes);
    attributes_.textFlags |= DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX | DT_END_ELLIPSIS;
    staticMenu_ = attributes.GetBool(u"staticMenu");
    fixupPrefixChars_ = attributes.GetBool(u"fixupPrefixChars");
    editable_ = attributes.GetBool(u"editable");
}

LRESULT MenuButton::notify(int code, int value) {
    MenuButtonNotify record{{}, menu_.handle(), value};
    return notifyParent(hwnd(), code, record);
}

// Choosing and typing

std::optional<POINT> MenuButton::mouse() const {
    const POINT at = ScreenToClient(hwnd(), GetCursorPos());
    return HitTest(at) ? std::optional(at) : std::nullopt;
}

Answer MenuButton::OnReflectedClick(int, int code) {
    if (code != BN_CLICKED) return passOn();
    const auto at = mouse();
    if (editable_ && at && attributes_.focusRect.contains(*at)) {
        openField();
    } else {
        openMenu();
    }
    return 0;
}

Answer MenuButton::OnKeyDown(int key) {
    if (key != VK_F2 || !editable_) return passOn();
    openField();
    return 0;
}

void MenuButton::openField() {
    const RECT place = attributes_.focusRect.empty() ? clientArea() : attributes_.focusRect;
    field_.reset();
    field_ = std::make_unique<Field>(*this, place.grownBy(-1, -1));
}

void MenuButton::openMenu() {
    if (!menu_ || !staticMenu_) {
        menu_ = Menu::create();
        notify(MBN_FILL);
        if (fixupPrefixChars_) FixupPrefixChars(menu_);
    }
    // The button may end while its menu is open.
    const HWND window = hwnd();
    const auto chosen = static_cast<int>(notify(MBN_SHOW));
    if (chosen && IsWindow(window)) notify(MBN_CHOSEN, chosen);
}

int MenuButton::TrackMenu(HWND owner) {
    const HWND window = hwnd();
    const Menu menu = menu_;
    const bool doubled = fixupPrefixChars_;
    const POINT at = ClientToScreen(window, mouse().value_or(POINT{0, clientArea().bottom}));
    const UINT flags = TPM_RETURNCMD | TPM_NONOTIFY | TPM_RIGHTBUTTON | TPM_HORNEGANIMATION |
                       TPM_VERPOSANIMATION | (mouse() ? TPM_VCENTERALIGN : 0);
    const int chosen = TrackPopupMenu(menu, flags, at, owner);
    if (const MenuItem* item = chosen ? menu.find(static_cast<UINT>(chosen)) : nullptr) {
        SetWindowText(window, doubled ? replaced(item->text, u"&&", u"&") : item->text);
    }
    return chosen;
}

// Painting

void MenuButton::DrawState(DC& dc, ButtonState state) {
    const RECT client = clientArea();
    RECT inside = client;
    const bool edged = DrawStandardEdge(dc, inside, state);
    if (!edged) DrawStateImage(dc, inside, state);
    DrawStateText(dc, state, false);
    if (!edged) return;
    const LONG top = (client.height() - 5) / 2;
    const POINT arrow[] = {
        {client.right - 18, top}, {client.right - 8, top}, {client.right - 13, top + 5}};
    dc.SelectPen({textColor(state)});
    dc.SelectBrush(Brush(textColor(state)));
    dc.Polygon(arrow);
}

void MenuButton::DrawStateText(DC& dc, ButtonState key, bool shifted) {
    dc.SetTextColor(textColor(key));
    MenuButtonDrawNotify record{{}, &dc, textRect(), key, shifted};
    notifyParent(hwnd(), MBN_DRAWTEXT, record);
    if (record.drawIt) dc.DrawText(text(), record.rect, attributes_.textFormat());
}

// Font button

const MessageMap& FontButton::messages() const {
    static const MessageMap map({onReflectedNotify(MBN_FILL, &FontButton::FillMenu)},
                                MenuButton::messages());
    return map;
}

void FontButton::ReadAttributes(const XMLAttributeParser& attributes) {
    MenuButton::ReadAttributes(attributes);
    fixupPrefixChars_ = true;
    FontList::instance().prepare();
}

void FontButton::FillMenu(MenuButtonNotify& record) {
    const Menu menu(record.menu);
    UINT number = 0;
    for (const FontListEntry& family : FontList::instance().GetFonts()) {
        const std::u16string& face = family.logFont.face;
        ++number;
        menu.append({.id = number,
                     .text = face,
                     .checked = face == text(),
                     .ownerDrawn = true,
                     .data = static_cast<LPARAM>(number)});
    }
}

}  // namespace tovan::launcher
