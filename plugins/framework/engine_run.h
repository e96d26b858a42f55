#pragma once

#include <functional>

#include "engine/interfaces/task_interfaces.h"
#include "platform/com/event_sink.h"
#include "plugins/framework/disc_prompt.h"
#include "plugins/framework/run_pane.h"
#include "plugins/framework/turn.h"

namespace tovan::plugin {

enum class Outcome { completed, cancelled, failed };

/// What a kind of run says and does. Any function may be missing.
struct RunScript {
    /// Whether it makes a disc: the user's speeds apply, and the complete pane tells where the
    /// simulated recorder has put the image.
    bool records = false;
    /// Whether the present run of such a script only verifies, so that a stop spoils nothing.
    std::function<bool()> onlyVerifies;
    /// What a stop leaves of a run that makes no disc.
    ProgressScreenFlagType stopRule = PSFT_Default;
    DiscPrompt prompt;
    /// Takes the place of `prompt` where the question depends on the run. False gives up.
    std::function<bool(IUnknown& drive, NeedMediaType needed)> askForDisc;
    /// The engine has its discs, and has yet to begin; false calls the run off. May ask the user.
    std::function<bool()> acceptsDiscs;
    std::function<ProgressText(const Progress&)> progress;
    /// Without an answer no pane follows, as when the run is one step of several. Also for a run to
    /// which its user has left nothing to do.
    std::function<std::optional<Completion>()> completion;
    /// `atStart`: the engine has not begun. Without an answer commonFailure() is asked, and then
    /// `otherFailure` holds. Never asked about the user's own cancelling.
    std::function<std::optional<Failure>(HRESULT code, bool atStart)> failure;
    /// One of hub_text.
    int otherFailure = hub_text::kRecordingFailed;
    ErrorFlagType otherFailureButtons = Failure::kMayRetryWithDetails;
    /// What there is of a run that has ended too early, whether it was stopped or has failed. Takes
    /// the place of the words about the disc.
    std::function<std::u16string()> finishedPart;
    /// Whether the owner goes on with another run in `ended`, now that this one has completed
    /// (S_OK), the engine has reported that error, or somebody has cancelled it (discRefused). Then
    /// the drives stay claimed, the task stays running, and the user is told nothing.
    std::function<bool(HRESULT result)> goesOn;
    /// Once for every run, last of all. The next one may be started here.
    std::function<void(Outcome)> ended;
};

/// Runs one task of the engine (Ostrel or Quillet), as often as it is told to: marks the launcher's
/// task as running, waits for its turn at the drive, asks for discs, drives the progress, complete
/// and error panes, and ends exactly once. No failure is silent, and from begin() to the end there
/// is a pane to cancel in. Events that only one kind of engine task has are for its owner to
/// connect to, who passes their progress on with showStep(), and asks their questions with ask().
///
///     if (!run_.begin(drive)) return;
///     ...set the engine's task up; run_.fail(result) where that fails...
///     run_.start(SDTT_Write);
template <class Engine>
class EngineRun {
  public:
    using Drive = typename Engine::IDriveQv;

    /// Throws when `task` is no task of the engine. It ejects and unlocks when it is done, unless
    /// it is told otherwise through discTask().
    EngineRun(const TaskHost& host, IUnknown* task, RunScript script);
    /// A run that is under way is cancelled, and nobody is told.
    ~EngineRun();

    /// Begins a run that needs that drive; a second call adds one more, and the run takes place on
    /// the last. False when there is none: that has been told, and the run has ended. Other tasks
    /// may still use the drive until start().
    bool begin(const ComPtr<Drive>& drive);
    /// Waits for the task's turn at its drives, and starts the engine's task. A failure has been
    /// told when this returns, and the run has ended.
    HRESULT start(StartDiscTaskType what);
    /// The same for a task that is started by a call of its own.
    HRESULT start(const std::function<HRESULT()>& call);
    /// Ends a run that could not be started, and tells why. Also without a begin().
    void fail(HRESULT code);
    void fail(const Failure& failure);
    /// The end follows, with Outcome::cancelled.
    void cancel();
    /// From begin() to the end.
    bool isRunning() const { return state_ != State::idle; }

    /// Has the owner ask its user something that the engine waits for. No disk is to blame
    /// meanwhile.
    void ask(const std::function<void()>& question);
    /// Shows how far a preparation is. True when the user has cancelled; the task has been told.
    /// `awaited` is the file whose disk keeps the owner's own work waiting.
    bool showStep(const ProgressText& text, LONG percent = 0, LONG secondsLeft = 0,
                  std::u16string_view awaited = {});

    typename Engine::IDiscTaskQv& discTask() const { return *task_; }

  private:
    using Events = typename Engine::IDiscTaskQvEvents;
    enum class State { idle, begun, started };

    void OnInsertMedia(Drive* drive, NeedMediaType needed, VARIANT_BOOL* cancel);
    void OnCheckMedia(Drive* drive, VARIANT_BOOL* cancel);
    void OnStart();
    void OnProgress(typename Engine::ITaskProgressQv* progress);
    void OnComplete();
    void OnError(typename Engine::ITaskErrorQv* error);
    void OnCancelled();

    /// As long as the engine has not begun.
    ProgressText awaited() const;
    Failure failureOf(HRESULT code, bool atStart) const;
    Failure causeOf(HRESULT code, bool atStart) const;
    bool writesDisc() const;
    DiscFate fate(bool atStart) const;
    void endStopped(bool atStart);
    void endWith(Failure failure, HRESULT code, IUnknown* error = nullptr);
    /// An empty text shows none.
    void endWithBox(Outcome outcome, std::u16string_view text);
    /// True when the run has ended as one step of several.
    bool handOver(HRESULT result);
    /// Frees the drives, has `show` tell the user, and then tells the script.
    void end(Outcome outcome, const std::function<void()>& show);

    const TaskHost& host_;
    const ComPtr<typename Engine::IDiscTaskQv> task_;
    const RunScript script_;
    ComPtr<Drive> drive_;
    /// All drives that it needs.
    std::vector<SharedPlace> places_;
    State state_ = State::idle;
    std::optional<RunPane> pane_;
    EventSink<Events> events_;
};

}  // namespace tovan::plugin
