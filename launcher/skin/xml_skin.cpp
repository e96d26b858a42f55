#include "launcher/skin/xml_skin.h"

#include "launcher/foundation/errors.h"
#include "launcher/foundation/log.h"
#include "launcher/foundation/paths.h"
#include "launcher/skin/bitmap_element.h"
#include "launcher/skin/button_element.h"
#include "launcher/skin/font_element.h"
#include "launcher/skin/skin_app.h"
#include "launcher/skin/skin_includes.h"
#include "launcher/skin/xml_attribute_parser.h"
#include "platform/base/text.h"
#include "platform/resources/resources.h"
#include "platform/system/files.h"
#include "platform/window/error_guard.h"

namespace tovan::launcher {
namespace {

// Messages of the language library
constexpr int kSkinNotLoaded = 7500;
constexpr int kNoRed = 6006;
constexpr int kNoBlue = 6007;
constexpr int kNoGreen = 6008;
constexpr int kNoPicture = 6011;

/// Of all pictures of a skin together, in pixels.
constexpr std::int64_t kLargestArea = 32 << 20;

XMLSkin* currentSkin = nullptr;

std::u16string reasonOf(const std::exception_ptr& error) {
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

/// The entry of that name; `read` makes one that is missing.
template <class Cache, class Read>
typename Cache::mapped_type cached(Cache& cache, std::u16string_view name, Read read) {
    const auto found = cache.find(name);
    if (found != cache.end()) return found->second;
    return cache[std::u16string(name)] = read();
}

ARGB readColor(const XMLNode& definition) {
    const XMLAttributeParser attributes(definition);
    const auto part = [&](std::u16string_view name, int messageIfMissing) {
        if (!attributes.Has(name)) throw TovanUIErr{messageIfMissing, definition.name()};
        return attributes.GetByte(name);
    };
    const BYTE red = part(u"red", kNoRed);
    const BYTE green = part(u"green", kNoGreen);
    const BYTE blue = part(u"blue", kNoBlue);
    return withAlpha(RGB(red, green, blue), attributes.GetByte(u"alpha", 255));
}

}  // namespace

XMLElementNotFoundException::XMLElementNotFoundException(std::u16string_view name,
                                                         std::u16string where)
    : where_(std::move(where)), what_(toUtf8(format(u"%s is missing in %s", name, where_))) {}

XMLSkin::XMLSkin(std::u16string_view folder, bool appendSkins)
    : XMLFile(nullptr, appendSkins ? CombinePath(folder, u"Skins") : std::u16string(folder)) {}

XMLSkin::~XMLSkin() {
    if (currentSkin == this) currentSkin = nullptr;
}

XMLSkin* GetCurrentSkin() {
    return currentSkin;
}

void XMLSkin::Load(std::u16string_view name, std::u16string_view entry) {
    loadingName_ = name.empty() ? currentName_ : std::u16string(name);
    const bool isFileName = loadingName_.find(u".skn") != loadingName_.npos;
    const std::u16string path = CombinePath(folder_, loadingName_) + (isFileName ? u"" : u".skn");
    try {
        package_ = std::make_shared<ZipFile>(path);
        if (!XMLFile::Load(entry)) throw TovanUIErr{kSkinNotLoaded};
        expandIncludes(GetDocument(), package_, folder_);
        texts_ = readSkinTexts(package_, folder_, GetSkinApp().languageIndex());
    } catch (...) {
        LogMessage(u"The skin %s could not be loaded", path);
        throw TovanUIErr{kSkinNotLoaded};
    }
    currentName_ = loadingName_;
    currentSkin = this;
    LogMessage(u"The skin %s has been loaded", path);
}

XMLNode XMLSkin::definition(std::u16string_view section, std::u16string_view name) const {
    // Pictures count only where the skin itself lists them.
    const std::u16string_view start = section == u"bitmaps" ? u"/" : u"//";
    const auto find = [&](std::u16string_view from) {
        return SelectSingleNode(format(u"%sTovanSkinDefinition/%s/%s", start, from, name));
    };
    XMLNode found;
    if (!name.empty() && section == u"fonts") {
        found = find(format(u"fonts/Language.%d", GetSkinApp().GetFontLanguageId()));
    }
    if (!name.empty() && !found) found = find(section);
    if (!found) throw XMLElementNotFoundException(name, format(u"%s\\%s.xml", folder_, section));
    return found;
}

ARGB XMLSkin::GetColor(std::u16string_view name) {
    return cached(colors_, name, [&] { return readColor(definition(u"colors", name)); });
}

ref_ptr<BitmapElement> XMLSkin::GetBitmap(std::u16string_view name) {
    const auto found = bitmaps_.find(name);
    return found == bitmaps_.end() ? LoadBitmap(name) : found->second;
}

ref_ptr<ButtonElement> XMLSkin::GetButton(std::u16string_view name) {
    return cached(buttons_, name, [&] {
        return std::make_shared<ButtonElement>(definition(u"buttons", name), *this);
    });
}

ref_ptr<FontElement> XMLSkin::GetFont(std::u16string_view name) {
    return cached(fonts_, name,
                  [&] { return std::make_shared<FontElement>(definition(u"fonts", name)); });
}

ref_ptr<BitmapElement> XMLSkin::LoadBitmap(std::u16string_view name) {
    const XMLNode node = definition(u"bitmaps", name);
    const XMLAttributeParser attributes(node);
    const auto color = [&](std::u16string_view attribute) {
        const std::u16string wanted = attributes.GetString(attribute);
        return wanted.empty() ? std::nullopt : FindColor(wanted);
    };
    auto bitmap = std::make_shared<BitmapElement>(node);
    const auto content = readPicture(*bitmap, attributes.GetBool(u"externalFile"));
    if (!content) throw TovanUIErr{kNoPicture, bitmap->file()};
    bitmap->Load(*content, color(u"color"), color(u"bkColor"), areaLeft());
    return bitmaps_[std::u16string(name)] = bitmap;
}

std::optional<std::vector<std::byte>> XMLSkin::readPicture(const BitmapElement& bitmap,
                                                           bool external) const {
    if (external) {
        // Only out of this folder, whatever the skin says.
        const std::u16string name = GetFileNameFromPath(bitmap.file());
        if (auto content = readFile(CombinePath(folder_, name))) return content;
        LogMessage(u"%s: Couldn't load bitmap file %s.", loadingName_, bitmap.file());
    }
    return package_->ReadEntry(bitmap.file());
}

std::int64_t XMLSkin::areaLeft() const {
    std::int64_t left = kLargestArea;
    for (const auto& [name, bitmap] : bitmaps_) {
        const SIZE size = bitmap->picture().size();
        left -= std::int64_t{size.cx} * size.cy;
    }
    return left;
}

template <class Found, class Get>
Found XMLSkin::orNothing(std::u16string_view message, std::u16string_view name, Get get) {
    try {
        return get();
    } catch (...) {
        LogError(message, name);
        return Found();
    }
}

void XMLSkin::LogOnce(const std::u16string& line) {
    if (logged_.insert(line).second) LogMessage(u"%s", line);
}

void XMLSkin::LogError(std::u16string_view message, std::u16string_view name) {
    LogOnce(format(message, loadingName_, name) + u": " + reasonOf(std::current_exception()));
}

std::optional<ARGB> XMLSkin::FindColor(std::u16string_view name) {
    return orNothing<std::optional<ARGB>>(u"%s: Color element %s is missing", name,
                                          [&] { return GetColor(name); });
}

std::optional<COLORREF> XMLSkin::ReadColor(const XMLAttributeParser& attributes,
                                           std::u16string_view attribute) {
    const auto name = attributes.GetValue(attribute);
    const auto found = name ? FindColor(*name) : std::nullopt;
    return found ? std::optional(withoutAlpha(*found)) : std::nullopt;
}

ref_ptr<BitmapElement> XMLSkin::FindBitmap(std::u16string_view name) {
    return orNothing<ref_ptr<BitmapElement>>(u"%s: Unable to create bitmap %s", name,
                                             [&] { return GetBitmap(name); });
}

ref_ptr<ButtonElement> XMLSkin::FindButton(std::u16string_view name) {
    return orNothing<ref_ptr<ButtonElement>>(u"%s: Unable to create button %s", name,
                                             [&] { return GetButton(name); });
}

ref_ptr<FontElement> XMLSkin::FindFont(std::u16string_view name) {
    return orNothing<ref_ptr<FontElement>>(u"%s: Unable to create font %s", name,
                                           [&] { return GetFont(name); });
}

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

std::u16string XMLSkin::FindString(std::u16string_view key) {
    return orNothing<std::u16string>(u"%s: Text %s is missing", key,
                                     [&] { return GetString(key); });
}

std::u16string XMLSkin::FindText(const XMLAttributeParser& attributes, std::u16string_view number) {
    const auto value = [&](std::u16string name) {
        return attributes.GetString(name.append(number));
    };
    const std::u16string id = value(u"stringID");
    std::u16string text = id.empty() ? u"" : LoadString(static_cast<UINT>(GetStringID(id)));
    if (text.empty()) text = value(u"XMLString");
    const std::u16string key = value(u"string");
    return text.empty() && !key.empty() ? FindString(key) : text;
}

int XMLSkin::GetStringID(std::u16string_view text) {
    if (const int number = wcstol(text)) return number;
    const auto found = stringIds_.find(text);
    if (found != stringIds_.end()) return found->second;
    LogOnce(format(u"The string ID for %s could not be found", text));
    return 0;
}

int XMLSkin::GetCommandId(const XMLNode& node) const {
    const auto found = commandIds_.find(XMLAttributeParser(node).GetString(u"id"));
    return found == commandIds_.end() ? 0 : found->second;
}

}  // namespace tovan::launcher
