#include "plugins/audio/project/file_search.h"

#include <algorithm>
#include <ranges>

#include "platform/base/path_text.h"
#include "platform/base/text.h"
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
        : lost_(lost.begin(), lost.end()),
          lostFrom_(lostFrom),
          known_(known),
          stop_(stop),
          end_(Clock::now() + longest) {
        for (LostFile& file : lost_) {
            types_.insert(typeOfName(file.path));
            const bool hasItsPlace =
                markOfFolder(parentFolder(file.path)).sample == file.mark.folder;
            if (hasItsPlace || file.state != SongState::gone) file.mark.folder = 0;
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

    std::vector<std::u16string> foldersWithAll(const std::u16string& folder,
                                               const std::map<std::u16string, Copies>& others,
                                               bool areExact) const {
        std::vector<std::u16string> folders;
        for (const auto& [other, songs] : others) {
            const auto isFound = [&](const std::u16string& place) {
                const auto song = songs.find(place);
                return (song != songs.end() && (song->second || !areExact)) ||
                       found_.moved.contains(joinPath(folder, place));
            };
            if (std::ranges::all_of(lostFrom_.at(folder) | std::views::keys, isFound))
                folders.push_back(other);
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
        const auto hasIdentity = [](const LostFile& each) { return each.mark.file != 0; };
        tellsFiles_ =
            std::ranges::any_of(lost_, hasIdentity) && markOfFolder(fromHostPath(top.path));
    }
    void findFolder(const std::u16string& path) {
        const auto isFound = [](const LostFile& each) {
            return each.mark.isOfFolder() || each.mark.folder != 0;
        };
        if (std::ranges::none_of(lost_, isFound)) return;
        const SongMark mark = markOfFolder(path);
        if (!mark) return;
        std::erase_if(lost_, [&](const LostFile& file) {
            if (file.mark == mark && !known_.contains(path)) {
                found_.moved[file.path] = path;
                return true;
            }
            const std::u16string place = joinPath(path, fileName(file.path));
            if (file.mark.folder != mark.sample || !stampOf(place)) return false;
            found_.places[file.path] = place;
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
        const auto file =
            std::ranges::find(lost_, itself, [](const LostFile& each) { return each.mark.file; });
        if (file == lost_.end()) return;
        found_.moved[file->path] = path;
        // Its folder may still be met, and have another one of its name.
        if (file->mark.folder == 0) lost_.erase(file);
    }
    void noteCopies(const std::u16string& path, std::uint64_t bytes) {
        const auto [first, last] = songs_.equal_range(bytes);
        for (const auto& [size, song] : std::ranges::subrange(first, last)) {
            if (!path.ends_with(u'\\' + *song.place)) continue;
            const std::u16string other = path.substr(0, path.size() - song.place->size() - 1);
            if (other != *song.folder && isCopyOf(*song.mark, path))
                songsIn_[*song.folder][other][*song.place] = isFileOf(*song.mark, path);
        }
    }
    bool isCancelled() const override { return stop_.stop_requested() || Clock::now() > end_; }

    /// Those without a place.
    std::vector<LostFile> lost_;
    const LostFolders& lostFrom_;
    struct Song {
        const std::u16string* folder;
        const std::u16string* place;
        const SongMark* mark;
    };
    /// What is missing from those, by its size.
    std::multimap<std::uint64_t, Song> songs_;
    /// By folders from which something is missing: others, with what they have of it.
    std::map<std::u16string, std::map<std::u16string, Copies>> songsIn_;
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
