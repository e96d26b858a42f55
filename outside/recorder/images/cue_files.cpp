/*
 * Finds the files that a cue sheet names, starting from the folder of the sheet. findEntry()
 * resolves one name in one folder, findBelow() follows a chain of them and checks where it ends,
 * and the public functions choose which chains and file formats to try.
 */
#include "outside/recorder/images/cue_files.h"

#include <algorithm>
#include <span>

#include "platform/base/path_text.h"
#include "platform/base/text.h"
#include "platform/system/folder_names.h"
#include "platform/system/paths.h"

namespace tovan::recorder {

namespace {

namespace fs = std::filesystem;

std::optional<fs::path> findEntry(const fs::path& folder, std::u16string_view name) {
    const std::string written = toUtf8(name);
    // One name must be one step down, so separators and the dot entries are refused.
    if (written.find('/') != written.npos || written == "." || written == "..") return std::nullopt;
    std::error_code missing;
    if (fs::exists(folder / written, missing)) return folder / written;
    // Asked only when the exact spelling is missing, so that one wins over a similar name.
    const std::string found = findHostName(folder, fromHostName(written));
    return found.empty() ? std::nullopt : std::optional(folder / found);
}

std::optional<fs::path> findBelow(const fs::path& folder,
                                  std::span<const std::u16string_view> names) {
    // Once a name is not found, the path stays empty and the remaining names are skipped.
    std::optional<fs::path> path = folder;
    for (const std::u16string_view name : names)
        if (path) path = findEntry(*path, name);
    std::error_code missing;
    if (!path || !fs::is_regular_file(*path, missing)) return std::nullopt;
    // A link may lead anywhere.
    const fs::path below = fs::relative(*path, folder, missing);
    // fs::relative() resolves links first: one that leads to a neighbouring folder gives
    // "../two/a.wav" and is refused. An error gives an empty path, which is refused as well.
    return below.empty() || *below.begin() == ".." ? std::nullopt : path;
}

}  // namespace

std::optional<fs::path> findCueFile(const fs::path& folder, std::u16string_view name) {
    // Here a backslash may be part of a name.
    if (auto path = findBelow(folder, {&name, 1})) return path;
    const std::vector<std::u16string_view> names = split(name, u"\\/:");
    // Drops leading folders one by one: "Rips\Disc\01.wav" is tried whole, then as "Disc\01.wav",
    // then as "01.wav". The longest match wins.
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
    // The first type found ends the search: for a missing "song.wav", "song.flac" is taken before
    // "song.mp3".
    for (const std::u16string_view type : kTypes)
        if (!path) path = findCueFile(folder, withExtension(name, type));
    return path;
}

fs::path placeOfCueFile(const fs::path& folder, std::u16string_view name) {
    const std::vector<std::u16string_view> names = split(name, u"\\/:");
    for (std::span left(names); !left.empty(); left = left.subspan(1)) {
        std::optional<fs::path> parent = folder;
        // Only the folders must exist, not the file itself. With the last name alone there are
        // none to check, so the sheet's own folder is the parent.
        for (const std::u16string_view each : left.first(left.size() - 1))
            if (parent) parent = findEntry(*parent, each);
        if (parent) return *parent / toUtf8(left.back());
    }
    // Reached only when the split gives no names.
    return folder;
}

}  // namespace tovan::recorder
