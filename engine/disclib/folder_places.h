#pragma once

#include <optional>
#include <set>
#include <string>
#include <utility>

#include "engine/disclib/file_list.h"

namespace tovan::engine {

/// What lies at the path of a folder that a list follows, in the place of that one.
struct OtherFolder {
    /// As idOfRemovableDisk() knows it.
    std::string disk;
    /// As TreeEntry has it.
    std::uint64_t identity = 0;
    bool isOnOtherDisk = false;
};

/// Tells the folders that were added from what else is at their paths by now: another disk, the
/// empty place of one that is out, or a folder that was given the name of one that was moved. A
/// folder is the very one that was added, or a copy that has all that the list knows of it, as
/// after a restore. Where a disk keeps no identities, one that has anything of that is taken for
/// it.
///
/// What lies in a followed folder belongs to that, so there only the name counts.
class FolderPlaces {
  public:
    /// On any thread; `known` has to stay.
    explicit FolderPlaces(const FileList::Originals& known);

    struct Finding {
        /// Nothing where the folder is at its path, or a copy of it.
        std::optional<FileErrorType> trouble{};
        /// What is there instead; without trouble, the copy.
        std::optional<OtherFolder> other{};
    };
    Finding lookAt(const FollowedFolder& folder);
    using Paths = std::set<std::string, std::less<>>;
    /// The folders in whose places there are others, by their paths on the host.
    Paths replaced();
    /// The very folder, if only its name is another by now.
    std::optional<TreeEntry> findRenamed(const FollowedFolder& folder) const;

  private:
    bool isInFollowed(const FollowedFolder& folder) const;
    bool isSame(const FollowedFolder& folder, std::uint64_t identity) const;

    const FileList::Originals& known_;
    /// By the path on the disc and that on the host.
    std::set<std::pair<std::u16string, std::string>> followed_;
    /// Below the folder that was found last are its own, up to the next disk.
    std::string top_;
    dev_t disk_ = 0;
};

}  // namespace tovan::engine
