#pragma once

#include <string>

#include "launcher/hubapi/interfaces/dialog_types.h"
#include "platform/dialogs/dialog.h"

namespace tovan::launcher {

/// Whether a file is to be replaced, or folders merged: Yes, Yes to all, No, Cancel.
///
///     const ReturnType answer = FileReplace({.title = title, .text = words}).ask(frame);
class FileReplace final : public CDialogImpl {
  public:
    struct Question {
        std::u16string title;
        /// The string that stands in for an empty title.
        int titleId = 0;
        std::u16string text;
        /// In place of "Replace", "Replace all" and "Keep".
        std::u16string yes{};
        std::u16string yesToAll{};
        std::u16string no{};
        bool showApplyAll = true;
        bool showCancel = true;
    };

    explicit FileReplace(Question question);

    /// Every way out but a button of consent or refusal is RT_Cancel.
    ReturnType ask(HWND owner);

  private:
    const MessageMap& messages() const override;
    void OnInitDialog();
    void OnAnswer(int id);
    void arrangeButtons();
    void fitToText();

    Question question_;
};

}  // namespace tovan::launcher
