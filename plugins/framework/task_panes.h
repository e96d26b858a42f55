#pragma once

#include <memory>
#include <string>
#include <vector>

#include "launcher/hubapi/interfaces/reports.h"
#include "launcher/hubapi/interfaces/task_ui_interfaces.h"

namespace tovan::plugin {

struct ProgressText {
    /// The step: "Recording".
    std::u16string status;
    /// Lines below it.
    std::u16string details;
    /// The step alone, where `status` also says whose it is.
    std::u16string step{};

    friend bool operator==(const ProgressText&, const ProgressText&) = default;
};

/// What the launcher knows already of all that a page tells. Without any, the page is the news.
using Reports = std::vector<ComPtr<IHubReport>>;

struct Completion {
    std::u16string text;
    CompleteFlagType buttons = CFT_ShowDone;
    Reports reports{};
};

struct Failure {
    static constexpr ErrorFlagType kMayRetry = EFT_ShowCancel | EFT_ShowRetry;
    static constexpr ErrorFlagType kMayRetryWithDetails = kMayRetry | EFT_ShowAdvanced;
    /// No pane: a message box tells it, and the task stays in sight.
    static constexpr ErrorFlagType kMessageBox{};
    /// Its user needs no words about it.
    static Failure givenUp() { return {{}, kMessageBox}; }

    std::u16string text;
    ErrorFlagType buttons = EFT_ShowCancel;
    /// Comes back with CT_Explain.
    LONG explainCode = 0;
    // For EFT_ShowAdvanced: what the engine has told of it, or else its code. The button is there
    // only if either has words.
    HRESULT code = S_OK;
    ComPtr<IUnknown> error{};
    Reports reports{};
};

/// The launcher's panes that cover a task while it works and afterwards; one at a time.
class TaskPanes {
  public:
    enum class Place {
        front,
        /// Another run of the task has the panes, or nobody has asked for this one. It shows
        /// nothing.
        behind,
    };

    explicit TaskPanes(IHubTaskUI& ui);
    /// The same panes, for one of the task's runs.
    TaskPanes forRun(Place place) const;
    /// Holds for that run from now on.
    void moveTo(Place place) const;
    bool isInFront() const { return run_->place == Place::front; }

    /// Brings the progress pane up if it is not.
    void showProgress(const ProgressText& text, LONG percent = 0, LONG secondsLeft = 0) const;
    /// What the run does, also when it shows nothing.
    struct Step {
        std::u16string text;
        LONG percent = 0;

        friend bool operator==(const Step&, const Step&) = default;
    };
    const Step& step() const { return run_->step; }
    /// What a stop leaves from now on; one of pane_flags.h. It holds until the pane is taken down.
    void setStopRule(ProgressScreenFlagType rule) const;
    /// PSFT_Default when the run has not said it.
    ProgressScreenFlagType stopRule() const { return shown_->stopRule; }
    /// As long as somebody keeps the answer, the run is at work: between two waits the progress
    /// pane stays up, and what its user has cancelled there holds for the next. Then it goes,
    /// unless there is a result by then.
    std::shared_ptr<const void> keepUp() const;
    bool isKeptUp() const { return !run_->work.expired(); }
    /// Before the run waits for its user: the step that was shown is done, the run is not.
    void endStep() const;
    /// Whether the user has cancelled there.
    bool isAborted() const;
    bool showsProgress() const { return isInFront() && shown_->pane == Pane::progress; }
    void showComplete(const Completion& completion) const;
    void showError(const Failure& failure) const;
    /// Uncovers the task. What nobody has seen yet, the launcher shows later.
    void hide() const;
    /// Unless it holds no longer, or is about to be told anew.
    void takeBackNews() const;
    /// Whether the task is covered by what its last run has achieved.
    bool showsComplete() const { return shown_->pane == Pane::complete; }
    bool showsError() const { return shown_->pane == Pane::error; }
    /// Whether a failure is up in these very words. Somebody may have read them, and then they are
    /// no news again.
    bool shows(std::u16string_view failure) const {
        return showsError() && shown_->failure == failure;
    }

    /// For flags and the like; they are shown and hidden only through the functions above.
    IHubProgressPane& progress() const { return *progress_; }
    IHubErrorPane& error() const { return *error_; }

  private:
    enum class Pane { none, progress, complete, error };

    void hideAll() const;
    /// Before the next one. The progress pane goes only after that has come, since between the two
    /// the task would look as if it were idle.
    void hideResult() const;
    bool tellDetails(const Failure& failure) const;

    ComPtr<IHubProgressPane> progress_;
    ComPtr<IHubCompletePane> complete_;
    ComPtr<IHubErrorPane> error_;
    /// The launcher doesn't tell, and begins the pane anew whenever it is shown.
    struct Shown {
        Pane pane = Pane::none;
        ProgressScreenFlagType stopRule = PSFT_Default;
        std::u16string failure;
    };
    std::shared_ptr<Shown> shown_ = std::make_shared<Shown>();
    struct Run {
        Place place = Place::front;
        Step step{};
        /// What those have who keep the pane up.
        std::weak_ptr<const void> work{};
    };
    std::shared_ptr<Run> run_ = std::make_shared<Run>();
};

}  // namespace tovan::plugin
