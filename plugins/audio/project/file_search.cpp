#include "plugins/audio/project/file_search.h"

#include <chrono>

#include "codec/audio.h"
#include "platform/base/path_text.h"
#include "platform/base/text.h"
#include "platform/system/paths.h"
#include "platform/system/tree_walk.h"
#include "plugins/audio/core/tracks/file_types.h"
#include "plugins/audio/core/tracks/folder_contents.h"
#include "plugins/audio/project/song_rule.h"
#include "plugins/framework/looked_at.h"

namespace tovan::brantor {
namespace {

using Clock = std::chrono::steady_clock;

/// As in "Music\Jazz\Ella\Live\CD 1", seen from the home.
constexpr int kDeepestFolder = 5;

AudioTags tagsOf(std::u16string_view file) {
    const AudioCodecs codecs;
    AudioReader reader(codecs, file, AudioReader::For::information);
    return reader ? reader.tags() : AudioTags();
}

bool isLetterOrDigit(char16_t c) {
    const std::u16string text(1, c);
    return (c >= u'0' && c <= u'9') || toLower(text) != toUpper(text);
}

/// With no letter or digit next to it: "Track 10" does not name "Track 1".
bool hasInItsName(const std::u16string& longer, const std::u16string& name) {
    for (auto at = longer.find(name); at != longer.npos; at = longer.find(name, at + 1)) {
        const std::size_t end = at + name.size();
        const bool goesOn = (at > 0 && isLetterOrDigit(longer[at - 1])) ||
                            (end < longer.size() && isLetterOrDigit(longer[end]));
        if (!goesOn) return true;
    }
    return false;
}

/// Whether that was kept of a song when it was edited: it has the same title, or lies beside it
/// under a longer name, like "Interview old.wav".
bool isOldVersion(const std::u16string& kept, const std::u16string& song) {
    const std::u16string name = fileName(withExtension(song, u""));
    const bool isBeside = parentFolder(kept) == parentFolder(song);
    if (isBeside && hasInItsName(fileName(kept), name)) return true;
    const AudioTags tags = tagsOf(song);
    const AudioTags before = tagsOf(kept);
    return !tags.title.empty() && tags.title == before.title && tags.artist == before.artist;
}

class FileSearch final : private TreeVisitor {
  public:
    FileSearch(const LostFiles& lost, const std::set<std::u16string>& known,
               std::chrono::seconds longest, const std::stop_token& stop)
        : lost_(lost.begin(), lost.end()),
          known_(known),
          stop_(stop),
          end_(Clock::now() + longest) {
        for (const LostFile& file : lost_) {
            types_.insert(typeOfName(file.path));
            for (const Track::Content& inside : file.contents) {
                if (!inside.mark || !(typeOf(inside.place) & file_type::kSound)) continue;
                types_.insert(typeOfName(inside.place));
                contents_.emplace(inside.mark.bytes, std::pair(file.path, u'\\' + inside.place));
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

    bool isComplete() const { return lost_.empty() || !isCancelled(); }

    MovedFiles found;
    std::map<std::u16string, std::vector<std::u16string>> namesakes;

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
        const auto isFolder = [](const LostFile& each) { return each.mark.isOfFolder(); };
        if (known_.contains(path) || std::ranges::none_of(lost_, isFolder)) return;
        const auto folder = std::ranges::find(lost_, markOfFolder(path), &LostFile::mark);
        if (folder == lost_.end() || !isFolder(*folder)) return;
        found[folder->path] = path;
        lost_.erase(folder);
    }
    bool mayReadAhead(const TreeEntry& folder) const override { return isSearched(folder); }
    bool wantsFile(const TreeEntry&, std::string_view name) const override {
        return types_.contains(typeOfName(fromHostName(name)));
    }
    void meet(const TreeEntry& entry) override {
        if (entry.kind != TreeEntry::Kind::file || isDebris(entry)) return;
        const std::u16string path = fromHostPath(entry.path);
        noteNamesakes(path, entry.size);
        if (known_.contains(path)) return;
        if (const auto file = lostAs(path, tellsFiles_ ? identityOfFile(entry.path) : 0);
            file != lost_.end()) {
            found[file->path] = path;
            lost_.erase(file);
            return;
        }
        const auto isCopy = [&](const LostFile& file) {
            return file.mark.bytes == entry.size && !found.contains(file.path) &&
                   isFileOf(file.mark, path) && hasMoved(factsOf(file, path));
        };
        // Some songs are there twice.
        auto file = std::ranges::find_if(
            lost_, [&](const LostFile& each) { return hasNameOf(each, path) && isCopy(each); });
        if (file == lost_.end()) file = std::ranges::find_if(lost_, isCopy);
        if (file == lost_.end()) return;
        found[file->path] = path;
        // The very file may still be met, and is surer.
        if (file->mark.file == 0) lost_.erase(file);
    }
    /// Which one is this very file, whatever its tags by now.
    std::vector<LostFile>::iterator lostAs(const std::u16string& path, std::uint64_t itself) {
        if (itself == 0) return lost_.end();
        return std::ranges::find_if(lost_, [&](const LostFile& file) {
            SongMark mark = file.mark;
            return mark.file == itself && stillHas(path, mark) == true &&
                   hasMoved(factsOf(file, path));
        });
    }
    /// Folders that have such a song, too.
    void noteNamesakes(const std::u16string& path, std::uint64_t bytes) {
        const auto [first, last] = contents_.equal_range(bytes);
        for (auto each = first; each != last; ++each) {
            const auto& [folder, place] = each->second;
            if (!path.ends_with(place)) continue;
            const std::u16string other = path.substr(0, path.size() - place.size());
            if (other == folder || fileName(other) != fileName(folder)) continue;
            auto& known = namesakes[folder];
            if (!std::ranges::count(known, other)) known.push_back(other);
        }
    }
    bool isCancelled() const override { return stop_.stop_requested() || Clock::now() > end_; }

    static SongFacts factsOf(const LostFile& file, const std::u16string& path) {
        if (file.state != SongState::replaced) return {};
        const bool isItself = isVeryFile(file.mark, path);
        return {.isThere = true,
                .isItself = isItself,
                .isOldVersion = isItself && isOldVersion(path, file.path)};
    }
    static bool hasNameOf(const LostFile& file, std::u16string_view path) {
        return fileName(file.path) == fileName(path);
    }

    /// Those without a place.
    std::vector<LostFile> lost_;
    /// What the lost folders held, by its size: the folder, and the place in it.
    std::multimap<std::uint64_t, std::pair<std::u16string, std::u16string>> contents_;
    /// What the project has already is another of its files, even if both are alike.
    const std::set<std::u16string>& known_;
    const std::stop_token& stop_;
    const Clock::time_point end_;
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
                     const std::set<std::u16string>& known, std::chrono::seconds longest,
                     const std::stop_token& stop) {
    FileSearch search(lost, known, longest, stop);
    for (const std::string& folder : folders) search.lookBelow(folder);
    return {std::move(search.found), std::move(search.namesakes), search.isComplete()};
}

}  // namespace tovan::brantor
