#pragma once

#include <list>

#include "launcher/finder/music/cache_files.h"
#include "launcher/finder/music/folder_scan.h"
#include "launcher/finder/music/music_reader.h"
#include "platform/window/message_window.h"

namespace tovan::launcher {

/// A search for music, or a look whether what is known is still there. Each place has a thread of
/// its own, so a disk that sleeps holds up only what lies on it: all else is found meanwhile.
class MusicScan {
  public:
    /// Hears whether there was a folder to search; nothing when the scan was cancelled.
    using Ended = std::function<void(std::optional<bool> searched)>;

    MusicScan(std::shared_ptr<MusicCache> cache, SndFindListener& listener,
              const ScanRequest& request, MusicFilter filter, Ended ended);
    /// Confirms all that the cache has, and reads the rest.
    MusicScan(std::shared_ptr<MusicCache> cache, SndFindListener& listener, UnreadMusic rest,
              Ended ended);
    MusicScan(const MusicScan&) = delete;
    ~MusicScan();

    /// It ends soon, and what it has found stays.
    void cancel();
    /// Until `ended` is called.
    bool running() const { return bool(ended_); }

  private:
    class Part;
    using Known = std::vector<MusicPtr>;
    using Work = std::function<void(BackgroundWork::Owner&, MusicReader&, const Known&)>;

    /// `folder` is named while nobody but those who wait is left. What is `known`, the reader does
    /// not read again.
    void add(std::u16string folder, Known known, Work work);
    void addPlace(const ScanPlace& place);
    /// What is known from other folders than those may have gone, too.
    void addRest(const std::vector<ScanPlace>& tops);
    void confirmEachDisk(Known files);
    /// They are read when their disk answers, after all else.
    void addPostponed(const MusicReader::PostponedFiles& files);
    void addPlaylists();
    void confirmPlaylists();

    void begin(Part& part);
    void end(const Part& part);
    void goOn();
    void watch();
    void show();

    const std::shared_ptr<MusicCache> cache_;
    SndFindListener& listener_;
    const MusicFilter filter_;
    /// From before the scan.
    const Known known_;
    Ended ended_;

    std::list<Part> parts_;
    int partsDone_ = 0;
    int filesDone_ = 0;
    std::vector<std::u16string> playlists_;
    /// By the disks for which parts wait.
    std::map<std::u16string, std::set<std::u16string>> postponed_;
    std::vector<Playlist> playlistsToConfirm_;
    bool searched_ = false;
    bool isCancelled_ = false;

    const DWORD start_ = GetTickCount();
    TimeLeft timeLeft_;
    MessageWindow clock_;
};

}  // namespace tovan::launcher
