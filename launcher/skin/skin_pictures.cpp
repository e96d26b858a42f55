/*
 * Makes the images and texts that a window lays on its background, each tied to the window that
 * owns it. They come either from the name of a picture or from an XML node, whose attributes are
 * read at once.
 */
#include "launcher/foundation/errors.h"
#include "launcher/skin/skin_bitmap.h"
#include "launcher/skin/skin_errors.h"
#include "launcher/skin/text_element.h"
#include "launcher/skin/xml_attribute_parser.h"
#include "launcher/skin/xml_skin.h"

/// Images and texts that lie on the background of a skinned window.
namespace tovan::launcher {

ref_ptr<BitmapElement> XMLSkin::requireBitmap(std::u16string_view name) {
    if (auto element = findBitmap(name)) return element;
    throw TovanUIErr{skin_error::kMissingPicture, std::u16string(name)};
}

ref_ptr<SkinBitmap> XMLSkin::CreateSkinBitmap(std::u16string_view name, XMLWindow& owner) {
    const auto element = findBitmap(name);
    // Each call makes a new object with a place of its own around the shared element.
    return element ? std::make_shared<SkinBitmap>(&owner, element) : nullptr;
}

ref_ptr<SkinBitmap> XMLSkin::CreateSkinBitmapForNode(XMLWindow& owner, const XMLNode& node) {
    // Starts without a picture. ReadAttributes() looks it up with requireBitmap(), so an unknown
    // name throws here instead of giving null.
    auto bitmap = std::make_shared<SkinBitmap>(&owner);
    bitmap->ReadAttributes(XMLAttributeParser(node));
    return bitmap;
}

ref_ptr<GDIPlusTextElement> XMLSkin::GetTextElement(XMLWindow& owner, const XMLNode& node) {
    auto text = std::make_shared<GDIPlusTextElement>(&owner);
    text->ReadAttributes(XMLAttributeParser(node));
    return text;
}

}  // namespace tovan::launcher
