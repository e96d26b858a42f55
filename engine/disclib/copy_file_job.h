#pragma once

#include "engine/disclib/job.h"
#include "platform/shell/copy_tree.h"
#include "platform/window/background_work.h"

namespace tovan::engine {

/// Copies files on a thread of its own. Nothing at the destination is ever deleted, and a file
/// there is replaced only once the new one is whole.
class CopyFileJob : public Job {
  public:
    /// Who answers them is called on the user-interface thread, and may take as long as it likes.
    struct Questions {
        /// A file of that path exists.
        std::function<ReplaceResultType(const std::u16string& target)> replace;
        /// A file could not be copied, for one of the reasons of last_error.h; or, before anything
        /// is copied, the destination has too little room: task_error::diskFull.
        std::function<CopyDecisions::Failure(LONG error, const std::u16string& path)> failed;
    };

    /// `keepsUnchanged` leaves files alone that are there already just as they would be copied.
    CopyFileJob(std::vector<CopyPlace> files, bool keepsUnchanged, Questions questions);

    HRESULT Start(Operation operation) override;
    HRESULT Poll() override;
    void Cancel() override;

    struct Skipped {
        std::u16string path;
        FileErrorType reason = FET_BusyFile;

        friend bool operator==(const Skipped&, const Skipped&) = default;
    };
    /// What was left out, once the job is done.
    const std::vector<Skipped>& skipped() const { return skipped_; }

  private:
    using Existing = CopyDecisions::Existing;
    using Failure = CopyDecisions::Failure;
    using Owner = BackgroundWork::Owner;

    // On the working thread
    HRESULT run(Owner& owner);
    bool hasRoom(Owner& owner, std::uint64_t bytes);
    Existing replace(Owner& owner, const std::u16string& target);
    Failure fail(Owner& owner, const std::u16string& path, LONG error);
    bool advance(Owner& owner, const std::u16string& path, std::uint64_t copied);

    std::vector<CopyPlace> files_;
    const Unchanged unchanged_;
    /// A question may still be open when the job is gone.
    const std::shared_ptr<const Questions> questions_;

    // Of the working thread, until it is done.
    std::vector<Skipped> skipped_;
    bool replacesAll_ = false;
    bool replacesReadOnly_ = false;
    bool gaveUp_ = false;
    std::uint64_t before_ = 0;
    std::uint64_t ofThisFile_ = 0;
    JobStatus now_;
    HRESULT result_ = S_OK;

    DWORD started_ = 0;
    std::optional<BackgroundWork> work_;
};

}  // namespace tovan::engine
