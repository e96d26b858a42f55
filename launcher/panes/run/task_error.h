#pragma once

#include "launcher/core/shell.h"
#include "launcher/panes/run/outcome_pane.h"

namespace tovan::launcher {

/// Covers a task whose work has failed: what happened, the details on request, and the ways out.
class TaskError : public OutcomePane, public ErrorPane {
  public:
    TaskError();

    void SetFlags(LONG flags) override;
    void SetText(std::u16string_view text) override { showMessage(text); }
    void SetAdvancedText(std::u16string_view text) override;
    void SetRetryText(std::u16string_view text) override;
    void setExplainCode(LONG code) override { explainCode_ = code; }
    void OnCancel() override;

  protected:
    const MessageMap& messages() const override;

  private:
    void showDetails(bool show);
    /// An error gets one answer only.
    void answerWith(LONG command);

    LRESULT OnCreate();
    void OnRetry();
    void OnExplain();
    void OnShowExtra() { showDetails(!detailsShown_); }
    LRESULT OnCtlColorStatic(DC& dc);

    LONG flags_ = 0;
    LONG explainCode_ = 0;
    bool detailsShown_ = false;
    Brush ground_;
};

}  // namespace tovan::launcher
