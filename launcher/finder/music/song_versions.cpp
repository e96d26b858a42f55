/*
 * Drops backup copies from a list of songs, splits the rest into a main list and further versions
 * by folder or format, and finds short folder texts for songs of the same title. All three jobs
 * use alikeBy(), which sorts hash keys and hands back groups of indexes into the caller's files.
 * Those indexes hold only while the files keep their positions, so dropped or moved entries stay
 * behind as null and are erased after the groups are done. Equal hashes count as equal texts;
 * nothing compares the texts themselves again.
 */
#include "launcher/finder/music/song_versions.h"

#include <algorithm>
#include <map>
#include <tuple>
#include <unordered_map>
#include <utility>

#include "platform/base/path_text.h"
#include "platform/base/text.h"
#include "platform/shell/special_folders.h"
#include "platform/system/shown_path.h"

namespace tovan::launcher {
namespace {

// The multiplication makes the order count, so that a name and an album do not get the key of the
// same two texts swapped.
std::size_t hashOf(std::initializer_list<std::u16string_view> texts) {
    constexpr std::size_t kPrime = 0x100000001B3;
    std::size_t hash = 0;
    for (const std::u16string_view text : texts)
        hash = hash * kPrime + std::hash<std::u16string_view>()(text);
    return hash;
}

/// The places of files with one key, together, unless there is only one.
template <class KeyOf>
std::vector<std::vector<std::size_t>> alikeBy(std::span<const MusicPtr> files, KeyOf keyOf) {
    std::vector<std::pair<std::size_t, std::size_t>> keys;
    keys.reserve(files.size());
    // keys.size() is still the index of this file when it is read. The files must not be null
    // here.
    for (const MusicPtr& file : files) keys.emplace_back(keyOf(*file), keys.size());
    std::ranges::sort(keys);
    std::vector<std::vector<std::size_t>> alike;
    for (std::size_t at = 1; at < keys.size(); ++at) {
        if (keys[at].first != keys[at - 1].first) continue;
        // A group begins only at the second file with a key: for keys 5, 5, 5, 7 it is opened at 1
        // with two indexes, gets a third at 2, and the 7 is left out.
        if (at == 1 || keys[at - 2].first != keys[at].first) alike.push_back({keys[at - 1].second});
        alike.back().push_back(keys[at].second);
    }
    return alike;
}

// Keeps the closing backslash. Without any backslash, npos + 1 is 0 and the folder is empty.
std::u16string_view folderOf(std::u16string_view path) {
    return path.substr(0, path.rfind(u'\\') + 1);
}

std::u16string_view lastFolder(std::u16string_view folder) {
    folder = folder.substr(0, folder.size() - 1);
    return folder.substr(folder.rfind(u'\\') + 1);
}

/// How far it is from where people work.
std::ptrdiff_t distanceOf(const CMusicInfo& file) {
    static const std::vector<std::u16string> folders{joinPath(SHGetFolderPath(CSIDL_MYMUSIC), u""),
                                                     joinPath(SHGetFolderPath(CSIDL_PROFILE), u"")};
    const auto isIn = [&](const std::u16string& folder) {
        // Every path begins with an empty text, so a folder that has no path must not match.
        return !folder.empty() && file.path.starts_with(folder);
    };
    // 0 in the music folder, 1 elsewhere in the profile, 2 for the rest. The music folder is asked
    // first because it may lie inside the profile.
    return std::ranges::find_if(folders, isIn) - folders.begin();
}

// Copies

/// What copies share beside their times. "Track 1.wav" is on any CD, so without tags its folder
/// must have the same name, too.
std::size_t contentOf(const CMusicInfo& file) {
    const std::u16string_view folder = folderOf(file.path);
    const std::u16string_view name = std::u16string_view(file.path).substr(folder.size());
    return file.stamp.bytes ^
           hashOf({name, file.hasFullTags() ? file.tags().album : lastFolder(folder)});
}

// Neither file is known to be the original, so the check runs both ways round.
bool areCopies(const FileStamp& a, const FileStamp& b) {
    return isStampOfCopy(a, b) || isStampOfCopy(b, a);
}

// Takes

/// The discs of an album lie side by side, and may have the same titles.
bool isDisc(std::u16string_view folder) {
    const std::u16string_view name = lastFolder(folder);
    // "CD 2" leaves "cd" and is a disc. A name of digits alone leaves nothing, since npos + 1 is
    // 0, and is none.
    const std::size_t end = name.find_last_not_of(u" 0123456789") + 1;
    if (end == name.size()) return false;
    const std::u16string word = toLower(name.substr(0, end));
    return word.ends_with(u"cd") || word.ends_with(u"disc") || word.ends_with(u"disk");
}

/// "*.mp3\C:\Music\*\": a format is a place as well, and no place begins like one below it.
std::u16string placeOf(const CMusicInfo& file) {
    std::u16string_view folder = folderOf(file.path);
    if (isDisc(folder)) folder = folderOf(folder.substr(0, folder.size() - 1));
    return u"*" + toLower(typeExtension(file.path)) + u"\\" + std::u16string(folder) + u"*\\";
}

// The shortest folder above `place` that is not above `other`: "*.mp3\C:\Backup\May\*\" against
// "*.mp3\C:\Music\*\" gives "*.mp3\C:\Backup\". Both must end as placeOf() makes them, so that
// they differ before the end of either.
std::u16string highestWithout(std::u16string_view place, std::u16string_view other) {
    const auto shared = std::ranges::mismatch(place, other).in1 - place.begin();
    return std::u16string(place.substr(0, place.find(u'\\', static_cast<std::size_t>(shared)) + 1));
}

std::size_t songOf(const CMusicInfo& file) {
    const auto& [artist, album, genre] = file.tags();
    // Only a song with all of these is known for sure.
    if (!file.hasFullTags()) return hashOf({file.path});
    return hashOf({toLower(file.title), toLower(artist), toLower(album)});
}

/// The one that people mean when they say nothing else.
const CMusicInfo& firstOf(const std::vector<std::size_t>& takes, std::span<const MusicPtr> files) {
    return *files[std::ranges::min(takes, {}, [&](std::size_t index) {
        const CMusicInfo& file = *files[index];
        // Compared from left to right. False sorts before true, so a Wave file wins, and the
        // complement makes the newest time the smallest. The path settles ties, whatever the order
        // of the files.
        return std::tuple(distanceOf(file), !(file.flags & CMusicInfo::kWave),
                          ~file.stamp.lastWrite, std::u16string_view(file.path));
    })];
}

// Texts

/// How much of the paths is the folder in which all of them lie.
std::size_t sharedLength(std::span<const std::u16string_view> paths, char16_t separator) {
    std::u16string_view shared = paths.front();
    for (const std::u16string_view path : paths) {
        const auto end = std::ranges::mismatch(shared, path).in1;
        shared = shared.substr(0, static_cast<std::size_t>(end - shared.begin()));
    }
    // Cut back to a whole folder: "Music/Tide/" and "Music/Time/" begin alike up to "Music/Ti",
    // but share only "Music/".
    return shared.rfind(separator) + 1;
}

std::u16string shownPlace(const SongVersion& version) {
    const std::u16string_view format = std::u16string_view(version.key).substr(2);
    // The first backslash is also the last character, so the key names just a format: "*.mpga\" is
    // shown as "MPGA".
    if (format.find(u'\\') + 1 == format.size())
        return toUpper(format.substr(0, format.size() - 1));
    std::vector<std::u16string_view> paths;
    for (const MusicPtr& file : version.files) paths.push_back(file->path);
    return shownPath(paths.front().substr(0, sharedLength(paths, u'\\')));
}

}  // namespace

std::vector<MusicPtr> withoutCopies(std::vector<MusicPtr> files) {
    for (std::vector<std::size_t>& alike : alikeBy(files, contentOf)) {
        std::ranges::sort(alike, {}, [&](std::size_t index) {
            const CMusicInfo& file = *files[index];
            return std::tuple(distanceOf(file), file.path.size(), std::u16string_view(file.path));
        });
        // The nearest copy stays. Each later one goes only if its time fits one that is still
        // there, so files with the same key but unrelated times both remain.
        for (auto copy = alike.begin() + 1; copy != alike.end(); ++copy) {
            const bool isKnown = std::any_of(alike.begin(), copy, [&](std::size_t original) {
                return files[original] && areCopies(files[*copy]->stamp, files[original]->stamp);
            });
            if (isKnown) files[*copy] = nullptr;
        }
    }
    std::erase(files, nullptr);
    return files;
}

std::vector<SongVersion> versionsOf(std::vector<MusicPtr> files) {
    // All files begin under the empty key, which is the first version, even for an empty list.
    // Takes that move to a deeper key are compared again there, and may move on.
    std::map<std::u16string, std::vector<MusicPtr>> byPlace{{u"", std::move(files)}};
    // Each place takes its songs from one above it, which comes before it.
    for (auto& [key, own] : byPlace) {
        for (const std::vector<std::size_t>& takes : alikeBy(own, songOf)) {
            const std::u16string first = placeOf(firstOf(takes, own));
            for (const std::size_t take : takes) {
                const std::u16string place = placeOf(*own[take]);
                // The map grows while it is walked. Its iterators outlast that, and the new key
                // begins with the present one and is longer, so it sorts behind it and still gets
                // its turn.
                if (place != first)
                    byPlace[highestWithout(place, first)].push_back(std::move(own[take]));
            }
        }
        std::erase(own, nullptr);
    }
    std::vector<SongVersion> versions;
    for (auto& [key, own] : byPlace) {
        SongVersion& version = versions.emplace_back(key, u"", std::move(own));
        if (!key.empty()) version.place = shownPlace(version);
    }
    return versions;
}

std::vector<std::u16string> tellingPlaces(std::span<const MusicPtr> files) {
    // Most songs share their folders.
    std::unordered_map<std::u16string_view, std::u16string> shownFolders;
    const auto shown = [&](std::u16string_view folder) -> const std::u16string& {
        // The keys are views into the paths of `files`, which outlive this map.
        const auto [known, isNew] = shownFolders.try_emplace(folder);
        if (isNew) known->second = shownPath(folder) + u"/";
        return known->second;
    };
    std::vector<std::u16string> places(files.size());
    const auto title = [](const CMusicInfo& file) { return hashOf({file.title}); };
    for (const std::vector<std::size_t>& alike : alikeBy(files, title)) {
        std::map<std::u16string_view, int> songsIn;
        for (const std::size_t index : alike) ++songsIn[folderOf(files[index]->path)];
        for (const std::size_t index : alike) {
            const std::u16string_view folder = folderOf(files[index]->path);
            places[index] = shown(folder);
            if (songsIn[folder] > 1) places[index] += shownName(files[index]->path) + u"/";
        }
        std::vector<std::u16string_view> all;
        for (const std::size_t index : alike) all.push_back(places[index]);
        const std::size_t shared = sharedLength(all, u'/');
        for (const std::size_t index : alike) {
            std::u16string& place = places[index];
            // From "m/1/a.mp3/", "m/1/b.mp3/" and "m/2/" the shared "m/" goes, and the last slash
            // with it: "1/a.mp3", "1/b.mp3", "2". A place that is no longer than the shared part
            // becomes empty, and then there is no slash to take off.
            place = place.substr(shared, place.size() - shared - (place.size() > shared));
        }
    }
    return places;
}

}  // namespace tovan::launcher
