/*
 * Answers the events of the engine's data disc task, and turns them into prompts, progress and the
 * end of a run. A set is prepared and then started; after that the events lead on: a medium is
 * asked for and checked, progress is shown, and a finished disc either advances the set or
 * completes the run. Failures that no earlier case settles come to endDisc(), which records the
 * same part again or ends the run. Between events, state_ keeps whether the current disc was begun
 * and what earlier tries have left on it.
 */
#include "plugins/archive/recorder/disc_recording.h"

#include "engine/interfaces/stop_question.h"
#include "engine/interfaces/task_errors.h"
#include "launcher/hubapi/interfaces/last_word.h"
#include "launcher/hubapi/interfaces/pane_flags.h"
#include "platform/base/text.h"
#include "platform/system/shown_path.h"
#include "plugins/archive/recorder/failures.h"
#include "plugins/archive/texts.h"
#include "plugins/framework/disc_prompt.h"
#include "plugins/framework/drive_wait.h"
#include "plugins/framework/engine_facts.h"
#include "plugins/framework/simulated_recorder.h"

namespace tovan::ferrow {
// The host, the task pointer, the hooks and the run are kept as references, so they must outlive
// this object. The sinks are declared last: they are built after the members that their handlers
// use, and destroyed before them.
DiscRecording::DiscRecording(const plugin::TaskHost& host,
                             const ComPtr<Quillet::DataDiscTaskQv>& task, const Hooks& hooks,
                             RecorderRun& run)
    : host_(host),
      task_(task),
      discTask_(task.query<Quillet::IDiscTaskQv>()),
      hooks_(hooks),
      run_(run),
      discEvents_(this, onEvent(DiscEvents::OnInsertMedia, &DiscRecording::OnInsertMedia),
                  onEvent(DiscEvents::OnCheckMedia, &DiscRecording::OnCheckMedia),
                  onEvent(DiscEvents::OnProgress, &DiscRecording::OnProgress),
                  onEvent(DiscEvents::OnComplete, &DiscRecording::OnComplete),
                  onEvent(DiscEvents::OnError, &DiscRecording::OnError),
                  onEvent(DiscEvents::OnCancelled, &DiscRecording::OnCancelled),
                  onEvent(DiscEvents::OnEnd, &DiscRecording::OnEnd)),
      dataEvents_(this, onEvent(DataEvents::OnInsertNextMedia, &DiscRecording::OnInsertNextMedia),
                  onEvent(DataEvents::OnLoadDisc, &DiscRecording::OnLoadDisc)) {
    CheckError(discEvents_.advise(task.get()));
    CheckError(dataEvents_.advise(task.get()));
    heedStopQuestion(task.get(), host_.taskService<IStopQuestion>());
}

plugin::PluginHost DiscRecording::texts() const {
    // Asks for the drive at each call, so the words follow the medium that is in at that moment.
    return plugin::aboutDiscIn(host_, drive().get());
}

ComPtr<DiscRecording::Drive> DiscRecording::drive() const {
    return valueOf(discTask_, &Quillet::IDiscTaskQv::get_Drive);
}

StartDiscTaskType DiscRecording::phase() const {
    return valueOf(discTask_, &Quillet::IDiscTaskQv::get_CurrentPhase);
}

// The start

StartDiscTaskType DiscRecording::applySettings() const {
    DiscSettings::read(host_).applyTo(*task_);
    return steps();
}

StartDiscTaskType DiscRecording::steps() const {
    // Both steps go to the engine in one call; phase() tells later which of them is running.
    return run_.verifies() ? SDTT_Write | SDTT_VerifyDataOnly : SDTT_Write;
}

HRESULT DiscRecording::prepareSet(const ComPtr<Drive>& drive) {
    waitFor(drive.get());
    // The result is kept instead of returned at once, so that the wait is also cleared after a
    // failure.
    const HRESULT result = set_.prepare(drive);
    run_.waitFor(std::nullopt);
    return result;
}

HRESULT DiscRecording::startSet() {
    if (!set_.askAboutFurtherDiscs()) return run_error::declined;
    // S_OK means here that the hook has answered for the run, and this method starts no recording
    // of its own.
    if (hooks_.LooksAgain && hooks_.LooksAgain()) return S_OK;
    return run_.problems().isOutdated() ? run_error::declined : set_.recordDisc(steps());
}

// Discs. Who gives up ends the run by the engine's answer to the call that has asked.

void DiscRecording::waitFor(Drive* drive) {
    // The lambda holds its own ComPtr, because it can be called after the event that lent the raw
    // pointer has returned.
    run_.waitFor(
        [this, drive = ComPtr(drive)] { return plugin::waitingForDrive(host_, drive.get()); });
}

void DiscRecording::OnInsertMedia(Drive* drive, NeedMediaType needed, VARIANT_BOOL* cancel) {
    run_.showStep({texts().ownText(text::kWaitingForDisc)});
    *cancel = !prompts_.askForFirst(drive, needed);
    // A wait is shown only if the engine goes on. After a refusal no disc is looked for.
    if (!*cancel) waitFor(drive);
}

void DiscRecording::OnInsertNextMedia(Drive* drive, NeedMediaType needed, VARIANT_BOOL* cancel) {
    run_.waitFor(std::nullopt);
    *cancel = !prompts_.askForNext(drive, needed, set_.MediaDescription());
    if (!*cancel) waitFor(drive);
}

void DiscRecording::OnCheckMedia(Drive* drive, VARIANT_BOOL* cancel) {
    run_.waitFor(std::nullopt);
    // Another disc may be in now, so what a try has left on the former one must not be told of
    // this one. The hook below is asked only about a disc that the prompts accept, and either of
    // them can refuse it.
    state_.leftByTries = DiscFate::unchanged;
    *cancel = !prompts_.check(drive) || (hooks_.OnCheckMedia && !hooks_.OnCheckMedia(drive));
}

void DiscRecording::OnLoadDisc(Quillet::IFileContainerQv* container) {
    if (hooks_.OnLoadDisc) hooks_.OnLoadDisc(container);
}

// While it records

void DiscRecording::OnProgress(Quillet::ITaskProgressQv* source) {
    const auto details = ComPtr(source).query<Quillet::TaskProgressQv>();
    const plugin::Progress progress = plugin::progressOf(details, drive().get());
    state_.hasBegun = run_.isOnDisc();
    const bool isSizeKnown = run_.isOnDisc() && phase() == SDTT_Write && progress.totalKB > 0;
    // This comes with each progress event that knows a total, so the hook must bear being told the
    // same size again.
    if (isSizeKnown && hooks_.OnDiscSize) hooks_.OnDiscSize(progress.totalKB);
    host_.panes().setStopRule(stopRule(progress));
    // A true answer means that the run is to stop, as it does in OnComplete().
    if (run_.showStep(describe(progress), progress.percent, progress.secondsLeft))
        discTask_->Cancel();
}

// Corrects the framework's rule where that knows too little. If it answers PSFT_MakesImage, three
// discs turn it into PSFT_KeepsFinished, a single continued disc into PSFT_Default, and a single
// new one leaves it. PSFT_OnlyVerifies gives way only to a set.
ProgressScreenFlagType DiscRecording::stopRule(const plugin::Progress& progress) const {
    if (!state_.hasBegun) return PSFT_Default;
    const ProgressScreenFlagType rule = plugin::stopRule(progress, fateOfDisc(task_.get()));
    if (rule != PSFT_MakesImage && rule != PSFT_OnlyVerifies) return rule;
    // The earlier discs of a set stay, and so does an image to which files are added.
    if (set_.count() > 1) return PSFT_KeepsFinished;
    return rule == PSFT_MakesImage && continuesDisc() ? PSFT_Default : rule;
}

plugin::ProgressText DiscRecording::describe(const plugin::Progress& progress) const {
    const bool isWriting = phase() == SDTT_Write;
    if (!run_.isOnDisc())
        return {host_.hubText(isWriting ? hub_text::kSaving : hub_text::kPleaseWait)};

    // Verifying is assumed first; the status is replaced below if the disc is being written.
    plugin::ProgressText step{host_.ownText(text::kVerifying)};
    // While a disc is erased or made ready, there is no amount yet.
    if (progress.totalKB != 0) {
        // Verifying compares blocks, and knows of no files. A single one needs no counting.
        step.details =
            host_.ownText(isWriting && progress.total != 1 ? text::kAmountDone : text::kSizeDone,
                          host_.formatKB(progress.currentKB), host_.formatKB(progress.totalKB),
                          host_.formatNumber(progress.current), host_.formatNumber(progress.total));
    }
    if (isWriting) {
        step.status = prompts_.isBdRe() ? host_.ownText(text::kRecordingBdRe)
                                        : host_.hubText(hub_text::kRecording);
        // Equal amounts mean that no more data is on its way, so there is no speed to tell. That
        // also holds when both are 0.
        if (progress.currentKB != progress.totalKB)
            step.details += plugin::speedLines(host_, progress);
        plugin::tellWorkBesideWriting(host_, progress, fateOfDisc(task_.get()), step);
    }
    // A stalled drive replaces the whole step, details included. This has to come before the set's
    // numbers are added, or they would be lost.
    if (progress.phase == JobPhase::stalled) step = plugin::waitingForDrive(host_, drive().get());
    // number() counts from 0: for the second of three discs it is 1, and the text gets 2 and 3.
    if (set_.count() > 1)
        step.status =
            texts().ownText(text::kStepOfDisc, step.status, set_.number() + 1, set_.count());
    return step;
}

// A disc is done

void DiscRecording::tellOfImage() const {
    const std::u16string image = plugin::chosenImage(drive().get());
    if (!image.empty() && hooks_.OnImageWritten) hooks_.OnImageWritten(image);
}

// Also called by endUnverified() for a disc that is complete without having been compared to its
// end. The notes of this disc are taken before advance() moves on to the next.
void DiscRecording::OnComplete() {
    state_.hasBegun = false;
    state_.leftByTries = DiscFate::unchanged;
    run_.problems().distrust();
    if (hooks_.OnComplete) hooks_.OnComplete();
    if (run_.isOnDisc()) {
        state_.imageNotes.push_back(plugin::imageNote(host_, drive().get()));
        tellOfImage();
    }
    if (!set_.advance()) return complete();
    // Whoever has stopped the run at this step is not asked for another disc. As hasBegun is false
    // by now, stopped() does not report the finished disc as an interrupted one.
    const bool goesOn =
        !run_.showStep({texts().ownText(text::kWaitingForDisc)}) && set_.askForNextDisc();
    goesOn ? recordDisc() : fail(stopped());
}

/// Whoever ends the verifying, or takes the disc or the drive away meanwhile, has a good disc.
bool DiscRecording::endUnverified(int why) {
    // Only a disc that has all its files may pass as done; otherwise the caller goes on with its
    // own handling.
    if (fateOfDisc(task_.get()) != DiscFate::complete) return false;
    // This stays until reset(), so one disc that was not compared changes the closing note of the
    // whole set, even if the later ones are verified.
    state_.whyUnverified = why;
    OnComplete();
    return true;
}

void DiscRecording::recordDisc() {
    const HRESULT result = set_.recordDisc(steps());
    // A call that fails at once is handled like a reported error. endDisc() may come back here,
    // once for each repeat.
    if (FAILED(result)) endDisc(failureBefore(result), result, task_.get());
}

void DiscRecording::complete() {
    const bool isOnDisc = run_.isOnDisc();
    std::u16string whole =
        set_.count() > 1
            ? host_.ownText(text::kBackupComplete)
            : texts().hubText(isOnDisc ? hub_text::kDiscReady : hub_text::kSavedCompletely);
    // From here on count() is 0, so the text for a set had to be chosen above.
    set_.end();
    std::vector<std::u16string> notes = state_.imageNotes;
    // The reasons against a full verification come first. If files had problems, the word on
    // verifying leads the notes; otherwise it joins the main sentence.
    if (isOnDisc && run_.verifies()) {
        if (prompts_.isBdRe())
            notes.push_back(host_.ownText(text::kBdReNotVerified));
        else if (state_.whyUnverified != 0)
            notes.push_back(host_.ownText(state_.whyUnverified));
        else if (run_.problems().isAny())
            notes.insert(notes.begin(), host_.ownText(text::kVerified));
        else
            whole += u' ' + host_.ownText(text::kVerified);
    }
    run_.complete(whole, std::move(notes), isOnDisc ? CFT_ShowDiscLabeler : CFT_ShowDone);
    if (isOnDisc && prompts_.leavesDoubleLayerOpen())
        host_.messageBox(host_.hubText(hub_text::kDoubleLayerLeftOpen), MB_OK | kLastWord);
    run_.end();
}

void DiscRecording::OnEnd() {
    // While a set is under way its count is above 0, so the hook is not called between two discs,
    // but only after set_.end().
    if (set_.count() == 0 && hooks_.OnEnd) hooks_.OnEnd();
}

// What goes wrong

void DiscRecording::OnError(Quillet::ITaskErrorQv* error) {
    const HRESULT code = valueOf(ComPtr(error), &Quillet::ITaskErrorQv::get_Error);
    // The drive or disc may vanish while a complete disc is compared. endUnverified() then treats
    // it as done, and a set goes on.
    if (code == task_error::driveGone && endUnverified(text::kUnpluggedUnverified)) return;
    // An image that is gone was deleted.
    if (code == task_error::discGone && !plugin::isSimulated(drive().get()) &&
        endUnverified(text::kVerifyingStopped))
        return;
    // Writing is over in this phase, so the hook is told of the image although comparing it has
    // failed.
    if (phase() == SDTT_VerifyDataOnly) tellOfImage();
    // All that was to go there is left out by now. The disc is still blank, and takes the next
    // part.
    if (code == task_error::nothingToWrite && set_.count() > 1)
        return set_.advance() ? recordDisc() : complete();
    if (code == task_error::nothingToWrite && continuesDisc())
        return run_.endWithNothingNew(texts().ownText(text::kNothingNew),
                                      host_.ownText(text::kNothingElseNew));
    endDisc(failureOf(code), code, error);
}

std::optional<plugin::Failure> DiscRecording::failureOf(HRESULT code) const {
    // These come of the check of the files, before the disc is touched.
    if (plugin::isCancellation(code) || code == task_error::doesNotFit ||
        code == task_error::nothingToWrite) {
        auto failure = failureBefore(code);
        if (code == task_error::nothingToWrite && run_.isOnDisc() &&
            !plugin::isSimulated(drive().get()))
            failure->text += u' ' + host_.hubText(hub_text::kDiscUnchanged);
        return failure;
    }
    // Somebody has changed the disc that was to be continued.
    if (code == task_error::discGone && continuesDisc() && !state_.hasBegun)
        return plugin::Failure{texts().ownText(text::kNotTheLoadedDisc)};
    // This includes earlier tries, so a disc that the first try has spoiled is not called
    // unchanged when the second fails sooner.
    const DiscFate fate = this->fate();
    plugin::Failure failure = recordingFailure(host_, drive().get(), code, phase(), fate,
                                               continuesDisc(), unusableFileOf(task_.get()));
    // Trouble with a folder replaces the text, so it must come before the sentence about earlier
    // files is added.
    if (const std::u16string ofFolder = plugin::folderTrouble(host_, task_.get());
        !ofFolder.empty())
        failure.text = ofFolder;
    // An image that was deleted has taken them with it.
    const bool isDeleted = code == task_error::discGone && plugin::isSimulated(drive().get());
    if (continuesDisc() && state_.hasBegun && fate != DiscFate::complete && !isDeleted)
        failure.text += u"\n\n" + texts().ownText(text::kEarlierFilesStay);
    return failure;
}

// An empty answer stands for the user's own decision: fail() then ends quietly, and endDisc() does
// so unless discs of the set are already done.
std::optional<plugin::Failure> DiscRecording::failureBefore(HRESULT code) const {
    if (code == task_error::nothingToWrite) return run_.problems().nothingToSave();
    if (code == task_error::doesNotFit && continuesDisc())
        return plugin::Failure{texts().ownText(text::kNoRoomToAppend)};
    const auto target = drive();
    // There may be no drive to name; then the run's destination path is shown.
    const std::u16string destination =
        target ? plugin::placeOf(host_, target.get()).name : shownPath(run_.destination());
    return startFailure(host_, code, target, destination,
                        valueOf(task_, &Quillet::DataDiscTaskQv::get_TaskKBSizeFromTooFullError),
                        state_.leftByTries);
}

DiscFate DiscRecording::fate() const {
    const DiscFate fate = fateOfDisc(task_.get());
    // What the engine reports wins unless it is that nothing has changed. If try one has spoiled
    // the disc and try two has not written, leftByTries still answers.
    return fate == DiscFate::unchanged ? state_.leftByTries : fate;
}

void DiscRecording::endDisc(std::optional<plugin::Failure> failure, HRESULT code, IUnknown* error) {
    run_.waitFor(std::nullopt);
    if (isRepeated(failure)) {
        // Only a try that has reached the disc changes what is remembered, so this must be read
        // before the flag is cleared.
        if (state_.hasBegun) state_.leftByTries = fate();
        state_.hasBegun = false;
        run_.problems().forgetUnasked();
        return recordDisc();
    }
    // The discs before it lack the files of the others.
    if (!failure) return set_.number() > 0 ? fail(stopped()) : endQuietly();
    failure->text = joined({failure->text, set_.incompleteNote()}, u"\n\n");
    fail(*failure, code, error);
}

bool DiscRecording::isRepeated(const std::optional<plugin::Failure>& failure) const {
    const DiscFate left = state_.hasBegun ? fate() : state_.leftByTries;
    // A single disc is not offered again here. In a set the user hears the reason and decides.
    if (failure) return set_.count() > 1 && set_.askToRepeat(failure->text, left);
    // The launcher has asked whoever has pressed Cancel.
    return set_.number() > 0 && !host_.panes().isAborted() && !plugin::confirmsAbandoning(host_);
}

bool DiscRecording::continuesDisc() const {
    return isSet(task_, &Quillet::DataDiscTaskQv::get_DiscLoaded);
}

void DiscRecording::OnCancelled() {
    // The order matters: a complete disc counts as done, and files that are back may restart the
    // recording, before this is treated as a stop.
    if (endUnverified(text::kVerifyingStopped) || looksAgain()) return;
    if (state_.hasBegun) return fail(stopped());
    // It may have been the check of the files that has ended it.
    const HRESULT why =
        run_.problems().isAll() ? task_error::nothingToWrite : task_error::discRefused;
    endDisc(failureBefore(why), why);
}

bool DiscRecording::looksAgain() {
    if (!run_.problems().isOutdated() || run_.isStopped()) return false;
    discTask_->put_EjectWhenDone(true);
    // For the first disc the hook decides whether the run starts over, and its answer is passed
    // on. From the second disc on, the same part is simply recorded again.
    if (set_.number() == 0) return hooks_.LooksAgain && hooks_.LooksAgain();
    // Its files are settled: those of the discs before it are recorded.
    run_.problems().forgetUnasked();
    recordDisc();
    return true;
}

// Each caller comes with a disc that was begun or with earlier discs done, so at least one part of
// the text is there.
plugin::Failure DiscRecording::stopped() const {
    if (continuesDisc())
        return {
            host_.ownText(text::kAddingStopped) + u' ' + texts().ownText(text::kEarlierFilesStay),
            plugin::Failure::kMessageBox};
    const std::u16string ofSet = set_.incompleteNote();
    std::u16string ofDisc;
    // That no image was made is not true of a set.
    if (state_.hasBegun && (ofSet.empty() || !plugin::isSimulated(drive().get())))
        ofDisc = plugin::endOfRecording(host_, hub_text::kRecordingStopped,
                                        plugin::discForm(drive().get()), fateOfDisc(task_.get()));
    return {joined({ofDisc, ofSet}, u"\n\n"), plugin::Failure::kMessageBox};
}

void DiscRecording::fail(HRESULT code, bool modal) {
    auto failure = failureBefore(code);
    if (!failure) return endQuietly();
    if (modal) failure->buttons = plugin::Failure::kMessageBox;
    fail(*failure, code, task_.get());
}

void DiscRecording::fail(plugin::Failure failure, HRESULT code, IUnknown* error) {
    // The set ends first, which gives up the catalog and resets its numbers. A note about an
    // incomplete set must therefore be in the failure's text before this call.
    set_.end();
    run_.fail(std::move(failure), code, error);
}

void DiscRecording::endQuietly() {
    set_.end();
    run_.endQuietly();
}

}  // namespace tovan::ferrow
