/*
 * Takes one disc through writing and, where wanted, verifying, with both phases run by the same
 * writing_. When a phase ends, goesOn stores in next_ what after() decides, and OnPhaseEnd() then
 * starts that phase or ends the recording and tells the owner. The callbacks look at phase_ to
 * know which phase they serve, so it is set before a run begins. Blu-ray needs found by a failed
 * start are kept for the next request for a disc.
 */
#include "plugins/copy/common/recording.h"

#include "engine/interfaces/task_errors.h"
#include "plugins/copy/common/failures.h"
#include "plugins/copy/common/prompts.h"
#include "plugins/copy/resource_ids.h"
#include "plugins/framework/simulated_recorder.h"

namespace tovan::caddeck {

bool isRecording(const plugin::Progress& progress) {
    // In the lead-out, 11 of 12 still counts as recording, 12 of 12 no longer does.
    return progress.isWriting() ||
           (progress.phase == JobPhase::leadOut && progress.current != progress.total);
}

std::u16string progressDetails(const TaskHost& host, const plugin::Progress& progress) {
    if (progress.totalKB == 0) return {};
    const std::u16string amount = host.hubText(
        hub_text::kAmountDone, host.formatKB(progress.currentKB), host.formatKB(progress.totalKB),
        host.formatNumber(progress.current), host.formatNumber(progress.total));
    return isRecording(progress) ? amount + plugin::speedLines(host, progress) : amount;
}

// writing_ is built before phase_ and the drives have their values, so writingScript() may only
// bind this, not read those members.
Recording::Recording(const TaskHost& host, IUnknown* task, RecordingScript script)
    : host_(host),
      script_(std::move(script)),
      writing_(host, task, writingScript()),
      preEndEvents_(this, onEvent(Ostrel::IDiscTaskQvEvents2::OnPreEnd, &Recording::OnPreEnd)) {
    CheckError(preEndEvents_.advise(task));
}

plugin::RunScript Recording::writingScript() {
    return {.records = true,
            .onlyVerifies = [this] { return phase_ == Phase::verifying; },
            .askForDisc = std::bind_front(&Recording::OnInsertMedia, this),
            .acceptsDiscs = std::bind_front(&Recording::acceptsDiscs, this),
            .progress = std::bind_front(&Recording::describeStep, this),
            .completion = [this] { return completion(phase_ == Phase::verifying); },
            .failure = std::bind_front(&Recording::failure, this),
            .goesOn = [this](HRESULT result) { return (next_ = after(result)) != Phase::idle; },
            .ended = std::bind_front(&Recording::OnPhaseEnd, this)};
}

// The phases

void Recording::start(const Drive& recorder, const Drive& source) {
    // A start during a run would exchange the drives under it, so it is ignored.
    if (isRunning()) return;
    recorder_ = recorder;
    source_ = source;
    isBegunAnew_ = false;
    write();
}

void Recording::write() {
    phase_ = Phase::writing;
    // Stays false unless the start succeeds, because canVerify() is to be asked only once the
    // recording is under way.
    willVerify_ = false;
    if ((source_ && !writing_.begin(source_)) || !writing_.begin(recorder_)) return;
    if (FAILED(writing_.start([this] { return script_.start(SDTT_Write); }))) return;
    // Cleared only after a successful start. A start that failed for want of a certain Blu-ray
    // kind has set it in failure(), and the next attempt needs it in OnInsertMedia().
    bluRayKind_ = {};
    willVerify_ = host_.get(setting::verifyData(host_)) && script_.canVerify();
}

void Recording::verify() {
    phase_ = Phase::verifying;
    isDiscGone_ = false;
    if (!writing_.begin(recorder_)) return;
    // If the engine asks for a disc during this start, OnInsertMedia() sets isDiscGone_. Its
    // result would then look like the user's cancelling, so discGone replaces it and failure() can
    // say what happened.
    writing_.start([this] {
        const HRESULT result = script_.start(SDTT_VerifyDataOnly);
        return isDiscGone_ ? task_error::discGone : result;
    });
}

// Changes nothing, because both OnPreEnd() and goesOn ask it about the same result and must get
// the same answer. isBegunAnew_ allows one restart for each start(), so a second notBlank does not
// lead to another.
Recording::Phase Recording::after(HRESULT result) const {
    if (phase_ != Phase::writing) return Phase::idle;
    // Started anew, the engine asks what to do about the disc that is in by now.
    if (result == task_error::notBlank && !isBegunAnew_) return Phase::writing;
    const bool verifies = SUCCEEDED(result) && willVerify_ && !host_.panes().isAborted();
    return verifies ? Phase::verifying : Phase::idle;
}

void Recording::OnPhaseEnd(Outcome outcome) {
    // Taking next_ out resets it, so a decision made for this phase cannot steer the end of a
    // later one.
    switch (std::exchange(next_, Phase::idle)) {
        case Phase::verifying:
            return verify();
        case Phase::writing:
            isBegunAnew_ = true;
            host_.panes().hide();
            return write();
        default:
            // phase_ is idle before the owner is told, so isRunning() is false in ended() and a
            // new start() there is not ignored.
            if (std::exchange(phase_, Phase::idle) == Phase::verifying) endVerifying(outcome);
            script_.ended(outcome);
    }
}

void Recording::endVerifying(Outcome outcome) const {
    // The writing has left the trays locked, and a verifying that cannot start does not open them.
    for (const Drive& drive : {recorder_, source_}) {
        if (drive) drive->put_LockTray(false);
    }
    // The verifying ejects only the new disc.
    if (source_) source_->Eject(false);
    if (outcome != Outcome::cancelled) return;
    // Without a word the user would take a good disc for a spoilt one.
    plugin::Completion unchecked = completion(false);
    const std::u16string note = plugin::imageNote(host_, recorder_.get());
    if (!note.empty()) unchecked.text += u'\n' + note;
    host_.panes().showComplete({unchecked.text});
}

// What the engine says

bool Recording::OnInsertMedia(IUnknown& drive, NeedMediaType needed) {
    if (phase_ == Phase::verifying) {
        // Nobody is asked for it, and the engine takes that for the user's own cancelling.
        isDiscGone_ = true;
        return false;
    }
    // Narrows a request for a blank disc to the kind that the failed start called for. If BD-R and
    // BD-RE are both allowed and bluRayKind_ is BD-RE, both bits are removed and BD-RE is put
    // back; the other bits stay.
    if (bluRayKind_ && (needed & NMT_BLANK)) {
        needed = (needed & ~(Ostrel::NMT_BDR | Ostrel::NMT_BDRE)) | bluRayKind_;
    }
    const bool goesOn = askForDisc(drive, needed);
    // Without this, a later request would still be narrowed to the kind that the user has just
    // given up.
    if (!goesOn) forgetBluRayKind();
    return goesOn;
}

bool Recording::askForDisc(IUnknown& drive, NeedMediaType needed) const {
    if (!script_.originals) return caddeck::askForDisc(host_, drive, recorder_, needed);
    // The copy reads it only once there is a disc for it.
    if (source_) script_.originals->add(source_, recorder_);
    // Without a second drive, the original counts as already read to the hard disk; with one, it
    // is still to be read.
    return script_.originals->askForDisc(drive, recorder_, needed, !source_);
}

bool Recording::acceptsDiscs() {
    if (phase_ != Phase::writing) return true;
    // Noted while the discs are in, as describeStep() needs it for the whole writing.
    isBdRe_ = mediumIn(recorder_) == MPT_BDRE;
    return !script_.acceptsDiscs || script_.acceptsDiscs();
}

// Decides about the tray by what follows. Before a verifying, the disc is neither ejected nor
// unlocked. Before a restart after notBlank, it is not ejected but unlocked. After the last phase,
// both happen.
void Recording::OnPreEnd(LONG result) {
    const bool staysIn = after(result) != Phase::idle;
    writing_.discTask().put_EjectWhenDone(!staysIn);
    // The user may yet decline to erase, and then needs the disc back.
    writing_.discTask().put_UnlockWhenDone(!staysIn || FAILED(result));
}

// What the user is told

plugin::PluginHost Recording::texts() const {
    return plugin::aboutDiscIn(host_, recorder_.get());
}

plugin::ProgressText Recording::describeStep(const plugin::Progress& progress) const {
    if (host_.panes().isAborted()) return {};
    const int status = phase_ == Phase::verifying ? text::kVerifying
                       : isBdRe_ && willVerify_   ? text::kRecordingAndVerifying
                                                  : text::kRecording;
    return {texts().ownText(status), progressDetails(host_, progress)};
}

// With verifying still to come, or cancelled, the text says that the disc is not verified. Without
// any verifying planned, it only says that the disc is ready. The owner's remark joins that line,
// and the note on changed texts gets its own.
plugin::Completion Recording::completion(bool isVerified) const {
    std::u16string message = willVerify_ && !isVerified ? texts().ownText(text::kNotVerified)
                                                        : texts().hubText(hub_text::kDiscReady);
    if (isVerified) message += u' ' + host_.ownText(text::kVerified);
    const auto& [buttons, remark] = script_.afterword;
    if (const std::u16string more = remark ? remark() : u""; !more.empty()) message += u' ' + more;
    const std::u16string note = plugin::changedTextsNote(host_, writing_.discTask());
    if (!note.empty()) message += u'\n' + note;
    return {message, buttons};
}

std::optional<Failure> Recording::failure(HRESULT code, bool atStart) {
    if (phase_ == Phase::verifying) {
        // A message about an image takes precedence, even over the one for a disc or drive that is
        // gone.
        const std::u16string ofImage = plugin::imageNotVerified(host_, recorder_.get(), code);
        if (ofImage.empty() && (code == task_error::discGone || code == task_error::driveGone))
            return Failure{host_.ownText(text::kGoneUnverified)};
        return Failure{ofImage.empty() ? host_.ownText(text::kVerifyFailed,
                                                       keptOriginal(host_, keepsOriginal()))
                                       : ofImage,
                       kWithDetails};
    }
    // The owner's own message goes before the general ones, but verifying has returned above and
    // never gets here.
    if (auto own = script_.failure(code, atStart)) return own;
    if (!atStart) {
        // Found out before the first block, as when a recorder that writes only single tracks would
        // lose the marks within them.
        if (code == task_error::notPossible)
            return Failure{texts().ownText(text::kLayoutNotWritable)};
        return {};
    }
    bluRayKind_ = bluRayKindNeeded(code);
    if (bluRayKind_) return bluRayFailure(host_, bluRayKind_, recorder_);
    if (code == task_error::noDrive || code == task_error::placeholderDrive) {
        return Failure{host_.hubText(hub_text::kNoDriveChosen)};
    }
    return recorderFailure(host_, code);
}

}  // namespace tovan::caddeck
