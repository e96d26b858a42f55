#pragma once

#include <atomic>
#include <functional>
#include <future>
#include <mutex>
#include <thread>

#include "launcher/core/subscription.h"
#include "launcher/media_library/library_query.h"
#include "platform/com/object.h"
#include "platform/window/message_window.h"

namespace tovan::launcher {

class MediaManager;

/// Hears of the library's audio files, on the bridge's thread.
class MediaManagerListener final : public ComObject<ternic::IRyxTernicEvents> {
  public:
    using Paths = std::vector<std::u16string>;

    explicit MediaManagerListener(std::function<void(const Paths&)> onPaths)
        : OnPaths(std::move(onPaths)) {}

    HRESULT OnMediaNotify(LONG mediaId) override;

    const std::function<void(const Paths&)> OnPaths;

  private:
    friend MediaManager;
    void attach(MediaManager* bridge);

    std::mutex attaching_;
    MediaManager* bridge_ = nullptr;
    DWORD cookie_ = 0;
};

/// The bridge to the media-library server. The server may take its time, so it is talked to on a
/// thread of its own, which never waits for the user-interface thread.
class MediaManager {
  public:
    MediaManager() = default;
    MediaManager(const MediaManager&) = delete;
    ~MediaManager() { Exit(); }

    /// Messages are dispatched until the library is open, or has failed.
    HRESULT Start(std::u16string lcid);
    void Exit();

    HRESULT AddListener(MediaManagerListener* listener);
    /// It is not called any more afterwards.
    HRESULT RemoveListener(MediaManagerListener* listener);

    // These return at once; the listeners get the paths.
    void RequestAllPaths();
    /// From any thread.
    void EnqueueMediaId(LONG id);
    bool IsBusy() const { return busy_ > 0; }

    static void ShowOptionsDlg(HWND owner);

  private:
    /// Has the bridge's thread do it, and waits.
    HRESULT call(const std::function<HRESULT()>& request);
    void postListing(void (MediaManager::*request)());

    // On the bridge's thread
    HRESULT wt_InitMediaMgr(std::u16string_view lcid);
    HRESULT wt_AddListener(MediaManagerListener& listener);
    HRESULT wt_RemoveListener(MediaManagerListener& listener);
    void wt_RemoveAllListeners();
    void wt_GetAllPaths();
    void wt_ResolveMediaIds();
    void wt_Shutdown();
    void tell(const MediaManagerListener::Paths& paths) const;

    ComPtr<ternic::IServer> server_;
    std::optional<LibraryQuery> query_;
    std::vector<ComPtr<MediaManagerListener>> listeners_;

    std::atomic<int> busy_ = 0;
    std::mutex queueing_;
    std::vector<LONG> ids_;
    /// The thread's own; null unless the library is open.
    MessageWindow* requests_ = nullptr;
    std::thread thread_;
    std::shared_future<void> ended_;
};

/// Null unless the launcher uses the media library and that has started.
inline Subscriber<MediaManager> theMediaManager;

}  // namespace tovan::launcher
