#include "plugins/archive/backup/backup_desk.h"

#include "launcher/hubapi/interfaces/last_word.h"
#include "launcher/hubapi/interfaces/passing_question.h"
#include "platform/base/text.h"
#include "platform/base/time.h"
#include "platform/dialogs/message_box_buttons.h"
#include "platform/dialogs/modal_run.h"
#include "platform/system/shown_path.h"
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
/// For a page that nobody has asked to leave.
constexpr DWORD kReadingTime = 30'000;
/// Who is asked whether the program may end may also say no.
constexpr DWORD kDecidingToStay = 3'000;

}  // namespace

BackupDesk::BackupDesk(const plugin::TaskHost& host, std::function<void()> stateChanged)
    : host_(host), stateChanged_(std::move(stateChanged)), schedules_(host) {
    if (const std::u16string source = host.get(setting::kRunUnderWay); !source.empty()) {
        if (const auto record = readBegunRun(); record && record->source == source) {
            const auto terms = BackupTerms::fromText(host.get(kTermsUnderWay));
            byHand_ = {.id = kManualRun,
                       .record = *record,
                       .terms = terms.value_or(BackupTerms::now(host, record->types))};
        }
        news_.tell(BackupNews::Failure{
            kManualRun, host.ownText(text::kInterrupted, shownPath(source)), byHand_.has_value()});
        later_.post([this] { showNews(); });
    }
    for (const LONG id : BackupAgenda::idsIn(host.get(setting::kDueSchedules))) RunDue(id);
    noteDue();
}

// What is due

void BackupDesk::RunNow(BackupSchedule byHand, LONG savedAs) {
    if (agenda_.isRunning(kManualRun)) return;
    byHand_ = std::move(byHand);
    byHandSavedAs_ = savedAs;
    agenda_.want(kManualRun);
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
    if (isInSight) return goOn();
    // Who waits for the disks of one has the panes.
    if (!hold_) showNews();
}

void BackupDesk::forgetDeleted() {
    for (const LONG id : BackupAgenda::idsIn(agenda_.text())) {
        if (!agenda_.isRunning(id) && !schedules_.find(id)) agenda_.drop(id);
    }
    noteDue();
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
    else if (agenda_.isAwaited() && !hold_ && !isFrontRunning())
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
    const Slot* const last = place == behind && !runs_.empty() ? &runs_.front() : nullptr;
    runs_.remove_if([last](const Slot& run) { return !goesOn(run) && &run != last; });
    Slot& run = addRun(place);
    run.emplace(
        host_, job, isUnattended, place,
        BackupRun::Hooks{
            .setRunState = [this](bool) { showRunState(); },
            .made = [this, &run, id = job.id == kManualRun ? byHandSavedAs_ : job.id](
                        LONG leftOut) { schedules_.noteMade(id, run->job().record, leftOut); },
            .succeeded = [this, &run](auto& pane) { OnSuccess(*run, pane); },
            .failed = [this, &run](auto& failure) { OnFailure(*run, failure); },
            .ended = [this, &run] { OnRunEnded(*run); },
            .whoWaitsFor = [this, &run](const auto& place) { return describeWaiting(*run, place); },
        });
    // What an unattended one finds may be in the middle of being read.
    if (!isUnattended) host_.panes().hide();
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
    const bool isOnDisc = isFrontRunning()
                              ? plugin::IsOpticalDrive(lastRun()->job().record.destination)
                              : isChosenOnDisc;
    host_.set(TPLT_CustomBitbudgetIcon, isOnDisc ? BBIT_Normal : BBIT_HardDrive);
    host_.set(TPLT_BitbudgetStyle, isOnDisc == isChosenOnDisc ? BBST_DataNoAppend : BBST_Custom);
}

void BackupDesk::OnSuccess(const BackupRun& run, plugin::Completion& pane) {
    if (run.isUnattended()) return news_.takeBackFailure(run.job().id);
    news_.tell(BackupNews::Success{run.job().id, pane});
    if (!run.isInFront()) return;
    host_.panes().takeBackNews();
    pane = *news_.successes();
    noteSuccessesShown();
}

void BackupDesk::OnFailure(const BackupRun& run, plugin::Failure& failure) {
    const BackupNews::Failure told{run.job().id, failure.text};
    if (!run.isMade()) schedules_.noteFailed(run.job().id, run.job().record);
    if (!run.silentPlace().empty()) failThoseThatWaitFor(run.silentPlace());
    // Who has read it would lose the page to it every few minutes. The list of schedules has it.
    if (run.isUnattended() && news_.isKnown(told)) return;
    news_.tell(told);
    failure.text = news_.failures()->text;
    if (!run.isInFront() || run.isUnattended() || host_.panes().shows(failure.text)) return;
    host_.panes().takeBackNews();
    news_.noteFailuresShown();
}

void BackupDesk::OnRunEnded(const BackupRun& run) {
    const LONG id = run.job().id;
    if (!run.hasFailed()) giveUpOn(run.silentPlace());
    if (!run.isUnattended() || !isFrontRunning()) noteLastRun(id);
    if (id == kManualRun) noteRunByHand(nullptr);
    agenda_.end(id, run.hasFailed());
    if (run.isUnattended() || !run.isInFront())
        showNewsWhenFree();
    else if (!run.hasFailed())
        showNews();
    goOn();
}

void BackupDesk::giveUpOn(std::u16string_view place) {
    for (const BackupSchedule& job : waitingFor(place)) agenda_.drop(job.id);
}

void BackupDesk::failThoseThatWaitFor(std::u16string_view place) {
    for (const BackupSchedule& job : waitingFor(place)) {
        agenda_.fail(job.id);
        schedules_.noteFailed(job.id, job.record);
        news_.tell(BackupNews::Failure{
            job.id, phrasedFor(job, host_, host_.ownText(text::kFolderSilent, shownPath(place)))});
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
    const auto failures = news_.failures();
    // A backup that is complete says nothing of another that has failed.
    const bool isUp = failures ? host_.panes().shows(failures->text)
                               : host_.panes().showsComplete() && news_.areSuccessesShown();
    if (isFrontRunning() || isUp) return;
    host_.panes().takeBackNews();
    if (failures) {
        news_.noteFailuresShown();
        return host_.panes().showError(*failures);
    }
    if (const auto successes = news_.successes()) {
        noteSuccessesShown();
        return host_.panes().showComplete(*successes);
    }
    host_.panes().hide();
    bringForward();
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

/// Nobody has asked for it just now, and they may be choosing from a list.
void BackupDesk::showNewsWhenFree() {
    later_.post([this] {
        if (!waitForUser()) return;
        if (const DWORD left = readingTime(); left > 0)
            later_.later(left, [this] { showNewsWhenFree(); });
        else
            showNews();
    });
}

void BackupDesk::noteSuccessesShown() {
    news_.noteSuccessesShown();
    successesShownAt_ = GetTickCount();
}

DWORD BackupDesk::readingTime() const {
    const DWORD read = GetTickCount() - successesShownAt_;
    return host_.panes().showsComplete() && read < kReadingTime ? kReadingTime - read : 0;
}

void BackupDesk::done() {
    news_.takeSuccesses();
    if (host_.panes().showsComplete()) host_.panes().hide();
    showNews();
}

std::vector<LONG> BackupDesk::takeFailures() {
    const std::vector<LONG> told = news_.takeFailures();
    if (std::ranges::count(told, kManualRun)) noteRunByHand(nullptr);
    agenda_.forgetFailed(told);
    noteDue();
    if (host_.panes().showsError()) host_.panes().hide();
    return told;
}

void BackupDesk::dismissError() {
    takeFailures();
    showNews();
}

std::optional<BackupRecord> BackupDesk::retry() {
    const std::vector<LONG> retried = news_.retried();
    takeFailures();
    for (const LONG id : retried) agenda_.want(id);
    goOn();
    if (!std::ranges::count(retried, kManualRun)) return {};
    return byHand_->record;
}

// For the next start

void BackupDesk::noteDue() const {
    std::u16string due = agenda_.text();
    if (hold_ && hold_->asked && hold_->asked->id >= 0) due += format(u"%d,", hold_->asked->id);
    if (due != host_.get(setting::kDueSchedules)) host_.set(setting::kDueSchedules, due);
    host_.set(TPBT_FlashTask, agenda_.isPostponed());
}

void BackupDesk::noteRunByHand(const BackupSchedule* unfinished) const {
    if (unfinished) writeBegunRun(unfinished->record);
    host_.set(kTermsUnderWay, unfinished ? unfinished->terms.text() : u"");
    host_.set(setting::kRunUnderWay, unfinished ? unfinished->record.source : u"");
    host_.set(kTellsWhenCutOff, unfinished != nullptr);
}

void BackupDesk::noteLastRun(LONG id) const {
    host_.set(kLastRunTaskID, id);
    if (id == kManualRun && host_.get(setting::kRememberSelections)) writeLastRun(byHand_->record);
}

LONG BackupDesk::lastRunId() const {
    return host_.get(kLastRunTaskID);
}

}  // namespace tovan::ferrow
