#pragma once

#include <span>
#include <string>
#include <vector>

/// Which folder of the computer a row is today. This alone decides it, whether a project is opened,
/// looked at again or recorded, and whatever the program has seen of the disks meanwhile. It looks
/// at none.
namespace tovan::brantor {

/// A place that has all that is left of a folder, each file where it was in that.
struct FolderCopy {
    std::u16string path;
    /// Nothing that the folder had is missing there, be it a cover.
    bool isWhole = false;
    /// It has other songs, too.
    bool hasMore = false;

    friend bool operator==(const FolderCopy&, const FolderCopy&) = default;
};

/// What the disks have of one row.
struct FolderFacts {
    /// The path that its person chose; empty for a folder that exists only on the disc.
    std::u16string chosen;
    /// Whether a folder is there now.
    bool isThere = false;
    /// Its disk is unplugged.
    bool isAway = false;
    /// Where the very folder is by now, whatever its name.
    std::u16string itself;
    /// Where its content is by now, if it is nowhere itself: file managers move a folder to another
    /// disk by copying and deleting it.
    std::vector<FolderCopy> copies;
};

/// A row that is a folder already.
struct PlacedFolder {
    std::u16string chosen;
    std::u16string path;
};

struct FolderToday {
    enum Kind {
        /// The one at `path`, with all that lies in it.
        folder,
        /// The one that it was, as soon as its disk is back.
        awaited,
        /// None: its songs are wherever they lie, as far as no other row has them.
        apart,
    };
    Kind kind = apart;
    std::u16string path{};

    friend bool operator==(const FolderToday&, const FolderToday&) = default;
};

/// A folder that is where its person chose it is that one, whatever was there before. Else it is
/// itself, or a copy that is like it in most. Any other place that has its songs may hold some that
/// nobody has chosen. Nor may it have come to be that of another row, lie in it or hold it, or its
/// songs would be on the disc twice.
FolderToday folderToday(const FolderFacts& row, std::span<const PlacedFolder> others);
/// Whether what was chosen there has come to overlap another row's folder. Where both were chosen
/// so, nothing has changed.
bool hasJoined(const std::u16string& path, const std::u16string& chosen,
               std::span<const PlacedFolder> others);
/// Whether one of them is or holds the other.
bool overlap(const std::u16string& path, const std::u16string& other);

}  // namespace tovan::brantor
