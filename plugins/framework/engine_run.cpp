/*
 * Turns the calls of an owner and the events of an engine task into one run with one end. The
 * state goes from idle to begun in begin(), to started once start() has its turn at the drives,
 * and back to idle in end() or handOver(). Completion, errors and cancelling first ask handOver()
 * whether the owner goes on with another step; otherwise they meet in end(), which frees the
 * drives, shows the result and tells the script. Failures before the engine has begun skip that
 * question and go straight to the end.
 */
#include "plugins/framework/engine_run.h"

#include "engine/interfaces/awaited_file.h"
#include "engine/interfaces/engine_values.h"
#include "engine/interfaces/quillet_lib.h"
#include "engine/interfaces/stop_question.h"
#include "engine/interfaces/task_errors.h"
#include "launcher/hubapi/interfaces/last_word.h"
#include "launcher/hubapi/interfaces/pane_flags.h"
#include "plugins/framework/drive_wait.h"
#include "plugins/framework/engine_facts.h"
#include "plugins/framework/simulated_recorder.h"

namespace tovan::plugin {
template <class Engine>
EngineRun<Engine>::EngineRun(const TaskHost& host, IUnknown* task, RunScript script)
    : host_(host),
      task_(ComPtr<IUnknown>(task).query<typename Engine::IDiscTaskQv>()),
      script_(std::move(script)),
      events_(this, onEvent(Events::OnInsertMedia, &EngineRun::OnInsertMedia),
              onEvent(Events::OnCheckMedia, &EngineRun::OnCheckMedia),
              onEvent(Events::OnStart, &EngineRun::OnStart),
              onEvent(Events::OnProgress, &EngineRun::OnProgress),
              onEvent(Events::OnComplete, &EngineRun::OnComplete),
              onEvent(Events::OnError, &EngineRun::OnError),
              onEvent(Events::OnCancelled, &EngineRun::OnCancelled)) {
    // Comes first, because everything below and every later method uses task_ without asking.
    if (!task_) throw _com_error(E_NOINTERFACE);
    CheckError(events_.advise(task));
    heedStopQuestion(task, host_.taskService<IStopQuestion>());
    task_->put_EjectWhenDone(true);
    task_->put_UnlockWhenDone(true);
}

template <class Engine>
EngineRun<Engine>::~EngineRun() {
    // The events go first, so that the cancelling below cannot call back into an object that is
    // being destroyed.
    events_.unadvise();
    cancel();
}

// What the owner says

template <class Engine>
bool EngineRun<Engine>::begin(const ComPtr<Drive>& drive) {
    // Only a started run refuses. In State::begun a further call is welcome, and adds its drive to
    // the places.
    if (state_ == State::started) return false;
    state_ = State::begun;
    drive_ = drive;
    host_.set(TPBT_Running, true);
    // A pane that is already there stays: from an earlier begin() of this run, or from the step
    // before, when `ended` begins the next one during handOver().
    if (!pane_)
        pane_.emplace(
            host_, [this] { cancel(); }, [this] { return awaitedFile(task_.get()); });
    // Checked only now that the state, the running mark and the pane are set, so that fail() finds
    // a run that it can end in the usual way.
    if (!drive) {
        fail(task_error::noDrive);
        return false;
    }
    // After begin(A) and begin(B), places_ holds A and B, and start() takes its turn for both,
    // while drive_ is B.
    places_.push_back(placeOf(host_, drive.get()));
    return true;
}

template <class Engine>
HRESULT EngineRun<Engine>::start(StartDiscTaskType what) {
    return start([&] { return task_->Start(what); });
}

template <class Engine>
HRESULT EngineRun<Engine>::start(const std::function<HRESULT()>& call) {
    if (state_ == State::started) return task_error::busy;
    host_.set(TPBT_Running, true);
    // The state is still begun during this wait, so cancel() does not reach the engine; a user who
    // gives up shows as Turn::givenUp.
    const Turn turn = takeTurn(host_, places_);
    // Nothing has begun, of which there was anything to say.
    if (turn == Turn::givenUp) endWithBox(Outcome::cancelled, {});
    if (!isTaken(turn)) return E_ABORT;
    // Set before the engine is called, so that cancel() reaches the task and begin() refuses from
    // here on, even while the call is still under way.
    state_ = State::started;
    const HRESULT result = resultOf([&] {
        if (drive_) CheckError(task_->put_Drive(drive_.get()));
        if (script_.records) host_.config().SetupRecordFlags(task_.get());
        pane_->waitFor([this] { return awaited(); });
        return call();
    });
    // What it has told of that, the task knows itself.
    if (result == task_error::allKept)
        OnComplete();
    else if (isCancellation(result))
        endStopped(true);
    else if (FAILED(result))
        endWith(failureOf(result, true), result, task_.get());
    // After a failure `ended` has already run, and may have begun the next run. The caller should
    // not take the present state for that of the run it started.
    return result;
}

template <class Engine>
void EngineRun<Engine>::fail(HRESULT code) {
    if (isCancellation(code)) return endStopped(true);
    endWith(failureOf(code, true), code);
}

template <class Engine>
void EngineRun<Engine>::fail(const Failure& failure) {
    endWith(failure, failure.code);
}

template <class Engine>
void EngineRun<Engine>::cancel() {
    // In State::begun the engine has nothing to cancel yet, and in State::idle nothing any more.
    if (state_ == State::started) task_->Cancel();
}

template <class Engine>
bool EngineRun<Engine>::showStep(const ProgressText& text, LONG percent, LONG secondsLeft,
                                 std::u16string_view awaited) {
    // The owner's own file goes before the one that the engine's task is waiting for.
    const std::u16string place =
        awaited.empty() ? awaitedFile(task_.get()) : std::u16string(awaited);
    // Without a pane the step goes straight to the launcher, and the awaited place is not shown.
    pane_ ? pane_->showStep(text, percent, secondsLeft, place)
          : host_.panes().showProgress(text, percent, secondsLeft);
    // Looked at with every step, so an owner that prepares for long should call this often. Before
    // start() the cancel() below changes nothing, and the result is what tells the owner to end
    // the run.
    const bool aborted = host_.panes().isAborted();
    if (aborted) cancel();
    return aborted;
}

template <class Engine>
ProgressText EngineRun<Engine>::awaited() const {
    const std::u16string file = awaitedFile(task_.get());
    return file.empty() ? waitingForDrive(host_, drive_.get()) : waitingFor(host_, file);
}

template <class Engine>
void EngineRun<Engine>::ask(const std::function<void()>& question) {
    // waitFor() returns what the pane was waiting for, which is put back after the question. That
    // takes a pane before and after, so `question` must not end the run.
    const RunPane::Awaited before =
        pane_->waitFor(ProgressText{host_.hubText(hub_text::kPleaseWait)});
    question();
    pane_->waitFor(before);
}

// What the engine says. OnEnd adds nothing to the three ends, and may come when the next run is
// already under way.

template <class Engine>
void EngineRun<Engine>::OnInsertMedia(Drive* drive, NeedMediaType needed, VARIANT_BOOL* cancel) {
    // The engine wants to know whether to cancel, so each answer is turned round. Without a drive
    // nobody is asked, and the task is cancelled.
    ask([&] {
        if (drive && script_.askForDisc) {
            *cancel = !script_.askForDisc(*drive, needed);
        } else {
            *cancel =
                !drive || !promptForDisc(host_, *drive, factsOf<Engine>(drive, host_.language()),
                                         needed, script_.prompt);
        }
    });
}

template <class Engine>
void EngineRun<Engine>::OnCheckMedia(Drive*, VARIANT_BOOL* cancel) {
    // Without the function `cancel` stays as the engine has set it.
    if (script_.acceptsDiscs) ask([&] { *cancel = !script_.acceptsDiscs(); });
}

template <class Engine>
void EngineRun<Engine>::OnStart() {
    showStep({host_.hubText(hub_text::kPleaseWait)});
}

template <class Engine>
void EngineRun<Engine>::OnProgress(typename Engine::ITaskProgressQv* source) {
    const Progress progress =
        progressOf(ComPtr(source).template query<typename Engine::TaskProgressQv>(), drive_.get());
    // The script words the step first, and the lines about the work beside the writing are added
    // to that. A stalled phase comes last because it replaces the whole text.
    ProgressText text = script_.progress ? script_.progress(progress) : ProgressText();
    if (writesDisc()) tellWorkBesideWriting(host_, progress, fate(false), text);
    if (progress.phase == JobPhase::stalled) text = waitingForDrive(host_, drive_.get());
    // Set anew with each progress, since what a stop would spoil changes during a run. A run that
    // writes goes by phase and fate of the disc, one that records but now only verifies gets
    // PSFT_OnlyVerifies, and any other has the script's rule.
    host_.panes().setStopRule(writesDisc()      ? stopRule(progress, fate(false))
                              : script_.records ? PSFT_OnlyVerifies
                                                : script_.stopRule);
    showStep(text, progress.percent, progress.secondsLeft);
}

template <class Engine>
void EngineRun<Engine>::OnComplete() {
    if (handOver(S_OK)) return;
    // Read before end(), which frees the drive before it shows anything.
    const std::u16string note = script_.records ? imageNote(host_, drive_.get()) : u"";
    end(Outcome::completed, [&] {
        // Without a completion the pane is hidden, and the note about the image is not shown
        // either.
        auto completion = script_.completion ? script_.completion() : std::nullopt;
        if (!completion) return host_.panes().hide();
        if (!note.empty()) completion->text += u'\n' + note;
        host_.panes().showComplete(*completion);
    });
}

template <class Engine>
void EngineRun<Engine>::OnError(typename Engine::ITaskErrorQv* why) {
    using Error = typename Engine::ITaskErrorQv;
    const ComPtr error(why);
    const HRESULT code = valueOf(error, &Error::get_Error);
    // A cancelling that arrives as an error is treated as one, so `goesOn` hears discRefused and
    // not this code.
    if (isCancellation(code)) return OnCancelled();
    if (handOver(code)) return;
    endWith(failureOf(code, false), code, why);
}

template <class Engine>
void EngineRun<Engine>::OnCancelled() {
    if (handOver(task_error::discRefused)) return;
    endStopped(false);
}

// The end

template <class Engine>
Failure EngineRun<Engine>::failureOf(HRESULT code, bool atStart) const {
    Failure failure = causeOf(code, atStart);
    // Added only when the engine has begun, as before that no part is finished. An empty text
    // stays empty, because endWith() takes it, together with kMessageBox, for a user who has given
    // up.
    if (script_.finishedPart && !atStart && !failure.text.empty())
        failure.text += u"\r\n" + script_.finishedPart();
    return failure;
}

// The first cause that answers wins: a silent drive, trouble with the task's folder, the script,
// the image, the common failures, and last `otherFailure`. The script is therefore not asked about
// the first two, and its answer goes before all the others.
template <class Engine>
Failure EngineRun<Engine>::causeOf(HRESULT code, bool atStart) const {
    // Whatever the run is for, nothing else can be the matter.
    if (code == task_error::noAnswer) return silentDrive(host_, drive_.get());
    if (const std::u16string ofFolder = atStart ? u"" : folderTrouble(host_, task_.get());
        !ofFolder.empty())
        return {ofFolder, Failure::kMayRetryWithDetails};
    if (auto own = script_.failure ? script_.failure(code, atStart) : std::nullopt) return *own;
    const std::u16string ofImage = script_.records ? imageFailure(host_, drive_.get(), code) : u"";
    if (!ofImage.empty()) return {ofImage, Failure::kMayRetryWithDetails};
    // Without `records` no fate is passed on, so that nothing is said about a disc.
    const auto ofDisc = script_.records ? std::optional(fate(atStart)) : std::nullopt;
    return commonFailure(host_, code, factsOf<Engine>(drive_, host_.language()), ofDisc)
        .value_or(
            Failure{endOfRecording(host_, script_.otherFailure, discForm(drive_.get()), ofDisc),
                    script_.otherFailureButtons});
}

template <class Engine>
bool EngineRun<Engine>::writesDisc() const {
    // Asked anew each time, because `onlyVerifies` may answer differently from run to run.
    // `records` without that function counts as writing.
    return script_.records && !(script_.onlyVerifies && script_.onlyVerifies());
}

/// `atStart` the engine's task may still tell of its last run.
template <class Engine>
DiscFate EngineRun<Engine>::fate(bool atStart) const {
    // Comes before the look at `atStart`: a run with `records` that only verifies gives
    // DiscFate::begun even at the start, where a writing one gives DiscFate::unchanged.
    if (!writesDisc()) return DiscFate::begun;
    return atStart ? DiscFate::unchanged : fateOfDisc(task_.get());
}

// Three cases: with `finishedPart` the user reads what there is; a writing run that was aborted in
// the pane tells what became of the disc; any other stop has an empty text, and ends without a
// box.
template <class Engine>
void EngineRun<Engine>::endStopped(bool atStart) {
    std::u16string text;
    if (script_.finishedPart)
        text = host_.hubText(hub_text::kTaskStopped) + u"\r\n" + script_.finishedPart();
    else if (writesDisc() && host_.panes().isAborted())
        text = endOfRecording(host_, hub_text::kRecordingStopped, discForm(drive_.get()),
                              fate(atStart));
    endWithBox(Outcome::cancelled, text);
}

template <class Engine>
void EngineRun<Engine>::endWith(Failure failure, HRESULT code, IUnknown* error) {
    // Who has given up needs no text.
    if (failure.buttons == Failure::kMessageBox)
        return endWithBox(failure.text.empty() ? Outcome::cancelled : Outcome::failed,
                          failure.text);
    failure.code = code;
    failure.error = ComPtr(error);
    end(Outcome::failed, [&] { host_.panes().showError(failure); });
}

template <class Engine>
void EngineRun<Engine>::endWithBox(Outcome outcome, std::u16string_view text) {
    // The progress pane goes before the box opens, so that the two do not stand side by side.
    pane_.reset();
    // The task stays running behind the box, so that nothing new begins there.
    if (!text.empty()) {
        // The drives are freed before the box, which may stay open for long, so that other tasks
        // need not wait for its answer. end() does this again for the case without a text.
        host_.ui().UnusePaths();
        host_.panes().hide();
        host_.messageBox(text, MB_OK | kLastWord);
    }
    end(outcome, [&] { host_.panes().hide(); });
}

template <class Engine>
bool EngineRun<Engine>::handOver(HRESULT result) {
    // When the script declines, nothing has been changed yet, and the caller goes on to its own
    // end.
    if (!script_.goesOn || !script_.goesOn(result)) return false;
    // Idle before `ended` is called, since begin() refuses a started run. Drive and places are
    // cleared for the same reason: what the next step sets must not be mixed with the old or wiped
    // afterwards.
    state_ = State::idle;
    drive_ = nullptr;
    places_.clear();
    // A step that is handed over is completed or failed, even if it was cancelled;
    // Outcome::cancelled comes only through end().
    if (script_.ended) script_.ended(SUCCEEDED(result) ? Outcome::completed : Outcome::failed);
    // By now the next run has the pane.
    if (!isRunning()) pane_.reset();
    return true;
}

// The order matters: the script comes last because it may begin the next run, and whatever was
// reset after that would hit the new run's state, pane or drive. `show` still finds drive_ and,
// unless a box has taken its place, the pane.
template <class Engine>
void EngineRun<Engine>::end(Outcome outcome, const std::function<void()>& show) {
    state_ = State::idle;
    places_.clear();
    host_.ui().UnusePaths();
    host_.set(TPBT_Running, false);
    show();
    pane_.reset();
    drive_ = nullptr;
    if (script_.ended) script_.ended(outcome);
}

// The bodies of the template are in this source file, so an engine that is not listed here would
// fail to link.
template class EngineRun<Ostrel>;
template class EngineRun<Quillet>;

}  // namespace tovan::plugin
