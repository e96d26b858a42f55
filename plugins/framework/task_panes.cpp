#include "plugins/framework/task_panes.h"

#include "platform/base/format.h"

namespace tovan::plugin {

TaskPanes::TaskPanes(IHubTaskUI& ui) {
    CheckError(ui.get_ProgressPane(&progress_));
    CheckError(ui.get_CompletePane(&complete_));
    CheckError(ui.get_ErrorPane(&error_));
}

void TaskPanes::showProgress(const ProgressText& text, LONG percent, LONG secondsLeft) const {
    if (std::exchange(shown_, Pane::progress) != Pane::progress) progress_->Show(true);
    progress_->put_Title(text.status);
    progress_->put_Status(text.status);
    progress_->put_ExtraProgressInfo(text.details);
    progress_->put_Percent(percent);
    progress_->put_SecondsRemaining(secondsLeft);
}

bool TaskPanes::isAborted() const {
    VARIANT_BOOL aborted;
    progress_->get_Aborted(&aborted);
    return aborted;
}

void TaskPanes::showComplete(const Completion& completion) const {
    hide();
    complete_->put_Flags(completion.buttons);
    complete_->put_Text(completion.text);
    complete_->Show(true);
    shown_ = Pane::complete;
}

void TaskPanes::showError(const Failure& failure, HRESULT code, IUnknown* error) const {
    hide();
    error_->put_Flags(failure.buttons);
    error_->put_Text(failure.text);
    error_->put_ErrorExplainCode(failure.explainCode);
    const bool hasSense = error && SUCCEEDED(error_->put_Task(error));
    if (!hasSense && FAILED(code)) {
        error_->put_AdvancedText(format(u"0x%08X\r\n", static_cast<DWORD>(code)));
    }
    error_->Show(true);
    shown_ = Pane::error;
}

void TaskPanes::hide() const {
    shown_ = Pane::none;
    progress_->Show(false);
    complete_->Show(false);
    error_->Show(false);
}

void TaskPanes::takeBackNews() const {
    error_->put_Text({});
    complete_->put_Text({});
}

}  // namespace tovan::plugin
