/*
 * Turns M3U, WPL and ASX playlists into local paths, and writes paths out again as extended M3U.
 * Reading goes from bytes to text in readText(), from text to entries in entriesOf(), which picks
 * the parser by extension, and from an entry to a path in locate(), against the folder of the
 * list. readText() already runs the same parsing and locating on trial, to judge an encoding by
 * the files it would name. What lies on other disks is looked up only if they answer. The tag
 * readers share one view of the text and move it forward as they go, so that damaged markup is not
 * read over and over.
 */
#include "platform/formats/playlist.h"

#include <algorithm>
#include <filesystem>
#include <ranges>

#include "platform/base/code_page.h"
#include "platform/base/file_address.h"
#include "platform/base/path_text.h"
#include "platform/base/text.h"
#include "platform/system/files.h"
#include "platform/system/folders.h"
#include "platform/system/paths.h"
#include "platform/system/silent_disks.h"

namespace tovan {
namespace {

using Texts = std::vector<std::u16string>;

// In bytes: 33,554,432. readText() hands it to readFile() as the limit.
constexpr std::uint64_t kLargestPlaylist = 32u << 20;
/// Enough to tell the encoding of a list.
constexpr std::size_t kMostFilesLookedFor = 100;
constexpr auto npos = std::u16string_view::npos;

// Entries

Texts linesOf(std::u16string_view text) {
    // Both line ends count, so a "\r\n" may leave an empty line between its halves, which is
    // dropped with the blank ones. "#EXTM3U" and "#EXTINF" lines go as comments: readers of a list
    // get no titles or lengths from here.
    Texts lines;
    for (std::u16string_view line : split(text, u"\r\n")) {
        line = trim(line);
        if (!line.empty() && !line.starts_with(u'#')) lines.emplace_back(line);
    }
    return lines;
}

/// What stands between "&" and ";"; empty when it is no entity.
std::u16string entity(std::u16string_view name) {
    static constexpr std::pair<std::u16string_view, std::u16string_view> kNamed[] = {
        {u"amp", u"&"}, {u"lt", u"<"}, {u"gt", u">"}, {u"quot", u"\""}, {u"apos", u"'"}};
    for (const auto& [known, text] : kNamed) {
        if (name == known) return std::u16string(text);
    }
    if (!name.starts_with(u'#')) return {};
    const bool hex = startsWithIgnoringCase(name, u"#x");
    // "#xE9" is cut to "E9" and read in base 16 as 233, "#233" in base 10 as the same. What is no
    // number becomes 0 and so no entity. The four bytes of the code are then taken as one UTF-32LE
    // character.
    const LONG code = parseNumber(name.substr(hex ? 2 : 1), hex ? 16 : 10).value_or(0);
    if (code <= 0) return {};
    return fromEncoding({reinterpret_cast<const char*>(&code), sizeof code}, "UTF-32LE");
}

std::u16string withoutEntities(std::u16string_view text) {
    // Counts from "&" to ";": "&#x10FFFF;", the highest code in hexadecimal, has just these 10
    // characters. The limit also keeps a text full of bare "&" from being searched to its end for
    // each of them.
    constexpr std::size_t kLongestEntity = 10;
    std::u16string plain;
    while (!text.empty()) {
        // In "R&amp;B" the ";" is 4 behind the "&", so "amp" is looked up and 5 characters are
        // taken off. In "R&B" no ";" follows, and the "&" is copied as it is. What an entity gave
        // is not looked at again: "&amp;lt;" becomes "&lt;".
        const std::size_t end = text[0] == u'&' ? text.substr(0, kLongestEntity).find(u';') : npos;
        const std::u16string meant = end == npos ? u"" : entity(text.substr(1, end - 1));
        plain += meant.empty() ? text.substr(0, 1) : meant;
        text.remove_prefix(meant.empty() ? 1 : end + 1);
    }
    return plain;
}

/// Takes the attributes of a tag off the front of the text, and gives the value of one. A tag that
/// is never closed ends where the next one begins.
std::u16string_view takeAttribute(std::u16string_view& text, std::u16string_view wanted) {
    std::u16string_view found;
    for (;;) {
        // Quotes are looked for together with the brackets, so a ">" within a value, as in
        // tid='>', does not end the tag. A bracket outside quotes, a quote without its partner or
        // the end of the text does. The attribute's name is the last word before the quote,
        // whatever blanks stand around "=". If a name comes twice, the later value counts.
        const std::size_t open = text.find_first_of(u"\"'<>");
        const bool isValue = open != npos && (text[open] == u'"' || text[open] == u'\'');
        const std::size_t close = isValue ? text.find(text[open], open + 1) : npos;
        if (close == npos) return found;
        const auto words = split(text.substr(0, open), u" \t\r\n=");
        if (!words.empty() && equalIgnoringCase(words.back(), wanted)) {
            found = text.substr(open + 1, close - open - 1);
        }
        text.remove_prefix(close + 1);
    }
}

// No XML parser would do: ASX files mix the case of their tags and leave "&" bare.

/// Goes behind the next "<" that begins no comment. False when there is none.
bool toNextTag(std::u16string_view& text) {
    for (std::size_t start; (start = text.find(u'<')) != npos;) {
        text.remove_prefix(start + 1);
        if (!text.starts_with(u"!--")) return true;
        // A comment that is never closed swallows the rest: find() gives npos, and the smaller
        // size() is taken.
        text.remove_prefix(std::min(text.find(u"-->"), text.size()));
    }
    return false;
}

// Needs a character behind the name, so that "ref" does not match "reference", and a tag cut off
// at the end of the text is none. Callers may thus rely on the text not being empty after a match.
bool isTag(std::u16string_view text, std::u16string_view tag) {
    return text.size() > tag.size() && equalIgnoringCase(text.substr(0, tag.size()), tag) &&
           (isSpace(text[tag.size()]) || text[tag.size()] == u'>');
}

Texts attributesOf(std::u16string_view text, std::u16string_view tag,
                   std::u16string_view attribute) {
    Texts values;
    while (toNextTag(text)) {
        if (!isTag(text, tag)) continue;
        // Trimmed before the entities are replaced, so a blank written as an entity stays.
        const std::u16string_view value = trim(takeAttribute(text, attribute));
        if (!value.empty()) values.push_back(withoutEntities(value));
    }
    return values;
}

/// It stands before the entries, which have titles of their own in ASX files.
std::u16string titleOf(std::u16string_view text) {
    while (toNextTag(text) && !isTag(text, u"entry") && !isTag(text, u"body")) {
        if (!isTag(text, u"title")) continue;
        // Without a ">" the sum is the whole size and the title comes out empty. Without a "<"
        // after it, the title runs to the end of the text.
        text.remove_prefix(std::min(text.find(u'>'), text.size() - 1) + 1);
        return withoutEntities(trim(text.substr(0, text.find(u'<'))));
    }
    return {};
}

// Paths

std::optional<std::u16string> locate(std::u16string_view entry,
                                     const std::filesystem::path& folder) {
    std::optional<std::string> name = toUtf8(entry);
    if (startsWithIgnoringCase(entry, u"file:")) {
        name = pathOfAddress(*name);
    } else if (entry.find(u"://") != npos || entry.starts_with(u"\\\\")) {
        name.reset();
    }
    if (!name || name->empty()) return std::nullopt;
    // Paths with a drive letter are complete: "E:/old/x.mp3" becomes "E:\old\x.mp3", and neither
    // the folder nor the disk is consulted.
    if (hasDriveLetter(*name)) {
        std::ranges::replace(*name, '/', '\\');
        return fromUtf8(*name);
    }
    // Reads the name anew at each call, so it follows the change of backslashes below. An absolute
    // name replaces the folder, and ".." is resolved in the text alone: "../music/two.mp3" in
    // "lists" leads to "music/two.mp3" beside it.
    const auto inFolder = [&] {
        return fromHostPath((folder / *name).lexically_normal().native());
    };
    // A name without "/" lies beside the playlist, whose own disk is waited for anyway. For others
    // the disk is asked first. On a silent one the file counts as absent, and backslashes are
    // taken for separators.
    const auto isThere = [&] {
        const bool isInFolder = name->find('/') == npos;
        return (isInFolder || silentDiskOf(toHostPath(inFolder())).empty()) &&
               GetFileAttributes(inFolder());
    };
    // A backslash is nearly always a separator, but the host allows it in a name.
    if (name->find('\\') != npos && !isThere()) {
        std::ranges::replace(*name, '\\', '/');
    }
    return inFolder();
}

/// Whether one may look at these: their disks answer.
std::vector<bool> areAnswering(const Texts& files) {
    // The result has one flag for each file, in the same order; callers use one index for both.
    std::vector<std::string> paths;
    std::ranges::transform(files, std::back_inserter(paths), toHostPath);
    std::vector<bool> answering;
    std::ranges::transform(silentDisksOf(paths), std::back_inserter(answering),
                           &std::string::empty);
    return answering;
}

/// Whoever comes upon the file in its folder, too, knows it again by that name.
std::u16string asOnDisk(const std::u16string& path) {
    const std::string host = findHostPath(path);
    return host == toHostPath(path) ? path : fromHostPath(host);
}

// Types other than WPL and ASX are read line by line. A new markup type needs a case here, in
// playlistTitle() and in isPlaylist().
Texts entriesOf(std::u16string_view text, std::u16string_view path) {
    return hasExtension(path, u"wpl")   ? attributesOf(text, u"media", u"src")
           : hasExtension(path, u"asx") ? attributesOf(text, u"ref", u"href")
                                        : linesOf(text);
}

std::filesystem::path folderOf(std::u16string_view path) {
    return std::filesystem::path(findHostPath(path)).parent_path();
}

std::optional<std::u16string> readText(std::u16string_view path) {
    const auto bytes = readFile(path, kLargestPlaylist);
    if (!bytes) return std::nullopt;
    // Measures how badly a decoding fits: how many of the first entries name files that are not
    // there. A wrong encoding turns "ř" into another letter, and the file is not found.
    const auto countMissing = [&, folder = folderOf(path)](std::u16string_view text) {
        Texts files;
        const Texts entries = entriesOf(text, path);
        for (const std::u16string& entry : entries | std::views::take(kMostFilesLookedFor)) {
            if (auto file = locate(entry, folder)) files.push_back(std::move(*file));
        }
        const std::vector<bool> answering = areAnswering(files);
        std::size_t missing = 0;
        // Files on silent disks add nothing, as their absence would prove nothing.
        for (std::size_t file = 0; file < files.size(); ++file)
            missing += answering[file] && !GetFileAttributes(files[file]);
        return missing;
    };
    return fromAnsi({reinterpret_cast<const char*>(bytes->data()), bytes->size()}, countMissing);
}

std::string infoLine(const PlaylistEntry& entry) {
    std::string text =
        toUtf8(entry.title.empty() ? withExtension(fileName(entry.path), u"") : entry.title);
    if (!entry.artist.empty()) text += " - " + toUtf8(entry.artist);
    // A line break in a title would end the line early, and the rest would be read as a path.
    std::ranges::replace_if(
        text, [](char c) { return c == '\r' || c == '\n'; }, ' ');
    return "#EXTINF:" + std::to_string(std::max(entry.seconds, -1)) + ',' + text + '\n';
}

}  // namespace

bool isPlaylist(std::u16string_view path) {
    static constexpr std::u16string_view kTypes[] = {u"m3u", u"m3u8", u"wpl", u"asx"};
    return std::ranges::any_of(kTypes, [&](auto type) { return hasExtension(path, type); });
}

std::optional<std::vector<std::u16string>> readPlaylist(std::u16string_view path,
                                                        RemoteEntries remote) {
    const auto text = readText(path);
    if (!text) return std::nullopt;
    const std::filesystem::path folder = folderOf(path);
    Texts files;
    // Places in `files` of the entries that locate() could resolve. The others may be kept as
    // written and must not be looked up on a disk.
    std::vector<std::size_t> local;
    for (const std::u16string& entry : entriesOf(*text, path)) {
        if (auto file = locate(entry, folder)) {
            local.push_back(files.size());
            files.push_back(std::move(*file));
        } else if (remote == RemoteEntries::keptAsWritten && !entry.empty()) {
            files.push_back(entry);
        }
    }
    Texts named;
    for (const std::size_t file : local) named.push_back(files[file]);
    // Asked once for all files, after the whole list is parsed, and not entry by entry.
    const std::vector<bool> answering = areAnswering(named);
    for (std::size_t each = 0; each < local.size(); ++each) {
        if (answering[each]) files[local[each]] = asOnDisk(named[each]);
    }
    return files;
}

std::u16string playlistTitle(std::u16string_view path) {
    const bool isMarkup = hasExtension(path, u"wpl") || hasExtension(path, u"asx");
    // An M3U file is not even opened. One that cannot be read counts as empty and has no title.
    return !isMarkup ? u"" : titleOf(readText(path).value_or(u""));
}

bool writeM3u(std::u16string_view path, std::span<const PlaylistEntry> entries,
              const std::function<bool()>& isWanted) {
    std::string text = "#EXTM3U\n";
    Texts files;
    std::ranges::transform(entries, std::back_inserter(files), &PlaylistEntry::path);
    const std::vector<bool> answering = areAnswering(files);
    for (std::size_t each = 0; each < entries.size(); ++each) {
        const PlaylistEntry& entry = entries[each];
        // On a silent disk the path is only converted, not searched for, so its case stays as
        // given.
        const std::string host =
            answering[each] ? findHostPath(entry.path) : toHostPath(entry.path);
        // A single path without a counterpart on the host gives up the whole list, before anything
        // is written.
        if (host.empty()) return false;
        const bool hasTexts = !entry.title.empty() || !entry.artist.empty();
        // Zero seconds count as known; only a negative length without texts leaves the line out.
        if (entry.seconds >= 0 || hasTexts) text += infoLine(entry);
        // A line can hold neither a line break nor an old name that is not in UTF-8, but an address
        // can.
        const bool fitsInLine = host.find_first_of("\r\n") == npos && isUtf8(host);
        text += (fitsInLine ? host : addressOfPath(host)) + '\n';
    }
    // The list is complete in memory by now, so a failure above leaves the old file as it was.
    return replaceFile(path, std::as_bytes(std::span(text)), isWanted);
}

}  // namespace tovan
