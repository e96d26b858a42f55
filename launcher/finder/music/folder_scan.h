#pragma once

#include <map>
#include <set>
#include <span>

#include "launcher/finder/music/music_groups.h"
#include "launcher/foundation/music_types.h"

namespace tovan::launcher {

class MusicReader;

/// Stands for all foldersOfFixedDrives(). Only the scan looks for them, since the way to one may
/// lead to a share that is out of reach.
inline constexpr std::u16string_view kFixedDrives = u"*:\\";

/// For each folder the extensions, in lower case and without dots.
using ScanRequest = std::map<std::u16string, std::set<std::u16string>>;

/// Where people keep music on their fixed drives. For "C:", which is the whole machine, that is the
/// home folder and the mounted disks.
std::vector<std::u16string> foldersOfFixedDrives();

/// Of the folder's volume.
std::uint64_t GetUsedBytes(std::u16string_view folder);

/// How long a scan will take yet, by its pace in the first 15 seconds.
class TimeLeft {
  public:
    /// `done` goes from 0 to 1. The answer is 0 as long as there is no telling.
    int seconds(DWORD elapsedMilliseconds, double done);

  private:
    double doneInSample_ = -1;
};

/// Drops those of the `known` files that have gone, then looks through the folders. Hidden folders
/// and links to folders are not entered. False, and nothing is done, when no folder is there.
bool scanFolders(const ScanRequest& request, const MusicFilter& filter,
                 std::span<const MusicPtr> known, MusicReader& reader);

}  // namespace tovan::launcher
