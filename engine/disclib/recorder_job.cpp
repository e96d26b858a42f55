#include "engine/disclib/recorder_job.h"

#include "engine/disclib/disc_kinds.h"
#include "engine/disclib/log.h"
#include "outside/recorder/go_ahead.h"
#include "outside/recorder/qv_library.h"
#include "platform/base/format.h"
#include "platform/base/text.h"
#include "platform/base/time.h"
#include "platform/system/paths.h"

namespace tovan::engine {
namespace {

using recorder::Result;
using recorder::Stage;

/// What ending a disc takes beyond writing its blocks.
int secondsToEnd(recorder::Family family) {
    return family == recorder::Family::cd ? 20 : 30;
}

constexpr std::pair<Stage, JobPhase> kPhases[] = {
    {Stage::preparing, JobPhase::leadIn},
    {Stage::writing, JobPhase::writing},
    {Stage::closing, JobPhase::leadOut},
};

JobPhase phaseOf(Stage stage) {
    for (const auto& [known, phase] : kPhases) {
        if (known == stage) return phase;
    }
    return JobPhase::none;
}

/// Whether its blocks tell how far it is. Nobody sees into a drive that prepares or ends a disc.
bool isCounted(Stage stage) {
    return stage == Stage::reading || stage == Stage::writing || stage == Stage::verifying;
}

using Step = FailureReport::Step;

constexpr struct {
    Stage stage;
    Step step;
    std::u16string_view word;
} kSteps[] = {
    {Stage::preparing, Step::preparing, u"preparing"},
    {Stage::waiting, Step::preparing, u"waiting for another drive"},
    {Stage::erasing, Step::erasing, u"erasing"},
    {Stage::reading, Step::reading, u"reading"},
    {Stage::writing, Step::writing, u"writing"},
    {Stage::closing, Step::closing, u"closing"},
    {Stage::verifying, Step::verifying, u"verifying"},
};

const auto& stepOf(Stage stage) {
    const auto* const found =
        std::ranges::find(kSteps, stage, [](const auto& each) { return each.stage; });
    return found == std::end(kSteps) ? kSteps[0] : *found;
}

constexpr std::pair<Operation, std::u16string_view> kOperationWords[] = {
    {Operation::test, u"Testing"},
    {Operation::write, u"Writing"},
    {Operation::verify, u"Verifying"},
    {Operation::read, u"Reading"},
};

/// What begins, and with which drives and discs.
std::u16string beginning(Operation operation, const std::vector<std::shared_ptr<Drive>>& drives) {
    std::u16string text;
    for (const auto& [known, word] : kOperationWords) {
        if (known == operation) text = word;
    }
    for (const auto& drive : drives) {
        const recorder::UnitIdentity& name = drive->GetIdentityStrings();
        text += format(u"; %s %s %s %s", drive->path(), name.vendor, name.model, name.revision);
    }
    return text;
}

/// No drive is to blame for what the computer's own disks do not take.
bool isOfComputer(Result result) {
    return result == Result::diskFull || result == Result::fileFailed;
}

/// Reading and writing go on side by side, and the failure knows which of them it was.
const auto& failedStep(const recorder::JobState& state, Result result) {
    if (state.whileReading)
        return stepOf(state.stage == Stage::writing ? Stage::reading : state.stage);
    const bool isOfNewFile =
        isOfComputer(result) || isOfFolder(troubleOf(QvResultToHResult(result)));
    return stepOf(isOfNewFile ? Stage::writing : state.stage);
}

/// A drive gives out no block of a protected film without its key.
bool isScrambled(const recorder::Sense& sense) {
    constexpr std::uint8_t kCopyProtectionFailure = 0x6F;
    return sense.asc == kCopyProtectionFailure;
}

}  // namespace

RecorderJob::~RecorderJob() {
    end();
}

HRESULT RecorderJob::Start(Operation operation) {
    if (job_ != recorder::Job::none) return task_error::busy;
    status_ = {.items = status_.items};
    error_ = {};
    changedFiles_.clear();
    started_ = GetTickCount();
    pace_ = {};
    stop_ = std::stop_source();
    writeLog(beginning(operation, drives_));
    Result result = qv(library::openJob, job_);
    if (result == Result::done && mayChangeDisc_) result = qv(library::askFirst, job_);
    if (result == Result::done) result = begin(job_, operation);
    if (result != Result::done) {
        end();
        error_.result = QvResultToHResult(result);
        error_.report.why = result;
        writeLog(
            format(u"Not begun: %s (%X)", fromUtf8(recorder::describe(result)), error_.result));
        // That is told like any other end.
        return result == Result::cancelled ? S_OK : error_.result;
    }
    for (const auto& drive : drives_) {
        drive->setBusy(true);
        drive->LockTray(true);
    }
    return S_OK;
}

HRESULT RecorderJob::Poll() {
    if (job_ == recorder::Job::none) return error_.result;
    // First, so that whoever is told how far it is offers no stop that comes too late.
    const bool isHeld =
        mayChangeDisc_ && qv(library::goAhead, job_, mayChangeDisc_) == Result::later;
    recorder::JobState state;
    const Result result = qv(library::jobState, job_, recorder::JobRequest::status, state);
    status_.fate = state.fate;
    // What it takes counts from its turn on.
    if (state.stage == Stage::waiting || isHeld) {
        started_ = GetTickCount();
        pace_ = {};
    }
    status_.duration = static_cast<int>((GetTickCount() - started_) / 1000);
    std::optional<Done> done;
    if (isCounted(state.stage)) done = {state.done, state.total, static_cast<int>(state.stage)};
    pace_.update(done, status_.duration);
    if (state.total > 0) status_.total = state.total;
    // Nobody can tell how far the end of a recording is, only that all blocks are written.
    status_.current = state.stage == Stage::closing ? status_.total : state.done;
    status_.blocksPerSecond = static_cast<int>(state.blocksPerSecond);
    status_.item = state.item;
    status_.path = state.path;
    status_.awaited = state.awaited;
    if (state.stage == Stage::waiting)
        status_.phase = JobPhase::waiting;
    else
        OnProgress(state, pace_.worked());
    if (pace_.standsStill()) status_.timeLeft = 0;
    status_.isStalled = pace_.isStalled() && status_.awaited.empty();
    if (result == Result::running) return kJobRunning;
    if (result == Result::done) qv(library::changedFiles, job_, changedFiles_);
    end();
    CollectErrorInfo(state, result);
    return error_.result;
}

void RecorderJob::CollectErrorInfo(const recorder::JobState& state, Result result) {
    error_ = {isScrambled(state.sense) ? task_error::protectedDisc : QvResultToHResult(result),
              state.sense, state.whileReading, state.path.empty() ? status_.path : state.path,
              reportOf(state, result)};
    if (error_.result == kJobCancelled)
        writeLog(u"Cancelled");
    else if (FAILED(error_.result))
        logFailure(state, result);
    else
        writeLog(u"Done");
}

FailureReport RecorderJob::reportOf(const recorder::JobState& state, Result result) const {
    FailureReport report{.step = failedStep(state, result).step,
                         .why = result,
                         .command = state.sense.command,
                         .sense = state.sense.key,
                         .asc = state.sense.asc,
                         .ascq = state.sense.ascq};
    // Reading is ahead of writing, so nobody knows at which block it has failed.
    const bool isAhead = state.whileReading && state.stage == Stage::writing;
    // An erase counts in thousandths.
    if (!isAhead && state.stage != Stage::erasing)
        std::tie(report.block, report.blocks) = std::pair(state.done, state.total);
    if (isOfFolder(troubleOf(QvResultToHResult(result))))
        report.folder = state.path;
    else if (!isOfComputer(result))
        blameDriveOrFile(state, report);
    const bool isOwn = state.reason != recorder::describe(result);
    if (isOwn && fromHostPath(state.reason) != state.path)
        report.technical = fromUtf8(state.reason);
    return report;
}

void RecorderJob::blameDriveOrFile(const recorder::JobState& state, FailureReport& report) const {
    // Verifying reads the disc that was written.
    const bool isSource = state.whileReading && state.stage != Stage::verifying;
    // The file at work is to blame only if it could not be read.
    if (isSource && state.sense == recorder::Sense()) report.file = state.path;
    // Of two drives, the second is read from.
    if (report.file.empty() && !drives_.empty())
        report.drive = (isSource ? drives_.back() : drives_.front())->name();
}

/// Who reads it has neither the machine nor the disc.
void RecorderJob::logFailure(const recorder::JobState& state, Result result) const {
    std::u16string text =
        format(u"Failed while %s, at block %u of %u: %s", failedStep(state, result).word,
               state.done, state.total, fromUtf8(state.reason));
    if (!state.path.empty()) text += u". File: " + state.path;
    const recorder::Sense& sense = state.sense;
    if (sense != recorder::Sense())
        text += format(u". The drive said %X/%02X/%02X to command %02X", sense.key, sense.asc,
                       sense.ascq, sense.command);
    writeLog(text + format(u" (%X)", error_.result));
}

void RecorderJob::Cancel() {
    stop_.request_stop();
    recorder::JobState state;
    if (job_ != recorder::Job::none) {
        qv(library::jobState, job_, recorder::JobRequest::cancel, state);
    }
}

void RecorderJob::countBytesOf(const recorder::Disc& original) {
    if (const std::uint32_t blocks = original.used())
        status_.bytesPerBlock = static_cast<std::uint32_t>(original.usedBytes() / blocks);
}

void RecorderJob::end() {
    if (job_ == recorder::Job::none) return;
    qv(library::closeJob, job_);
    job_ = recorder::Job::none;
    for (const auto& drive : drives_) drive->setBusy(false);
}

void RecorderJob::OnProgress(const recorder::JobState&, int) {
    status_.timeLeft = pace_.secondsLeft();
    if (status_.total > 0) status_.percent = status_.percentDone();
}

std::int32_t WriteSettings::speedOf(recorder::Family family) const {
    switch (family) {
        case recorder::Family::cd:
            return speedOfCd;
        case recorder::Family::dvd:
            return speedOfDvd;
        case recorder::Family::bluRay:
            return speedOfBluRay;
        case recorder::Family::hdDvd:
            return speedOfHdDvd;
        case recorder::Family::none:
            break;
    }
    return recorder::kFullSpeed;
}

ToDiscJob::ToDiscJob(std::shared_ptr<Drive> target, const WriteSettings& settings,
                     std::shared_ptr<Drive> source)
    : RecorderJob(source ? std::vector{target, source} : std::vector{target}),
      target_(std::move(target)),
      settings_(settings) {}

void ToDiscJob::eraseFirst(std::uint64_t reading, bool quick) {
    erases_ = {.disc = {}, .reading = reading, .quick = quick};
}

Result ToDiscJob::begin(recorder::Job job, Operation operation) {
    const auto disc = target_->GetDisc(stopToken());
    // While the disc started up. Once the library has begun, it may be too late for the disc.
    if (stopToken().stop_requested()) return Result::cancelled;
    // It was there when the task began.
    if (!disc) return Result::discGone;
    disc_ = *disc;
    writeLog(format(u"Disc: %s %s, %u of %u blocks free", GetMediaTypeName(disc_),
                    disc_.manufacturer, disc_.free, disc_.capacity));
    if (erases_) {
        writeLog(u"It is erased first");
        eraseProgress_ = EraseProgress(disc_, erases_->quick, target_->GetMediumSpeed());
        erases_->disc = std::exchange(disc_, recorder::onceErased(disc_));
    }
    const recorder::WriteOptions options = BuildWriteFlags(operation);
    PrepareProgress(options);
    return operation == Operation::verify ? verify(job, options) : change(job, options);
}

/// The library knows what it has written, so nobody needs the original any more.
Result ToDiscJob::verify(recorder::Job job, const recorder::WriteOptions& options) {
    countBytesOf(disc_);
    return qv(library::record, job, target_->unit(), recorder::Catalog::none,
              recorder::DataOptions(), options);
}

void ToDiscJob::PrepareProgress(const recorder::WriteOptions& options) {
    const int fastest = target_->GetMediumSpeed();
    const bool isLimited = options.speed != recorder::kFullSpeed;
    status_.targetSpeed = isLimited && fastest ? std::min(options.speed, fastest) : fastest;
    status_.singleSpeed = blocksPerSecond(disc_.family());
    progress_ = WriteProgress(status_.targetSpeed * status_.singleSpeed / 100,
                              secondsToEnd(disc_.family()));
}

recorder::WriteOptions ToDiscJob::BuildWriteFlags(Operation operation) const {
    std::uint32_t flags = settings_.closesDisc ? recorder::kCloseDisc : recorder::kLeaveOpen;
    flags |= settings_.trackAtOnce ? recorder::kTrackAtOnce : recorder::kDiscAtOnce;
    if (settings_.survivesUnderruns) flags |= recorder::kSurviveUnderruns;
    if (settings_.fastBluRay) flags |= recorder::kFastBluRay;
    if (operation == Operation::test || settings_.testOnly) flags |= recorder::kTestOnly;
    if (operation == Operation::verify) flags |= recorder::kVerify | recorder::kVerifyData;
    return {.flags = flags,
            .speed = settings_.speedOf(disc_.family()),
            .overburn = disc_.family() == recorder::Family::cd ? settings_.overburn : 0,
            .fifoBytes = settings_.fifoBytes,
            .erases = erases_};
}

/// False as long as nothing is erased. The recording counts anew once the disc is prepared.
bool ToDiscJob::followErase(const recorder::JobState& state, int now) {
    if (state.stage != Stage::erasing && status_.phase == JobPhase::erasing) {
        status_.percent = 0;
        begun_ = now;
    }
    if (!erases_ || state.stage != Stage::erasing) return false;
    eraseProgress_.update(state.done, now, status_);
    // None of its blocks count yet.
    status_.current = status_.total = 0;
    return true;
}

void ToDiscJob::OnProgress(const recorder::JobState& state, int now) {
    if (followErase(state, now)) return;
    now -= begun_;
    // An image grows as fast as the disk writes, whatever the drive is called, and has no lead-out.
    if (target_->isSimulated()) {
        status_.phase = phaseOf(state.stage);
        return RecorderJob::OnProgress(state, now);
    }
    switch (state.stage) {
        case Stage::preparing:
            progress_.update(0, 0, 0, status_);
            break;
        case Stage::erasing:
            // A new disc is formatted first, and none of the recording's blocks counted.
            status_.current = status_.total = 0;
            progress_.update(0, 0, now, status_);
            status_.phase = JobPhase::erasing;
            break;
        case Stage::writing:
        case Stage::closing:
            progress_.update(status_.current, status_.total, now, status_);
            break;
        case Stage::withdrawing:
            if (status_.phase != JobPhase::withdrawing)
                eraseProgress_ = EraseProgress(disc_, true, status_.targetSpeed);
            eraseProgress_.update(state.done, now, status_);
            status_.current = status_.total = 0;
            status_.phase = JobPhase::withdrawing;
            break;
        default:
            RecorderJob::OnProgress(state, now);
    }
}

}  // namespace tovan::engine
