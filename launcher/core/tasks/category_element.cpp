#include "launcher/core/tasks/category_element.h"

#include "launcher/foundation/texts.h"
#include "launcher/skin/xml_attribute_parser.h"
#include "launcher/suite_skin/suite_skin.h"

namespace tovan::launcher {
namespace {

constexpr std::u16string_view kBackgroundPlace =
    uR"(<image zorder="1" boundRight="parent" boundBottom="parent"
               offsetRight="0" offsetBottom="0"/>)";
constexpr std::u16string_view kBannerPlace =
    uR"(<image zorder="2" boundLeft="parent" boundRight="parent" boundTop="parent"
               offsetLeft="0" offsetRight="0" offsetTop="0"/>)";

ref_ptr<SkinBitmap> createImage(XMLWindow& owner, XMLSkin& skin, std::u16string_view bitmap,
                                std::u16string_view place, const std::u16string& id) {
    if (!skin.findBitmap(bitmap)) return nullptr;
    XMLDocument document;
    document.load(place);
    const XMLNode image = document.documentElement();
    image.setAttribute(u"id", id);
    image.setAttribute(u"image", bitmap);
    return SuiteSkin::CreateSkinBitmapFromNode(owner, skin, image);
}

}  // namespace

void CategoryElement::Load(XMLSkin* owner, const XMLAttributeParser& attributes) {
    const auto text = [&](std::u16string_view attribute) {
        const std::u16string key = attributes.GetString(attribute);
        return owner && !key.empty() ? owner->GetRequiredString(key) : u"";
    };
    skin_ = owner;
    type_ = attributes.GetString(u"type");
    menuText_ = text(u"menuString");
    displayText_ = text(u"displayString");
    if (displayText_.empty()) displayText_ = StripMenuAccelerator(menuText_);
    toolTip_ = text(u"tooltip");
    iconId_ = attributes.GetString(u"icon");
    colorId_ = attributes.GetString(u"color");
    backgroundId_ = attributes.GetString(u"background");
    buttonId_ = attributes.GetString(u"button");
    bannerId_ = attributes.GetString(u"banner");
}

CategoryElement::Named CategoryElement::resolve(const std::u16string& own,
                                                std::u16string_view attribute) const {
    if (!own.empty()) return {skin_, own};
    SuiteSkin* const main = mainSkin();
    if (!main) return {};
    return {main, main->GetCategoryTypeNode(type_).attribute(attribute).value_or(u"")};
}

std::u16string CategoryElement::typeText(std::u16string_view attribute) const {
    const Named text = resolve({}, attribute);
    return text ? LoadResString(text.skin->GetStringID(text.name)) : u"";
}

std::u16string CategoryElement::GetDisplayString() const {
    return displayText_.empty() ? StripMenuAccelerator(typeText(u"string")) : displayText_;
}

std::u16string CategoryElement::GetMenuString() const {
    return menuText_.empty() ? typeText(u"string") : menuText_;
}

std::u16string CategoryElement::GetToolTip() const {
    return toolTip_.empty() ? typeText(u"toolTipID") : toolTip_;
}

ref_ptr<BitmapElement> CategoryElement::GetIcon() const {
    const Named icon = resolve(iconId_, u"icon");
    return icon ? icon.skin->findBitmap(icon.name) : nullptr;
}

ref_ptr<ButtonElement> CategoryElement::GetButton() const {
    const Named button = resolve(buttonId_, u"button");
    return button ? button.skin->findButton(button.name) : nullptr;
}

COLORREF CategoryElement::GetColor() const {
    const Named color = resolve(colorId_, u"color");
    const auto found = color ? color.skin->findColor(color.name) : std::nullopt;
    return found ? withoutAlpha(*found) : 0;
}

ref_ptr<SkinBitmap> CategoryElement::CreateBackgroundImage(XMLWindow& owner,
                                                           std::u16string_view id) const {
    const Named picture = resolve(backgroundId_, u"background");
    if (!picture) return nullptr;
    return createImage(owner, skin_ ? *skin_ : *picture.skin, picture.name, kBackgroundPlace,
                       std::u16string(id) + u"._img_");
}

ref_ptr<SkinBitmap> CategoryElement::CreateBannerImage(XMLWindow& owner,
                                                       std::u16string_view id) const {
    const Named picture = resolve(bannerId_, u"banner");
    if (!picture) return nullptr;
    return createImage(owner, skin_ ? *skin_ : *picture.skin, picture.name, kBannerPlace,
                       std::u16string(id) + u"._bannerimg_");
}

}  // namespace tovan::launcher
