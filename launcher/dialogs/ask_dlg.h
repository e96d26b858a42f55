#pragma once

#include <string>

#include "platform/dialogs/dialog.h"

namespace tovan::launcher {

/// A question with Yes and No, or a notice with one button. DoModal() answers with the id of the
/// button, which is IDNO for that of a notice; create() makes it modeless.
///
///     AskDlg question({.caption = title, .text = words, .showDontAsk = true});
///     const bool yes = question.DoModal(frame) == IDYES;
class AskDlg final : public CDialogImpl {
  public:
    struct Question {
        std::u16string caption;
        std::u16string text;
        bool okOnly = false;
        bool showDontAsk = false;
        /// How the check box begins.
        bool dontAsk = false;
        /// Verbs in place of the usual names.
        std::u16string yes;
        std::u16string no;
    };

    explicit AskDlg(Question question);

    /// How the check box ended.
    bool dontAsk() const { return question_.dontAsk; }

  private:
    const MessageMap& messages() const override;
    void OnInitDialog();
    void OnAnswer(int id);
    void layOut();

    Question question_;
};

}  // namespace tovan::launcher
