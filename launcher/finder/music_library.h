#pragma once

#include "launcher/finder/music/cache_files.h"
#include "launcher/finder/music_scan.h"
#include "platform/window/background_question.h"

namespace tovan::launcher {

/// Keeps the cache up to date for one list: loads and saves it, scans folders and reads playlists
/// again. All that takes long runs in the background, and ends with this object.
class MusicLibrary {
  public:
    /// Uses nothing but its own data: who waits for a disk that does not answer is left behind.
    using Work = std::function<void(MusicReader&)>;

    explicit MusicLibrary(SndFindListener& listener) : listener_(listener) {}
    ~MusicLibrary() { stopAll(); }

    const MusicCache& cache() const { return *cache_; }

    // Loading. Its end is OnCacheLoaded().
    /// Does nothing while a load runs. What is known can be used at its end; whether all is still
    /// there turns out later, and OnFilesChanged() tells. OnProgress() names a disk that sleeps.
    void LoadCache(const CachePaths& paths);
    /// The same for files that come from elsewhere; `work` runs on the loader's thread.
    void load(Work work);
    bool IsCacheLoading() const { return loader_ && loader_->running(); }
    /// It ends soon, with what it has read so far.
    void cancelLoading();
    bool isConfirming() const { return confirmation_ && confirmation_->running(); }
    /// At once, and without OnCacheLoaded().
    void stopLoading() { loader_.reset(); }
    /// Writes in the background what the cache holds by then. Not 0 when the files stay as they
    /// are: those of a load that has not come to its end hold more than the cache, until a scan has
    /// run.
    DWORD SaveCache(const CachePaths& paths);
    /// Waits until the files hold what was last to be saved. 0, or why they do not.
    DWORD finishSaving();

    // Scanning, between OnScanStarted() and OnScanFinished()
    /// A letter alone is a drive. False for an empty folder.
    bool AddScanFolder(std::u16string_view folder, std::span<const std::u16string_view> patterns);
    /// False while a scan runs.
    bool ClearScanFolders();
    /// Does nothing while a scan or a load runs, or without folders.
    void Scan(const MusicFilter& filter);
    bool IsScanRunning() const { return scanner_ && scanner_->running(); }
    /// It ends soon, and what it has found stays.
    void cancelScan();
    /// Both without OnScanFinished().
    void RequestStop();
    void StopScanAndWait() { scanner_.reset(); }

    /// Reads one file, also one that is known, and saves the cache where it was last. The end is
    /// OnFilesChanged(), one for all that were added meanwhile.
    void AddFile(std::u16string_view path);
    bool isAdding() const { return adder_ && adder_->running(); }

    /// Those of the songs that have gone from their folders leave the cache. If there are any,
    /// OnFilesChanged() tells.
    void forgetMissing(std::vector<MusicPtr> songs);

    enum class PlaylistState { current, changed, gone };
    /// Whether its file, and all the songs that it names, are as they were read. What is on an
    /// unplugged disk counts as unchanged. Only the last question is answered.
    void askForState(const std::u16string& playlist, std::function<void(PlaylistState)> answer);
    /// Between OnPlaylistRefreshStarted() and OnPlaylistRefreshFinished(); one at a time.
    void refreshPlaylist(const std::u16string& path);
    bool isRefreshingPlaylist() const { return refresher_ && refresher_->running(); }

    void stopAll();

  private:
    struct Saved {
        CachePaths paths;
        std::optional<std::uint64_t> revision;
    };

    /// `ended` hears whether the work has found all that it looked for; nothing when it was
    /// cancelled, since it may still be at it then.
    void start(std::optional<BackgroundWork>& slot, std::function<bool(MusicReader&)> work,
               std::function<void(std::optional<bool>)> ended);
    void confirm(UnreadMusic rest);
    void addWaiting();
    /// Those that the cache has.
    std::vector<MusicPtr> knownSongsOf(std::u16string_view playlist) const;
    void startSaving();
    /// Waits for the saving that runs, and begins the one that was asked for meanwhile.
    void endSaving();

    SndFindListener& listener_;
    const std::shared_ptr<MusicCache> cache_ = MusicCache::shared();
    ScanRequest request_;
    Saved saved_;
    DWORD saveError_ = 0;
    bool savesAgain_ = false;
    bool filesHoldMore_ = false;
    bool addedWhileLoading_ = false;
    bool tellsEndOfScan_ = true;

    std::optional<BackgroundWork> loader_;
    std::optional<MusicScan> confirmation_;
    std::optional<MusicScan> scanner_;
    std::vector<std::u16string> toAdd_;
    std::optional<BackgroundWork> adder_;
    std::optional<BackgroundWork> refresher_;
    BackgroundQuestion missing_;
    BackgroundQuestion playlistState_;
    std::optional<BackgroundWork> saver_;
};

}  // namespace tovan::launcher
