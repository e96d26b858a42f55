#pragma once

#include <string>

#include "launcher/hubapi/interfaces/task_ui_interfaces.h"

namespace tovan::plugin {

struct ProgressText {
    /// The step: "Recording".
    std::u16string status;
    /// Lines below it.
    std::u16string details;
};

struct Completion {
    std::u16string text;
    CompleteFlagType buttons = CFT_ShowDone;
};

struct Failure {
    static constexpr ErrorFlagType kMayRetry = EFT_ShowCancel | EFT_ShowRetry;
    static constexpr ErrorFlagType kMayRetryWithDetails = kMayRetry | EFT_ShowAdvanced;
    /// No pane: a message box tells it, and the task stays in sight.
    static constexpr ErrorFlagType kMessageBox{};

    std::u16string text;
    ErrorFlagType buttons = EFT_ShowCancel;
    /// Comes back with CT_Explain.
    LONG explainCode = 0;
};

/// The launcher's panes that cover a task while it works and afterwards; one at a time.
class TaskPanes {
  public:
    explicit TaskPanes(IHubTaskUI& ui);

    /// Brings the progress pane up if it is not.
    void showProgress(const ProgressText& text, LONG percent = 0, LONG secondsLeft = 0) const;
    /// Whether the user has cancelled there.
    bool isAborted() const;
    void showComplete(const Completion& completion) const;
    /// The details are the sense data of the engine's `error`, or without one the `code`.
    void showError(const Failure& failure, HRESULT code = S_OK, IUnknown* error = nullptr) const;
    /// Uncovers the task. What nobody has seen yet, the launcher shows later.
    void hide() const;
    /// Unless it holds no longer, or is about to be told anew.
    void takeBackNews() const;
    /// Whether the task is covered by what its last run has achieved.
    bool showsComplete() const { return shown_ == Pane::complete; }

    /// For flags and the like; they are shown and hidden only through the functions above.
    IHubProgressPane& progress() const { return *progress_; }
    IHubErrorPane& error() const { return *error_; }

  private:
    enum class Pane { none, progress, complete, error };

    ComPtr<IHubProgressPane> progress_;
    ComPtr<IHubCompletePane> complete_;
    ComPtr<IHubErrorPane> error_;
    /// The launcher doesn't tell, and begins the pane anew whenever it is shown.
    mutable Pane shown_ = Pane::none;
};

}  // namespace tovan::plugin
