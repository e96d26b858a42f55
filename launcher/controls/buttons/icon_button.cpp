/*
 * Lays out and draws a picture with text beside it, and builds a check box and a menu button on
 * that. LayoutImage places the picture; LayoutText gives the text what is left, and Relayout
 * limits the mouse to the picture's outline where that is wanted. The check box adds a checked
 * state that changes before the click is reported. The menu button loads a menu, lets its parent
 * exchange it, and shows it with the parent as owner.
 */
#include "launcher/controls/buttons/icon_button.h"

#include <utility>

#include "launcher/skin/bitmap_element.h"
#include "launcher/skin/xml_attribute_parser.h"
#include "platform/controls/button.h"
#include "platform/resources/module_search.h"
#include "platform/window/keys.h"
#include "platform/window/message_loop.h"

namespace tovan::launcher {
namespace {

using Side = ButtonAttributes::Side;

/// Between picture and text.
constexpr LONG kGap = 2;
// The child with this id opens the menu, and the menu appears beside it.
constexpr std::u16string_view kOpener = u"popup.menu";

/// How far something moves into the room that it leaves: not at all, all the way, or half.
LONG shift(LONG room, Side side, Side front, Side back) {
    // For a room of 40 this gives 0, 40 or 20. If the thing is larger than its space the room is
    // negative, and a centred one sticks out on both sides.
    return side == front ? 0 : side == back ? room : room / 2;
}

}  // namespace

// Icon button

void TovanIconButton::ReadAttributes(const XMLAttributeParser& attributes) {
    TovanButton::ReadAttributes(attributes);
    imageAlign_ = ButtonAttributes::sideOf(attributes.GetString(u"imageAlign"));
    createRegion_ = attributes.GetBool(u"createRegion", true);
    // The window keeps room for the text.
    attributes_.outline = ButtonAttributes::Outline::rectangle;
}

// The picture for the up state sets the place for all states, so the button does not jump when its
// look changes. Aligned left, a picture of 10 by 10 in a window of 60 by 30 goes to x 0 and y 10.
RECT TovanIconButton::LayoutImage() const {
    const auto picture = stateImage(ButtonState::up);
    if (!picture) return {};
    const RECT image = picture->GetRect();
    const RECT client = clientArea();
    return image.movedBy(
        shift(client.width() - image.width(), imageAlign_, Side::left, Side::right),
        shift(client.height() - image.height(), imageAlign_, Side::top, Side::bottom));
}

// Measuring and drawing both use this format; if they differed, the text could wrap into more
// lines than LayoutText made room for.
unsigned TovanIconButton::labelFormat() const {
    return ButtonAttributes{.textAlign = attributes_.textAlign}.textFormat() | DT_WORDBREAK;
}

RECT TovanIconButton::LayoutText(const DC& dc) const {
    if (text().empty()) return {};
    const RECT image = LayoutImage();
    RECT room = clientArea();
    // A picture that ends at 10 lets the text begin at 12. If no side is set, none of these lines
    // applies and the text shares the whole window with the picture.
    if (imageAlign_ == Side::left) room.left = image.right + kGap;
    if (imageAlign_ == Side::right) room.right = image.left - kGap;
    if (imageAlign_ == Side::top) room.top = image.bottom + kGap;
    if (imageAlign_ == Side::bottom) room.bottom = image.top - kGap;
    const LONG height = dc.MeasureText(text(), room, labelFormat()).height();
    const LONG top =
        room.top + shift(room.height() - height, attributes_.textAlign, Side::top, Side::bottom);
    return {room.left, top, room.right, top + height};
}

void TovanIconButton::Relayout(const DC& dc) {
    TovanButton::Relayout(dc);
    const auto picture = stateImage(ButtonState::up);
    if (!createRegion_ || !picture) return;
    // The outline is moved along with the picture, so that the mouse is felt where the picture is
    // drawn.
    setHitRegion(picture->outline(picture->hasAlpha()).movedBy(LayoutImage().origin()));
}

void TovanIconButton::DrawState(DC& dc, ButtonState state) {
    if (const auto picture = stateImage(state)) picture->Draw(dc, LayoutImage());
    if (!attributes_.readerTextFromTooltip) DrawLabel(dc, state);
}

void TovanIconButton::DrawLabel(DC& dc, ButtonState state) {
    dc.SetTextColor(textColor(state));
    dc.DrawText(text(), textRect(), labelFormat());
}

// Check box

const MessageMap& TovanCheckBox::messages() const {
    static const MessageMap map(
        {
            on<BM_GETCHECK>(&TovanCheckBox::GetCheck),
            on<BM_SETCHECK>(&TovanCheckBox::SetCheck),
            on<WM_CHAR>(&TovanCheckBox::OnChar),
            on<WM_ENABLE>(&TovanCheckBox::OnEnable),
        },
        TovanIconButton::messages());
    return map;
}

void TovanCheckBox::ReadAttributes(const XMLAttributeParser& attributes) {
    // This reads createRegion too, with true as its default, so the line below must come after it
    // to have the last word.
    TovanIconButton::ReadAttributes(attributes);
    // Off by default: people click the words as well.
    createRegion_ = attributes.GetBool(u"createRegion");
}

void TovanCheckBox::CopyState(const XMLControlImpl& other) {
    TovanIconButton::CopyState(other);
    // The other control may be of another kind; then only the common state is taken over.
    const auto* model = dynamic_cast<const TovanCheckBox*>(&other);
    if (!model) return;
    checked_ = model->checked_;
}

void TovanCheckBox::SetCheck(bool checked) {
    // Setting the same value again draws nothing. The parent is not told of a check set this way.
    if (std::exchange(checked_, checked) != checked) redraw();
}

ButtonState TovanCheckBox::GetStateRendering() const {
    // A held box shows its pressed look only if the skin has one. Without a downCheck picture, a
    // checked box that is held keeps showing upCheck.
    const ButtonState held = checked_ ? ButtonState::downCheck : ButtonState::down;
    if (pressed() && hasLook(held)) return held;
    return checked_ ? ButtonState::upCheck : ButtonState::up;
}

void TovanCheckBox::DrawLabel(DC& dc, ButtonState state) {
    // GetStateRendering does not yield the disabled state, so the text has to be given its
    // disabled colour here.
    TovanIconButton::DrawLabel(dc, IsWindowEnabled(hwnd()) ? state : ButtonState::disabled);
}

Answer TovanCheckBox::OnEnable() {
    InvalidateBackground();
    return passOn();
}

void TovanCheckBox::PostClick() {
    // The check changes first, so a parent that asks for it on receiving the command gets the new
    // value.
    ToggleCheck();
    TovanIconButton::PostClick();
}

/// The Enter key gives the command and leaves the check alone.
Answer TovanCheckBox::OnChar(char16_t character) {
    if (character != u'\r') return passOn();
    // Calls the base class directly, since this class's own PostClick would change the check.
    TovanIconButton::PostClick();
    return 0;
}

// Icon menu button

const MessageMap& TovanIconMenuButton::messages() const {
    static const MessageMap map(
        {
            onCommand(kOpenMenu, BN_CLICKED, &TovanIconMenuButton::OnOpenMenu),
            on<WM_ENABLE>(&TovanIconMenuButton::OnEnable),
            on<WM_SYSKEYDOWN>(&TovanIconMenuButton::OnSysKeyDown),
        },
        TovanIconButton::messages());
    return map;
}

void TovanIconMenuButton::ReadAttributes(const XMLAttributeParser& attributes) {
    TovanIconButton::ReadAttributes(attributes);
    menuId_ = attributes.GetInt(u"menuID");
}

XMLWindow* TovanIconMenuButton::AddChildFromNode(const XMLNode& node, int id) {
    // The opener gets a fixed id, by which its click comes back to this window as the command that
    // opens the menu.
    return TovanIconButton::AddChildFromNode(node,
                                             node.attribute(u"id") == kOpener ? kOpenMenu : id);
}

void TovanIconMenuButton::OnOpenMenu() {
    const auto id = static_cast<UINT>(menuId_);
    const Menu loaded = Menu::load(moduleWithMenu(id), id).popupAt(0);
    const XMLWindow* const opener = FindChildWindow(kOpener);
    // Without an opener the menu goes beside the whole button.
    const RECT beside = GetWindowRect(opener ? opener->hwnd() : hwnd());
    const HWND owner = GetParent(hwnd());
    HMENU shown = loaded.handle();
    // SendMessage returns only after the parent has answered, so handing out the address of a
    // local is sound. The parent may put another menu there, or null to have none shown.
    SendMessage(owner, kMenuOpening, reinterpret_cast<WPARAM>(&shown), menuId_);
    if (const Menu menu{shown}) TrackPopupMenu(menu, 0, {beside.right, beside.top}, owner);
}

/// The opener looks disabled too.
Answer TovanIconMenuButton::OnEnable(bool enabled) {
    // Windows keeps the enabled state for each window separately, so the children have to be set
    // one by one.
    for (const auto& child : children()) EnableWindow(*child, enabled);
    return passOn();
}

Answer TovanIconMenuButton::OnSysKeyDown(int key) {
    // As a system key, Down comes with Alt held, the usual way to open a list from the keyboard.
    if (key != VK_DOWN) return passOn();
    OnOpenMenu();
    return 0;
}

}  // namespace tovan::launcher
