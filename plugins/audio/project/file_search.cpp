#include "plugins/audio/project/file_search.h"

#include <algorithm>
#include <ranges>

#include "platform/base/path_text.h"
#include "platform/base/text.h"
#include "platform/system/folders.h"
#include "platform/system/paths.h"
#include "platform/system/tree_walk.h"
#include "plugins/audio/core/tracks/file_types.h"
#include "plugins/audio/core/tracks/folder_contents.h"
#include "plugins/framework/looked_at.h"

namespace tovan::brantor {
namespace {

using Clock = std::chrono::steady_clock;

/// As in "Music\Jazz\Ella\Live\CD 1", seen from the home.
constexpr int kDeepestFolder = 5;

class FileSearch final : private TreeVisitor {
  public:
    FileSearch(const LostFiles& lost, const LostFolders& lostFrom,
               const std::set<std::u16string>& known, std::chrono::seconds longest,
               const std::stop_token& stop)
        : lostFrom_(lostFrom), known_(known), stop_(stop), end_(Clock::now() + longest) {
        for (const LostFile& file : lost) {
            types_.insert(typeOfName(file.path));
            lost_.push_back({file, isInVeryFolder(file.mark, file.path) ? 0 : file.mark.folder});
        }
        for (const auto& [folder, songs] : lostFrom_) {
            for (const auto& [place, mark] : songs) {
                types_.insert(typeOfName(place));
                songs_.emplace(mark.bytes, Song{&folder, &place, &mark});
            }
        }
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

    FoundFiles takeFound() {
        found_.isComplete = lost_.empty() || !isCancelled();
        if (!found_.isComplete) return std::move(found_);
        for (const auto& [folder, others] : songsIn_) {
            FolderCopies copies{foldersWithAll(folder, others, true)};
            if (copies.folders.empty()) copies = {foldersWithAll(folder, others, false), false};
            found_.copies[folder] = std::move(copies);
        }
        return std::move(found_);
    }

  private:
    /// The places of songs, and whether those are exact copies.
    using Copies = std::map<std::u16string, bool>;

    std::vector<std::u16string> foldersWithAll(const LostFolder& folder,
                                               const std::map<std::u16string, Copies>& others,
                                               bool areExact) const {
        std::vector<std::u16string> folders;
        for (const auto& [other, songs] : others) {
            const auto isFound = [&](const auto& lost) {
                const auto& [place, mark] = lost;
                const auto song = songs.find(place);
                return (song != songs.end() && (song->second || !areExact)) ||
                       found_.moved.contains({joinPath(folder.path, place), mark});
            };
            if (std::ranges::all_of(lostFrom_.at(folder), isFound)) folders.push_back(other);
        }
        return folders;
    }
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
        findFolder(fromHostPath(folder.path));
        if (depth_++ == 0) enterDisk(folder);
        return true;
    }
    void leave() override { --depth_; }
    void enterDisk(const TreeEntry& top) {
        disk_ = top.id.device;
        const auto hasIdentity = [](const Sought& each) { return each.file.mark.file != 0; };
        tellsFiles_ = std::ranges::any_of(lost_, hasIdentity) && tellsFiles(top.path);
    }
    void findFolder(const std::u16string& path) {
        const auto isFound = [](const Sought& each) {
            return each.file.mark.isOfFolder() || each.folder != 0;
        };
        if (std::ranges::none_of(lost_, isFound)) return;
        const SongMark mark = markOfFolder(path);
        if (!mark) return;
        std::erase_if(lost_, [&](const Sought& each) {
            const auto& [file, folder] = each;
            const bool isPlace = folder == mark.sample;
            if (file.mark.isOfFolder() && file.mark.sample == mark.sample &&
                !known_.contains(path)) {
                // A whole disk is its own place.
                (isPlace ? found_.places : found_.moved)[file] = path;
                return true;
            }
            const std::u16string place = joinPath(path, fileName(file.path));
            if (!isPlace || !GetFileAttributes(place)) return false;
            found_.places[file] = place;
            return true;
        });
    }
    bool mayReadAhead(const TreeEntry& folder) const override { return isSearched(folder); }
    bool wantsFile(const TreeEntry&, std::string_view name) const override {
        return types_.contains(typeOfName(fromHostName(name)));
    }
    void meet(const TreeEntry& entry) override {
        if (entry.kind != TreeEntry::Kind::file || isDebris(entry)) return;
        const std::u16string path = fromHostPath(entry.path);
        if (known_.contains(path)) return;
        noteCopies(path, entry.size);
        const std::uint64_t itself = tellsFiles_ ? identityOfFile(entry.path) : 0;
        if (itself == 0) return;
        const auto song = std::ranges::find(lost_, itself,
                                            [](const Sought& each) { return each.file.mark.file; });
        if (song == lost_.end()) return;
        found_.moved[song->file] = path;
        // Its folder may still be met, and have another one of its name.
        if (song->folder == 0) lost_.erase(song);
    }
    void noteCopies(const std::u16string& path, std::uint64_t bytes) {
        const auto [first, last] = songs_.equal_range(bytes);
        for (const auto& [size, song] : std::ranges::subrange(first, last)) {
            if (!path.ends_with(u'\\' + *song.place)) continue;
            const std::u16string other = path.substr(0, path.size() - song.place->size() - 1);
            if (other != song.folder->path && isCopyOf(*song.mark, path))
                songsIn_[*song.folder][other][*song.place] = isFileOf(*song.mark, path);
        }
    }
    bool isCancelled() const override { return stop_.stop_requested() || Clock::now() > end_; }

    struct Sought {
        LostFile file;
        /// Where it was, if that is to be found as well.
        std::uint64_t folder;
    };
    /// Those without a place.
    std::vector<Sought> lost_;
    const LostFolders& lostFrom_;
    struct Song {
        const LostFolder* folder;
        const std::u16string* place;
        const SongMark* mark;
    };
    /// What is missing from those, by its size.
    std::multimap<std::uint64_t, Song> songs_;
    /// By folders from which something is missing: others, with what they have of it.
    std::map<LostFolder, std::map<std::u16string, Copies>> songsIn_;
    /// What the project has already is another of its files, even if both are alike.
    const std::set<std::u16string>& known_;
    const std::stop_token& stop_;
    const Clock::time_point end_;
    FoundFiles found_;
    std::set<std::u16string> types_;
    std::set<std::string> searched_;
    std::string top_;
    std::uint64_t disk_ = 0;
    /// Whether that disk has what tells a very file, and a lost one is known by it.
    bool tellsFiles_ = false;
    int depth_ = 0;
};

}  // namespace

FoundFiles findFiles(const std::vector<std::string>& folders, const LostFiles& lost,
                     const LostFolders& lostFrom, const std::set<std::u16string>& known,
                     std::chrono::seconds longest, const std::stop_token& stop) {
    FileSearch search(lost, lostFrom, known, longest, stop);
    for (const std::string& folder : folders) search.lookBelow(folder);
    return search.takeFound();
}

}  // namespace tovan::brantor
