#include "launcher/controls/containers/property_sheet.h"

#include "launcher/controls/parent_messages.h"
#include "launcher/foundation/wait_cursor.h"
#include "launcher/skin/automatic_ids.h"
#include "launcher/skin/skin_document.h"
#include "launcher/skin/xml_attribute_parser.h"
#include "launcher/skin/xml_skin.h"
#include "launcher/skin/xml_window_factory.h"
#include "platform/controls/tab_control.h"
#include "platform/window/input.h"
#include "platform/window/message_loop.h"

namespace tovan::launcher {
namespace {

const XMLWindowFactoryImpl<TovanTabButton> buttonFactory(u"tabButton");
const XMLWindowFactoryImpl<TovanPropertySheet> sheetFactory(u"propertysheet");

}  // namespace

// Tab button

const MessageMap& TovanTabButton::messages() const {
    static const MessageMap map(
        {
            on<WM_LBUTTONDOWN>(&TovanTabButton::OnLButtonDown),
            on<WM_LBUTTONDBLCLK>(&TovanTabButton::OnLButtonDown),
            on<WM_GETDLGCODE>(&TovanTabButton::OnGetDlgCode),
            on<WM_KEYDOWN>(&TovanTabButton::OnKeyDown),
        },
        TovanButton::messages());
    return map;
}

void TovanTabButton::ReadAttributes(const XMLAttributeParser& attributes) {
    TovanButton::ReadAttributes(attributes);
    attributes_.tabstop = attributes.GetBool(u"tabstop", true);
    attachTo_ = attributes.GetString(u"attachTo");
    usualHeight_ = attributes.getCoordinate(u"height");
    selectedHeight_ = attributes.getCoordinate(u"realheight");
    if (selectedHeight_ == 0) selectedHeight_ = usualHeight_;
}

TovanTabPane* TovanTabButton::pane() const {
    return of<TovanTabPane>(pane_);
}

ButtonState TovanTabButton::state() const {
    return selected_ ? ButtonState::down : TovanButton::state();
}

void TovanTabButton::Select() {
    SetFocus(hwnd());
    PostClick();
}

void TovanTabButton::PostClick() {
    // Down at once: a parent that is no property sheet only listens.
    if (std::exchange(selected_, true)) return;
    redraw();
    SendMessage(GetParent(hwnd()), kSelected, reinterpret_cast<WPARAM>(this),
                reinterpret_cast<LPARAM>(id().c_str()));
}

void TovanTabButton::SetSelected(bool selected) {
    selected_ = selected;
    if (usualHeight_ != selectedHeight_) {
        height_ = selected ? selectedHeight_ : usualHeight_;
        parent()->RepositionChildren();
    }
    redraw();
    for (const auto& child : children()) EnableWindow(*child, selected);
}

void TovanTabButton::OnLButtonDown(unsigned, POINT at) {
    if (HitTest(at) && !selected_) Select();
}

Answer TovanTabButton::OnKeyDown(int key) {
    if (key == VK_RETURN) {
        PostClick();
    } else if (key == VK_TAB) {
        passFocusOn(hwnd(), isKeyDown(VK_SHIFT));
    } else {
        return passOn();
    }
    return 0;
}

// Tab pane

const MessageMap& TovanTabPane::messages() const {
    static const MessageMap map(
        {
            on<WM_CREATE>(&TovanTabPane::OnCreate),
            onMessage(WM_COMMAND, &TovanTabPane::OnCommand),
            onMessage(updateUiMessage(), &TovanTabPane::OnCommand),
            onMessages(0, WM_USER - 1, &TovanTabPane::OnNotification),
        },
        XMLWindowImpl::messages());
    return map;
}

void TovanTabPane::ReadAttributes(const XMLAttributeParser& attributes) {
    XMLWindowImpl::ReadAttributes(attributes);
    router_.ReadRoutingAttributes(attributes);
    attachedTo_ = attributes.GetString(u"attachedTo");
}

TovanTabButton* TovanTabPane::button() const {
    if (attachedTo_.empty() || !parent()) return nullptr;
    return dynamic_cast<TovanTabButton*>(parent()->FindChildWindow(attachedTo_));
}

LRESULT TovanTabPane::OnCreate() {
    ModifyStyleEx(hwnd(), 0, WS_EX_CONTROLPARENT);
    if (TovanTabButton* const own = button()) own->SetPane(hwnd());
    return XMLWindowImpl::OnCreate();
}

void TovanTabPane::Activate(bool show) {
    if (const TovanTabButton* own = show ? button() : nullptr) {
        SetWindowPos(hwnd(), *own, {}, SWP_NOACTIVATE | SWP_NOMOVE | SWP_NOSIZE);
    }
    ShowWindow(hwnd(), show ? Show::show : Show::hide);
}

Answer TovanTabPane::OnNotification(const MSG& message) {
    if (message.message == WM_COMMAND || !reflectionTarget(message)) return passOn();
    return SendMessage(GetParent(hwnd()), message.message, message.wparam, message.lparam);
}

// Property sheet

const MessageMap& TovanPropertySheet::messages() const {
    static const MessageMap map(
        {
            on<WM_CREATE>(&TovanPropertySheet::OnCreate),
            on<TovanTabButton::kSelected>(&TovanPropertySheet::OnTabSelected),
            onMessage(WM_COMMAND, &TovanPropertySheet::OnCommand),
            onMessage(updateUiMessage(), &TovanPropertySheet::OnCommand),
        },
        ForwardingContainer::messages());
    return map;
}

void TovanPropertySheet::ReadAttributes(const XMLAttributeParser& attributes) {
    ForwardingContainer::ReadAttributes(attributes);
    router_.ReadRoutingAttributes(attributes);
}

std::vector<TovanTabButton*> TovanPropertySheet::tabButtons() const {
    std::vector<TovanTabButton*> buttons;
    for (const auto& child : children()) {
        if (auto* button = dynamic_cast<TovanTabButton*>(child.get())) buttons.push_back(button);
    }
    return buttons;
}

TovanTabButton* TovanPropertySheet::FindTabButton(std::u16string_view id) const {
    return id.empty() ? nullptr : dynamic_cast<TovanTabButton*>(FindChildWindow(id));
}

LRESULT TovanPropertySheet::OnCreate() {
    const LRESULT result = ForwardingContainer::OnCreate();
    const auto buttons = tabButtons();
    if (result != 0 || buttons.empty()) return result;
    TovanTabButton* const named =
        FindTabButton(GetXMLNode().attribute(u"defaultPane").value_or(u""));
    SelectTab(named ? *named : *buttons.front());
    return 0;
}

void TovanPropertySheet::createPane(TovanTabButton& button) {
    const std::u16string path = button.takePanePath();
    if (path.empty()) return;
    const CWaitCursor waiting;
    const XMLNode node = findPage(GetXMLNode(), path);
    if (!node) return;
    const int command = GetSkin()->GetCommandId(node);
    const XMLWindow* const made =
        AddChildFromNode(node, command ? command : nextAutomaticId(hwnd(), *GetSkin()));
    // One that does not name the button would never be hidden again.
    if (made) ShowWindow(*made, Show::hide);
}

void TovanPropertySheet::SelectTab(TovanTabButton& button) {
    if (!button.pane()) createPane(button);
    TovanTabPane* const pane = button.pane();
    if (pane) notify(TCN_SELCHANGING, currentPane_);
    for (TovanTabButton* const each : tabButtons()) {
        each->SetSelected(each == &button);
        if (each->pane()) each->pane()->Activate(each == &button);
    }
    currentPane_ = pane ? pane->hwnd() : HWND();
    notify(TCN_SELCHANGE, currentPane_);
}

void TovanPropertySheet::notify(int code, HWND pane) {
    NMHDR record{hwnd(), static_cast<WPARAM>(pane ? GetDlgCtrlID(pane) : 0), code};
    SendMessage(GetParent(hwnd()), WM_NOTIFY, static_cast<WPARAM>(GetDlgCtrlID(hwnd())),
                reinterpret_cast<LPARAM>(&record));
}

void TovanPropertySheet::OnTabSelected(WPARAM button) {
    for (TovanTabButton* const each : tabButtons()) {
        if (reinterpret_cast<WPARAM>(each) == button) SelectTab(*each);
    }
}

Answer TovanPropertySheet::OnCommand(const MSG& message) {
    const HWND window = hwnd();
    const Answer answer = CommandMessageRouter::RouteToChild(of<XMLWindow>(currentPane_), message);
    if (!IsWindow(window)) return 0;
    return answer ? answer : router_.RouteMessage(*this, message);
}

}  // namespace tovan::launcher
