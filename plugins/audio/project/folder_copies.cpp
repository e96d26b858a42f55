/*
 * Judges how far a place can stand for a folder that is gone, by holding the recorded contents
 * against what the disk has. copyIn collects the songs it can account for, and SearchForOthers
 * then walks the place for a sound file that is none of them.
 */
#include "plugins/audio/project/folder_copies.h"

#include <algorithm>

#include "platform/base/path_text.h"
#include "platform/system/paths.h"
#include "platform/system/tree_walk.h"
#include "plugins/audio/core/tracks/file_types.h"
#include "plugins/audio/core/tracks/folder_contents.h"

namespace tovan::brantor {
namespace {

/// Ends at the first song that is none of those: a whole collection may lie there.
class SearchForOthers final : private TreeVisitor {
  public:
    SearchForOthers(const std::u16string& folder, const std::set<std::u16string>& known)
        : known_(known) {
        // The whole walk happens here, so found is final once the object exists.
        walkTree(findHostPath(folder), *this);
    }

    bool found = false;

  private:
    bool enter(const TreeEntry&) override { return true; }
    void leave() override {}
    void meet(const TreeEntry& entry) override {
        const std::u16string path = fromHostPath(entry.path);
        found = found || (entry.kind == TreeEntry::Kind::file && !isDebris(entry) &&
                          typeOf(path) & file_type::kSound && !known_.contains(path));
    }
    bool isCancelled() const override { return found; }

    const std::set<std::u16string>& known_;
};

}  // namespace

std::optional<FolderCopy> copyIn(const std::u16string& place, const Track& folder,
                                 const MovedFiles& moved) {
    FolderCopy copy{.path = place, .isWhole = true};
    std::set<std::u16string> songs;
    for (const Track::Content& file : folder.contents) {
        if (file.isFolder) continue;
        const std::u16string same = joinPath(place, file.place);
        SongMark mark = file.mark;
        if (stateOf(same, mark) == SongState::there) {
            songs.insert(same);
            continue;
        }
        copy.isWhole = false;
        const auto move = moved.find(file.source);
        const bool isSomewhere = move != moved.end() || file.state == SongState::there;
        // Files that are nowhere, or are no sound, only make the copy incomplete.
        if (!isSomewhere || !(typeOf(file.source) & file_type::kSound)) continue;
        const std::u16string& now = move == moved.end() ? file.source : move->second;
        // With the place "N\A", a song that is now in "N\A\CD 2" still belongs to it, while one in
        // "O" means that the folder was scattered.
        if (!overlap(now, place)) return std::nullopt;
        songs.insert(now);
    }
    // Needs the finished set, or songs of the folder itself would pass for others.
    copy.hasMore = SearchForOthers(place, songs).found;
    return copy;
}

}  // namespace tovan::brantor
