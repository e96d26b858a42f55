/*
 * Searches folders for files of the client's categories, asks the client about the findings, adds
 * them to its list and remembers the folders visited. The search and the adding run aside while
 * the caller reports progress. A category's position in the list is its bit in the masks of
 * results, so these are only meaningful for the categories of the last scan.
 */
#include "engine/tasks/category_scan.h"

#include <sys/stat.h>

#include "engine/tasks/found_files.h"
#include "engine/tasks/running_task.h"
#include "platform/system/folders.h"
#include "platform/system/paths.h"
#include "platform/window/run_aside.h"

namespace tovan::engine {
namespace {

// A path whose attributes cannot be read counts as no folder.
bool isFolder(const std::u16string& path) {
    return GetFileAttributes(path).value_or(0) & FILE_ATTRIBUTE_DIRECTORY;
}

}  // namespace

void CategoryScan::clearCategories() {
    categories_.clear();
    found_ = withOlderFiles_ = 0;
}

// The number is limited because each category needs a bit of its own. Equal names are accepted,
// and hasFound() is then true if either has a match.
HRESULT CategoryScan::addCategory(FileScan::Category category) {
    if (category.name.empty() || categories_.size() == FileScan::kMostCategories) {
        return E_INVALIDARG;
    }
    categories_.push_back(std::move(category));
    return S_OK;
}

HRESULT CategoryScan::run(const std::vector<std::u16string>& folders, FILETIME since,
                          ScanFlagType layout, const std::shared_ptr<FileList>& files,
                          const Client& client) {
    if (categories_.empty()) return E_FAIL;
    const auto scan = std::make_shared<FileScan>(categories_, since);
    const auto goesOn = [&] {
        if (client.progress(*scan)) scan->cancel();
        return !scan->isCancelled();
    };
    HRESULT result = S_OK;
    bool isComplete = false;
    notAdded_.clear();
    {
        const RunningTask task(EngineQv::ofProcess());
        running_ = scan;
        client.begun();
        // The work holds its own copies, since after E_ABORT it may still be running when this
        // method has returned.
        result = runAside(
            [scan, folders] {
                if (!std::ranges::all_of(folders, isFolder)) throw task_error::fileNotFound;
                scan->search(folders);
            },
            goesOn);
        if (SUCCEEDED(result) && !scan->isCancelled() && mayAdd(*scan, *files, client)) {
            // No disk holds this up, and half a list would be taken for a whole one.
            const auto notAdded = std::make_shared<std::vector<IFileSourcesQv::NotAdded>>();
            // The comma drops the answer of goesOn(), so progress is still told but a wish to
            // cancel no longer ends the wait.
            result = runAside([=] { *notAdded = addFound(*scan, layout, *files); },
                              [&] { return goesOn(), true; });
            isComplete = SUCCEEDED(result);
            if (isComplete) notAdded_ = std::move(*notAdded);
        }
        // Reset before ended(), so a client that asks isRunning() from there gets false.
        running_.reset();
    }
    // A refusal by the client also ends here: nothing counts as found, yet ended() is called and
    // the result is S_OK.
    if (!isComplete) found_ = withOlderFiles_ = 0;
    // Clients record the list while they hear of the end, and this one may be half filled.
    if (FAILED(result) && result != E_ABORT) return result;
    // What was left alone ends as soon as its disk answers.
    if (result == E_ABORT) scan->cancel();
    goesOn();
    if (isComplete) remember(*scan);
    client.ended();
    return S_OK;
}

/// The client asks its user about what was found.
bool CategoryScan::mayAdd(const FileScan& scan, const FileList& files, const Client& client) {
    // Both masks are set before found(), as the client may query them while it decides.
    withOlderFiles_ = scan.withOlderFiles();
    found_ = 0;
    for (const FileScan::File& file : scan.files()) {
        if (file.kind == TreeEntry::Kind::file || file.kind == TreeEntry::Kind::link)
            found_ |= file.categories;
    }
    client.found();
    return files.mayAddFound();
}

void CategoryScan::remember(const FileScan& scan) {
    // Changes a copy and then swaps the pointer, so whoever holds an earlier places() keeps it
    // unchanged. Folders of former scans stay in it.
    const auto places = std::make_shared<Places>(*places_);
    for (const FileScan::Folder& folder : scan.folders()) {
        if (!folder.parent) places->searched.push_back(folder.entry.path);
        places->folders[folder.entry.id] = folder.entry.path;
    }
    places_ = places;
}

bool CategoryScan::hasFound(std::u16string_view category) const {
    for (std::size_t i = 0; i < categories_.size(); ++i) {
        // With found_ at 5, binary 101, the first and third categories have matches.
        if (categories_[i].name == category && found_ >> i & 1) return true;
    }
    return false;
}

std::vector<std::u16string> CategoryScan::withOlderFiles() const {
    std::vector<std::u16string> names;
    for (std::size_t i = 0; i < categories_.size(); ++i) {
        if (withOlderFiles_ >> i & 1) names.push_back(categories_[i].name);
    }
    return names;
}

std::u16string CategoryScan::Places::pathTo(std::u16string_view folder) const {
    const auto idOf = [](const std::string& path) {
        struct stat status {};
        stat(path.c_str(), &status);
        return FileId{status.st_dev, status.st_ino};
    };
    // Looked up by device and inode, so another spelling of the path finds the same folder.
    const auto met = folders.find(idOf(findHostPath(folder)));
    // A new folder may have the inode of one that is gone.
    if (met == folders.end() || idOf(met->second) != met->first) return {};
    // After a search of /a/b, the folder /a gives an empty path, while /a/b/c gives its own.
    const bool holdsSearched = std::ranges::any_of(
        searched, [&](const std::string& top) { return isWithin(top, met->second); });
    return holdsSearched ? u"" : fromHostPath(met->second);
}

}  // namespace tovan::engine
