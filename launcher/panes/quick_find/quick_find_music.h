#pragma once

#include "engine/interfaces/ostrel_lib.h"
#include "launcher/finder/snd_find.h"

namespace tovan::launcher {

/// Keeps the music of this computer in the finder's list: loads and saves the cache, and scans.
class QuickFindMusic : private SndFindListener {
  public:
    class Listener {
      public:
        virtual void cacheLoaded() = 0;
        virtual void scanStarted() = 0;
        virtual void scanProgressed(const FindProgress& progress) = 0;
        virtual void scanFinished() = 0;

      protected:
        ~Listener() = default;
    };

    QuickFindMusic(SndFind& finder, Listener& listener);

    /// Else the music comes from the media library, or from nowhere.
    static bool isFromOwnScan();
    bool isAvailable() const;
    bool isEmpty() const { return list().library().cache().empty(); }

    void load();
    /// Ends all work, before the engine goes.
    void close();
    void add(std::u16string_view path) { list().library().AddFile(path); }

    void setScansEntireSystem(bool everything);
    void setScanPath(std::u16string_view path);
    void scan();
    /// Returns at once, while stopScan() waits for the end.
    void cancelScan();
    void stopScan();
    bool isCancelling() const { return cancelRequested_; }

  private:
    CAudioListCtrl& list() const { return finder_.list(); }
    /// To where the user wants to have searched.
    void narrow();
    void tellBusy(bool busy);

    void OnCacheLoaded() override { listener_.cacheLoaded(); }
    void OnScanStarted() override;
    void OnScanFinished(const ScanCounts&, bool) override;
    void OnScanFoldersMissing() override;
    void OnFilesChanged() override { finder_.SaveCache(cachePaths_); }
    FileJudge fileJudge() override;
    void OnProgress(FindProgress& progress) override;
    bool QueryStop() override { return cancelRequested_; }
    void OnPlaylistRefreshStarted() override { tellBusy(true); }
    void OnPlaylistRefreshFinished() override;

    SndFind& finder_;
    Listener& listener_;
    CachePaths cachePaths_;
    bool scansEntireSystem_ = true;
    std::u16string scanPath_;
    bool cancelRequested_ = false;
    /// Tells whether a file is music.
    ComPtr<Ostrel::IAudioTaskQv> audioTask_;
    GUID busyTask_;
};

}  // namespace tovan::launcher
