#include "plugins/archive/backup/backup_desk.h"

#include "launcher/hubapi/interfaces/passing_question.h"
#include "platform/dialogs/message_box_buttons.h"
#include "platform/system/shown_path.h"
#include "plugins/archive/settings.h"
#include "plugins/archive/texts.h"

namespace tovan::ferrow {
namespace {

constexpr plugin::Setting<LONG> kLastRunTaskID{u"LastRunTaskID", kNoSchedule};

/// Those of the run by hand, beside its source.
const plugin::Setting<std::u16string> kTermsUnderWay{u"TermsUnderWay"};

bool asksFirst(const BackupSchedule& schedule) {
    return schedule.repeat.type != ST_EveryXXMinutes;
}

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
}

// What is due

void BackupDesk::RunNow(BackupSchedule byHand) {
    if (agenda_.running() != kNoSchedule) return;
    byHand_ = std::move(byHand);
    agenda_.want(kManualRun);
    goOn();
}

void BackupDesk::RunScheduled(LONG id) {
    if (id < 0 || !schedules_.GetScheduler()) return;
    agenda_.want(id);
    goOn();
}

void BackupDesk::RunDue(LONG id) {
    const auto schedule = schedules_.find(id);
    if (!schedule) return;
    agenda_.fallDue(id, asksFirst(*schedule));
    goOn();
}

void BackupDesk::goOn() {
    noteDue();
    later_.post([this] { takeNext(); });
}

void BackupDesk::takeNext() {
    if (const auto step = agenda_.takeNext()) step->asksFirst ? ask(step->id) : start(*step);
}

void BackupDesk::ask(LONG id) {
    const auto schedule = schedules_.find(id);
    if (!schedule) {
        agenda_.drop(id);
        return goOn();
    }
    const std::weak_ptr alive = alive_;
    const auto matters = [=, this] { return !alive.expired() && agenda_.isAskingAbout(id); };
    if (const auto question = ComPtr(&host_.dialogs()).query<IHubPassingQuestion>())
        question->AskWhile(matters);
    const int answer = host_.messageBox(
        host_.ownText(text::kAskRunSchedule, schedule->name), MB_YESNO | kEnterAgrees,
        {host_.ownText(text::kVerbBackUpNow), host_.ownText(text::kVerbSkip)});
    if (!matters()) return;
    if (answer == IDCANCEL) {
        // Who closes the launcher gives no answer. It may stay open after all.
        agenda_.postpone();
        return host_.set(TPBT_FlashTask, true);
    }
    answer == IDYES ? agenda_.want(id) : agenda_.drop(id);
    goOn();
}

// A run

void BackupDesk::start(const BackupAgenda::Step& step) {
    const auto job = step.id == kManualRun ? byHand_ : schedules_.find(step.id);
    if (!job) {
        agenda_.drop(step.id);
        return goOn();
    }
    host_.panes().hide();
    if (job->id == kManualRun) noteRunByHand(true);
    run_.emplace(host_, *job, step.asker,
                 BackupRun::Hooks{.setRunState =
                                      [this](bool running) {
                                          host_.set(TPBT_Running, running);
                                          stateChanged_();
                                      },
                                  .made =
                                      [this, id = job->id](LONG leftOut) {
                                          if (id != kManualRun) schedules_.noteMade(id, leftOut);
                                      },
                                  .succeeded = [this](auto& pane) { OnSuccess(pane); },
                                  .failed = [this](auto& failure) { OnFailure(failure); },
                                  .ended = [this] { OnRunEnded(); }});
    run_->begin();
}

void BackupDesk::OnSuccess(plugin::Completion& pane) {
    if (run_->isUnattended()) return news_.takeBackFailure(run_->job().id);
    pane.text = ofJob(pane.text);
    news_.tell(BackupNews::Success{run_->job().id, pane});
    host_.panes().takeBackNews();
    pane = *news_.successes();
}

void BackupDesk::OnFailure(plugin::Failure& failure) {
    news_.tell(BackupNews::Failure{run_->job().id, ofJob(failure.text)});
    host_.panes().takeBackNews();
    failure.text = news_.failures()->text;
    if (run_->job().id == kManualRun) return;
    if (!run_->isMade()) schedules_.noteFailed(run_->job().id);
    host_.set(TPBT_FlashTask, true);
}

void BackupDesk::OnRunEnded() {
    noteLastRun();
    if (run_->job().id == kManualRun) noteRunByHand(false);
    agenda_.end(run_->hasFailed(), run_->isUnattended());
    if (!run_->hasFailed()) showNews();
    goOn();
}

std::u16string BackupDesk::ofJob(const std::u16string& text) const {
    const BackupSchedule& job = run_->job();
    return job.id == kManualRun ? text : host_.ownText(text::kOfSchedule, job.name, text);
}

// What there is to read

void BackupDesk::showNews() const {
    if (isRunning() || host_.panes().showsComplete()) return;
    host_.panes().takeBackNews();
    if (const auto failures = news_.failures())
        host_.panes().showError(*failures);
    else if (const auto successes = news_.successes())
        host_.panes().showComplete(*successes);
}

void BackupDesk::done() {
    news_.takeSuccesses();
    if (isRunning()) return;
    host_.panes().hide();
    showNews();
}

std::vector<LONG> BackupDesk::takeFailures() {
    const std::vector<LONG> told = news_.takeFailures();
    if (std::ranges::count(told, kManualRun)) noteRunByHand(false);
    agenda_.forgetFailed();
    noteDue();
    host_.set(TPBT_FlashTask, false);
    return told;
}

void BackupDesk::dismissError() {
    takeFailures();
    if (isRunning()) return;
    host_.panes().hide();
    showNews();
}

std::optional<BackupRecord> BackupDesk::retry() {
    const auto retried = news_.retried();
    const std::vector<LONG> told = takeFailures();
    if (!isRunning()) host_.panes().hide();
    if (retried) agenda_.want(*retried);
    // The pane has told of them all.
    for (const LONG id : told) {
        if (id != kManualRun && id != retried) RunDue(id);
    }
    goOn();
    if (retried != kManualRun) return {};
    return byHand_->record;
}

// For the next start

void BackupDesk::noteDue() const {
    const std::u16string due = agenda_.text();
    if (due != host_.get(setting::kDueSchedules)) host_.set(setting::kDueSchedules, due);
}

void BackupDesk::noteRunByHand(bool isUnfinished) const {
    if (isUnfinished) writeBegunRun(byHand_->record);
    host_.set(kTermsUnderWay, isUnfinished ? byHand_->terms.text() : u"");
    host_.set(setting::kRunUnderWay, isUnfinished ? byHand_->record.source : u"");
}

void BackupDesk::noteLastRun() const {
    const LONG id = run_->job().id;
    host_.set(kLastRunTaskID, id);
    if (id == kManualRun && host_.get(setting::kRememberSelections)) writeLastRun(byHand_->record);
}

LONG BackupDesk::lastRunId() const {
    return host_.get(kLastRunTaskID);
}

}  // namespace tovan::ferrow
