#pragma once

#include <span>
#include <string>
#include <vector>

/// Which folder of the computer a row is today. This alone decides it, whether a project is opened,
/// looked at again or recorded, and whatever the program has seen of the disks meanwhile. It looks
/// at none.
namespace tovan::brantor {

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
    /// Where it was copied to, if it is nowhere itself: file managers move a folder to another disk
    /// by copying and deleting it. These have its name and all that it held, each file where it
    /// was. Any other place that has its songs may be somebody's documents.
    std::vector<std::u16string> copies;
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
/// itself, or a copy. But that must not have come to be the folder of another row, lie in it or
/// hold it, or its songs would be on the disc twice.
FolderToday folderToday(const FolderFacts& row, std::span<const PlacedFolder> others);
/// Whether what was chosen there has come to overlap another row's folder. Where both were chosen
/// so, nothing has changed.
bool hasJoined(const std::u16string& path, const std::u16string& chosen,
               std::span<const PlacedFolder> others);
/// Whether one of them is or holds the other.
bool overlap(const std::u16string& path, const std::u16string& other);

}  // namespace tovan::brantor
