/*
 * Registers one skin as the main one of the process from its constructor to its destructor, and
 * fills the tables in which names of commands and texts are looked up. It also reads pictures and
 * category types out of XML nodes on request.
 */
#include "launcher/suite_skin/suite_skin.h"

#include "launcher/skin/skin_bitmap.h"
#include "launcher/skin/xml_attribute_parser.h"
#include "launcher/suite_skin/suite_ids.h"

namespace tovan::launcher {
namespace {

SuiteSkin* theMainSkin = nullptr;

}  // namespace

SuiteSkin::SuiteSkin(std::u16string_view folder) : HubSkin(folder, true) {
    theMainSkin = this;
}

SuiteSkin::~SuiteSkin() {
    // A skin made later may have taken the place; its registration has to survive the end of this
    // one.
    if (theMainSkin == this) theMainSkin = nullptr;
}

SuiteSkin* mainSkin() {
    return theMainSkin;
}

void SuiteSkin::InitCommandIds() {
    for (const auto& [name, number] : suiteCommandIds()) commandIds_.emplace(name, number);
}

void SuiteSkin::InitStringIds() {
    for (const auto& [name, number] : suiteTextIds()) stringIds_.emplace(name, number);
}

ref_ptr<SkinBitmap> SuiteSkin::CreateSkinBitmapFromNode(XMLWindow& owner, XMLSkin& skin,
                                                        const XMLNode& node) {
    auto bitmap = std::make_shared<SkinBitmap>(&owner);
    bitmap->SetSkin(&skin);
    bitmap->ReadAttributes(XMLAttributeParser(node));
    return bitmap;
}

XMLNode SuiteSkin::GetCategoryTypeNode(std::u16string_view type) const {
    // Plug-ins name the type, so it is no part of the path.
    for (const XMLNode& known :
         GetDocument().selectNodes(u"//TovanSkinDefinition/categoryTypes/*")) {
        if (known.name() == type) return known;
    }
    return {};
}

}  // namespace tovan::launcher
