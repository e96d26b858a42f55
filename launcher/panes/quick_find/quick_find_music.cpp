/*
 * Runs the search for music on behalf of the pane and keeps its results in the cache files. As the
 * owner of the finder it receives the events of loading, scanning and playlists, passes the first
 * two on to its listener, and saves the cache when something has changed. load() has to come
 * before anything that saves, because it sets cachePaths_. Cancelling only raises
 * cancelRequested_, which the running search asks for, while stopScan() and close() wait until it
 * has ended.
 */
#include "launcher/panes/quick_find/quick_find_music.h"

#include "launcher/core/config/config.h"
#include "launcher/core/suite.h"
#include "launcher/core/tasks/late_dialog.h"
#include "launcher/core/tasks/task_mgr.h"
#include "launcher/foundation/paths.h"
#include "launcher/foundation/places.h"
#include "launcher/foundation/texts.h"
#include "platform/base/format.h"
#include "platform/base/path_text.h"
#include "platform/com/activation.h"

namespace tovan::launcher {
namespace {

/// Of the language library.
constexpr int kNoScanFolder = 41952;

/// Values of Config::GetMediaLibImpl().
enum MusicSource { kOwnScan = 1, kMediaLibrary = 2 };

int musicSource() {
    return GetSuite().GetConfig()->GetMediaLibImpl();
}

}  // namespace

QuickFindMusic::QuickFindMusic(SndFind& finder, Listener& listener)
    : finder_(finder), listener_(listener) {
    finder_.setOwner(*this);
}

bool QuickFindMusic::isFromOwnScan() {
    return musicSource() == kOwnScan;
}

// For the media library, the setting and the list must agree. With any other value of the setting
// there is no music at all.
bool QuickFindMusic::isAvailable() const {
    return isFromOwnScan() || (musicSource() == kMediaLibrary && list().IsMediaLibraryList());
}

// The cache

void QuickFindMusic::load() {
    const std::u16string folder = GetAppDataFolder();
    cachePaths_ = {joinPath(folder, u"sndfind.dat"), joinPath(folder, u"playlist.dat")};
    // The scan's own cache can only be read if its file exists, whereas the media library needs no
    // such file.
    if (isFromOwnScan() ? FileExists(cachePaths_.files) : isAvailable()) {
        finder_.LoadCache(cachePaths_);
    }
    finder_.refreshStatusText();
}

void QuickFindMusic::close() {
    // A search ends only when its last disk has answered. What it has found by now is kept.
    const bool wasScanning = list().IsScanRunning();
    // Whether a scan was running has to be asked before this call, and the cache is saved after
    // it, when the scan adds nothing more.
    list().StopScanAndWait();
    if (wasScanning) finder_.SaveCache(cachePaths_);
    list().StopAll();
    // Lets go of the engine's object. A later fileJudge() would create a new one.
    audioTask_ = nullptr;
}

// Scanning

void QuickFindMusic::setScansEntireSystem(bool everything) {
    scansEntireSystem_ = everything;
    narrow();
}

void QuickFindMusic::setScanPath(std::u16string_view path) {
    scanPath_ = path;
    narrow();
}

void QuickFindMusic::narrow() {
    // An empty folder means no restriction, which holds for the entire system and for the media
    // library.
    const bool isNarrow = !scansEntireSystem_ && !list().IsMediaLibraryList();
    list().setFolder(isNarrow ? scanPath_ : u"");
    finder_.refreshStatusText();
}

void QuickFindMusic::scan() {
    // The task answers with where it wants to have searched.
    GetSuite().GetTaskMgr()->NotifyCurrentTask(prop::kStartScan);
    // Read only after the notification, as the task may call setScanPath() or
    // setScansEntireSystem() while it answers.
    finder_.SetScanFolders(scansEntireSystem_, scanPath_);
    list().Scan();
}

void QuickFindMusic::cancelScan() {
    // The search learns of this through QueryStop() or with its next progress.
    cancelRequested_ = true;
    list().library().cancelScan();
}

void QuickFindMusic::stopScan() {
    if (!list().IsScanRunning()) return;
    list().StopScanAndWait();
    list().Refilter();
    finder_.refreshStatusText();
    // Called by hand, so that the listener hears of the end and the cache is saved as after a scan
    // that ran through.
    OnScanFinished({}, !isEmpty());
}

void QuickFindMusic::OnScanStarted() {
    cancelRequested_ = false;
    listener_.scanStarted();
}

FileJudge QuickFindMusic::fileJudge() {
    // Created once and kept for later scans. Without it the judge that is returned is empty.
    if (!audioTask_ && FAILED(CoCreateInstance(Ostrel::kAudioTaskQv, &audioTask_))) return {};
    // The judge holds its own reference, so it stays usable after close() has reset audioTask_.
    return [engine = audioTask_](FoundFileInfo& file) {
        AudioFileType type;
        VARIANT_BOOL usable;
        // The order matters: usable is read only if the call has succeeded and so has set it.
        file.accepted =
            SUCCEEDED(engine->GetAudioFileInfo(file.path, &file.frames, &type, &usable)) && usable;
    };
}

void QuickFindMusic::OnProgress(FindProgress& progress) {
    // The listener comes first, so that a cancel requested during its call takes effect with this
    // same progress.
    listener_.scanProgressed(progress);
    progress.cancel = cancelRequested_;
}

void QuickFindMusic::OnScanFinished(const ScanCounts&, bool) {
    cancelRequested_ = false;
    listener_.scanFinished();
    finder_.SaveCache(cachePaths_);
}

void QuickFindMusic::OnScanFoldersMissing() {
    tellLate(LoadResString(kNoScanFolder), MB_ICONWARNING);
}

// Playlists

void QuickFindMusic::OnPlaylistRefreshFinished() {
    tellBusy(false);
    finder_.SaveCache(cachePaths_);
}

void QuickFindMusic::tellBusy(bool busy) {
    const auto tasks = GetSuite().GetTaskMgr();
    // The task that has heard of the beginning must hear of the end, wherever the user is by then.
    const TaskElement* const task = tasks->GetCurrentTaskElement();
    // Stored at the beginning only. If a refresh begins at task A and the user moves to B, the end
    // is still sent to A.
    if (busy) busyTask_ = task ? task->guid : GUID();
    tasks->SetBool(prop::kQuickFindBusy, busy);
    tasks->NotifyTask(busyTask_, prop::kQuickFindBusy);
}

}  // namespace tovan::launcher
