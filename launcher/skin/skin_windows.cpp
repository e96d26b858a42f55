/*
 * Turns skin elements into windows by looking up a factory under the element's tag. The element
 * comes from the parent's own XML or from another entry of the package.
 */
#include "launcher/foundation/log.h"
#include "launcher/skin/xml_skin.h"
#include "launcher/skin/xml_window_factory.h"

/// Windows out of the elements of a skin.
namespace tovan::launcher {

ref_ptr<XMLWindow> XMLSkin::CreateXMLWindow(XMLWindow& parent, const XMLNode& node, int id) {
    XMLWindowFactory* const factory = XMLWindowFactory::find(node.name());
    if (factory) return factory->Create(parent, node, id, this);
    // An unknown tag gives null rather than an exception, so callers have to check the result.
    logOnce(format(u"%s: No window is known by the tag %s", loadingName_, node.name()));
    return nullptr;
}

ref_ptr<XMLWindow> XMLSkin::CreateWindowByPath(XMLWindow& parent, std::u16string_view path,
                                               int id) {
    auto window = CreateXMLWindow(parent, parent.GetXMLNode().selectSingleNode(path), id);
    if (!window) LogMessage(u"%s Couldn't create XMLWindow %s.", loadingName_, path);
    return window;
}

ref_ptr<XMLWindow> XMLSkin::CreateWindowFromFile(XMLWindow& parent, std::u16string_view entry,
                                                 int id) {
    // A file of its own, because loading through the skin itself would replace the skin's
    // document.
    XMLFile file(package_, folder_);
    file.Load(entry);
    return CreateXMLWindow(parent, file.GetDocument().documentElement(), id);
}

}  // namespace tovan::launcher
