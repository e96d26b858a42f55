/*
 * Fills the music list from the media manager instead of a stored cache. Announced paths pass
 * through the mailbox into waiting_, and the library then loads them together. Announcements that
 * follow a load closely are gathered first, and those arriving during one are taken up when it
 * ends.
 */
#include "launcher/finder/audio_mm_list_ctrl.h"

#include "launcher/core/suite.h"
#include "platform/base/time.h"

namespace tovan::launcher {
namespace {

/// So soon after a load more announcements are to be expected, and are waited for.
constexpr DWORD kBurst = 10'000;
constexpr DWORD kBurstDelay = 2'000;

void readAll(std::span<const std::u16string> paths, MusicReader& reader) {
    // Cancelling takes effect between batches. Without paths the loop is skipped, so nothing is
    // divided by zero.
    for (std::size_t done = 0; done < paths.size() && !reader.cancelled();) {
        const auto batch = paths.subspan(done, std::min(MusicReader::kBatch, paths.size() - done));
        reader.add(batch);
        done += batch.size();
        reader.report({.value = static_cast<int>(done * 100 / paths.size())});
    }
}

}  // namespace

CAudioMMListCtrl::CAudioMMListCtrl(SndFindListener& owner)
    : CAudioListCtrl(owner),
      listener_(makeObject<MediaManagerListener>([this](const MediaManagerListener::Paths& paths) {
          // The paths are copied, since the call that brought them is over when the mailbox runs
          // this.
          mailbox_.post([this, paths] { OnPaths(paths); });
      })) {}

bool CAudioMMListCtrl::LoadCache(const CachePaths&) {
    const bool listens =
        !stopping_ && theMediaManager && SUCCEEDED(theMediaManager->AddListener(listener_.get()));
    // Requested only after the listener is registered, so that the answer can reach it.
    if (listens && !IsCacheLoading()) theMediaManager->RequestAllPaths();
    return IsCacheLoading();
}

void CAudioMMListCtrl::Scan() {
    MediaManager::ShowOptionsDlg(GetSuite().GetMainWindow());
}

void CAudioMMListCtrl::StopAll() {
    CAudioListCtrl::StopAll();
    // A second call does not remove the listener again, and the flag stays set to prevent later
    // loads.
    const bool wasStopped = std::exchange(stopping_, true);
    if (!wasStopped && theMediaManager) theMediaManager->RemoveListener(listener_.get());
}

bool CAudioMMListCtrl::IsBusy() const {
    return CAudioListCtrl::IsBusy() || (theMediaManager && theMediaManager->IsBusy());
}

void CAudioMMListCtrl::OnPaths(const MediaManagerListener::Paths& paths) {
    waiting_.insert(waiting_.end(), paths.begin(), paths.end());
    loadSoon();
}

void CAudioMMListCtrl::loadSoon() {
    const unsigned delay = ++delays_;
    const bool inBurst = lastStart_ && GetTickCount() - *lastStart_ <= kBurst;
    if (!inBurst || innerList().rows().empty()) return startLoader();
    mailbox_.later(kBurstDelay, [this, delay] {
        // Only the newest timer still matches the count. After a load at 0 s, announcements at 3 s
        // and 4 s start one load, at 6 s.
        if (delay == delays_) startLoader();
    });
}

void CAudioMMListCtrl::startLoader() {
    // Paths stay in waiting_ during a load, and OnCacheLoaded returns to them.
    if (stopping_ || IsCacheLoading()) return;
    lastStart_ = GetTickCount();
    library().load(
        [paths = std::exchange(waiting_, {})](MusicReader& reader) { readAll(paths, reader); });
}

void CAudioMMListCtrl::OnCacheLoaded() {
    // The rows come first, because loadSoon does not wait while the list is empty.
    CAudioListCtrl::OnCacheLoaded();
    if (!waiting_.empty()) loadSoon();
}

}  // namespace tovan::launcher
