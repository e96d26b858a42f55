/*
 * Runs a task as a chain of jobs, driven by timers on the engine's window. begin() creates run_,
 * has its phases filled in and starts the first job. From then on WatchJob() polls, reports
 * progress and, through goOn(), starts the next preparation or phase, until OnTaskEnd() releases
 * the drives and fires the closing events. run_ holds the state of that chain and doubles as the
 * busy flag. consent_ holds the agreement to erase one particular disc, and is dropped once that
 * disc is erased or the chain ends.
 */
#include "engine/tasks/disc_task.h"

#include "engine/disclib/disc_kinds.h"
#include "engine/disclib/log.h"
#include "engine/disclib/results.h"
#include "engine/tasks/failure_cause.h"
#include "engine/tasks/task_reports.h"
#include "platform/base/format.h"
#include "platform/window/error_guard.h"

namespace tovan::engine {
namespace {

using Events = Build::IDiscTaskQvEvents;

// Between polls of a job; they grow from one to the other.
constexpr DWORD kShortestPause = 10;
constexpr DWORD kLongestPause = 1000;
/// Clients cancel while they hear of progress, and until the first block that saves the disc.
constexpr DWORD kLongestPauseAtFirst = 100;

// The order matters: phasesOf() walks this table, so phases run in this sequence whatever the
// client asked for.
constexpr std::pair<StartDiscTaskType, Operation> kPhases[] = {
    {SDTT_Test, Operation::test},
    {SDTT_Read, Operation::read},
    {SDTT_Write, Operation::write},
    {SDTT_VerifyDataOnly, Operation::verify},
};

// Takes a single phase; a combination of several matches no entry and throws.
Operation operationOf(StartDiscTaskType phase) {
    for (const auto& [type, operation] : kPhases) {
        if (type == phase) return operation;
    }
    throw E_INVALIDARG;
}

}  // namespace

HRESULT DiscTask::get_Drive(ComPtr<Build::IDriveQv>* drive) {
    *drive = drive_;
    return S_OK;
}

HRESULT DiscTask::put_Drive(Build::IDriveQv* drive) {
    if (run_) return task_error::busy;
    // Must come before the new drive is stored, since it unlocks the tray of the old one, to which
    // the consent belongs.
    keepDiscUnerased();
    // The cast is safe: only DriveQv implements this interface.
    drive_ = static_cast<DriveQv*>(drive);
    return S_OK;
}

HRESULT DiscTask::put_MediaType(NeedMediaType media) {
    // The tray flag is kept apart from the medium so that findDisc() can leave it out when
    // verifying.
    mediaType_ = media & ~NMT_NOCLOSE;
    tray_ = media & NMT_NOCLOSE;
    return S_OK;
}
HRESULT DiscTask::get_CurrentPhase(StartDiscTaskType* phase) {
    *phase = phase_;
    return S_OK;
}
HRESULT DiscTask::put_EjectWhenDone(VARIANT_BOOL eject) {
    ejects_ = eject;
    return S_OK;
}
HRESULT DiscTask::put_UnlockWhenDone(VARIANT_BOOL unlock) {
    unlocks_ = unlock;
    return S_OK;
}
HRESULT DiscTask::put_AllowBDREVerify(VARIANT_BOOL allow) {
    verifiesBdRe_ = allow;
    return S_OK;
}

HRESULT DiscTask::Start(StartDiscTaskType what) {
    return begin([&] {
        // The disc has to be found first, because phasesOf() decides from run_->disc whether
        // verifying is allowed.
        findDisc(neededMedia(what), what);
        run_->phases = phasesOf(what);
    });
}

HRESULT DiscTask::startWithoutDisc(StartDiscTaskType phase) {
    return begin([&] { run_->phases = {phase}; });
}

// Does the synchronous part of a run. On success it returns with the first job started, and
// OnStart follows from the message loop. On failure the result is returned and kept in report_,
// and neither OnStart nor OnEnd is fired. A second call during a run gets busy and changes
// nothing.
HRESULT DiscTask::begin(const std::function<void()>& prepare) {
    if (run_) return task_error::busy;
    const ComPtr<DiscTask> alive(this);
    const HRESULT result = resultOf([&] {
        run_ = std::make_shared<Run>(EngineQv::ofProcess());
        blame({});
        report_ = {};
        fate_ = recorder::DiscFate::unchanged;
        prepare();
        startPhase();
        later(0, &DiscTask::OnStarted);
        // later() drops the run when the window is gone; without this test begin() would report
        // success for a task that nobody polls.
        if (!run_) throw task_error::noDrive;
    });
    if (SUCCEEDED(result)) return S_OK;
    const HRESULT told = whyNotBegun(result);
    writeLog(format(u"The task was not begun (%X)", told));
    // Needs run_ still in place, as the report is taken from its job.
    reportFailure(told);
    OnFinished(told);
    run_.reset();
    keepDiscUnerased();
    settled();
    return told;
}

// Borrows the run for one piece of work on a disc, without phases or jobs. While it lasts, Start()
// and put_Drive() answer busy.
HRESULT DiscTask::withDisc(const MediaRequirement& required, const std::function<void()>& work) {
    if (run_) return task_error::busy;
    const ComPtr<DiscTask> alive(this);
    const HRESULT result = resultOf([&] {
        run_ = std::make_shared<Run>(EngineQv::ofProcess());
        findDisc(required, SDTT_None);
        work();
    });
    const HRESULT told = SUCCEEDED(result) ? result : whyNotBegun(result);
    // Unlike begin() after a failure, this leaves consent_ alone, so a Start() that follows still
    // finds it.
    run_.reset();
    return told;
}

/// What could not be found out before its user has stopped it is no reason of its own.
HRESULT DiscTask::whyNotBegun(HRESULT result) const {
    return stopToken().stop_requested() ? task_error::discRefused : result;
}

void DiscTask::findDisc(MediaRequirement required, StartDiscTaskType what) {
    // The disc that was just recorded comes back in to be verified.
    if (what != SDTT_VerifyDataOnly) required.need |= tray_;
    if (!hasDrive() || !engine().window()) throw task_error::noDrive;
    run_->disc = useDrive(*drive_, required);
    run_->reading = drive_->unit().state().reading;
    VARIANT_BOOL refused = false;
    events().fire(Events::OnCheckMedia, drive_.get(), &refused);
    // A client can turn the disc down through the event's argument or by calling Cancel() from its
    // handler; both end alike.
    if (refused || run_->stop.stop_requested()) throw task_error::discRefused;
}

recorder::Disc DiscTask::useDrive(DriveQv& drive, const MediaRequirement& required) {
    // A hold of its own keeps the run, and with it the stop source, alive while the user is being
    // asked.
    const std::shared_ptr<Run> run = run_;
    run->task.use(drive, run->stop.get_token());
    // Overburning goes into a copy for CheckMedia only; OnInsertMedia still gets the need as the
    // caller stated it.
    MediaRequirement overburned = required;
    overburned.overburn = engine().overburn();
    // Consent holds for one reading of the disc. If it was given at reading 7 and the drive now
    // reports 8, it no longer counts.
    const auto willBeErased = [&](std::uint64_t reading) {
        return consent_ && consent_->reading == reading;
    };
    const auto ask = [&] {
        // The disc before may have left the tray locked.
        if (!drive.unit().isBusy()) drive.unit().LockTray(false);
        // Has to be worked out before the reset below, which forgets the reading that the consent
        // was for.
        const bool isSwapped = consent_ && !willBeErased(drive.unit().state().reading);
        consent_.reset();
        DriveQv::Request request{.least = required.least,
                                 .own = required.own,
                                 .isSwapped = isSwapped,
                                 .erases = (required.need & NMT_BLANK) && !engine().onlyPretends(),
                                 .stop = run->stop.get_token()};
        const DriveQv::Asking asking(drive, request);
        const bool isAnswered = OnInsertMedia(drive, required.need);
        // Taken from the request once the event has returned, even if the answer was to cancel.
        consent_ = request.consent;
        return isAnswered;
    };
    recorder::Disc disc =
        CheckMedia(drive.unit(), overburned, ask, run->stop.get_token(), willBeErased);
    // Reached only with an accepted disc, as CheckMedia throws or returns before this.
    run->task.relyOn(drive);
    return disc;
}

void DiscTask::keepDiscUnerased() {
    // The exchange makes a repeated call harmless: the second finds no consent and does not touch
    // the tray.
    if (!std::exchange(consent_, {}) || !hasDrive()) return;
    // The launcher has locked the tray before it asked.
    if (!drive().unit().isBusy()) drive().unit().LockTray(false);
}

bool DiscTask::OnInsertMedia(DriveQv& drive, NeedMediaType need) {
    // Starts as false, so a handler that leaves it alone agrees to go on.
    VARIANT_BOOL cancel = false;
    events().fire(Events::OnInsertMedia, &drive, need, &cancel);
    return !cancel;
}

bool DiscTask::IsVerifyAllowed(const recorder::Disc& disc) const {
    return disc.medium != recorder::Medium::bdRe || (Build::verifiesBdRe && verifiesBdRe_);
}

std::u16string DiscTask::unreadableFile(const Job& job, HRESULT result) const {
    // Verifying reads the disc, not the files; and what breaks off at a cancel is nobody's fault.
    if (SUCCEEDED(result) || result == kJobCancelled || phase() == SDTT_VerifyDataOnly) return {};
    const JobError& error = job.GetErrorInfo();
    // A sense key other than 0 means that a drive complained, so the trouble is not put down to
    // the file.
    return error.whileReading && error.sense.key == 0 ? error.file : std::u16string();
}

void DiscTask::blameFileOf(const Job& job, HRESULT result) {
    const JobError& error = job.GetErrorInfo();
    const FileTrouble why = troubleOf(error.result);
    // Trouble with a folder is blamed even where unreadableFile() stays empty, as when verifying.
    // If neither applies, what was blamed earlier stands.
    if (isOfFolder(why) || !unreadableFile(job, result).empty()) blame({error.file, why});
}

// Drops verifying when the medium or a pretended recording rules it out. Write with verify then
// becomes write alone; verify alone leaves nothing and throws notPossible, while asking for
// nothing at all throws E_INVALIDARG.
std::vector<StartDiscTaskType> DiscTask::phasesOf(StartDiscTaskType what) const {
    const bool verifies = IsVerifyAllowed(run_->disc) && !engine().onlyPretends();
    std::vector<StartDiscTaskType> phases;
    for (const auto& [phase, operation] : kPhases) {
        if ((what & phase) && (phase != SDTT_VerifyDataOnly || verifies)) phases.push_back(phase);
    }
    if (phases.empty()) throw what ? task_error::notPossible : E_INVALIDARG;
    return phases;
}

void DiscTask::startPhase() {
    // Needs a phase in the list: begin() fills it, and WatchJob() goes on only after a preparation
    // or while phases remain.
    phase_ = run_->phases.front();
    run_->phases.erase(run_->phases.begin());
    run_->preparations = 0;
    // A disc is compared with what was sent to it.
    if (phase_ == SDTT_VerifyDataOnly) run_->task.relyOnlyOn(*drive_);
    startJob();
}

void DiscTask::startJob() {
    // Preparations are asked for by number until there is none. With two of them, this function
    // runs three times for the phase: for 0, for 1, and for 2, which yields the real job.
    auto job = makePreparation(phase_, run_->preparations);
    run_->isPreparing = job != nullptr;
    if (job) {
        ++run_->preparations;
    } else {
        job = makeJob(phase_);
        // Noted before the job starts, because OnWorkEnd() may replace run_->disc with the erased
        // one. get_DiscFate() needs it to tell a half-erased disc from a begun one.
        hadContent_ = consent_ || !run_->disc.blank();
        if (consent_) job->eraseFirst(consent_->reading, !consent_->fully);
        if (stopQuestion_)
            job->askFirst([question = stopQuestion_] {
                return !valueOf(question, &IStopQuestion::get_IsOpen);
            });
    }
    beginJob(std::move(job), operation());
}

void DiscTask::beginJob(std::unique_ptr<Job> job, Operation operation) {
    // Stored before it starts, so that whyUnrecorded() and the failure report can read its error
    // if Start() fails.
    run_->job = std::move(job);
    run_->pause = kShortestPause;
    const HRESULT result = run_->job->Start(operation);
    if (FAILED(result)) throw whyUnrecorded(MapJobError(result));
    // A client that cancels while the disc starts up comes too early for the job.
    if (run_->stop.stop_requested()) run_->job->Cancel();
}

Operation DiscTask::operation() const {
    const Operation operation = operationOf(phase_);
    return operation == Operation::write && engine().onlyPretends() ? Operation::test : operation;
}

void DiscTask::later(DWORD milliseconds, void (DiscTask::*step)()) {
    MessageWindow* const window = engine().window();
    if (!window) {
        run_.reset();
        return;
    }
    // The run lets go of its drives before its last events, so only the task may keep it.
    window->later(milliseconds, [alive = ComPtr<DiscTask>(this), run = std::weak_ptr(run_), step] {
        // The weak pointer tells runs apart: a step that was queued for a finished run does
        // nothing, even if another has begun since.
        if (alive->run_ && alive->run_ == run.lock()) (alive.get()->*step)();
    });
}

void DiscTask::OnStarted() {
    events().fire(Events::OnStart);
    WatchJob();
}

void DiscTask::WatchJob() {
    HRESULT result = run_->job->Poll();
    JobStatus status = run_->job->GetStatus();
    // One that only verifies leaves the disc as the last has made it.
    if (status.fate != recorder::DiscFate::unchanged) fate_ = status.fate;
    // OnWorkEnd() may change the result, so it comes before the result is used for the progress or
    // for going on. Preparations skip both it and the progress event.
    if (result != kJobRunning && !run_->isPreparing) result = OnWorkEnd(result);
    if (SUCCEEDED(result) && result != kJobRunning) {
        status.percent = 100;
        status.timeLeft = 0;
    }
    if (!run_->isPreparing) tellProgress(status);

    const bool goesOn = run_->isPreparing || !run_->phases.empty();
    if (SUCCEEDED(result) && result != kJobRunning && goesOn) {
        // A throw while starting the next job becomes the result, and so ends the task by the same
        // path as a failed job.
        result = resultOf([&] {
            if (run_->stop.stop_requested()) throw kJobCancelled;
            goOn();
        });
        if (SUCCEEDED(result)) result = kJobRunning;
    }
    if (result != kJobRunning) {
        OnTaskEnd(result);
        return;
    }
    // What takes no time shall not seem to take a second.
    const bool isUrgent = run_->isPreparing || status.current == 0 || run_->stop.stop_requested();
    const DWORD pause = isUrgent ? std::min(run_->pause, kLongestPauseAtFirst) : run_->pause;
    // Grows by a quarter in whole numbers: 10, 12, 15, 18, 22 and so on. While urgent, the wait
    // stops at 100 and the stored value at 125, from where it grows on later.
    run_->pause = std::min(pause * 5 / 4, kLongestPause);
    later(pause, &DiscTask::WatchJob);
}

HRESULT DiscTask::OnWorkEnd(HRESULT result) {
    // Comes first because it judges by consent_, which may be dropped below.
    const HRESULT why = whyUnrecorded(result);
    // From here on it is the disc that the client has wished for.
    if (consent_ && fate_ >= recorder::DiscFate::erased) {
        consent_.reset();
        const recorder::UnitState now = drive().unit().state();
        // Keeps the former description if the drive has none for the erased disc.
        run_->disc = withOverburn(now.disc, engine().overburn()).value_or(run_->disc);
        run_->reading = now.reading;
    }
    return OnJobEnd(*run_->job, why);
}

/// A recording that fails before its first block has other reasons, and leaves the disc as it was.
HRESULT DiscTask::whyUnrecorded(HRESULT result) const {
    const bool records = run_->job->isForDisc() && phase_ != SDTT_VerifyDataOnly;
    if (SUCCEEDED(result) || result == kJobCancelled || !records) return result;
    const recorder::DiscFate fate = run_->job->GetStatus().fate;
    const HRESULT why = causeOf(result);
    // An untouched disc and an error while reading mean that the source failed, though the codes
    // alone would point at the disc being recorded.
    if (fate == recorder::DiscFate::unchanged && run_->job->GetErrorInfo().whileReading &&
        (why == task_error::readFailed || why == task_error::discGone ||
         why == task_error::imageChanged))
        return task_error::sourceGone;
    // Relies on the order of the fates, with erased after unchanged and erasing. From erased on,
    // the failure is one of recording and keeps its code.
    if (!consent_ || fate >= recorder::DiscFate::erased) return result;
    const bool hasBegun = fate == recorder::DiscFate::erasing;
    if (why == task_error::discGone)
        return hasBegun ? task_error::eraseInterrupted : task_error::eraseOtherDisc;
    const bool isDiscAtFault = why == task_error::writeFailed || why == task_error::discUnusable;
    // A write error during erasing becomes eraseFailed; the same error before erasing has begun is
    // passed on as it is.
    return hasBegun && isDiscAtFault ? task_error::eraseFailed : result;
}

HRESULT DiscTask::causeOf(HRESULT result) const {
    // There is no job when the one that should follow a preparation could not be made.
    const recorder::Sense sense = run_->job ? run_->job->GetErrorInfo().sense : recorder::Sense();
    return engine::causeOf(result, sense, unpluggedDrive() != nullptr);
}

void DiscTask::goOn() {
    // After a preparation the same phase continues with its count kept; startPhase() would set
    // that back to 0.
    run_->isPreparing ? startJob() : startPhase();
}

void DiscTask::tellProgress(const JobStatus& status) {
    events().fire(Events::OnProgress, makeObject<TaskProgressQv>(status).get());
}

void DiscTask::reportFailure(HRESULT told) {
    // The run may be gone already, if later() found no window; the report then holds just the
    // code.
    report_ = run_ && run_->job ? run_->job->GetErrorInfo().report : FailureReport();
    report_.code = told;
}

// Handlers up to OnPreEnd still see the task as busy. Once run_ is reset, a handler of a closing
// event may call Start(), so the code after it works with locals and report_, which is read before
// OnError goes out.
void DiscTask::OnTaskEnd(HRESULT result) {
    const bool isCancelled = result == kJobCancelled;
    const HRESULT told = FAILED(result) ? causeOf(result) : S_OK;
    if (FAILED(told) && !isCancelled) writeLog(format(u"The task failed (%X)", told));
    reportFailure(told);
    if (run_->job) blameFileOf(*run_->job, result);
    OnFinished(result);
    preEndEvents().fire(Build::IDiscTaskQvEvents2::OnPreEnd, told);

    // From here on somebody may start the next run.
    run_->job.reset();
    keepDiscUnerased();
    if (!keepsDisc()) run_->task.ReleaseDrives(unlocks_, ejects_);
    run_.reset();
    if (isCancelled) {
        events().fire(Events::OnCancelled);
    } else if (FAILED(told)) {
        events().fire(Events::OnError, makeObject<TaskErrorQv>(report_).get());
    } else {
        events().fire(Events::OnComplete);
    }
    // Left out when a handler has started another run, for the task is not at rest then.
    if (!run_) settled();
    events().fire(Events::OnEnd);
}

HRESULT DiscTask::GetChangedTexts(IChangedTextsQv::Texts* changed) {
    const recorder::ChangedTexts found = qv(library::changedCdTexts, discWithTexts());
    *changed = {found.unwritable, found.shortened, found.respelled, found.spelling};
    return S_OK;
}

HRESULT DiscTask::get_DiscFate(DiscFate* fate) {
    using enum recorder::DiscFate;
    *fate = fate_ == unchanged                ? DiscFate::unchanged
            : fate_ == erasing && hadContent_ ? DiscFate::erasing
            : fate_ == erased                 ? DiscFate::blank
            : fate_ == complete               ? DiscFate::complete
                                              : DiscFate::begun;
    return S_OK;
}

HRESULT DiscTask::get_AwaitedFile(std::u16string* path) {
    *path = !run_                                ? awaitedBesideRuns()
            : run_->job && run_->awaited.empty() ? run_->job->GetStatus().awaited
                                                 : run_->awaited;
    return S_OK;
}

HRESULT DiscTask::GetReport(FailureReport* report) {
    *report = report_;
    return S_OK;
}

HRESULT DiscTask::put_StopQuestion(IStopQuestion* question) {
    stopQuestion_ = question;
    return S_OK;
}

HRESULT DiscTask::Cancel() {
    if (!run_) return S_OK;
    // Only the first request returns true, so repeated calls do not shorten the pause again. The
    // timer already set is not brought forward; the end comes through WatchJob().
    if (run_->stop.request_stop()) run_->pause = kShortestPause;
    if (run_->job) run_->job->Cancel();
    return S_OK;
}

}  // namespace tovan::engine
