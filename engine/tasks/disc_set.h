#pragma once

#include "engine/disclib/file_check_job.h"

namespace tovan::engine {

/// A set of discs: which files go to which, and the one that is being recorded.
class DiscSet {
  public:
    void allowSeveral(bool allowed) { allowsSeveral_ = allowed; }
    bool allowsSeveral() const { return allowsSeveral_; }

    /// Checks files and spreads them over discs with room for so many blocks each. Messages are
    /// dispatched meanwhile. Throws what becomes the task's result.
    void plan(std::shared_ptr<FileList> files, std::uint32_t blocks, FileCheckJob::Client client,
              FileCheckJob::Listing::Make list, const std::stop_token& stop);
    void clear();
    LONG size() const { return static_cast<LONG>(discs_.size()); }

    /// False when the set has no such disc.
    bool begin(LONG disc);
    /// None for one that is not recorded.
    void end(const std::optional<recorder::Disc>& recorded);
    /// Those that are done, as they were when they left the drive.
    const std::vector<recorder::Disc>& recorded() const { return recorded_; }

    /// What goes to the disc that is being recorded; null when none is.
    std::shared_ptr<FileList> current() const { return current_ ? current_->files : nullptr; }
    /// The listing of that disc, once, if planning has made it a moment ago; else empty.
    std::string takeListing() {
        return isFreshlyChecked() ? std::exchange(current_->listing, {}) : "";
    }
    /// Whether planning has seen its files a moment ago.
    bool isFreshlyChecked() const;
    /// Whether that disc follows another.
    bool isPastFirst() const { return current_ && current_->index > 0; }
    /// " - Disc 2/3" for that disc; nothing for one that is alone.
    std::u16string titleSuffix(std::u16string_view word) const;

  private:
    /// A client may drop the set while one of its discs is being recorded.
    struct Current {
        LONG index;
        LONG count;
        std::shared_ptr<FileList> files;
        std::string listing;
    };

    bool allowsSeveral_ = false;
    FileCheckJob::Lists discs_;
    std::vector<recorder::Disc> recorded_;
    DWORD checkedAt_ = 0;
    std::string listingOfFirst_;
    std::optional<Current> current_;
};

}  // namespace tovan::engine
