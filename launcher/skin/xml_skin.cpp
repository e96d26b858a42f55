/*
 * Loads a skin package into one document and hands out the colours, bitmaps, buttons, fonts and
 * texts that it defines. Load() has to succeed first, as it sets up the package, the document and
 * the texts that the rest reads. The Get methods ask a cache and otherwise call the Load method of
 * their kind, which finds the element through definition() and stores it. They throw on failure;
 * the find methods wrap them in orNothing(), which logs the reason and returns nothing, so that
 * one bad element doesn't stop its user.
 */
#include "launcher/skin/xml_skin.h"

#include <algorithm>

#include "launcher/foundation/errors.h"
#include "launcher/foundation/log.h"
#include "launcher/foundation/texts.h"
#include "launcher/skin/bitmap_element.h"
#include "launcher/skin/button_element.h"
#include "launcher/skin/color_element.h"
#include "launcher/skin/font_element.h"
#include "launcher/skin/skin_app.h"
#include "launcher/skin/skin_document.h"
#include "launcher/skin/skin_errors.h"
#include "launcher/skin/skin_includes.h"
#include "launcher/skin/skin_limits.h"
#include "launcher/skin/xml_attribute_parser.h"
#include "platform/base/path_text.h"
#include "platform/base/text.h"
#include "platform/system/files.h"
#include "platform/window/error_guard.h"

namespace tovan::launcher {
namespace {

// Not owned. A successful Load() sets it and the destructor of that skin clears it, so
// GetCurrentSkin() can return null.
XMLSkin* currentSkin = nullptr;

std::u16string reasonOf(const std::exception_ptr& error) {
    // Throwing the stored exception again is the way to learn its type.
    try {
        std::rethrow_exception(error);
    } catch (const TovanUIErr& known) {
        return known.GetErrorText();
    } catch (const TovanWin32Err& known) {
        return known.GetErrorText();
    } catch (...) {
        return errorText(error);
    }
}

/// Null for what has not been read yet.
template <class Cache>
typename Cache::mapped_type cached(const Cache& cache, std::u16string_view name) {
    const auto found = cache.find(name);
    return found == cache.end() ? nullptr : found->second;
}

}  // namespace

// The message is built from the member `where_`, since the parameter has been moved from by then.
// This requires `where_` to be declared before `what_`.
XMLElementNotFoundException::XMLElementNotFoundException(std::u16string_view name,
                                                         std::u16string where)
    : where_(std::move(where)), what_(toUtf8(format(u"%s is missing in %s", name, where_))) {}

XMLSkin::XMLSkin(std::u16string_view folder, bool appendSkins)
    : XMLFile(nullptr, appendSkins ? joinPath(folder, u"Skins") : std::u16string(folder)) {}

XMLSkin::~XMLSkin() {
    if (currentSkin == this) currentSkin = nullptr;
}

XMLSkin* GetCurrentSkin() {
    return currentSkin;
}

// An empty name loads the current skin again. "Blue" becomes "Blue.skn", while a name that already
// contains ".skn" is taken as it is. Any failure reaches the caller as kSkinNotLoaded; the name
// and the current skin change only after every step has succeeded, but the package and the
// document may have been replaced by then.
void XMLSkin::Load(std::u16string_view name, std::u16string_view entry) {
    loadingName_ = name.empty() ? currentName_ : std::u16string(name);
    const bool isFileName = loadingName_.find(u".skn") != loadingName_.npos;
    const std::u16string path = joinPath(folder_, loadingName_) + (isFileName ? u"" : u".skn");
    try {
        InitCommandIds();
        InitStringIds();
        package_ = std::make_shared<ZipFile>(path);
        if (!XMLFile::Load(entry.empty() ? u"Skin.xml" : entry))
            throw TovanUIErr{skin_error::kSkinNotLoaded};
        ExpandIncludes();
        // XMLFile::Load() has checked the main entry by itself; the includes can carry the whole
        // past the limits again. What remains is still used.
        if (!keepToLimits(GetDocument()))
            LogMessage(u"%s: Elements past the limits are left out", path);
        LoadTexts();
    } catch (...) {
        LogMessage(u"The skin %s could not be loaded", path);
        throw TovanUIErr{skin_error::kSkinNotLoaded};
    }
    currentName_ = loadingName_;
    currentSkin = this;
    LogMessage(u"The skin %s has been loaded", path);
}

void XMLSkin::ExpandIncludes() {
    expandIncludes(GetDocument(), package_, folder_);
}

void XMLSkin::LoadTexts() {
    // A skin without texts for the language still loads. `texts_` is then empty, and GetString()
    // answers every key with an empty string.
    texts_ = readSkinTexts(package_, folder_, GetSkinApp().languageIndex());
}

XMLNode XMLSkin::definition(std::u16string_view section, std::u16string_view name) const {
    // Pictures count only where the skin itself lists them.
    const auto skins = GetDocument().selectNodes(section == u"bitmaps" ? u"/TovanSkinDefinition"
                                                                       : u"//TovanSkinDefinition");
    const auto find = [&](std::initializer_list<std::u16string_view> tags) {
        // In document order, so the first definition of a name wins over later ones.
        for (const XMLNode& skin : skins) {
            if (const XMLNode found = findByTags(skin, tags)) return found;
        }
        return XMLNode();
    };
    XMLNode found;
    if (section == u"fonts") {
        // Fonts may differ by language: for font language 9 the tag "Language.9" inside the
        // section is tried first, then the section itself.
        found = find({section, format(u"Language.%d", GetSkinApp().GetFontLanguageId()), name});
    }
    if (!found) found = find({section, name});
    if (!found) throw XMLElementNotFoundException(name, format(u"%s\\%s.xml", folder_, section));
    return found;
}

ref_ptr<ColorElement> XMLSkin::GetColor(std::u16string_view name) {
    const auto known = cached(colors_, name);
    return known ? known : LoadColor(name);
}

ref_ptr<BitmapElement> XMLSkin::GetBitmap(std::u16string_view name) {
    const auto known = cached(bitmaps_, name);
    // A cached bitmap without a picture marks an earlier failure, which is reported again without
    // reading anything.
    if (known && !known->picture()) throw TovanUIErr{skin_error::kNoPicture, known->file()};
    return known ? known : LoadBitmap(name);
}

ref_ptr<ButtonElement> XMLSkin::GetButton(std::u16string_view name) {
    const auto known = cached(buttons_, name);
    return known ? known : LoadButton(name);
}

ref_ptr<FontElement> XMLSkin::GetFont(std::u16string_view name) {
    const auto known = cached(fonts_, name);
    return known ? known : LoadFont(name);
}

// definition() throws before anything is stored, so a missing colour is searched for again at each
// request, unlike a failed bitmap.
ref_ptr<ColorElement> XMLSkin::LoadColor(std::u16string_view name) {
    const auto element = std::make_shared<ColorElement>(definition(u"colors", name));
    return colors_[std::u16string(name)] = element;
}

ref_ptr<ButtonElement> XMLSkin::LoadButton(std::u16string_view name) {
    const auto element = std::make_shared<ButtonElement>(definition(u"buttons", name), *this);
    return buttons_[std::u16string(name)] = element;
}

ref_ptr<FontElement> XMLSkin::LoadFont(std::u16string_view name) {
    const auto element = std::make_shared<FontElement>(definition(u"fonts", name));
    return fonts_[std::u16string(name)] = element;
}

ref_ptr<BitmapElement> XMLSkin::LoadBitmap(std::u16string_view name) {
    const XMLNode node = definition(u"bitmaps", name);
    const XMLAttributeParser attributes(node);
    // Uses findColor(), so a colour that can't be found is logged and left out while the bitmap
    // still loads.
    const auto color = [&](std::u16string_view attribute) {
        const std::u16string wanted = attributes.GetString(attribute);
        return wanted.empty() ? std::nullopt : findColor(wanted);
    };
    auto bitmap = std::make_shared<BitmapElement>(node);
    // Without a picture it stands for the refusal, so that the work isn't done again at every use.
    bitmaps_.try_emplace(std::u16string(name), bitmap);
    // Taken once, so that the size check and the decoding work with the same allowance.
    const std::int64_t left = areaLeft();
    auto content =
        attributes.GetBool(u"externalFile") ? LoadBitmapFile(bitmap->file()) : std::nullopt;
    // An external file that can't be read falls back to the package entry. Its size is checked
    // before it is unpacked.
    if (!content && BitmapElement::mayRead(package_->sizeOf(bitmap->file()), left)) {
        content = package_->ReadEntry(bitmap->file());
    }
    if (!content) throw TovanUIErr{skin_error::kNoPicture, bitmap->file()};
    bitmap->Load(*content, color(u"color"), color(u"bkColor"), left);
    // Assigned again because try_emplace() keeps an older element under the same name, if there is
    // one.
    return bitmaps_[std::u16string(name)] = bitmap;
}

std::optional<std::vector<std::byte>> XMLSkin::LoadBitmapFile(std::u16string_view file) const {
    // Only out of this folder, whatever the skin says.
    const bool isPlainName = file.find_first_of(u"\\/:") == file.npos;
    // The allowance can be negative, and without the lower bound of 0 the cast to unsigned would
    // turn -1 into the largest possible limit.
    auto content = isPlainName
                       ? readFile(joinPath(folder_, file),
                                  static_cast<std::uint64_t>(std::max<std::int64_t>(areaLeft(), 0)))
                       : std::nullopt;
    if (!content) LogMessage(u"%s: Couldn't load bitmap file %s.", loadingName_, file);
    return content;
}

std::int64_t XMLSkin::areaLeft() const {
    std::int64_t left = skin_limit::kPicturePixels;
    // Added up anew from the cache at each call, so there is no separate counter to keep in step
    // with it.
    for (const auto& [name, bitmap] : bitmaps_) left -= bitmap->cost();
    return left;
}

// Runs `get` and turns whatever it throws into an empty result. The message needs two places,
// first for the skin's name and then for the element's.
template <class Found, class Get>
Found XMLSkin::orNothing(std::u16string_view message, std::u16string_view name, Get get) {
    try {
        return get();
    } catch (...) {
        logError(message, name);
        return Found();
    }
}

void XMLSkin::logOnce(const std::u16string& line) {
    // The line goes in as an argument, not as the format, since names out of a skin may contain a
    // percent sign.
    if (logged_.insert(line).second) LogMessage(u"%s", line);
}

// To be called only from within a catch block, where std::current_exception() still has the error.
void XMLSkin::logError(std::u16string_view message, std::u16string_view name) {
    logOnce(format(message, loadingName_, name) + u": " + reasonOf(std::current_exception()));
}

std::optional<ARGB> XMLSkin::findColor(std::u16string_view name) {
    return orNothing<std::optional<ARGB>>(u"%s: Color element %s is missing", name, [&] {
        const auto color = GetColor(name);
        return color ? std::optional(color->GetColor()) : std::nullopt;
    });
}

std::optional<COLORREF> XMLSkin::readColor(const XMLAttributeParser& attributes,
                                           std::u16string_view attribute) {
    const auto name = attributes.GetValue(attribute);
    // A missing attribute is no error and isn't logged; a name that can't be found is.
    const auto found = name ? findColor(*name) : std::nullopt;
    return found ? std::optional(withoutAlpha(*found)) : std::nullopt;
}

ref_ptr<BitmapElement> XMLSkin::findBitmap(std::u16string_view name) {
    return orNothing<ref_ptr<BitmapElement>>(u"%s: Unable to create bitmap %s", name,
                                             [&] { return GetBitmap(name); });
}

ref_ptr<ButtonElement> XMLSkin::findButton(std::u16string_view name) {
    return orNothing<ref_ptr<ButtonElement>>(u"%s: Unable to create button %s", name,
                                             [&] { return GetButton(name); });
}

ref_ptr<FontElement> XMLSkin::findFont(std::u16string_view name) {
    return orNothing<ref_ptr<FontElement>>(u"%s: Unable to create font %s", name,
                                           [&] { return GetFont(name); });
}

// Throws only if there are texts and the key is not among them. An empty text is returned as it
// is, and GetRequiredString() is the one that rejects it.
std::u16string XMLSkin::GetString(std::u16string_view key) {
    if (!texts_) return {};
    const auto found = texts_->find(key);
    if (found != texts_->end()) return found->second;
    throw XMLElementNotFoundException(key, format(u"%s\\%s.skn", folder_, loadingName_));
}

std::u16string XMLSkin::GetRequiredString(std::u16string_view key) {
    std::u16string text = GetString(key);
    if (!text.empty()) return text;
    throw XMLElementNotFoundException(key, format(u"%s\\%s.skn", folder_, loadingName_));
}

std::u16string XMLSkin::findString(std::u16string_view key) {
    return orNothing<std::u16string>(u"%s: Text %s is missing", key,
                                     [&] { return GetString(key); });
}

// Takes the first of three sources that isn't empty: a string resource by "stringID", the literal
// "XMLString", then the skin's texts by the key in "string". `number` is appended to all three
// names, so "2" reads "stringID2", "XMLString2" and "string2".
std::u16string XMLSkin::findText(const XMLAttributeParser& attributes, std::u16string_view number) {
    const auto value = [&](std::u16string name) {
        return attributes.GetString(name.append(number));
    };
    const std::u16string id = value(u"stringID");
    std::u16string text = id.empty() ? u"" : LoadResString(GetStringID(id));
    // Cut to the same length as the texts that come from the text files.
    if (text.empty()) text = value(u"XMLString").substr(0, skin_limit::kTextLength);
    const std::u16string key = value(u"string");
    return text.empty() && !key.empty() ? findString(key) : text;
}

int XMLSkin::GetStringID(std::u16string_view text) {
    // A number such as "120" is the ID itself. Zero means that the text is no number, so it is
    // looked up as a name; for that reason a written "0" is looked up as well.
    if (const int number = wcstol(text)) return number;
    const auto found = stringIds_.find(text);
    if (found != stringIds_.end()) return found->second;
    logOnce(format(u"The string ID for %s could not be found", text));
    return 0;
}

int XMLSkin::GetCommandId(const XMLNode& node) const {
    // The parser throws a _com_error for an empty node, whereas an unknown id gives 0.
    return GetCommandId(XMLAttributeParser(node).GetString(u"id"));
}

int XMLSkin::GetCommandId(std::u16string_view id) const {
    const auto found = commandIds_.find(id);
    return found == commandIds_.end() ? 0 : found->second;
}

bool XMLSkin::isCommand(int number) const {
    // The map is ordered by name, so finding a number means going through its values.
    return std::ranges::find(commandIds_, number, &Ids::value_type::second) != commandIds_.end();
}

}  // namespace tovan::launcher
