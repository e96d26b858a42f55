/*
 * Searches folders for files of named categories and adds them to the project. Categories are
 * registered first; Scan then lets the search run aside, tells its progress through events and
 * returns when it is over. A category's position in categories_ is its bit in found_, which
 * IsCategoryFileFound reads. Folders that could not be read stay in unreadable_, and later file
 * checks report them.
 */
#include "engine/tasks/data_disc_task_qv.h"
#include "engine/tasks/found_files.h"
#include "platform/system/paths.h"
#include "platform/window/run_aside.h"

/// Scans for the files of some categories.

namespace tovan::engine {
namespace {

std::vector<std::u16string> texts(const SAFEARRAY& array) {
    std::vector<std::u16string> all;
    for (const BSTR& text : array.elements<BSTR>()) all.push_back(text.str());
    return all;
}

}  // namespace

HRESULT DataDiscTaskQv::ClearScanCategories() {
    // The bits in found_ are positions in this list, so they mean nothing once it is empty and are
    // cleared with it.
    categories_.clear();
    found_ = 0;
    unreadable_.clear();
    return S_OK;
}

HRESULT DataDiscTaskQv::AddScanCategory(std::u16string_view name, const SAFEARRAY& extensions,
                                        const SAFEARRAY& includePaths,
                                        const SAFEARRAY& excludePaths) {
    if (name.empty() || categories_.size() == FileScan::kMostCategories) return E_INVALIDARG;
    categories_.push_back(
        {std::u16string(name), texts(extensions), texts(includePaths), texts(excludePaths)});
    return S_OK;
}

HRESULT DataDiscTaskQv::Scan(ScanFlagType flags, const SAFEARRAY& paths, LONG timeLo, LONG timeHi) {
    if (isScanning_ || isRunning()) return task_error::busy;
    if (categories_.empty()) return E_FAIL;
    const std::vector<std::u16string> folders = texts(paths);
    for (const std::u16string& folder : folders) {
        // A path without attributes counts as 0 here, so a missing path and a plain file are
        // refused alike.
        if (!(GetFileAttributes(folder).value_or(0) & FILE_ATTRIBUTE_DIRECTORY)) {
            return task_error::fileNotFound;
        }
    }

    const ComPtr<DataDiscTaskQv> alive(this);
    // The halves become unsigned before they are joined. Otherwise a negative timeLo would fill
    // the upper half with ones: timeHi 1 and timeLo -1 have to give 0x1FFFFFFFF.
    const auto since = std::uint64_t{static_cast<DWORD>(timeHi)} << 32 | static_cast<DWORD>(timeLo);
    FileScan scan(categories_, since);
    const std::shared_ptr<FileList> list = files();
    // Made here, before two threads could do so.
    list->catalog();
    const auto tellProgress = [&] {
        VARIANT_BOOL cancel = false;
        fire(Events::OnScanProgress, static_cast<LONG>(scan.filesFound()),
             kilobytesOf(scan.bytesFound()), scan.percent(), &cancel);
        if (cancel) scan.cancel();
    };
    HRESULT result = S_OK;
    bool isComplete = false;
    {
        const RunningTask task(EngineQv::ofProcess());
        // Set before OnScanStart, so that a handler calling Scan again is turned away.
        isScanning_ = true;
        fire(Events::OnScanStart, true);
        result = runAside(
            [&] {
                for (const std::u16string& folder : folders) scan.search(folder);
                // What was cancelled leaves nothing behind.
                if (scan.isCancelled()) return;
                addFound(scan, flags, *list);
                isComplete = true;
            },
            tellProgress, [&] { scan.cancel(); });
        isScanning_ = false;
    }
    // Tells the final numbers. A cancel given here comes too late to undo anything, as isComplete
    // is already settled.
    tellProgress();
    found_ = 0;
    unreadable_.clear();
    if (isComplete) {
        // A file may belong to several categories: one in the first and third adds binary 101.
        for (const FileScan::File& file : scan.files()) found_ |= file.categories;
        for (const FileScan::Folder& folder : scan.folders()) {
            if (!folder.isReadable) unreadable_.push_back(fromHostPath(folder.path));
        }
    }
    // Clients record what was found while they hear this.
    fire(Events::OnScanEnd);
    return result;
}

HRESULT DataDiscTaskQv::IsCategoryFileFound(std::u16string_view category, VARIANT_BOOL* found) {
    *found = false;
    for (std::size_t i = 0; i < categories_.size(); ++i) {
        // Of categories with the same name, one with a find is enough. An unknown name gives
        // false, not an error.
        if (categories_[i].name == category && found_ >> i & 1) *found = true;
    }
    return S_OK;
}

FileCheckJob::Client DataDiscTaskQv::tellChecks() {
    FileCheckJob::Client client = FilesTask::tellChecks();
    // Of a set this was said before.
    if (!disc_) {
        client.begun = [this, begun = client.begun, tell = client.problem] {
            begun();
            tellUnreadable(tell);
        };
    }
    return client;
}

/// Folders that the scan was not let into must not be missed without a word.
void DataDiscTaskQv::tellUnreadable(
    const std::function<bool(const FileCheckJob::Problem&)>& tell) const {
    // Walks a copy, because a client that hears of a problem could call ClearScanCategories, which
    // empties the member.
    const std::vector<std::u16string> folders = unreadable_;
    for (const std::u16string& folder : folders) {
        recorder::CatalogEntry entry{.name = folder, .source = folder, .folder = true};
        tell({FET_BusyFile, folder, std::move(entry)});
    }
}

}  // namespace tovan::engine
