#pragma once

#include "launcher/core/tasks/task_news.h"
#include "launcher/dialogs/file_list_dlg.h"
#include "launcher/hubapi/interfaces/button_names.h"
#include "launcher/hubapi/interfaces/dialog_interfaces.h"
#include "launcher/hubapi/interfaces/disc_eraser.h"
#include "launcher/hubapi/interfaces/own_question.h"
#include "launcher/hubapi/interfaces/passing_question.h"
#include "platform/com/object.h"

namespace tovan::launcher {

/// The launcher's dialogs for one task. Nobody is asked about a task that is not on the screen: its
/// entry in the list flashes, and the dialog opens once the user has gone there. Leaving the task
/// puts it off. A notice, which has one answer only, is answered at once while its task is
/// elsewhere, so nothing waits for it.
class HubCommonDlg final : public ComObject<IHubCommonDlg, IHubButtonNames, IHubPassingQuestion,
                                            IHubOwnQuestion, IHubDiscEraser> {
  public:
    explicit HubCommonDlg(const GUID& task) : task_(task) {}

    HRESULT PromptForMedia(IUnknown* drive, LONG neededMedia, PromptMediaResult* result) override;
    HRESULT PromptForMediaWithText(IUnknown* drive, std::u16string_view text, LONG neededMedia,
                                   PromptMediaResult* result) override;
    HRESULT ShowMsgBox(std::u16string_view message, LONG flags, LONG* result) override;
    HRESULT ShowYesToAllDlg(std::u16string_view title, std::u16string_view text,
                            ReturnType* result) override;
    HRESULT ShowAskDlg(std::u16string_view title, std::u16string_view message, AskDlgType flags,
                       VARIANT_BOOL* dontAsk, AskDlgResult* result) override;
    HRESULT NameButtons(std::u16string_view first, std::u16string_view second) override;
    HRESULT AskWhile(std::function<bool()> matters) override;
    HRESULT Ask(std::u16string_view text, const std::function<void(HWND owner)>& show) override;
    HRESULT CanOfferErase(IUnknown* drive, LONG neededMedia, VARIANT_BOOL* canOffer) override;
    HRESULT OfferErase(IUnknown* drive, std::u16string_view note, VARIANT_BOOL* erased) override;

    HRESULT AddFileToFilesDlg(std::u16string_view file, std::u16string_view reason) override;
    HRESULT ClearFilesDlg() override;
    HRESULT get_FileCountFilesDlg(LONG* count) override;
    HRESULT ShowFilesDlg(std::u16string_view title, std::u16string_view okText,
                         FileDialogType flags, LONG explainCode, ReturnType* result) override;

  private:
    /// `text` is for the news, where the question waits until the user comes to the task.
    template <class Result, class Show>
    HRESULT ask(Result* result, std::u16string_view text, TaskNews::Kind kind, Show show,
                const std::function<bool()>& matters = {});
    /// `show` uses nothing of its caller.
    template <class Result, class Show>
    HRESULT tell(Result* result, std::u16string_view text, Result onlyAnswer, Show show,
                 TaskNews::Kind kind, const std::function<bool()>& matters);

    const GUID task_;
    /// A list that still waits to be shown keeps its own.
    std::shared_ptr<FileListDlg> files_ = std::make_shared<FileListDlg>();
    std::pair<std::u16string, std::u16string> nextNames_;
    std::function<bool()> nextMatters_;
};

}  // namespace tovan::launcher
