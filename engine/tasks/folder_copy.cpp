#include "engine/tasks/folder_copy.h"

#include "platform/base/path_text.h"
#include "platform/system/folders.h"

namespace tovan::engine {
namespace {

constexpr DWORD kFirstCopyPause = 10;
constexpr DWORD kLongestCopyPause = 500;

/// Folders come before what goes into them.
void addPlaces(const FileList& files, const std::u16string& folder, const std::u16string& target,
               const std::u16string& ownCopy, std::vector<CopyPlace>& places) {
    using Kind = CopyPlace::Kind;
    for (recorder::CatalogEntry& entry : files.entries(folder)) {
        const std::u16string path = target + u'\\' + entry.name;
        const bool isOwn = !ownCopy.empty() && (entry.source + u'\\').starts_with(ownCopy + u'\\');
        if (entry.folder) {
            places.push_back({std::move(entry.source), path, Kind::folder});
            addPlaces(files, folder + entry.name + u'\\', path, ownCopy, places);
            // Files from elsewhere may have joined it.
            if (isOwn && places.back().target == path) places.pop_back();
        } else if (!entry.onDisc && !isOwn) {
            places.push_back(
                {std::move(entry.source), path, isLink(entry) ? Kind::link : Kind::file});
        }
    }
}

}  // namespace

std::vector<CopyPlace> placesIn(const std::u16string& folder, const FileList& files,
                                const std::u16string& ownCopy) {
    std::vector<CopyPlace> places;
    addPlaces(files, u"\\", folder, ownCopy, places);
    return places;
}

FolderCopy::FolderCopy(std::u16string folder, std::vector<CopyPlace> places, bool isSync,
                       Client client, MovedFolder source)
    : client_(std::move(client)),
      job_(std::move(folder), std::move(places), isSync, client_.questions, std::move(source)) {}

HRESULT FolderCopy::start() {
    if (!task_.engine().window()) return task_error::startFailed;
    const HRESULT started = job_.Start(Operation::write);
    if (SUCCEEDED(started)) followLater(kFirstCopyPause);
    return started;
}

void FolderCopy::followLater(DWORD pause) {
    MessageWindow* const window = task_.engine().window();
    if (window) window->later(pause, [alive = shared_from_this(), pause] { alive->follow(pause); });
}

void FolderCopy::follow(DWORD pause) {
    const HRESULT result = job_.Poll();
    if (client_.progress(job_.GetStatus())) job_.Cancel();
    if (result == kJobRunning) {
        followLater(std::min(pause * 2, kLongestCopyPause));
    } else {
        client_.ended(result, job_.skipped());
    }
}

bool makeFolder(const std::u16string& folder) {
    const auto there = GetFileAttributes(folder);
    if (there) return *there & FILE_ATTRIBUTE_DIRECTORY;
    const std::u16string parent = parentFolder(folder);
    return !parent.empty() && makeFolder(parent) && CreateDirectory(folder);
}

}  // namespace tovan::engine
