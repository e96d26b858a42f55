#pragma once

#include <map>
#include <optional>
#include <string>
#include <string_view>

#include "launcher/skin/skin_element.h"
#include "launcher/skin/xml_file.h"

namespace tovan {

class GDIPlusTextElement;
class SkinBitmap;
class XMLWindow;

/// A name that a skin must define and doesn't. `where` tells the section that was searched.
struct XMLElementNotFoundException {
    std::u16string where;
};

/// A skin: a package with a definition document, texts and pictures. It serves colours, bitmaps,
/// buttons, fonts and texts by name, each read at its first use, and makes windows of the elements
/// of its definition.
///
/// The Get functions throw XMLElementNotFoundException for a name that is not defined. Readers of
/// attributes, where a piece less is better than no window, use the Find functions: they log the
/// name and return null.
class XMLSkin : public XMLFile {
  public:
    /// Packages are looked for in the folder, or in its subfolder "Skins".
    XMLSkin(std::u16string_view folder, bool appendSkins);
    ~XMLSkin() override;

    /// Opens the package of that name (again, without a name) and makes this the current skin. Any
    /// failure is the one error 7500.
    void Load(std::u16string_view name = {}, std::u16string_view entry = u"Skin.xml");

    virtual ref_ptr<ColorElement> GetColor(std::u16string_view name);
    virtual ref_ptr<BitmapElement> GetBitmap(std::u16string_view name);
    virtual ref_ptr<ButtonElement> GetButton(std::u16string_view name);
    virtual ref_ptr<FontElement> GetFont(std::u16string_view name);
    ref_ptr<ColorElement> FindColor(std::u16string_view name);
    ref_ptr<BitmapElement> FindBitmap(std::u16string_view name);
    ref_ptr<ButtonElement> FindButton(std::u16string_view name);
    ref_ptr<FontElement> FindFont(std::u16string_view name);

    virtual ref_ptr<SkinBitmap> CreateSkinBitmap(std::u16string_view name, XMLWindow& owner);
    ref_ptr<SkinBitmap> CreateSkinBitmapForNode(XMLWindow& owner, const XMLNode& node);
    virtual ref_ptr<GDIPlusTextElement> GetTextElement(XMLWindow& owner, const XMLNode& node);

    /// The text in the user's language, else in English; nothing when the skin has no such text.
    virtual std::optional<std::u16string> GetString(std::u16string_view key);
    /// The same, where a missing or empty text is an error.
    virtual std::u16string GetRequiredString(std::u16string_view key);
    /// The number of a text of the language library, from a number or a name; 0 when unknown.
    virtual int GetStringID(std::u16string_view text);
    /// The command that the element's "id" stands for; 0 for none.
    int GetCommandId(const XMLNode& node);

    /// The window for an element, made by what is registered for its tag; null for an unknown tag.
    virtual ref_ptr<XMLWindow> CreateXMLWindow(XMLWindow& parent, const XMLNode& node, int id);
    /// The same for an element that the path selects in the parent's own element.
    virtual ref_ptr<XMLWindow> CreateWindowByPath(XMLWindow& parent, std::u16string_view path,
                                                  int id);
    /// The same for the root element of a package entry of its own.
    virtual ref_ptr<XMLWindow> CreateWindowFromFile(XMLWindow& parent, std::u16string_view entry,
                                                    int id);

  protected:
    using Ids = std::map<std::u16string, int, std::less<>>;

    virtual void ExpandIncludes();
    virtual void InitCommandIds() = 0;
    virtual void InitStringIds() {}
    virtual ref_ptr<ColorElement> LoadColor(std::u16string_view name);
    virtual ref_ptr<BitmapElement> LoadBitmap(std::u16string_view name);
    virtual ref_ptr<ButtonElement> LoadButton(std::u16string_view name);
    virtual ref_ptr<FontElement> LoadFont(std::u16string_view name);

    Ids commandIds_;
    Ids stringIds_;

  private:
    template <class Element>
    using Cache = std::map<std::u16string, ref_ptr<Element>, std::less<>>;

    void LoadTexts();

    std::u16string currentName_;
    /// The name that the latest load was asked for: it begins every message of the skin.
    std::u16string loadingName_;
    std::u16string skinFolder_;
    /// By language index.
    std::map<int, ref_ptr<XMLFile>> texts_;
    Cache<ColorElement> colors_;
    Cache<BitmapElement> bitmaps_;
    Cache<ButtonElement> buttons_;
    Cache<FontElement> fonts_;
};

/// The skin loaded last, as long as it lives.
XMLSkin* GetCurrentSkin();

}  // namespace tovan
