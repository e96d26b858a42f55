#pragma once

#include <map>
#include <optional>
#include <set>
#include <string>
#include <string_view>

#include "launcher/skin/skin_texts.h"
#include "launcher/skin/xml_file.h"
#include "platform/drawing/color.h"

namespace tovan::launcher {

class BitmapElement;
class ButtonElement;
class ColorElement;
class FontElement;
class GDIPlusTextElement;
class SkinBitmap;
class XMLAttributeParser;
class XMLWindow;

/// A name that a skin must define and doesn't.
class XMLElementNotFoundException : public std::exception {
  public:
    /// `where` is the part of the skin that was searched.
    XMLElementNotFoundException(std::u16string_view name, std::u16string where);

    const std::u16string& where() const { return where_; }
    const char* what() const noexcept override { return what_.c_str(); }

  private:
    std::u16string where_;
    std::string what_;
};

/// A skin: a package with a definition document, texts and pictures. It serves colours, bitmaps,
/// buttons, fonts and texts by name, each read at its first use, and makes windows of the elements
/// of its definition.
///
/// The Get functions throw for a name that is not defined or stands for something damaged. Readers
/// of attributes, where a piece less is better than no window, use the find functions: they log the
/// name once and return nothing.
class XMLSkin : public XMLFile {
  public:
    /// Packages are looked for in the folder, or in its subfolder "Skins".
    XMLSkin(std::u16string_view folder, bool appendSkins);
    XMLSkin(const XMLSkin&) = delete;
    XMLSkin& operator=(const XMLSkin&) = delete;
    virtual ~XMLSkin();

    /// Opens the package of that name, or the same one again without a name, reads the definition
    /// in that entry, or in "Skin.xml", and makes this the current skin. Any failure is the one
    /// TovanUIErr 7500.
    virtual void Load(std::u16string_view name, std::u16string_view entry = {});

    // Resources
    virtual ref_ptr<ColorElement> GetColor(std::u16string_view name);
    virtual ref_ptr<BitmapElement> GetBitmap(std::u16string_view name);
    virtual ref_ptr<ButtonElement> GetButton(std::u16string_view name);
    virtual ref_ptr<FontElement> GetFont(std::u16string_view name);
    std::optional<ARGB> findColor(std::u16string_view name);
    ref_ptr<BitmapElement> findBitmap(std::u16string_view name);
    ref_ptr<ButtonElement> findButton(std::u16string_view name);
    ref_ptr<FontElement> findFont(std::u16string_view name);
    /// The colour that an attribute names; nothing without the attribute.
    std::optional<COLORREF> readColor(const XMLAttributeParser& attributes,
                                      std::u16string_view attribute);
    /// For what is nothing without its picture: throws the TovanUIErr that names it.
    ref_ptr<BitmapElement> requireBitmap(std::u16string_view name);

    // Texts and numbers
    /// The text in the user's language, else in English. Empty when the skin has no texts for the
    /// language; throws when it has some, but not this one.
    virtual std::u16string GetString(std::u16string_view key);
    /// The same, but an empty text is an error too.
    virtual std::u16string GetRequiredString(std::u16string_view key);
    std::u16string findString(std::u16string_view key);
    /// What an element shows: a text of the language library ("stringID"), a literal one
    /// ("XMLString") or one of the skin ("string"), whichever is there first. Elements with several
    /// texts have a number behind these names.
    std::u16string findText(const XMLAttributeParser& attributes, std::u16string_view number = {});
    /// The number of a text of the language library, from a number or a name; 0 when unknown.
    virtual int GetStringID(std::u16string_view text);
    /// The command that the element's "id" stands for; 0 for none.
    int GetCommandId(const XMLNode& node) const;
    int GetCommandId(std::u16string_view id) const;
    bool isCommand(int number) const;

    // Windows, and what lies in them
    /// The picture in a window's care; null when the skin lacks it.
    virtual ref_ptr<SkinBitmap> CreateSkinBitmap(std::u16string_view name, XMLWindow& owner);
    /// What an "image" or a "text" element in a window's element describes.
    ref_ptr<SkinBitmap> CreateSkinBitmapForNode(XMLWindow& owner, const XMLNode& node);
    virtual ref_ptr<GDIPlusTextElement> GetTextElement(XMLWindow& owner, const XMLNode& node);

    /// The window for an element, made by what is registered for its tag; null for an unknown tag.
    virtual ref_ptr<XMLWindow> CreateXMLWindow(XMLWindow& parent, const XMLNode& node, int id);
    /// The same for an element that the path selects in the parent's own element.
    virtual ref_ptr<XMLWindow> CreateWindowByPath(XMLWindow& parent, std::u16string_view path,
                                                  int id);
    /// The same for the root element of a package entry of its own.
    virtual ref_ptr<XMLWindow> CreateWindowFromFile(XMLWindow& parent, std::u16string_view entry,
                                                    int id);

    /// The name that the latest load was asked for: it begins every message of the skin.
    const std::u16string& loadingName() const { return loadingName_; }
    /// Adds a line to the log the first time that it is said.
    void logOnce(const std::u16string& line);
    /// The same with the error that is being handled. The message has places for the names of the
    /// skin and of the piece that it is about.
    void logError(std::u16string_view message, std::u16string_view name);

  protected:
    // Steps of Load(). The first two fill the maps below.
    virtual void InitCommandIds() {}
    virtual void InitStringIds() {}
    virtual void ExpandIncludes();

    // Each reads the element anew and puts it in the place of the one that was served so far.
    virtual ref_ptr<ColorElement> LoadColor(std::u16string_view name);
    virtual ref_ptr<BitmapElement> LoadBitmap(std::u16string_view name);
    virtual ref_ptr<ButtonElement> LoadButton(std::u16string_view name);
    virtual ref_ptr<FontElement> LoadFont(std::u16string_view name);

    using Ids = std::map<std::u16string, int, std::less<>>;
    /// What derived skins know about the "id" of elements and the names of texts.
    Ids commandIds_;
    Ids stringIds_;

  private:
    template <class Element>
    using Cache = std::map<std::u16string, Element, std::less<>>;

    XMLNode definition(std::u16string_view section, std::u16string_view name) const;
    void LoadTexts();
    std::optional<std::vector<std::byte>> LoadBitmapFile(std::u16string_view file) const;
    std::int64_t areaLeft() const;

    /// What `get` returns; nothing, and a line in the log, when it throws.
    template <class Found, class Get>
    Found orNothing(std::u16string_view message, std::u16string_view name, Get get);

    std::u16string currentName_;
    std::u16string loadingName_;
    std::optional<SkinTexts> texts_;
    Cache<ref_ptr<ColorElement>> colors_;
    Cache<ref_ptr<BitmapElement>> bitmaps_;
    Cache<ref_ptr<ButtonElement>> buttons_;
    Cache<ref_ptr<FontElement>> fonts_;
    std::set<std::u16string> logged_;
};

/// The skin loaded last, as long as it lives; else null.
XMLSkin* GetCurrentSkin();

}  // namespace tovan::launcher
