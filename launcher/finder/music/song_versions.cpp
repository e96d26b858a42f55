#include "launcher/finder/music/song_versions.h"

#include <algorithm>
#include <map>
#include <numeric>
#include <ranges>
#include <set>
#include <tuple>
#include <utility>

#include "platform/base/path_text.h"
#include "platform/base/text.h"
#include "platform/shell/special_folders.h"
#include "platform/system/shown_path.h"

namespace tovan::launcher {
namespace {

using Alike = std::vector<std::size_t>;

/// Some disks and archives keep the time of a file only roughly: FAT in steps of two seconds.
bool isTimeOfCopy(FILETIME copy, FILETIME original) {
    constexpr FILETIME kSteps[] = {1, kFileTimeStepsPerSecond / 100, kFileTimeStepsPerSecond,
                                   2 * kFileTimeStepsPerSecond};
    return std::ranges::any_of(kSteps,
                               [&](FILETIME step) { return original - original % step == copy; });
}

/// Those are alike that differ only in their measures, and there by one at most.
struct Look {
    std::size_t texts;
    std::uint64_t bytes;
    std::int64_t measure;
    std::size_t index;

    friend auto operator<=>(const Look&, const Look&) = default;
};

Look lookOf(const CMusicInfo& file, std::size_t index, AlikeBy by) {
    const auto hash = [](std::u16string_view texts) {
        return std::hash<std::u16string>()(toLower(texts));
    };
    if (by == AlikeBy::look) return {hash(file.title), 0, file.seconds, index};
    if (!file.titled)
        return {hash(file.title), file.stamp.bytes, toUnixTime(file.stamp.lastWrite) / 2, index};
    const auto& [artist, album, genre] = file.tags();
    return {hash(file.title + u'\n' + artist + u'\n' + album), 0, file.seconds, index};
}

std::u16string_view upToFolder(std::u16string_view path, std::size_t length) {
    return path.substr(0, path.substr(0, length).rfind(u'\\') + 1);
}

std::u16string_view sharedFolder(std::u16string_view a, std::u16string_view b) {
    return upToFolder(a, static_cast<std::size_t>(std::ranges::mismatch(a, b).in1 - a.begin()));
}

/// The folders of files. The type counts as one, since an album may lie there in two formats.
struct Places {
    explicit Places(std::span<const MusicPtr> files) {
        for (const MusicPtr& file : files) {
            of.push_back(std::u16string(upToFolder(file->path, file->path.size())) + u"*" +
                         toLower(typeExtension(file->path)) + u"\\");
            ++songs[of.back()];
        }
    }

    std::vector<std::u16string> of;
    std::map<std::u16string, int> songs;
};

/// The original first: where people work, and where the song is not one of a selection.
void sortByRank(Alike& alike, const Places& places, std::span<const std::u16string> originals) {
    const auto songsBeside = [&](std::size_t index) { return places.songs.at(places.of[index]); };
    const int most = std::ranges::max(alike | std::views::transform(songsBeside));
    std::ranges::sort(alike, {}, [&](std::size_t index) {
        const std::u16string_view place = places.of[index];
        const auto isIn = [&](const std::u16string& folder) { return place.starts_with(folder); };
        return std::tuple(std::ranges::find_if(originals, isIn), songsBeside(index) < most / 2,
                          std::ranges::count(place, u'\\'), place.size(), place);
    });
}

/// The lowest of the folders that has the place; empty for none.
std::u16string folderAmong(const std::set<std::u16string>& folders, std::u16string place) {
    while (!place.empty() && !folders.contains(place))
        place.resize(upToFolder(place, place.size() - 1).size());
    return place;
}

/// The highest folder of the place that has none of the others.
std::u16string_view ownFolder(std::u16string_view place,
                              const std::set<std::u16string_view>& others) {
    const auto next = others.upper_bound(place);
    std::size_t shared = 0;
    if (next != others.end()) shared = sharedFolder(place, *next).size();
    if (next != others.begin())
        shared = std::max(shared, sharedFolder(place, *std::prev(next)).size());
    return place.substr(0, place.find(u'\\', shared) + 1);
}

/// Those that have mostly songs of which there is an original elsewhere.
std::set<std::u16string> foldersOfCopies(const std::vector<Alike>& songs, const Places& places) {
    std::set<std::u16string> folders;
    std::vector<std::size_t> copies;
    for (const Alike& alike : songs) {
        std::set<std::u16string_view> before;
        for (const std::size_t index : alike) {
            const std::u16string_view place = places.of[index];
            if (before.contains(place)) continue;
            if (!before.empty()) {
                folders.emplace(ownFolder(place, before));
                copies.push_back(index);
            }
            before.insert(place);
        }
    }
    std::map<std::u16string, int> originals;
    for (const std::u16string& place : places.of) ++originals[folderAmong(folders, place)];
    for (const std::size_t index : copies) originals[folderAmong(folders, places.of[index])] -= 2;
    std::erase_if(folders, [&](const std::u16string& folder) { return originals[folder] > 0; });
    return folders;
}

/// For each file the first one with the same content.
std::vector<std::size_t> contentsOf(std::span<const MusicPtr> files, std::vector<Alike> songs) {
    std::vector<std::size_t> contents(files.size());
    std::iota(contents.begin(), contents.end(), 0);
    const auto contentOf = [&](std::size_t index) {
        return std::pair(files[index]->stamp.bytes, files[index]->stamp.lastWrite);
    };
    for (Alike& alike : songs) {
        std::ranges::stable_sort(alike, {}, contentOf);
        for (std::size_t at = 1; at < alike.size(); ++at) {
            const auto [bytes, time] = contentOf(alike[at]);
            const auto [bytesBefore, timeBefore] = contentOf(alike[at - 1]);
            if (bytes == bytesBefore && isTimeOfCopy(timeBefore, time))
                contents[alike[at]] = contents[alike[at - 1]];
        }
    }
    return contents;
}

/// Of the songs in a folder: which file has each content.
using Contents = std::map<std::size_t, std::size_t>;

/// Those of the copies that have nothing of their own.
void dropCopies(std::map<std::u16string, Contents>& byFolder) {
    std::map<std::size_t, int> holders;
    for (const auto& [folder, own] : byFolder) {
        for (const auto& [content, file] : own) ++holders[content];
    }
    const auto isElsewhere = [&](const auto& each) { return holders[each.first] > 1; };
    for (auto each = byFolder.end(); each != byFolder.begin();) {
        --each;
        if (each->first.empty() || !std::ranges::all_of(each->second, isElsewhere)) continue;
        for (const auto& [content, file] : each->second) --holders[content];
        each = byFolder.erase(each);
    }
}

/// The lowest place that has all these files.
std::u16string commonFolder(const Contents& files, const Places& places) {
    std::u16string_view common = places.of[files.begin()->second];
    for (const auto& [content, index] : files) common = sharedFolder(common, places.of[index]);
    return std::u16string(common);
}

/// Without their types, unless only these differ.
std::vector<std::u16string> shownFolders(const std::vector<std::u16string>& places) {
    std::vector<std::u16string> folders;
    for (const std::u16string& place : places) folders.push_back(place.substr(0, place.find(u'*')));
    return std::set(folders.begin(), folders.end()).size() == places.size() ? folders : places;
}

}  // namespace

std::vector<Alike> alikeAmong(std::span<const MusicPtr> files, AlikeBy by) {
    std::vector<Look> looks;
    looks.reserve(files.size());
    for (const MusicPtr& file : files) looks.push_back(lookOf(*file, looks.size(), by));
    std::ranges::sort(looks);
    std::vector<Alike> found;
    const auto differ = [](const Look& a, const Look& b) {
        return a.texts != b.texts || a.bytes != b.bytes || b.measure - a.measure > 1;
    };
    for (auto first = looks.begin(); first != looks.end();) {
        const auto last = std::adjacent_find(first, looks.end(), differ);
        const auto next = last == looks.end() ? last : std::next(last);
        if (next - first > 1) {
            auto& alike = found.emplace_back();
            std::ranges::transform(first, next, std::back_inserter(alike), &Look::index);
        }
        first = next;
    }
    return found;
}

std::u16string tellingPart(std::u16string_view path, std::span<const std::u16string> others) {
    const std::u16string shown = shownPath(path);
    const std::vector<std::u16string_view> parts = split(shown, u"/");
    std::size_t shortest = parts.size();
    std::size_t first = shortest;
    std::size_t last = shortest;
    bool isOnly = true;
    for (const std::u16string& each : others) {
        const std::u16string other = shownPath(each);
        if (other == shown) continue;
        isOnly = false;
        const std::vector<std::u16string_view> its = split(other, u"/");
        const auto begin = std::ranges::mismatch(parts, its).in1;
        const auto end = std::mismatch(parts.rbegin(), parts.rend(), its.rbegin(), its.rend());
        first = std::min(first, static_cast<std::size_t>(begin - parts.begin()));
        last = std::min(last, static_cast<std::size_t>(end.first - parts.rbegin()));
        shortest = std::min(shortest, its.size());
    }
    if (isOnly || shortest == 0) return {};
    first = std::min(first, shortest - 1);
    last = std::min(last, shortest - 1 - first);
    const char16_t* const start = first == 0 ? shown.data() : parts[first].data();
    const std::u16string_view end = parts[parts.size() - 1 - last];
    return {start, end.data() + end.size()};
}

const std::vector<std::u16string>& foldersOfOriginals() {
    static const std::vector<std::u16string> folders = [] {
        std::vector<std::u16string> own;
        for (const SpecialFolder each : {CSIDL_MYMUSIC, CSIDL_PROFILE}) {
            const std::u16string folder = SHGetFolderPath(each);
            if (!folder.empty()) own.push_back(joinPath(folder, u""));
        }
        return own;
    }();
    return folders;
}

std::vector<SongVersion> versionsOf(std::vector<MusicPtr> files,
                                    std::span<const std::u16string> originals) {
    std::vector<Alike> songs = alikeAmong(files, AlikeBy::song);
    if (songs.empty()) return {{.files = std::move(files)}};
    const std::vector<std::size_t> contents = contentsOf(files, songs);
    const Places places(files);
    for (Alike& each : songs) sortByRank(each, places, originals);
    const std::set<std::u16string> folders = foldersOfCopies(songs, places);
    std::map<std::u16string, Contents> byFolder;
    const auto enter = [&](std::size_t index) {
        byFolder[folderAmong(folders, places.of[index])].emplace(contents[index], index);
    };
    // Of equal files in one place, the original counts.
    for (const Alike& each : songs) std::ranges::for_each(each, enter);
    for (std::size_t index = 0; index < files.size(); ++index) enter(index);
    dropCopies(byFolder);

    std::vector<SongVersion> versions;
    std::vector<std::u16string> common;
    for (const auto& [folder, own] : byFolder) {
        SongVersion& version = versions.emplace_back(folder);
        for (const auto& [content, index] : own) version.files.push_back(files[index]);
        common.push_back(commonFolder(own, places));
    }
    common = shownFolders(common);
    for (std::size_t index = 0; index < versions.size(); ++index)
        versions[index].place = tellingPart(common[index], common);
    return versions;
}

}  // namespace tovan::launcher
