#include "plugins/archive/backup/backup_desk.h"

#include "launcher/hubapi/interfaces/added_properties.h"
#include "launcher/hubapi/interfaces/passing_question.h"
#include "platform/base/text.h"
#include "platform/base/time.h"
#include "platform/dialogs/message_box_buttons.h"
#include "platform/dialogs/modal_run.h"
#include "platform/system/shown_path.h"
#include "platform/window/input.h"
#include "plugins/archive/settings.h"
#include "plugins/archive/texts.h"
#include "plugins/framework/places.h"

namespace tovan::ferrow {
namespace {

constexpr plugin::PluginSetting<LONG> kLastRunTaskID{u"LastRunTaskID", kNoSchedule};

/// Those of the run by hand, beside its source.
const plugin::PluginSetting<std::u16string> kTermsUnderWay{u"TermsUnderWay"};

/// Whatever moves less often waits for somebody or something.
constexpr DWORD kStandstill = 120'000;
/// Whose mouse has rested for so long is gone, or has nothing to do there.
constexpr DWORD kRest = 60'000;
/// Who is asked whether the program may end may also say no.
constexpr DWORD kDecidingToStay = 3'000;

}  // namespace

BackupDesk::BackupDesk(const plugin::TaskHost& host, std::function<void()> stateChanged)
    : host_(host), stateChanged_(std::move(stateChanged)), schedules_(host) {
    if (const std::u16string source = host.get(setting::kRunUnderWay); !source.empty()) {
        plugin::Failure failure{host.ownText(text::kInterrupted, shownPath(source))};
        BackupSchedule interrupted{.id = kManualRun};
        if (const auto record = readBegunRun(); record && record->source == source) {
            const auto terms = BackupTerms::fromText(host.get(kTermsUnderWay));
            interrupted.record = *record;
            interrupted.terms = terms.value_or(BackupTerms::now(host, record->types));
            failure.buttons = plugin::Failure::kMayRetry;
        }
        interrupted_ = {.backup = std::move(interrupted), .page = std::move(failure)};
    }
    host.set(kTellsWhenCutOff, true);
    for (const LONG id : BackupAgenda::idsIn(host.get(setting::kDueSchedules))) RunDue(id);
    noteDue();
}

// What is due

void BackupDesk::RunNow(BackupSchedule byHand) {
    byHand_.push_back(std::move(byHand));
    noteRunByHand(&byHand_.front());
    if (!agenda_.isBegun(kManualRun)) agenda_.want(kManualRun);
    goOn();
}

void BackupDesk::RunScheduled(LONG id) {
    if (id < 0 || !schedules_.GetScheduler()) return;
    const auto run = std::ranges::find_if(
        runs_, [id](const Slot& each) { return goesOn(each) && each->job().id == id; });
    if (run != runs_.end()) {
        (*run)->attend();
        return bringForward(run);
    }
    agenda_.want(id);
    goOn();
}

void BackupDesk::RunDue(LONG id) {
    const auto schedule = schedules_.find(id);
    if (!schedule) return;
    agenda_.fallDue(id, schedule->asksFirst());
    goOn();
}

void BackupDesk::goOn() {
    noteDue();
    later_.post([this] { takeNext(); });
}

void BackupDesk::setInSight(bool isInSight) {
    isInSight_ = isInSight;
    if (isInSight && interrupted_) {
        news_.tell(*std::exchange(interrupted_, std::nullopt));
        later_.post([this] { showNews(); });
    }
    if (isInSight) return goOn();
    // Who waits for the disks of one has the panes.
    if (!hold_) showFailuresFirst();
}

void BackupDesk::forgetDeleted() {
    for (const LONG id : BackupAgenda::idsIn(agenda_.text())) {
        if (!agenda_.isRunning(id) && !schedules_.find(id)) agenda_.drop(id);
    }
    for (Slot& run : runs_) {
        if (goesOn(run) && isDeleted(run->job())) run->stop();
    }
    news_.forgetFailures([this](const BackupSchedule& backup) { return isDeleted(backup); });
    noteDue();
}

bool BackupDesk::isDeleted(const BackupSchedule& job) const {
    return job.id >= 0 && !schedules_.find(job.id);
}

void BackupDesk::hold(std::optional<BackupSchedule> asked) {
    hold_ = {GetTickCount(), std::move(asked)};
    if (hold_->asked && hold_->asked->id == kManualRun) noteRunByHand(&*hold_->asked);
    noteDue();
}

void BackupDesk::release() {
    const auto held = std::exchange(hold_, std::nullopt);
    const bool wasByHand = held && held->asked && held->asked->id == kManualRun;
    if (wasByHand && !agenda_.isBegun(kManualRun)) noteRunByHand(nullptr);
    goOn();
}

void BackupDesk::takeNext() {
    const bool isEnding = host_.get(kProgramEnds);
    const auto step = agenda_.takeNext({.isHeld = hold_.has_value(),
                                        .isEnding = isEnding,
                                        .isStandstill = isStandstill(),
                                        .lacksDrive = [this](LONG id) { return lacksDrive(id); }});
    watch(isEnding ? kDecidingToStay : kStandstill);
    if (step)
        step->asksFirst ? ask(step->id) : start(*step);
    else if (agenda_.isAwaited() && !hold_ && !frontRun())
        bringForward();
}

bool BackupDesk::isStandstill() const {
    const auto isLongAgo = [now = GetTickCount()](DWORD time) { return now - time >= kStandstill; };
    const auto stands = [&](const Slot& run) {
        return !goesOn(run) || isLongAgo(run->recorder().movedAt());
    };
    return (!hold_ || isLongAgo(hold_->since)) && std::ranges::all_of(runs_, stands);
}

bool BackupDesk::lacksDrive(LONG id) const {
    const auto job = jobOf(id);
    return job && plugin::IsOpticalDrive(job->record.destination) &&
           std::ranges::any_of(runs_, [&](const Slot& run) {
               return goesOn(run) &&
                      equalIgnoringCase(run->job().record.destination, job->record.destination);
           });
}

std::optional<BackupSchedule> BackupDesk::jobOf(LONG id) const {
    if (id != kManualRun) return schedules_.find(id);
    return byHand_.empty() ? std::nullopt : std::optional(byHand_.front());
}

void BackupDesk::watch(DWORD pause) {
    if (isWatching_ || !agenda_.isAnyWaiting()) return;
    isWatching_ = true;
    later_.later(pause, [this] {
        isWatching_ = false;
        takeNext();
    });
}

void BackupDesk::ask(LONG id) {
    const auto schedule = schedules_.find(id);
    if (!schedule) {
        agenda_.drop(id);
        return goOn();
    }
    const auto matters = [=, this] { return agenda_.isAskingAbout(id); };
    if (const auto question = ComPtr(&host_.dialogs()).query<IHubPassingQuestion>())
        question->AskWhile(matters);
    const int answer = host_.messageBox(
        host_.ownText(text::kAskRunSchedule, schedule->name), MB_YESNO | kEnterAgrees,
        {host_.ownText(text::kVerbBackUpNow), host_.ownText(text::kVerbSkip)});
    if (!matters()) return;
    if (answer == IDCANCEL) {
        // Who closes the launcher gives no answer. It may stay open after all.
        agenda_.postpone();
        return noteDue();
    }
    answer == IDYES ? agenda_.want(id) : agenda_.drop(id);
    goOn();
}

// A run

void BackupDesk::start(const BackupAgenda::Step& step) {
    const auto job = jobOf(step.id);
    if (!job) {
        agenda_.drop(step.id);
        return goOn();
    }
    if (job->id == kManualRun) noteRunByHand(&*job);
    begin(*job, BackupRun::isUnattended(*job, step.asker));
}

void BackupDesk::begin(const BackupSchedule& job, bool isUnattended) {
    using enum BackupRun::Place;
    const bool isAlone = std::ranges::none_of(runs_, goesOn) && !hold_;
    const auto place = !isUnattended || (isAlone && mayShowUnasked()) ? front : behind;
    runs_.remove_if([this](const Slot& run) { return !goesOn(run) && !(run && news_.isOf(*run)); });
    Slot& run = addRun(place);
    run.emplace(
        host_, job, isUnattended, place,
        BackupRun::Hooks{
            .setRunState = [this](bool) { showRunState(); },
            .made =
                [this, &run](LONG leftOut) {
                    schedules_.noteMade(run->job().schedule(), run->job().record, leftOut);
                },
            .succeeded = [this, &run](const auto& pane) { OnSuccess(*run, pane); },
            .failed = [this, &run](const auto& failure) { OnFailure(*run, failure); },
            .ended = [this, &run] { OnRunEnded(*run); },
            .whoWaitsFor = [this, &run](const auto& place) { return describeWaiting(*run, place); },
        });
    // What an unattended one finds may be in the middle of being read.
    if (!isUnattended) {
        news_.putBack(false);
        host_.panes().hide();
    }
    run->begin();
}

/// A click that was meant for the form would be lost, and news unread.
bool BackupDesk::mayShowUnasked() const {
    return !isInSight_ && !host_.panes().showsComplete() && !host_.panes().showsError();
}

BackupDesk::Slot& BackupDesk::addRun(BackupRun::Place place) {
    if (place == BackupRun::Place::behind) return runs_.emplace_back();
    if (!runs_.empty()) runs_.front()->moveTo(BackupRun::Place::behind);
    return runs_.emplace_front();
}

void BackupDesk::showRunState() const {
    host_.set(TPBT_Running, std::ranges::any_of(runs_, [](const Slot& run) {
                  return goesOn(run) && (run->isInFront() || !run->isUnattended());
              }));
    showKindOfDestination();
    stateChanged_();
}

std::vector<LONG> BackupDesk::running() const {
    std::vector<LONG> ids;
    for (const Slot& run : runs_) {
        if (goesOn(run)) ids.push_back(run->job().id);
    }
    return ids;
}

void BackupDesk::showKindOfDestination() const {
    const bool isChosenOnDisc = plugin::IsOpticalDrive(host_.get(TPST_CurrentPath));
    const BackupRun* const run = frontRun();
    const bool isOnDisc =
        run ? plugin::IsOpticalDrive(run->job().record.destination) : isChosenOnDisc;
    host_.set(TPLT_CustomBitbudgetIcon, isOnDisc ? BBIT_Normal : BBIT_HardDrive);
    host_.set(TPLT_BitbudgetStyle, isOnDisc == isChosenOnDisc ? BBST_DataNoAppend : BBST_Custom);
}

const BackupRun* BackupDesk::frontRun() const {
    const auto run = std::ranges::find_if(
        runs_, [](const Slot& each) { return goesOn(each) && each->isInFront(); });
    return run == runs_.end() ? nullptr : &**run;
}

const BackupRun* BackupDesk::shownRun() const {
    return frontRun() ? frontRun() : news_.shownRun();
}

// How it ends. One that has the panes, and that somebody waits for, shows its page by itself.

void BackupDesk::OnSuccess(const BackupRun& run, const plugin::Completion& pane) {
    schedules_.noteResult(run.job(), pane.text);
    if (run.isUnattended()) return news_.takeBackFailure(run.job());
    news_.tell({.backup = run.job(), .page = pane, .run = &run, .isShown = run.isInFront()});
    if (run.isInFront()) mouseAtPage_ = GetCursorPos();
}

void BackupDesk::OnFailure(const BackupRun& run, const plugin::Failure& failure) {
    if (isDeleted(run.job())) return;
    BackupNews::Result result{.backup = run.job(),
                              .page = failure,
                              .cause = run.silentPlace(),
                              .run = &run,
                              .isShown = run.isInFront() && !run.isUnattended()};
    if (!run.isMade()) schedules_.noteFailed(run.job().schedule(), run.job().record);
    schedules_.noteResult(run.job(), failure.text);
    // Who has read it would lose the page to it every few minutes. The list of schedules has it.
    if (!run.isUnattended() || !news_.isKnown(result)) news_.tell(std::move(result));
    if (!run.silentPlace().empty()) failThoseThatWaitFor(run.silentPlace());
}

void BackupDesk::OnRunEnded(const BackupRun& run) {
    const BackupSchedule& job = run.job();
    if (!run.hasFailed()) giveUpOn(run.silentPlace());
    if (!run.isUnattended() || !frontRun()) noteLastRun(job);
    agenda_.end(job.id, run.hasFailed());
    if (job.id == kManualRun) {
        byHand_.pop_front();
        noteRunByHand(byHand_.empty() ? nullptr : &byHand_.front());
        if (!byHand_.empty()) agenda_.want(kManualRun);
    }
    // Where its progress was, its user sees how it ends, whatever else has happened.
    if (run.isInFront()) showNews();
    showFailuresAtRest();
    goOn();
}

void BackupDesk::giveUpOn(std::u16string_view place) {
    for (const BackupSchedule& job : waitingFor(place)) agenda_.drop(job.id);
}

void BackupDesk::failThoseThatWaitFor(std::u16string_view place) {
    for (const BackupSchedule& job : waitingFor(place)) {
        agenda_.fail(job.id);
        schedules_.noteFailed(job.id, job.record);
        const std::u16string why = host_.ownText(text::kFolderSilent, shownPath(place));
        news_.tell(
            {.backup = job,
             .page = plugin::Failure{phrasedFor(job, host_, why), plugin::Failure::kMayRetry},
             .cause = std::u16string(place)});
    }
}

std::vector<BackupSchedule> BackupDesk::waitingFor(std::u16string_view place) const {
    std::vector<BackupSchedule> waiting;
    for (const LONG id : agenda_.ready()) {
        auto job = schedules_.find(id);
        if (job &&
            (isOnDiskOf(job->record.source, place) || isOnDiskOf(job->record.destination, place)))
            waiting.push_back(std::move(*job));
    }
    return waiting;
}

std::u16string BackupDesk::describeWaiting(const BackupRun& run, std::u16string_view place) const {
    std::vector<std::u16string> names{run.job().name};
    for (const BackupSchedule& job : waitingFor(place)) names.push_back(job.name);
    const std::u16string all = joined(names, u", ");
    return all.empty() ? all : host_.ownText(text::kWaitingBackups, all);
}

// What there is to read

void BackupDesk::showNews() {
    if (frontRun() || news_.isUp()) return;
    host_.panes().takeBackNews();
    const auto page = news_.turnPage();
    if (!page) {
        host_.panes().hide();
        return bringForward();
    }
    if (const auto* const failure = std::get_if<plugin::Failure>(&*page))
        host_.panes().showError(*failure);
    else
        host_.panes().showComplete(std::get<plugin::Completion>(*page));
    mouseAtPage_ = GetCursorPos();
}

void BackupDesk::bringForward() {
    const auto run = std::ranges::find_if(runs_, [this](const Slot& each) {
        return goesOn(each) && (!each->isUnattended() || agenda_.isAwaited() || !isInSight_);
    });
    if (run != runs_.end()) bringForward(run);
}

void BackupDesk::bringForward(std::list<Slot>::iterator run) {
    runs_.splice(runs_.begin(), runs_, run);
    (*run)->moveTo(BackupRun::Place::front);
    showRunState();
}

void BackupDesk::showFailuresFirst() {
    if (!frontRun() && news_.hidesFailure()) news_.putBack(GetCursorPos() != mouseAtPage_);
    showNews();
}

void BackupDesk::showFailuresAtRest() {
    const auto isSomebodyThere = [this] { return isInSight_ && GetForegroundWindow(); };
    later_.later(isSomebodyThere() ? kRest : 0, [=, this, before = GetCursorPos()] {
        if (!waitForUser()) return;
        isSomebodyThere() && GetCursorPos() != before ? showFailuresAtRest() : showFailuresFirst();
    });
}

std::vector<BackupNews::Result> BackupDesk::takePage() {
    std::vector<BackupNews::Result> read = news_.take();
    std::vector<LONG> ids;
    for (const BackupNews::Result& each : read) ids.push_back(each.backup.id);
    if (std::ranges::count(ids, kManualRun) && byHand_.empty()) noteRunByHand(nullptr);
    agenda_.forgetFailed(ids);
    noteDue();
    host_.panes().hide();
    return read;
}

void BackupDesk::closePage() {
    takePage();
    showNews();
}

std::optional<BackupRecord> BackupDesk::retry() {
    std::optional<BackupRecord> byHand;
    for (const BackupNews::Result& each : takePage()) {
        if (each.backup.id == kManualRun) byHand = each.backup.record;
        repeat(each.backup);
    }
    return byHand;
}

void BackupDesk::repeat(BackupSchedule backup) {
    const auto schedule = schedules_.find(backup.id);
    if (schedule && equalIgnoringCase(schedule->name, backup.name)) return RunScheduled(backup.id);
    // Its schedule may be gone by now, and the id another's.
    backup.id = kManualRun;
    RunNow(std::move(backup));
}

// For the next start

void BackupDesk::noteDue() const {
    std::u16string due = agenda_.text();
    if (hold_ && hold_->asked && hold_->asked->id >= 0) due += format(u"%d,", hold_->asked->id);
    if (due != host_.get(setting::kDueSchedules)) host_.set(setting::kDueSchedules, due);
    host_.set(TPBT_FlashTask, agenda_.isPostponed() || interrupted_);
}

void BackupDesk::noteRunByHand(const BackupSchedule* unfinished) const {
    if (unfinished) writeBegunRun(unfinished->record);
    host_.set(kTermsUnderWay, unfinished ? unfinished->terms.text() : u"");
    host_.set(setting::kRunUnderWay, unfinished ? unfinished->record.source : u"");
}

void BackupDesk::noteLastRun(const BackupSchedule& job) const {
    host_.set(kLastRunTaskID, job.id);
    if (job.id == kManualRun && host_.get(setting::kRememberSelections)) writeLastRun(job.record);
}

LONG BackupDesk::lastRunId() const {
    return host_.get(kLastRunTaskID);
}

}  // namespace tovan::ferrow
