/*
 * Ties things drawn on a window's background to the window that owns them, which supplies their
 * skin, the windows they can find by name and the area they are placed in.
 */
#include "launcher/skin/background_element.h"

#include "launcher/skin/xml_attribute_parser.h"
#include "launcher/skin/xml_window.h"

namespace tovan::launcher {

BackgroundElement::BackgroundElement(XMLWindow* owner) {
    SetOwnerWindow(owner);
}

void BackgroundElement::SetOwnerWindow(XMLWindow* owner) {
    owner_ = owner;
    // A null owner leaves the skin from before in place.
    if (owner) SetSkin(owner->GetSkin());
}

void BackgroundElement::ReadAttributes(const XMLAttributeParser& attributes) {
    SkinUIObject::ReadAttributes(attributes);
    zorder_ = attributes.GetInt(u"zorder");
}

SkinUIObject* BackgroundElement::FindWindowByName(std::u16string_view name) {
    if (!owner_ || name == u"parent") return owner_;
    return owner_->FindChildWindow(name);
}

RECT BackgroundElement::placeInOwner() {
    // Asks for the client area at each call, so the place follows a resized owner.
    return CalcRect(owner_ ? GetClientRect(*owner_) : rect_);
}

}  // namespace tovan::launcher
