/*
 * Turns the bytes of a cue sheet into UTF-16 and finds the host files that its text names. A byte
 * order mark settles the encoding; without one, each line is tried as UTF-8 by itself, and the
 * lines that fail are pooled for one guess that serves them all. Names of host files go through
 * the same decoder before they are compared, so both sides of a comparison are spelled alike. A
 * search walks down one part of the path at a time and accepts only a regular file inside the
 * given folder.
 */
#include "outside/recorder/images/cue_text.h"

#include <algorithm>
#include <span>

#include "platform/base/code_page.h"
#include "platform/base/code_page_guess.h"
#include "platform/base/path_text.h"
#include "platform/base/text.h"

namespace tovan::recorder {

namespace {

namespace fs = std::filesystem;

// decodeText takes what it could decode off the front of `bytes`, so a rest means that the text is
// not valid in this encoding.
std::optional<std::u16string> decodeAll(std::string_view bytes, const char* encoding) {
    std::u16string text = decodeText(bytes, encoding);
    return bytes.empty() ? std::optional(std::move(text)) : std::nullopt;
}

/// Each with its end.
std::vector<std::string_view> linesOf(std::string_view bytes) {
    std::vector<std::string_view> lines;
    while (!bytes.empty()) {
        // Without a further line end, npos is cut down to the last byte. "a\r\nb" gives "a\r",
        // "\n" and "b"; joined again, the pieces are the whole text.
        const std::size_t last = std::min(bytes.find_first_of("\r\n"), bytes.size() - 1);
        lines.push_back(bytes.substr(0, last + 1));
        bytes.remove_prefix(last + 1);
    }
    return lines;
}

bool hasKana(std::u16string_view text) {
    return std::ranges::any_of(text, [](char16_t c) { return c >= u'ぁ' && c <= u'ヿ'; });
}

/// Western text often passes as Shift-JIS, but then it has kanji in the middle of its words.
bool hasKanjiWords(std::u16string_view text) {
    const auto isLatin = [](char16_t c) { return (c | 0x20) >= u'a' && (c | 0x20) <= u'z'; };
    const auto isKanji = [](char16_t c) { return c >= u'一' && c <= u'鿿'; };
    // A Latin letter right beside a character beyond ASCII, in either order: "live 一" passes,
    // "live一" does not.
    const auto mixes = [&](char16_t a, char16_t b) {
        return (isLatin(a) && b > 0x7F) || (a > 0x7F && isLatin(b));
    };
    return std::ranges::any_of(text, isKanji) &&
           std::ranges::adjacent_find(text, mixes) == text.end();
}

constexpr const char* kShiftJis = "CP932";

/// Of a text that is not UTF-8.
const char* guessEncoding(std::string_view text) {
    // Kana settle it at once, while kanji alone only overrule a guess of CP1252.
    const auto japanese = decodeAll(text, kShiftJis);
    if (japanese && hasKana(*japanese)) return kShiftJis;
    const char* const codePage = guessCodePage(text);
    // Short Russian words may pass as kanji too.
    const bool isWestern = codePage == std::string_view("CP1252");
    return isWestern && japanese && hasKanjiWords(*japanese) ? kShiftJis : codePage;
}

std::optional<fs::path> findEntry(const fs::path& folder, std::u16string_view name) {
    const std::u16string key = nameKey(name);
    std::optional<fs::path> found;
    std::error_code unreadable;
    for (const fs::path& each : fs::directory_iterator(folder, unreadable)) {
        const std::u16string own = decodeCueText(each.filename().native());
        // An exact match wins at once. One that agrees only by its key has to wait, since an exact
        // one may still follow in the folder.
        if (own == name) return each;
        if (nameKey(own) == key) found = each;
    }
    return found;
}

std::optional<fs::path> findBelow(const fs::path& folder,
                                  std::span<const std::u16string_view> names) {
    std::optional<fs::path> path = folder;
    // Once a part is missing, the path stays empty and the other parts are skipped.
    for (const std::u16string_view name : names)
        if (path) path = findEntry(*path, name);
    std::error_code missing;
    if (!path || !fs::is_regular_file(*path, missing)) return std::nullopt;
    // A link may lead anywhere.
    const fs::path below = fs::relative(*path, folder, missing);
    // relative() resolves links first, so a file outside the folder shows as a path that begins
    // with "..". An empty path means that it failed.
    return below.empty() || *below.begin() == ".." ? std::nullopt : path;
}

}  // namespace

std::u16string decodeCueText(std::string_view bytes) {
    static constexpr std::pair<std::string_view, const char*> kMarks[] = {
        {"\xEF\xBB\xBF", "UTF-8"}, {"\xFF\xFE", "UTF-16LE"}, {"\xFE\xFF", "UTF-16BE"}};
    for (const auto& [mark, encoding] : kMarks)
        if (bytes.starts_with(mark)) return fromEncoding(bytes.substr(mark.size()), encoding);

    const std::vector<std::string_view> lines = linesOf(bytes);
    std::string older;
    for (const std::string_view line : lines)
        if (!decodeAll(line, "UTF-8")) older += line;
    // One guess from all these lines has more to go by than a guess for each, and keeps them in
    // one encoding.
    const char* const encoding = guessEncoding(older);
    std::u16string sheet;
    for (const std::string_view line : lines) {
        const auto text = decodeAll(line, "UTF-8");
        sheet += text ? *text : fromEncoding(line, encoding);
    }
    return sheet;
}

std::optional<fs::path> findCueFile(const fs::path& folder, std::u16string_view name) {
    // Here a backslash may be part of a name.
    if (auto path = findBelow(folder, {&name, 1})) return path;
    const std::vector<std::u16string_view> names = split(name, u"\\/:");
    // Drops leading parts until something fits: "D:\Music\a.bin" is sought as D/Music/a.bin, then
    // Music/a.bin, then a.bin.
    for (std::span left(names); !left.empty(); left = left.subspan(1))
        if (auto path = findBelow(folder, left)) return path;
    return std::nullopt;
}

std::optional<fs::path> findCueSound(const fs::path& folder, std::u16string_view name) {
    // Those without loss come first.
    static constexpr std::u16string_view kTypes[] = {u"flac", u"wav",  u"aiff", u"aif", u"m4a",
                                                     u"ogg",  u"opus", u"mp3",  u"wma", u"aac"};
    auto path = findCueFile(folder, name);
    // A dot may also stand behind the number of a song.
    if (std::ranges::none_of(kTypes, [&](auto type) { return hasExtension(name, type); }))
        return path;
    // The named file itself goes before all of these, whatever its type. Once a path is found, the
    // remaining types are not looked for.
    for (const std::u16string_view type : kTypes)
        if (!path) path = findCueFile(folder, withExtension(name, type));
    return path;
}

}  // namespace tovan::recorder
