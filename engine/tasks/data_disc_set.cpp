/*
 * Shares a project out over several discs and records them singly. SetupCatalog checks the files
 * against the room on the inserted disc and keeps a file list for each disc in discs_. RecordDisc
 * then picks one by its index, which disc_ holds during the recording, and UnsetupCatalog drops
 * the plan and releases the tray.
 */
#include "engine/tasks/data_disc_task_qv.h"
#include "platform/window/message_loop.h"

/// Sets of discs: which file goes to which, and recording one after the other.

namespace tovan::engine {

HRESULT DataDiscTaskQv::put_EnableSpreading(VARIANT_BOOL enable) {
    spreads_ = enable;
    return S_OK;
}

HRESULT DataDiscTaskQv::SetupCatalog(LONG* mediaSize, LONG* discCount) {
    *mediaSize = *discCount = 0;
    if (files()->isLoaded()) return task_error::alreadyLoaded;
    if (files()->counts().blocks == 0) return task_error::nothingToWrite;
    discs_.clear();
    const NeedMediaType usual = NMT_DISC | NMT_BLANK;
    const HRESULT result = withDisc({mediaType() ? mediaType() : usual}, [&] {
        // The plan is made for the room on this very disc, so the tray stays locked after success
        // until UnsetupCatalog.
        drive().unit().lockTray(true);
        if (!spreads_) checkRoom(*files(), disc().free);
        FileCheckJob::Lists discs;
        FileCheckJob check(files(), roomForFiles(), tellCatalogChecks(discs));
        check.start(Operation::write);
        HRESULT checked = kJobRunning;
        while ((checked = check.poll()) == kJobRunning) {
            constexpr DWORD kPollInterval = 10;
            // Cancelling does not leave the loop: the check writes into the local discs and has to
            // report its end first.
            if (!MessageLoop::pump(kPollInterval)) check.cancel();
        }
        if (FAILED(checked)) throw checked == kJobCancelled ? task_error::noMedia : checked;
        if (!spreads_ && discs.size() > 1) throw task_error::doesNotFit;

        *mediaSize = static_cast<LONG>(disc().free * 2);
        *discCount = static_cast<LONG>(discs.size());
        VARIANT_BOOL cancel = false;
        fire(Events::OnDiscNeededCount, *discCount, *mediaSize, &cancel);
        if (cancel) throw task_error::noMedia;
        // Kept only after the client has agreed, so a refused plan cannot be recorded.
        discs_ = std::move(discs);
    });
    if (FAILED(result)) UnsetupCatalog();
    return result;
}

/// Blocks of each disc that files can have.
std::uint32_t DataDiscTaskQv::roomForFiles() const {
    std::uint64_t kept = 0;
    if (disc().family() == recorder::Family::bluRay) kept += Build::blocksKeptOnBluRay;
    // No disc gets a longer report than one about everything.
    if (generatesFile()) kept += generateFile(*files()).text.size() / recorder::kDataBlock + 1;
    // What is kept back is capped at the free room: 500 blocks kept of 300 free leave 0 instead of
    // wrapping round to a huge number.
    return static_cast<std::uint32_t>(disc().free - std::min<std::uint64_t>(kept, disc().free));
}

FileCheckJob::Client DataDiscTaskQv::tellCatalogChecks(FileCheckJob::Lists& discs) {
    FileCheckJob::Client client =
        checkCallbacks({Events::OnCatalogFileStart, Events::OnCatalogFileCheckProgress,
                        Events::OnCatalogFileError, Events::OnCatalogFileEnd});
    client.begun = [this, begun = client.begun, tell = client.problem] {
        begun();
        tellUnreadable(tell);
    };
    // Takes the lists for SetupCatalog and passes an empty set on. discs is held by reference, so
    // it must outlive the client.
    client.ended = [&discs, ended = client.ended](FileCheckJob::Lists found) {
        discs = std::move(found);
        return ended({});
    };
    return client;
}

HRESULT DataDiscTaskQv::UnsetupCatalog() {
    discs_.clear();
    if (!hasDrive()) return task_error::noDrive;
    // The tray of a busy drive stays locked, but the plan is gone in any case, even when there is
    // no drive.
    if (!drive().unit().isBusy()) drive().unit().lockTray(false);
    return S_OK;
}

HRESULT DataDiscTaskQv::RecordDisc(StartDiscTaskType what, LONG disc) {
    if (isRunning()) return task_error::busy;
    // The sign is tested before the cast, which would turn -1 into a huge index. Without a plan,
    // no index is valid.
    if (disc < 0 || static_cast<std::size_t>(disc) >= discs_.size()) return E_INVALIDARG;
    disc_ = static_cast<std::size_t>(disc);
    return Start(what);
}

bool DataDiscTaskQv::askForDisc(DriveQv& drive, NeedMediaType need) {
    // The first disc, like a recording outside a set, is asked for in the usual way; from index 1
    // on the client hears OnInsertNextMedia.
    if (disc_.value_or(0) == 0) return FilesTask::askForDisc(drive, need);
    VARIANT_BOOL cancel = false;
    fire(Events::OnInsertNextMedia, &drive, need, &cancel);
    return !cancel;
}

}  // namespace tovan::engine
