#pragma once

#include <functional>
#include <map>

#include "engine/disclib/file_list.h"
#include "engine/disclib/file_scan.h"

namespace tovan::engine {

/// The categories that a client looks for, their scan, and what is remembered of it.
class CategoryScan {
  public:
    struct Client {
        std::function<void()> begun;
        /// True cancels.
        std::function<bool(const FileScan& scan)> progress;
        /// It is known what there is, and nothing of that is in the list yet.
        std::function<void()> found;
        std::function<void()> ended;
    };

    void clearCategories();
    HRESULT addCategory(FileScan::Category category);

    /// Adds to a list what was written `since` a local time. Messages are dispatched meanwhile. A
    /// scan that is cancelled leaves nothing behind; one that fails is never said to have ended.
    HRESULT run(const std::vector<std::u16string>& folders, FILETIME since, ScanFlagType layout,
                const std::shared_ptr<FileList>& files, const Client& client);
    bool isRunning() const { return running_ != nullptr; }
    /// See FileScan.
    std::u16string awaited() const { return running_ ? running_->awaited() : u""; }

    /// By the last scan, also while its client is asked whether that may be added.
    bool hasFound(std::u16string_view category) const;
    /// The categories of which it has passed over files for their age.
    std::vector<std::u16string> withOlderFiles() const;
    /// What the last scan has found again after its user had taken it out.
    const std::vector<IFileSourcesQv::NotAdded>& notAdded() const { return notAdded_; }

    /// Where scans have been, by the host's paths.
    struct Places {
        std::vector<std::string> searched;
        std::map<FileId, std::string> folders;

        /// The path by which a scan has come upon a folder below those that it was to search; empty
        /// when none has, or when one of those lies in it. Looks at the disk.
        std::u16string pathTo(std::u16string_view folder) const;
    };
    std::shared_ptr<const Places> places() const { return places_; }

  private:
    bool mayAdd(const FileScan& scan, const FileList& files, const Client& client);
    void remember(const FileScan& scan);

    std::vector<FileScan::Category> categories_;
    FileScan::Categories found_ = 0;
    FileScan::Categories withOlderFiles_ = 0;
    std::vector<IFileSourcesQv::NotAdded> notAdded_;
    std::shared_ptr<const Places> places_ = std::make_shared<Places>();
    std::shared_ptr<const FileScan> running_;
};

}  // namespace tovan::engine
