#include "launcher/foundation/log.h"
#include "launcher/skin/skin_bitmap.h"
#include "launcher/skin/text_element.h"
#include "launcher/skin/xml_attribute_parser.h"
#include "launcher/skin/xml_skin.h"
#include "launcher/skin/xml_window_factory.h"

/// What a skin makes for its windows.
namespace tovan {

ref_ptr<SkinBitmap> XMLSkin::CreateSkinBitmap(std::u16string_view name, XMLWindow& owner) {
    const auto element = FindBitmap(name);
    return element ? std::make_shared<SkinBitmap>(&owner, element) : nullptr;
}

ref_ptr<SkinBitmap> XMLSkin::CreateSkinBitmapForNode(XMLWindow& owner, const XMLNode& node) {
    auto bitmap = std::make_shared<SkinBitmap>(&owner);
    bitmap->ReadAttributes(XMLAttributeParser(node));
    return bitmap;
}

ref_ptr<GDIPlusTextElement> XMLSkin::GetTextElement(XMLWindow& owner, const XMLNode& node) {
    auto text = std::make_shared<GDIPlusTextElement>(&owner);
    text->ReadAttributes(XMLAttributeParser(node));
    return text;
}

ref_ptr<XMLWindow> XMLSkin::CreateXMLWindow(XMLWindow& parent, const XMLNode& node, int id) {
    XMLWindowFactory* const factory = XMLWindowFactory::find(node.name());
    return factory ? factory->Create(parent, node, id, this) : nullptr;
}

ref_ptr<XMLWindow> XMLSkin::CreateWindowByPath(XMLWindow& parent, std::u16string_view path,
                                               int id) {
    auto window = CreateXMLWindow(parent, parent.GetXMLNode().selectSingleNode(path), id);
    if (!window) LogMessage(u"%s Couldn't create XMLWindow %s.", loadingName_, path);
    return window;
}

ref_ptr<XMLWindow> XMLSkin::CreateWindowFromFile(XMLWindow& parent, std::u16string_view entry,
                                                 int id) {
    XMLFile file(package_, folder_);
    file.Load(entry);
    return CreateXMLWindow(parent, file.GetDocument().documentElement(), id);
}

}  // namespace tovan
