#include "plugins/audio/project/song_search.h"

#include <algorithm>
#include <chrono>
#include <map>
#include <set>

#include "codec/audio.h"
#include "platform/base/path_text.h"
#include "platform/base/text.h"
#include "platform/system/folders.h"
#include "platform/system/mounts.h"
#include "platform/system/paths.h"
#include "platform/system/tree_walk.h"
#include "plugins/audio/core/tracks/cd_text.h"
#include "plugins/audio/core/tracks/folder_contents.h"
#include "plugins/framework/looked_at.h"

namespace tovan::brantor {
namespace {

using namespace std::chrono_literals;
using Clock = std::chrono::steady_clock;
using Contents = std::vector<Track::Content>;
/// By the old paths of the files.
struct Found {
    std::map<std::u16string, std::u16string> moves;
    /// All that have the name still. Some of a folder may lie in an album as well.
    std::multimap<std::u16string, std::u16string> copies;

    bool isCopy(const std::u16string& file, const std::u16string& path) const {
        const auto [first, last] = copies.equal_range(file);
        return std::any_of(first, last, [&](const auto& copy) { return copy.second == path; });
    }
};

/// On a slow disk, a song that was deleted must not keep its project closed for long.
constexpr auto kLongestSearch = 20s;
/// As in "Music\Jazz\Ella\Live\CD 1", seen from the home.
constexpr int kDeepestFolder = 5;
/// An album lies in the folder of its artist, and that in one of music.
constexpr int kFoldersAbove = 2;

bool exists(std::u16string_view path) {
    return GetFileAttributes(path).has_value();
}

bool isLost(SongState state) {
    return state == SongState::gone || state == SongState::replaced;
}

SongState stateNow(std::u16string_view path, SongMark mark) {
    return stateOf(path, mark);
}

// The very file

struct LostFile {
    std::u16string path;
    SongMark mark;
    /// The texts that a song came with are those of its tags.
    CdTexts texts;
    SongState state;
};

AudioTags tagsOf(std::u16string_view file) {
    const AudioCodecs codecs;
    AudioReader reader(codecs, file, AudioReader::For::information);
    return reader ? reader.tags() : AudioTags();
}

bool hasTags(const std::u16string& file, const CdTexts& texts) {
    const AudioTags tags = tagsOf(file);
    return !tags.title.empty() && !tags.artist.empty() &&
           texts == inFittingBlock({tags.title, tags.artist, tags.composer});
}

/// Whether a song that has another sound by now is still the one of which that is a copy.
bool isEdited(const std::u16string& song, const std::u16string& copy) {
    const AudioTags tags = tagsOf(song);
    const AudioTags before = tagsOf(copy);
    return !tags.title.empty() && tags.title == before.title && tags.artist == before.artist;
}

// Where to look

std::string folderAbove(const std::string& path) {
    return path.substr(0, path.rfind('/'));
}

/// Of a folder in which music was: itself and some above it, but no more than a disk. One that has
/// another name now is among its neighbours. Empty when a home is in there, too.
std::string surroundingsOf(std::string folder, const std::string& home) {
    if (folder.empty() || isWithin(home, folder)) return {};
    const std::string disk = mountPointAbove(folder);
    for (int above = 0; above < kFoldersAbove || !exists(fromHostPath(folder)); ++above) {
        if (folder == disk || isWithin(home, folderAbove(folder))) break;
        folder = folderAbove(folder);
    }
    return folder;
}

class FileSearch final : private TreeVisitor {
  public:
    FileSearch(std::vector<LostFile> lost, std::set<std::u16string> known,
               const std::stop_token& stop)
        : all_(lost), lost_(std::move(lost)), known_(std::move(known)), stop_(stop) {
        for (const LostFile& file : lost_) types_.insert(typeOfName(file.path));
    }

    void lookBelow(const std::string& folder) {
        const auto holdsIt = [&](const std::string& other) { return isWithin(folder, other); };
        if (folder.empty() || isCancelled() || std::ranges::any_of(searched_, holdsIt)) return;
        if (lost_.empty()) return;
        plugin::lookAt(fromHostPath(folder));
        top_ = folder;
        walkTree(folder, *this);
        searched_.insert(folder);
    }

    Found found;

  private:
    static std::u16string typeOfName(std::u16string_view name) {
        return toLower(typeExtension(name));
    }

    bool isSearched(const TreeEntry& folder) const {
        return folder.path == top_ ||
               (depth_ <= kDeepestFolder && folder.id.device == disk_ &&
                !folder.name().starts_with('.') && !searched_.contains(folder.path));
    }
    bool enter(const TreeEntry& folder) override {
        if (!isSearched(folder)) return false;
        if (depth_++ == 0) disk_ = folder.id.device;
        return true;
    }
    void leave() override { --depth_; }
    bool mayReadAhead(const TreeEntry& folder) const override { return isSearched(folder); }
    bool wantsFile(const TreeEntry&, std::string_view name) const override {
        return types_.contains(typeOfName(fromHostName(name)));
    }
    void meet(const TreeEntry& entry) override {
        if (entry.kind != TreeEntry::Kind::file || isDebris(entry)) return;
        const std::u16string path = fromHostPath(entry.path);
        if (known_.contains(path)) return;
        const auto isIt = [&](const LostFile& file) {
            return file.mark ? file.mark.bytes == entry.size && isFileOf(file.mark, path)
                             : hasNameOf(file, path) && hasTags(path, file.texts);
        };
        for (const LostFile& each : all_) {
            if (hasNameOf(each, path) && isIt(each)) found.copies.emplace(each.path, path);
        }
        // Some songs are there twice.
        auto file = std::ranges::find_if(
            lost_, [&](const LostFile& each) { return hasNameOf(each, path) && isIt(each); });
        if (file == lost_.end()) file = std::ranges::find_if(lost_, isIt);
        if (file == lost_.end()) return;
        // Its user decides about that one.
        if (file->state != SongState::replaced || !isEdited(file->path, path))
            found.moves[file->path] = path;
        lost_.erase(file);
    }
    bool isCancelled() const override { return stop_.stop_requested() || Clock::now() > end_; }

    static bool hasNameOf(const LostFile& file, std::u16string_view path) {
        return fileName(file.path) == fileName(path);
    }

    const std::vector<LostFile> all_;
    /// Those without a place.
    std::vector<LostFile> lost_;
    /// What the project has already is another of its files, even if both are alike.
    const std::set<std::u16string> known_;
    const std::stop_token& stop_;
    const Clock::time_point end_ = Clock::now() + kLongestSearch;
    std::set<std::u16string> types_;
    std::set<std::string> searched_;
    std::string top_;
    std::uint64_t disk_ = 0;
    int depth_ = 0;
};

Found find(std::vector<LostFile> lost, std::set<std::u16string> known, const SongPlaces& today,
           const std::stop_token& stop) {
    std::set<std::u16string> folders;
    for (const LostFile& file : lost) folders.insert(parentFolder(file.path));
    folders.insert(today.project);
    const std::string home = toHostPath(today.home);
    FileSearch search(std::move(lost), std::move(known), stop);
    for (const std::u16string& folder : folders)
        search.lookBelow(surroundingsOf(toHostPath(folder), home));
    search.lookBelow(toHostPath(today.music));
    search.lookBelow(home);
    return std::move(search.found);
}

// Folders

/// What follows the folder in the path; empty for one that lies elsewhere.
std::u16string placeIn(std::u16string_view folder, const std::u16string& path) {
    const std::u16string inside = joinPath(folder, {});
    return !folder.empty() && path.starts_with(inside) ? path.substr(inside.size()) : u"";
}

bool holdsNothingBut(const std::u16string& place, const Track& folder, const Found& found) {
    std::set<std::u16string> own;
    for (const Track::Content& file : folder.contents) {
        // Some have changed as well.
        own.insert(joinPath(place, placeIn(folder.path, file.source)));
        const auto move = found.moves.find(file.source);
        if (move != found.moves.end()) own.insert(move->second);
    }
    Track present{.path = place, .isFolder = true};
    Problems unimportant;
    listContents(present, unimportant);
    return std::ranges::all_of(present.contents, [&](const Track::Content& entry) {
        return entry.isFolder || own.contains(entry.source);
    });
}

/// Where most of its files lie as they did in it.
std::u16string likeliestPlace(const Track& folder, const Found& found) {
    std::map<std::u16string, int> places;
    for (const Track::Content& file : folder.contents) {
        const std::u16string end = u'\\' + placeIn(folder.path, file.source);
        const auto [first, last] = found.copies.equal_range(file.source);
        for (auto copy = first; end.size() > 1 && copy != last; ++copy) {
            const std::u16string& path = copy->second;
            if (path.ends_with(end)) ++places[path.substr(0, path.size() - end.size())];
        }
    }
    const auto place =
        std::ranges::max_element(places, {}, &std::pair<const std::u16string, int>::second);
    return place == places.end() ? u"" : place->first;
}

/// Empty when the files of the folder lie apart, or among others.
std::u16string placeAsAWhole(const Track& folder, const Found& found, const SongPlaces& today) {
    if (exists(folder.path)) {
        const bool isInside = std::ranges::any_of(folder.contents, [&](const auto& file) {
            const auto move = found.moves.find(file.source);
            return move != found.moves.end() && !placeIn(folder.path, move->second).empty();
        });
        return isInside ? folder.path : u"";
    }
    const std::u16string place = likeliestPlace(folder, found);
    const bool isIt =
        !place.empty() && place != today.music && holdsNothingBut(place, folder, found);
    return isIt ? place : u"";
}

bool followSong(Track& song, const Found& found, const SongPlaces&) {
    const auto move = found.moves.find(song.path);
    if (move == found.moves.end()) return false;
    song.path = move->second;
    song.state = SongState::there;
    return true;
}

/// False when none of its files has gone elsewhere.
bool followFolder(Track& folder, const Found& found, const SongPlaces& today) {
    const auto hasMoved = [&](const auto& file) { return found.moves.contains(file.source); };
    const auto isInPlace = [&](const auto& file) {
        return !file.isFolder && !isLost(file.state) && !placeIn(folder.path, file.source).empty();
    };
    if (std::ranges::none_of(folder.contents, hasMoved)) return false;
    const std::u16string before = folder.path;
    if (std::ranges::none_of(folder.contents, isInPlace))
        folder.path = placeAsAWhole(folder, found, today);

    for (Track::Content& file : folder.contents) {
        const std::u16string place = placeIn(before, file.source);
        const std::u16string inside = joinPath(folder.path, place);
        if (const auto move = found.moves.find(file.source); move != found.moves.end()) {
            file.source = found.isCopy(file.source, inside) ? inside : move->second;
            file.state = SongState::there;
            // It may have another name there.
            const std::u16string now = placeIn(folder.path, file.source);
            if (!now.empty() && now != place) file.place = now;
        } else if (isLost(file.state) && !folder.path.empty() && !place.empty()) {
            file.source = inside;
            file.state = stateNow(file.source, file.mark);
        }
    }
    return true;
}

}  // namespace

std::vector<std::size_t> findMovedFiles(std::span<Track> rows, const SongPlaces& today,
                                        const std::stop_token& stop) {
    std::vector<LostFile> lost;
    std::set<std::u16string> inPlace;
    // Some are on the disc more than once.
    std::map<std::u16string, SongState> states;
    const auto look = [&](const std::u16string& path, const SongMark& mark, const CdTexts& texts) {
        const auto [known, isNew] = states.try_emplace(path);
        if (!isNew) return known->second;
        plugin::lookAt(path);
        const SongState state = known->second = stateNow(path, mark);
        if (!isLost(state)) {
            inPlace.insert(path);
        } else if (mark || texts != CdTexts()) {
            lost.push_back({path, mark, texts, state});
        }
        return state;
    };
    for (Track& row : rows) {
        if (!row.isFolder) row.state = look(row.path, row.file.mark, row.texts);
        for (Track::Content& file : row.contents) {
            if (!file.isFolder) file.state = look(file.source, file.mark, {});
        }
        if (stop.stop_requested()) return {};
    }
    const Found found = find(std::move(lost), std::move(inPlace), today, stop);
    std::vector<std::size_t> moved;
    for (std::size_t row = 0; row < rows.size(); ++row) {
        const auto follow = rows[row].isFolder ? followFolder : followSong;
        if (follow(rows[row], found, today)) moved.push_back(row);
    }
    return moved;
}

bool isElsewhere(const Track& before, const Track& now) {
    return now.path != before.path ||
           std::ranges::any_of(now.contents, [&](const Track::Content& file) {
               return !file.isFolder && placeIn(now.path, file.source).empty();
           });
}

}  // namespace tovan::brantor
