/*
 * Writes a project's files to an ordinary folder. SaveToPath flattens the catalog into a list of
 * places, hands it to a FolderCopy along with the callbacks from saver(), and returns once the
 * copy has started. Questions, progress and the end then reach the client as events. saving_ is a
 * weak reference that marks the task as busy until the end callback resets it.
 */
#include "engine/tasks/data_disc_task_qv.h"
#include "engine/tasks/task_reports.h"
#include "platform/base/path_text.h"

/// Copies to a folder.

namespace tovan::engine {
namespace {

/// Answers of a client that asks by a message box; all others end the copy.
constexpr LONG kTryAgain = 4;
constexpr LONG kLeaveOut = 5;

/// Folders come before what goes into them.
void addPlaces(const FileList& files, const std::u16string& folder, const std::u16string& target,
               std::vector<CopyPlace>& places) {
    for (recorder::CatalogEntry& entry : files.entries(folder)) {
        const std::u16string path = target + u'\\' + entry.name;
        if (entry.folder) {
            // A folder gets a place with an empty source. With target D:\out, folder a holding
            // b.txt gives D:\out\a first and then D:\out\a\b.txt.
            places.push_back({u"", path});
            addPlaces(files, folder + entry.name + u'\\', path, places);
        } else if (!entry.onDisc) {
            // Files marked as on the disc get no place, though the folders around them do.
            places.push_back({std::move(entry.source), path});
        }
    }
}

}  // namespace

HRESULT DataDiscTaskQv::put_SyncJob(VARIANT_BOOL sync) {
    keepsUnchanged_ = sync;
    return S_OK;
}

HRESULT DataDiscTaskQv::SaveToPath(std::u16string_view folder) {
    if (!saving_.expired() || isRunning() || isScanning_) return task_error::busy;
    while (folder.ends_with(u'\\')) folder.remove_suffix(1);
    const std::u16string target(folder);
    std::vector<CopyPlace> places;
    addPlaces(*files(), u"\\", target, places);
    if (places.empty()) return task_error::nothingToWrite;
    // What is left of a drive's root is D:, which is not a folder that could be made.
    const bool isDrive = target.ends_with(u':');
    if (!isDrive && !makeFolder(target)) return task_error::targetInTheWay;
    return resultOf([&] {
        const auto copy = std::make_shared<FolderCopy>(std::move(places), keepsUnchanged_, saver());
        // Set before the first event, so a handler that calls SaveToPath again is told that the
        // task is busy.
        saving_ = copy;
        fire(Events::OnSaveToPathStart);
        const HRESULT started = copy->start();
        if (FAILED(started)) throw started;
    });
}

FolderCopy::Client DataDiscTaskQv::saver() {
    // The callbacks are used after SaveToPath has returned, so they hold a reference that keeps
    // the task alive.
    const ComPtr<DataDiscTaskQv> alive(this);
    return {.questions = {.replace =
                              [alive](const std::u16string& target) {
                                  LONG answer = RRT_Cancel;
                                  alive->fire(Events::OnSaveToPathReplace, target, &answer);
                                  return static_cast<ReplaceResultType>(answer);
                              },
                          .failed =
                              [alive](LONG error, const std::u16string& path) {
                                  using enum CopyDecisions::Failure;
                                  // Zero is neither of the two known answers, so a client that
                                  // does not react ends the copy.
                                  LONG answer = 0;
                                  alive->fire(Events::OnSaveToPathError, error, path, &answer);
                                  if (answer == kTryAgain) return retry;
                                  return answer == kLeaveOut ? skip : cancel;
                              }},
            .progress =
                [alive](const JobStatus& status) {
                    VARIANT_BOOL cancel = false;
                    alive->fire(Events::OnSaveToPathProgress,
                                makeObject<TaskProgressQv>(status).get(), &cancel);
                    return cancel;
                },
            .ended =
                [alive](HRESULT result, const std::vector<std::u16string>& skipped) {
                    // From here on somebody may start the next one.
                    alive->saving_.reset();
                    const bool isWhole = SUCCEEDED(result) && alive->tellSkipped(skipped);
                    alive->fire(Events::OnSaveToPathEnd, isWhole);
                }};
}

/// Says once more what is not there, the same way as when files are checked; false when the client
/// does not take it for a success.
bool DataDiscTaskQv::tellSkipped(const std::vector<std::u16string>& skipped) {
    if (skipped.empty() && unreadable_.empty()) return true;
    const FileCheckJob::Client client = FilesTask::tellChecks();
    for (const std::u16string& path : skipped) {
        // A path that still has attributes exists, so its file counts as busy rather than missing.
        const FileErrorType reason = GetFileAttributes(path) ? FET_BusyFile : FET_MissingFile;
        client.problem({reason, path, {.name = fileName(path), .source = path}});
    }
    tellUnreadable(client.problem);
    return !client.ended({});
}

}  // namespace tovan::engine
