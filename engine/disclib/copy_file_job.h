#pragma once

#include <atomic>
#include <future>
#include <mutex>

#include "engine/disclib/job.h"
#include "engine/disclib/message_window.h"
#include "platform/shell/copy_tree.h"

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
    CopyFileJob(std::vector<CopyPlace> files, bool keepsUnchanged, MessageWindow& window,
                Questions questions);
    ~CopyFileJob() override;

    HRESULT start(Operation operation) override;
    HRESULT poll() override;
    void cancel() override { *cancelled_ = true; }

    /// What was left out, once the job is done.
    const std::vector<std::u16string>& skipped() const { return skipped_; }

  private:
    using Existing = CopyDecisions::Existing;
    using Failure = CopyDecisions::Failure;

    HRESULT run();
    std::uint64_t bytesToCopy();
    bool hasRoom(std::uint64_t bytes);
    Existing replace(const std::u16string& target);
    Failure fail(const std::u16string& path, LONG error);
    bool advance(const std::u16string& path, std::uint64_t copied);

    /// The answer from the other thread, or nothing once the job is cancelled.
    template <class Answer>
    std::optional<Answer> ask(std::function<Answer()> question);

    std::vector<CopyPlace> files_;
    const bool keepsUnchanged_;
    MessageWindow& window_;
    const std::shared_ptr<const Questions> questions_;

    // Of the working thread.
    std::vector<std::u16string> skipped_;
    bool replacesAll_ = false;
    bool replacesReadOnly_ = false;
    std::uint64_t before_ = 0;
    std::uint64_t ofThisFile_ = 0;

    std::mutex changing_;
    JobStatus now_;
    DWORD started_ = 0;
    /// Questions that were asked before may come up after the job is gone.
    std::shared_ptr<std::atomic<bool>> cancelled_ = std::make_shared<std::atomic<bool>>();
    std::future<HRESULT> work_;
};

}  // namespace tovan::engine
