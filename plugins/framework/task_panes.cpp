/*
 * Drives the launcher's progress, completion and error panes for a task and its runs. Copies share
 * the panes and the record of what is up, while forRun() gives a copy its own place, step and
 * work. Showing and hiding take effect only for a run in front; one behind merely records its
 * step. A result is filled in and shown before the progress pane goes.
 */
#include "plugins/framework/task_panes.h"

#include "engine/interfaces/failure_report.h"
#include "launcher/hubapi/interfaces/pane_flags.h"
#include "platform/base/com_error.h"
#include "platform/base/format.h"

namespace tovan::plugin {
namespace {

/// What fails before a task has begun has nothing to do with what the task knows of its last run.
bool isAbout(IUnknown* error, HRESULT code) {
    // An error object that offers no report cannot be compared and is accepted. One whose report
    // cannot be got, or has another code, is refused, and tellDetails() falls back on the words
    // for the code.
    const auto known = ComPtr(error).query<IFailureReportQv>();
    FailureReport report;
    return !known || (SUCCEEDED(known->GetReport(&report)) && report.code == code);
}

void putOnPage(const Reports& reports) {
    for (const auto& report : reports) report->PutOnPage();
}

}  // namespace

TaskPanes::TaskPanes(IHubTaskUI& ui) {
    CheckError(ui.get_ProgressPane(&progress_));
    CheckError(ui.get_CompletePane(&complete_));
    CheckError(ui.get_ErrorPane(&error_));
}

TaskPanes TaskPanes::forRun(Place place) const {
    TaskPanes panes(*this);
    panes.run_ = std::make_shared<Run>(place);
    return panes;
}

void TaskPanes::moveTo(Place place) const {
    // Has to come before the place changes, since hide() does nothing for a run that is already
    // behind.
    if (place == Place::behind) hide();
    run_->place = place;
}

void TaskPanes::showProgress(const ProgressText& text, LONG percent, LONG secondsLeft) const {
    // Recorded before the check, so that step() also holds for a run behind. A status "Disc 2:
    // Recording" with the step "Recording" leaves "Recording"; without a step the status is taken.
    run_->step = {text.step.empty() ? text.status : text.step, percent};
    if (!isInFront()) return;
    // Showing the pane begins it anew, so this happens only on a change, and before the values are
    // put.
    if (std::exchange(shown_->pane, Pane::progress) != Pane::progress) progress_->Show(true);
    progress_->put_Title(text.status);
    progress_->put_Status(text.status);
    progress_->put_ExtraProgressInfo(text.details);
    progress_->put_Percent(percent);
    progress_->put_SecondsRemaining(secondsLeft);
}

void TaskPanes::setStopRule(ProgressScreenFlagType rule) const {
    if (!isInFront()) return;
    shown_->stopRule = rule;
    progress_->put_Flags(rule);
}

std::shared_ptr<const void> TaskPanes::keepUp() const {
    struct Work {
        ~Work() {
            if (panes.showsProgress()) panes.hide();
        }
        // This copy shares run_, which is why run_ refers to the work only weakly. A strong
        // pointer there would close a circle, and the destructor would never run.
        const TaskPanes panes;
    };
    // Whoever asks while the work is still held gets the same object, so the pane goes only when
    // the last of them lets go.
    std::shared_ptr<const void> work = run_->work.lock();
    if (!work) run_->work = work = std::make_shared<const Work>(*this);
    return work;
}

void TaskPanes::endStep() const {
    if (!showsProgress()) return;
    progress_->put_Percent(0);
    progress_->put_SecondsRemaining(0);
}

bool TaskPanes::isAborted() const {
    // What is cancelled in the pane concerns the run in front, not this one.
    if (!isInFront()) return false;
    VARIANT_BOOL aborted;
    progress_->get_Aborted(&aborted);
    return aborted;
}

// Replacing all of shown_ also sets the stop rule back to PSFT_Default and forgets the last
// failure's text.
void TaskPanes::showComplete(const Completion& completion) const {
    if (!isInFront()) return;
    hideResult();
    complete_->put_Flags(completion.buttons);
    complete_->put_Text(completion.text);
    *shown_ = {.pane = Pane::complete};
    putOnPage(completion.reports);
    complete_->Show(true);
    progress_->Show(false);
}

void TaskPanes::showError(const Failure& failure) const {
    if (!isInFront()) return;
    // The pane stays as it is, with the buttons and details of the first time; only the reports
    // are put on the page.
    if (shows(failure.text)) return putOnPage(failure.reports);
    hideResult();
    // Comes before the flags, because only this tells whether the details button has anything to
    // show. Without words, kMayRetryWithDetails is reduced to kMayRetry.
    const bool hasDetails = tellDetails(failure);
    error_->put_Flags(hasDetails ? failure.buttons : failure.buttons & ~EFT_ShowAdvanced);
    error_->put_Text(failure.text);
    error_->put_ErrorExplainCode(failure.explainCode);
    *shown_ = {.pane = Pane::error, .failure = failure.text};
    putOnPage(failure.reports);
    error_->Show(true);
    progress_->Show(false);
}

/// False where there are no words for it.
bool TaskPanes::tellDetails(const Failure& failure) const {
    IUnknown* const error = failure.error.get();
    if (error && isAbout(error, failure.code) && SUCCEEDED(error_->put_Task(error))) return true;
    // For E_FAIL the pane gets the words, if there are any, and 0x80004005 on the line below. S_OK
    // has none, so the result is false.
    const std::u16string words = FAILED(failure.code) ? AMGetErrorText(failure.code) : u"";
    if (words.empty()) return false;
    error_->put_AdvancedText(format(u"%s\r\n0x%08X\r\n", words, static_cast<DWORD>(failure.code)));
    return true;
}

void TaskPanes::hide() const {
    if (isInFront()) hideAll();
}

void TaskPanes::hideAll() const {
    *shown_ = {};
    progress_->Show(false);
    hideResult();
}

void TaskPanes::hideResult() const {
    complete_->Show(false);
    error_->Show(false);
}

// Empties both texts even for a run behind. It hides nothing and leaves shown_ alone.
void TaskPanes::takeBackNews() const {
    error_->put_Text({});
    complete_->put_Text({});
}

}  // namespace tovan::plugin
