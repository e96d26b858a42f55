#pragma once

#include <functional>
#include <map>
#include <optional>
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

/// How long a scan will take yet, by its pace in the first 15 seconds.
class TimeLeft {
  public:
    /// `done` goes from 0 to 1. The answer is 0 as long as there is no telling.
    int seconds(DWORD elapsedMilliseconds, double done);

  private:
    double doneInSample_ = -1;
};

/// A folder that is searched by itself, since others must not wait for its disk.
struct ScanPlace {
    std::u16string folder;
    std::set<std::u16string> extensions;
    /// One that was asked for, such as the home folder. Any of its folders may be on another disk.
    bool isTop = false;
};

std::vector<ScanPlace> topsOf(const ScanRequest& request);

/// Those in the folder of a place and below it. No disk is asked.
std::vector<MusicPtr> filesIn(const ScanPlace& place, std::span<const MusicPtr> files);
void removeFilesIn(const ScanPlace& place, std::vector<MusicPtr>& files);

/// Which files wait for one disk, told by their paths alone: no disk is asked. As any folder in the
/// home folder may be on another one, each counts as a disk.
class DiskFolders {
  public:
    DiskFolders();
    std::u16string folderOf(std::u16string_view file) const;

  private:
    std::set<std::string> tops_;
};

/// Drops those of the files that have gone, and reads anew those that have changed.
void confirmAll(std::span<const MusicPtr> files, MusicReader& reader);

/// Enters the music of a place, and confirms what is `known` there. Hidden folders and links to
/// folders are not entered, and `leaveToOthers` hears of those that may be on another disk before
/// anything is asked of that. Returns the playlists, which are to be read when all songs are known;
/// nothing when the place is not there.
std::optional<std::vector<std::u16string>> searchPlace(
    const ScanPlace& place, const MusicFilter& filter, std::span<const MusicPtr> known,
    MusicReader& reader, const std::function<void(const ScanPlace&)>& leaveToOthers);

}  // namespace tovan::launcher
