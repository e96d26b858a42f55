#pragma once

#include "engine/disclib/job.h"
#include "engine/disclib/pace.h"
#include "platform/shell/copy_tree.h"
#include "platform/system/moved_folder.h"
#include "platform/window/background_work.h"

namespace tovan::engine {

/// Copies files into a folder on a thread of its own, which a disk that no longer answers may keep
/// for as long as it likes. Nothing at the destination is ever deleted, and a file there is
/// replaced only once the new one is whole. It runs once.
class CopyFileJob : public Job {
  public:
    struct Skipped {
        std::u16string path;
        FileErrorType reason = FET_BusyFile;

        friend bool operator==(const Skipped&, const Skipped&) = default;
    };

    /// Who answers them is called on the user-interface thread, and may take as long as it likes.
    struct Questions {
        /// Before anything is copied: whether it shall begin without these files.
        std::function<bool(const std::vector<Skipped>& unreadable)> begin;
        /// A file of that path exists.
        std::function<ReplaceResultType(const std::u16string& target)> replace;
        /// Something could not be copied, for one of the reasons of last_error.h. What many files
        /// fail for is asked once:
        /// - ERROR_PATH_NOT_FOUND: a folder of the source is gone with all that was in it
        /// - ERROR_NOT_READY: the destination is gone, and the copy ends
        std::function<CopyDecisions::Failure(LONG error, const std::u16string& path)> failed;
        /// Before the first file: the destination lacks so many bytes.
        std::function<CopyDecisions::Failure(std::uint64_t missing)> lacksRoom{};
    };

    /// A `sync` goes on from earlier ones into the same folder: it leaves their copies alone while
    /// they are up to date, and replaces them unasked. It knows those of what lies in `source` by
    /// the path that this had before.
    CopyFileJob(std::u16string folder, std::vector<CopyPlace> files, bool isSync,
                Questions questions, MovedFolder source = {});

    HRESULT Start(Operation operation) override;
    HRESULT Poll() override;
    void Cancel() override;

    /// What was left out since it has begun, once the job is done.
    const std::vector<Skipped>& skipped() const { return skipped_; }

  private:
    class Copy;
    class WorkClock;

    const std::shared_ptr<Copy> copy_;
    Pace pace_;
    std::vector<Skipped> skipped_;
    std::optional<BackgroundWork> work_;
};

}  // namespace tovan::engine
