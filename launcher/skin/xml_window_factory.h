#pragma once

#include <set>
#include <string>
#include <string_view>

#include "launcher/skin/xml_window_impl.h"

namespace tovan::launcher {

/// Makes windows of one kind for the skin elements whose tags it has registered. The last factory
/// that registers a tag owns it.
class XMLWindowFactory {
  public:
    explicit XMLWindowFactory(std::u16string tag, bool registers = true);
    virtual ~XMLWindowFactory() { RemoveAllTags(); }
    XMLWindowFactory(const XMLWindowFactory&) = delete;
    XMLWindowFactory& operator=(const XMLWindowFactory&) = delete;

    /// A window for the element, or null.
    virtual ref_ptr<XMLWindow> Create(XMLWindow& parent, const XMLNode& node, int id,
                                      XMLSkin* skin) = 0;

    void AddTag(std::u16string tag);
    /// Nobody has the tag afterwards. False, and nothing changes, when this factory never had it.
    bool RemoveTag(std::u16string_view tag);
    void RemoveAllTags();
    /// The factory of a tag, compared exactly; null when nobody has registered it.
    static XMLWindowFactory* find(std::u16string_view tag);

  private:
    std::set<std::u16string, std::less<>> tags_;
};

/// `XMLWindowFactoryImpl<TaskView> factory(u"taskView");` in the unnamed namespace of the class's
/// own file makes the tag known.
template <class Window>
class XMLWindowFactoryImpl final : public XMLWindowFactory {
  public:
    using XMLWindowFactory::XMLWindowFactory;

    ref_ptr<XMLWindow> Create(XMLWindow& parent, const XMLNode& node, int id,
                              XMLSkin* skin) override {
        auto window = std::make_shared<Window>();
        window->SetSkin(skin);
        return window->CreateFromXML(node, parent, id) ? window : nullptr;
    }
};

}  // namespace tovan::launcher
