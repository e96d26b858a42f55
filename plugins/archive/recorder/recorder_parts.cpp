/*
 * Takes a recording or a copy to a folder through the engine's events, from the first prompt to
 * the last message. begin() opens a run; the engine then calls back for discs, file checks,
 * progress and results, and the handlers answer through their out parameters. Troubled files
 * gather in `problems`, the discs of a backup in `set`, and a copy to a folder has its state in
 * folder_ between its start and end events. A run closes through fail(), complete() with
 * release(), or endQuietly(). phaseOnDisc_ remembers that a disc is being worked on, which decides
 * what is told after a stop.
 */
#include "plugins/archive/recorder/recorder_parts.h"

#include "engine/interfaces/task_errors.h"
#include "launcher/hubapi/interfaces/pane_flags.h"
#include "platform/system/shown_path.h"
#include "plugins/archive/recorder/failures.h"
#include "plugins/archive/settings.h"
#include "plugins/archive/texts.h"
#include "plugins/framework/engine_facts.h"
#include "plugins/framework/engine_object.h"
#include "plugins/framework/joined_text.h"
#include "plugins/framework/places.h"
#include "plugins/framework/simulated_recorder.h"

namespace tovan::ferrow {
namespace {

constexpr LONG kIsoOnly = 2;

plugin::Progress progressOf(Quillet::ITaskProgressQv* source) {
    return plugin::progressOf(ComPtr(source).query<Quillet::TaskProgressQv>());
}

/// Empty when the drive has said nothing.
std::u16string senseLine(const ComPtr<Quillet::ITaskErrorQv>& error) {
    using Error = Quillet::ITaskErrorQv;
    const BYTE sense = valueOf(error, &Error::get_Sense);
    // Empty text keeps fail() from setting any advanced text. Otherwise a sense of 5 with ASC 33,
    // ASCQ 0 and command 42 reads "Sense: 05  ASC: 21  ASCQ: 00 (Command 2A)".
    if (sense == 0) return {};
    return format(u"Sense: %.2X  ASC: %.2X  ASCQ: %.2X (Command %.2X)\r\n", sense,
                  valueOf(error, &Error::get_ASC), valueOf(error, &Error::get_ASCQ),
                  valueOf(error, &Error::get_Command));
}

}  // namespace

// discTask is queried from task, so task has to be declared before it. Inside the body,
// `helpTopic` and `hooks` mean the parameters, which have been moved from by then, and not the
// members.
DataDiscRecorder::Parts::Parts(const plugin::TaskHost& host, std::u16string helpTopic, Hooks hooks)
    : host(host),
      helpTopic(std::move(helpTopic)),
      hooks(std::move(hooks)),
      task(plugin::createEngineObject<Quillet::DataDiscTaskQv>(Quillet::kDataDiscTaskQv)),
      discTask(task.query<Quillet::IDiscTaskQv>()),
      discEvents_(this, onEvent(DiscEvents::OnInsertMedia, &Parts::OnInsertMedia),
                  onEvent(DiscEvents::OnCheckMedia, &Parts::OnCheckMedia),
                  onEvent(DiscEvents::OnProgress, &Parts::OnProgress),
                  onEvent(DiscEvents::OnComplete, &Parts::OnComplete),
                  onEvent(DiscEvents::OnError, &Parts::OnError),
                  onEvent(DiscEvents::OnCancelled, &Parts::OnCancelled),
                  onEvent(DiscEvents::OnEnd, &Parts::OnEnd)),
      dataEvents_(this, onEvent(DataEvents::OnInsertNextMedia, &Parts::OnInsertNextMedia),
                  onEvent(DataEvents::OnLoadDisc, &Parts::OnLoadDisc),
                  onEvent(DataEvents::OnScanStart, &Parts::OnScanStart),
                  onEvent(DataEvents::OnScanProgress, &Parts::OnScanProgress),
                  onEvent(DataEvents::OnScanEnd, &Parts::OnScanEnd),
                  onEvent(DataEvents::OnCatalogFileStart, &Parts::OnFileCheckStart),
                  onEvent(DataEvents::OnCatalogFileCheckProgress, &Parts::OnFileCheckProgress),
                  onEvent(DataEvents::OnCatalogFileError, &Parts::OnCatalogFileError),
                  onEvent(DataEvents::OnFileCheckStart, &Parts::OnFileCheckStart),
                  onEvent(DataEvents::OnFileCheckProgress, &Parts::OnFileCheckProgress),
                  onEvent(DataEvents::OnFileError, &Parts::OnFileError),
                  onEvent(DataEvents::OnFileCheckEnd, &Parts::OnFileCheckEnd),
                  onEvent(DataEvents::OnSaveToPathStart, &Parts::OnSaveToPathStart),
                  onEvent(DataEvents::OnSaveToPathProgress, &Parts::OnSaveToPathProgress),
                  onEvent(DataEvents::OnSaveToPathReplace, &Parts::OnSaveToPathReplace),
                  onEvent(DataEvents::OnSaveToPathError, &Parts::OnSaveToPathError),
                  onEvent(DataEvents::OnSaveToPathEnd, &Parts::OnSaveToPathEnd)) {
    // Events are let in last, when the members that the handlers use are built.
    CheckError(discEvents_.advise(task.get()));
    CheckError(dataEvents_.advise(task.get()));
    task->put_ReportDiscTitle(host.ownText(text::kDiscWord));
}

// The sinks are disconnected before the task is cancelled, so that no event caused by the
// cancelling reaches an object that is going away.
DataDiscRecorder::Parts::~Parts() {
    discEvents_.unadvise();
    dataEvents_.unadvise();
    discTask->Cancel();
}

// A run and its end

void DataDiscRecorder::Parts::begin(Run next) {
    run = std::move(next);
    problems.clear();
    hasLateProblems_ = false;
    // Left from an earlier run, it would make a stop before any writing sound as if a disc had
    // been interrupted.
    phaseOnDisc_.reset();
    // A copy that could not be started has had no end.
    folder_.reset();
    if (hooks.SetRunState) hooks.SetRunState(true);
}

void DataDiscRecorder::Parts::end() {
    // A second call finds no run and does nothing, so OnRunFinished is called once for a run. From
    // here on destination() gives the host's current path, so whatever needs the run's own has to
    // read it earlier.
    if (!std::exchange(run, std::nullopt)) return;
    set.end();
    release();
    if (hooks.OnRunFinished) hooks.OnRunFinished();
}

// Apart from end() because a completed run calls this alone: the paths and the run state are given
// back while `run` stays set.
void DataDiscRecorder::Parts::release() const {
    host.ui().UnusePaths();
    if (hooks.SetRunState) hooks.SetRunState(false);
}

void DataDiscRecorder::Parts::endQuietly() {
    host.panes().hide();
    end();
}

// Without a failure to tell, a run that has no earlier discs ends quietly. In a set where discs
// are done already, it is told as a stop, because those discs are incomplete without the rest.
void DataDiscRecorder::Parts::fail(HRESULT code, bool modal) {
    auto failure =
        startFailure(host, code, plugin::factsOf<Quillet>(drive(), host.language()),
                     valueOf(task, &Quillet::DataDiscTaskQv::get_TaskKBSizeFromTooFullError));
    // The discs before it lack the files of the others.
    if (!failure) return set.number() > 0 ? fail(stopped()) : endQuietly();
    failure->text = plugin::joined({failure->text, set.incompleteNote()}, u"\n\n");
    // Overrides what startFailure() has chosen, so that the caller gets a message box and no error
    // pane.
    if (modal) failure->buttons = plugin::Failure::kMessageBox;
    fail(*failure, code);
}

void DataDiscRecorder::Parts::fail(plugin::Failure failure, HRESULT code,
                                   std::u16string_view details) {
    // The run is over and the panes are hidden before the box opens, so the user reads it with
    // nothing still under way. The code, the details and OnFailure play no part here.
    if (failure.buttons == plugin::Failure::kMessageBox) {
        endQuietly();
        host.messageBox(failure.text);
        return;
    }
    if (hooks.OnFailure) hooks.OnFailure(failure);
    host.panes().showError(failure, code);
    if (!details.empty()) host.panes().error().put_AdvancedText(details);
    host.panes().error().put_ErrorExplainCode(kExplainRecording);
    // Not endQuietly(), which would hide the pane that has just been filled.
    end();
}

// Shows the result but does not close the run; the callers follow it with release(). If files were
// left out, their summary takes the place of `whole`, and nothing that was added to `whole` is
// seen.
void DataDiscRecorder::Parts::complete(const std::u16string& whole,
                                       std::vector<std::u16string> places,
                                       CompleteFlagType buttons) {
    places.insert(places.begin(), problems.isAnyLeftOut() ? problems.summary() : whole);
    if (hooks.OnSuccess) hooks.OnSuccess();
    host.panes().showComplete({plugin::joined(places, u"\n"),
                               problems.isAnyLeftOut() ? buttons | CFT_Incomplete : buttons});
}

// Works without a run too, and for a run that names no destination. isOnDisc() rests on it, so
// both follow the current path in those cases.
std::u16string DataDiscRecorder::Parts::destination() const {
    return run && !run->destination.empty() ? run->destination : host.get(TPST_CurrentPath);
}

bool DataDiscRecorder::Parts::isOnDisc() const {
    return plugin::IsOpticalDrive(destination());
}

ComPtr<DataDiscRecorder::Drive> DataDiscRecorder::Parts::drive() const {
    return valueOf(discTask, &Quillet::IDiscTaskQv::get_Drive);
}

// The result is whether the user has aborted, not whether anything was shown. Handlers pass it on
// as `cancel`.
bool DataDiscRecorder::Parts::showStep(const plugin::ProgressText& text, LONG percent,
                                       LONG secondsLeft) const {
    host.panes().showProgress(text, percent, secondsLeft);
    return host.panes().isAborted();
}

// Discs. Who gives up ends the run by the engine's answer to the call that has asked.

void DataDiscRecorder::Parts::OnInsertMedia(Drive* drive, NeedMediaType needed,
                                            VARIANT_BOOL* cancel) {
    showStep({host.ownText(text::kWaitingForDisc)});
    *cancel = !prompts.askForFirst(drive, needed);
}

void DataDiscRecorder::Parts::OnInsertNextMedia(Drive* drive, NeedMediaType needed,
                                                VARIANT_BOOL* cancel) {
    *cancel = !prompts.askForNext(drive, needed, set.MediaDescription());
}

// The hook is asked only about a disc that has passed check(), and without a hook check() alone
// decides. check() also notes what isBdRe() and leavesDoubleLayerOpen() tell later on.
void DataDiscRecorder::Parts::OnCheckMedia(Drive* drive, VARIANT_BOOL* cancel) {
    *cancel = !prompts.check(drive) || (hooks.OnCheckMedia && !hooks.OnCheckMedia(drive));
}

void DataDiscRecorder::Parts::OnLoadDisc(Container* container) {
    if (hooks.OnLoadDisc) hooks.OnLoadDisc(container);
}

// The scan

void DataDiscRecorder::Parts::OnScanStart() {
    if (hooks.OnScanStart) return hooks.OnScanStart();
    showStep({host.hubText(hub_text::kScanning)});
}

void DataDiscRecorder::Parts::OnScanProgress(LONG files, LONG kilobytes, LONG percent,
                                             VARIANT_BOOL* cancel) {
    // Rounded up, so that a small find does not show as 0: 1 KB gives 1024 / 1024 = 1, and 1025 KB
    // gives 2048 / 1024 = 2, while 0 stays 0. The sum is made in 64 bits because adding 1023 could
    // overflow a LONG.
    const auto megabytes = static_cast<LONG>((std::int64_t{kilobytes} + 1023) / 1024);
    // Once set, it is not taken back by a later call that reports no abort.
    isScanCancelled |= hooks.OnScanProgress
                           ? hooks.OnScanProgress({files, kilobytes, percent})
                           : showStep({host.hubText(hub_text::kScanning),
                                       host.ownText(text::kScanFound, host.formatNumber(files),
                                                    host.formatNumber(megabytes))},
                                      percent);
    *cancel = isScanCancelled;
}

void DataDiscRecorder::Parts::OnScanEnd() {
    // With a hook, ending the run is left to it.
    hooks.OnScanEnd ? hooks.OnScanEnd() : endQuietly();
}

// The check of the files

void DataDiscRecorder::Parts::OnFileCheckStart() {
    // OnCatalogFileStart leads here as well, so both checks show the same step.
    showStep({host.ownText(text::kCheckingFiles)});
}

void DataDiscRecorder::Parts::OnFileCheckProgress(LONG percent, VARIANT_BOOL* cancel) {
    *cancel = showStep({host.ownText(text::kCheckingFiles)}, percent);
}

// The last parameter is not used: no single file stops the check. They are collected, and
// OnFileCheckEnd() settles them together.
void DataDiscRecorder::Parts::OnFileError(FileErrorType reason, File* file, VARIANT_BOOL*) {
    // A long name is judged strictly only if the settings ask for that file system and the disc is
    // no DVD. The drive is asked last, and so only when the other two hold.
    const bool isStrictIso = reason == FET_FileNameTooLong &&
                             host.get(setting::kFileSystem) == kIsoOnly &&
                             !DiscFacts::of(drive()).isDvd;
    problems.add(valueOf(ComPtr(file), &File::get_SourcePath).str(),
                 FileErrorText(host, reason, isStrictIso));
}

void DataDiscRecorder::Parts::OnCatalogFileError(FileErrorType reason, File* file,
                                                 VARIANT_BOOL* cancel) {
    // A file that is too large for a disc goes to the set with its size, and not to `problems`.
    // All other reasons take the common way.
    if (reason != FET_FileTooLargeForDisc) return OnFileError(reason, file, cancel);
    set.addOversized(valueOf(ComPtr(file), &File::get_SourcePath).str(),
                     valueOf(ComPtr(file), &File::get_FileSizeKB));
}

// folder_ tells the two cases apart. While a copy to a folder is under way, `cancel` stays as the
// engine has passed it; otherwise the user's answer decides it.
void DataDiscRecorder::Parts::OnFileCheckEnd(VARIANT_BOOL* cancel) {
    // Of a copy to a folder the engine tells afterwards, when there is nothing left to decide.
    if (folder_) {
        problems.accept();
        return;
    }
    *cancel = !problems.ask();
}

// Recording

void DataDiscRecorder::Parts::OnProgress(Quillet::ITaskProgressQv* source) {
    const plugin::Progress progress = progressOf(source);
    // Kept between events because stopped() and OnCancelled() need it after the last progress. A
    // copy to a folder leaves it empty, so that its stop is not told as that of a disc.
    if (isOnDisc()) phaseOnDisc_ = valueOf(discTask, &Quillet::IDiscTaskQv::get_CurrentPhase);
    // Remembered for OnError(), which names the file that was being worked on.
    fileAtWork_ = valueOf(ComPtr(source).query<Quillet::TaskProgressQv>(),
                          &Quillet::TaskProgressQv::get_CurrentFilePath)
                      .str();
    // An empty phase compares unequal, so a copy to a folder gets the default flags.
    host.panes().progress().put_Flags(phaseOnDisc_ == SDTT_Write ? PSFT_WritesDisc : PSFT_Default);
    // This event has no `cancel` to set, so the wish to stop goes to the task itself.
    if (showStep(recordingStep(progress), progress.percent, progress.secondsLeft))
        discTask->Cancel();
}

plugin::ProgressText DataDiscRecorder::Parts::recordingStep(
    const plugin::Progress& progress) const {
    const StartDiscTaskType phase = valueOf(discTask, &Quillet::IDiscTaskQv::get_CurrentPhase);
    if (!isOnDisc())
        return {host.hubText(phase == SDTT_Write ? hub_text::kSaving : hub_text::kPleaseWait)};

    // Starts out with the words for verifying. The writing phase below replaces the status and
    // adds the speed.
    plugin::ProgressText step{
        host.ownText(text::kVerifying),
        // Verifying compares blocks, and knows of no files.
        host.ownText(phase == SDTT_Write ? text::kAmountDone : text::kSizeDone,
                     host.formatKB(progress.currentKB), host.formatKB(progress.totalKB),
                     host.formatNumber(progress.current), host.formatNumber(progress.total))};
    if (phase == SDTT_Write) {
        step.status = prompts.isBdRe() ? host.ownText(text::kRecordingBdRe)
                                       : host.hubText(hub_text::kRecording);
        // At the end there is no speed worth telling. The same test leaves it out at 0 of 0,
        // before any amount is known.
        if (progress.currentKB != progress.totalKB)
            step.details += plugin::speedLines(host, progress);
    }
    // number() counts from 0, so the second of three discs has number 1 and is shown as 2 of 3.
    if (set.count() > 1)
        step.status = host.ownText(text::kStepOfDisc, step.status, set.number() + 1, set.count());
    return step;
}

void DataDiscRecorder::Parts::OnComplete() {
    // This disc is finished. If the user gives up while the next one is awaited, stopped() then
    // tells only about the set.
    phaseOnDisc_.reset();
    // Files that have changed while they were recorded: there is nothing left to decide.
    hasLateProblems_ |= problems.accept();
    if (hooks.OnComplete) hooks.OnComplete();
    // Noted before the set moves on, while the drive still stands for the disc that was just
    // recorded.
    if (run && isOnDisc()) run->imageNotes.push_back(plugin::imageNote(host, drive().get()));
    set.advance() ? recordNextDisc() : completeRecording();
}

void DataDiscRecorder::Parts::recordNextDisc() {
    showStep({host.ownText(text::kWaitingForDisc)});
    // Giving up here leaves a set with discs missing, so it is told as a stop and does not end
    // quietly.
    if (!set.askForNextDisc()) return fail(stopped());
    if (const HRESULT result = set.recordDisc(settings.startType); FAILED(result))
        fail(result, false);
}

void DataDiscRecorder::Parts::completeRecording() {
    // Chosen before set.end(), since the words depend on the number of discs in the set.
    std::u16string whole = set.count() > 1 ? host.ownText(text::kBackupComplete)
                                           : host.hubText(isOnDisc() ? hub_text::kDiscReady
                                                                     : hub_text::kSavedCompletely);
    set.end();
    auto notes = run ? run->imageNotes : std::vector<std::u16string>();
    // The names go in front of the image notes, so that they follow the summary that complete()
    // puts first.
    if (problems.isAnyLeftOut()) notes.insert(notes.begin(), problems.firstNames());
    // startType is a set of flags, and this one says that verifying was asked for. A BD-RE gets a
    // note that it was not verified in place of the word in the headline.
    if (isOnDisc() && (settings.startType & SDTT_VerifyDataOnly)) {
        if (prompts.isBdRe())
            notes.push_back(host.ownText(text::kBdReNotVerified));
        else
            whole += u' ' + host.ownText(text::kVerified);
    }
    complete(whole, std::move(notes), isOnDisc() ? CFT_ShowDiscLabeler : CFT_ShowDone);
    // Comes after complete(), so the box opens with the result already on show.
    if (isOnDisc() && prompts.leavesDoubleLayerOpen())
        host.messageBox(host.hubText(hub_text::kDoubleLayerLeftOpen));
    // Nobody would be there to read it in an unattended run.
    if (hasLateProblems_ && !(run && run->isUnattended)) problems.showUnnamed();
    release();
}

void DataDiscRecorder::Parts::OnError(Quillet::ITaskErrorQv* error) {
    const HRESULT code = valueOf(ComPtr(error), &Quillet::ITaskErrorQv::get_Error);
    // These come of the check of the files, before the disc is touched.
    if (plugin::isCancellation(code) || code == task_error::doesNotFit ||
        code == task_error::nothingToWrite) {
        // Told in the words for a run that could not start, since nothing was recorded.
        return fail(code, false);
    }
    plugin::Failure failure =
        recordingFailure(host, code, valueOf(discTask, &Quillet::IDiscTaskQv::get_CurrentPhase),
                         isSet(task, &Quillet::DataDiscTaskQv::get_DiscLoaded), fileAtWork_);
    failure.text = plugin::joined({failure.text, set.incompleteNote()}, u"\n\n");
    // senseLine() gives a temporary string that lives until this call returns, so fail() may use
    // the view of it but must not keep it.
    fail(std::move(failure), code, senseLine(error));
}

void DataDiscRecorder::Parts::OnCancelled() {
    // If no disc has been worked on, in this step or earlier in the set, there is nothing to warn
    // about and the run ends without a word.
    phaseOnDisc_ || set.number() > 0 ? fail(stopped()) : endQuietly();
}

plugin::Failure DataDiscRecorder::Parts::stopped() const {
    // A stop while verifying has its own message, and the notes on the disc and the set are not
    // added.
    if (phaseOnDisc_ == SDTT_VerifyDataOnly)
        return {host.ownText(text::kVerifyingStopped), plugin::Failure::kMessageBox};
    const std::u16string ofSet = set.incompleteNote();
    std::u16string ofDisc;
    // That no image was made is not true of a set.
    if (phaseOnDisc_ && (ofSet.empty() || !plugin::isSimulated(drive().get())))
        ofDisc = plugin::stopNote(host, drive().get());
    return {plugin::joined({ofDisc, ofSet}, u"\n\n"), plugin::Failure::kMessageBox};
}

void DataDiscRecorder::Parts::OnEnd() {
    // While a set is counted, the end of one of its discs is not passed on as the end of the
    // whole.
    if (set.count() == 0 && hooks.OnEnd) hooks.OnEnd();
}

// Copying to a folder

void DataDiscRecorder::Parts::OnSaveToPathStart() {
    // Destination and unattended state are handed over once, at the start of the copy. The other
    // save events use folder_ without testing it, so they depend on this one coming first.
    folder_.emplace(host, problems, valueOf(task, &Quillet::DataDiscTaskQv::get_FileContainer),
                    destination(), run && run->isUnattended);
    showStep({host.hubText(hub_text::kSaving)});
}

void DataDiscRecorder::Parts::OnSaveToPathProgress(Quillet::ITaskProgressQv* source,
                                                   VARIANT_BOOL* cancel) {
    const plugin::Progress progress = progressOf(source);
    *cancel = showStep({host.hubText(hub_text::kSaving)}, progress.percent, progress.secondsLeft);
    // Noted here because the end event brings only success or not, and the reason is asked of
    // folder_ then.
    if (*cancel) folder_->noteCancelled();
}

void DataDiscRecorder::Parts::OnSaveToPathReplace(std::u16string_view target, LONG* answer) {
    *answer = folder_->OnSaveToPathReplace(std::u16string(target));
}

void DataDiscRecorder::Parts::OnSaveToPathError(LONG error, std::u16string_view path,
                                                LONG* answer) {
    *answer = folder_->OnSaveToPathError(error, path);
}

void DataDiscRecorder::Parts::OnSaveToPathEnd(VARIANT_BOOL success) {
    // The engine's success does not count if folder_ reports isGone(). The hook and the branches
    // below go by the corrected value.
    if (folder_->isGone()) success = false;
    // Fetched before reset(), which destroys the object that knows the reason.
    const auto failure = folder_->failure();
    folder_.reset();
    if (hooks.OnSaveToPathEnd) hooks.OnSaveToPathEnd(success);
    if (!success) return fail(failure);

    if (!run || !run->isUnattended) {
        complete(host.ownText(text::kBackupComplete),
                 {host.ownText(text::kCopyIsIn, shownPath(destination()))}, CFT_ShowDone);
        // Shown over the finished result and before release(), so the run state is given back only
        // after the user has been told.
        problems.showLeftOut();
        release();
    } else if (problems.isAnyLeftOut()) {
        // With nobody there to see an incomplete result, files that were left out make the run a
        // failure that may be tried again.
        fail(plugin::Failure{problems.summary() + u'\n' + problems.firstNames(),
                             plugin::Failure::kMayRetry});
    } else {
        // complete() is not used on this way, so the hook has to be called here. endQuietly() then
        // closes the run without leaving anything on screen.
        if (hooks.OnSuccess) hooks.OnSuccess();
        endQuietly();
    }
}

}  // namespace tovan::ferrow
