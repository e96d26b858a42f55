#include "engine/tasks/folder_copy.h"

#include "platform/base/path_text.h"
#include "platform/system/folders.h"

namespace tovan::engine {
namespace {

constexpr DWORD kShortestPause = 10;
constexpr DWORD kLongestPause = 500;

}  // namespace

FolderCopy::FolderCopy(std::vector<CopyPlace> places, bool keepsUnchanged, Client client)
    : client_(std::move(client)), job_(std::move(places), keepsUnchanged, client_.questions) {}

HRESULT FolderCopy::start() {
    if (!task_.engine().window()) return task_error::startFailed;
    const HRESULT started = job_.start(Operation::write);
    if (SUCCEEDED(started)) followLater(kShortestPause);
    return started;
}

void FolderCopy::followLater(DWORD pause) {
    MessageWindow* const window = task_.engine().window();
    if (window) window->later(pause, [alive = shared_from_this(), pause] { alive->follow(pause); });
}

void FolderCopy::follow(DWORD pause) {
    const HRESULT result = job_.poll();
    if (client_.progress(job_.status())) job_.cancel();
    if (result == kJobRunning) {
        followLater(std::min(pause * 2, kLongestPause));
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
