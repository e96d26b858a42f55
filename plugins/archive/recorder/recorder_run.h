#pragma once

#include <optional>

#include "plugins/archive/recorder/data_disc_recorder.h"
#include "plugins/archive/recorder/problem_files.h"
#include "plugins/framework/own_image.h"
#include "plugins/framework/run_pane.h"

namespace tovan::ferrow {

/// A run from its beginning to its end: where it goes, which files it leaves out, and what the
/// panes say of it.
class RecorderRun {
  public:
    using Hooks = DataDiscRecorder::Hooks;

    RecorderRun(const plugin::TaskHost& host, const ComPtr<Quillet::DataDiscTaskQv>& task,
                const Hooks& hooks)
        : host_(host),
          discTask_(task.query<Quillet::IDiscTaskQv>()),
          hooks_(hooks),
          problems_(host, task) {}

    void begin(RunChoices choices);
    bool isRunning() const { return choices_.has_value(); }
    /// From here on somebody is there.
    void attend() {
        if (choices_) choices_->isUnattended = false;
    }
    /// As its user would by Cancel.
    void stop() { isStopped_ = true; }
    bool isStopped() const { return isStopped_ || host_.panes().isAborted(); }
    bool isUnattended() const { return choices_ && choices_->isUnattended; }
    DWORD movedAt() const { return movedAt_; }
    /// In which folders the files stand that a scan has found.
    ScanFlagType layout() const;
    bool verifies() const;
    std::u16string destination() const;
    bool isOnDisc() const;
    ProblemFiles& problems() { return problems_; }

    /// At what it needs for itself until its end.
    plugin::Turn takeTurn(plugin::SharedPlace place);
    /// The same at a drive, where it puts the image that it adds to.
    std::optional<plugin::ImageAbsence> putIn(const plugin::OwnImage& image, IUnknown* drive);

    /// What its pane names until the next step, should that take its time; nothing while somebody
    /// is asked.
    void waitFor(plugin::RunPane::Awaited awaited) {
        if (pane_) pane_->waitFor(std::move(awaited));
    }
    /// True when the user has cancelled. When the step does not move, its disk may sleep or be
    /// gone: then it names the folder that it reads, if that is known.
    bool showStep(const plugin::ProgressText& text, LONG percent = 0, LONG secondsLeft = 0,
                  std::u16string_view folder = {});

    // Its ends. Without a run they only show what there is to tell.

    void end();
    void endQuietly();
    void fail(plugin::Failure failure, HRESULT code = S_OK, IUnknown* error = nullptr);

    /// Where no disc was needed.
    void succeed(const std::u16string& whole, std::vector<std::u16string> notes);
    /// All is saved already. When something was left out, `rest` says that of the others.
    void endWithNothingNew(const std::u16string& whole, const std::u16string& rest);
    /// Tells of a success: first what is left out, and `whole` only when nothing is. The run goes
    /// on until end(), since there may be more to tell.
    void complete(const std::u16string& whole, std::vector<std::u16string> notes,
                  CompleteFlagType buttons) const;

  private:
    bool keeps(std::u16string place);
    /// What was chosen to be saved, in lines.
    std::vector<std::u16string> scope() const;

    const plugin::TaskHost& host_;
    const ComPtr<Quillet::IDiscTaskQv> discTask_;
    const Hooks& hooks_;
    ProblemFiles problems_;
    std::optional<RunChoices> choices_;
    std::optional<plugin::RunPane> pane_;
    bool isStopped_ = false;
    /// Other runs of the task keep theirs.
    std::u16string takenPlace_;
    DWORD movedAt_ = 0;
};

}  // namespace tovan::ferrow
