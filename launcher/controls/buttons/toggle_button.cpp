#include "launcher/controls/buttons/toggle_button.h"

#include <utility>

#include "launcher/controls/parent_messages.h"
#include "launcher/skin/xml_attribute_parser.h"
#include "platform/controls/button.h"

namespace tovan::launcher {

void TovanToggleBttn::ReadAttributes(const XMLAttributeParser& attributes) {
    TovanButton::ReadAttributes(attributes);
    oneWay_ = attributes.GetBool(u"onewaytoggle");
}

void TovanToggleBttn::SetToggled(bool toggled) {
    if (std::exchange(toggled_, toggled) != toggled) redraw();
}

ButtonState TovanToggleBttn::state() const {
    return toggled_ && IsWindowEnabled(hwnd()) ? ButtonState::down : TovanButton::state();
}

void TovanToggleBttn::PostClick() {
    click(!toggled_, BN_CLICKED);
}

void TovanToggleBttn::PostPopupClick() {
    click(true, kPopupClick);
}

void TovanToggleBttn::click(bool toggled, int code) {
    if (oneWay_ && toggled_) return;
    SetToggled(toggled);
    sendCommandToParent(hwnd(), code);
}

void TovanToggleBttn::CopyState(const XMLControlImpl& other) {
    TovanButton::CopyState(other);
    const auto* model = dynamic_cast<const TovanToggleBttn*>(&other);
    if (!model) return;
    oneWay_ = model->oneWay_;
    toggled_ = model->toggled_;
}

}  // namespace tovan::launcher
