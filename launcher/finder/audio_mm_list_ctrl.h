#pragma once

#include "launcher/finder/audio_list_ctrl.h"
#include "launcher/media_library/media_manager.h"

namespace tovan::launcher {

/// The finder's list where the media library knows the music: it scans nothing and has no cache
/// files.
class CAudioMMListCtrl final : public CAudioListCtrl {
  public:
    explicit CAudioMMListCtrl(SndFindListener& owner);
    ~CAudioMMListCtrl() override { StopAll(); }

    /// The files follow later.
    bool LoadCache(const CachePaths&) override;
    DWORD SaveCache(const CachePaths&) override { return 0; }
    /// Shows the library's options, which say where it looks.
    void Scan() override;
    void RequestStop() override {}
    void StopScanAndWait() override {}
    void StopAll() override;
    bool IsBusy() const override;
    bool IsMediaLibraryList() const override { return bool(theMediaManager); }

  private:
    void OnPaths(const MediaManagerListener::Paths& paths);
    void OnCacheLoaded() override;
    void loadSoon();
    void startLoader();

    MediaManagerListener::Paths waiting_;
    std::optional<DWORD> lastStart_;
    /// Only the latest of them ends in a load.
    unsigned delays_ = 0;
    bool stopping_ = false;
    MessageWindow mailbox_;
    const ComPtr<MediaManagerListener> listener_;
};

}  // namespace tovan::launcher
