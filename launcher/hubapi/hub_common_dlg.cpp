#include "launcher/hubapi/hub_common_dlg.h"

#include "launcher/core/tasks/task_mgr.h"
#include "launcher/dialogs/ask_dlg.h"
#include "launcher/dialogs/centered_message_box.h"
#include "launcher/dialogs/file_replace.h"
#include "launcher/hubapi/media_prompt/media_prompt.h"
#include "launcher/hubapi/out_value.h"
#include "launcher/hubapi/services.h"
#include "launcher/skin/skin_app.h"

namespace tovan::launcher {
namespace {

HWND mainWindow() {
    return GetSkinApp().GetMainWindow();
}

}  // namespace

template <class Result, class Show>
HRESULT HubCommonDlg::ask(Result* result, std::u16string_view text, bool hasOneAnswer, Show show) {
    // Messages are handled meanwhile, and one of them may make the plug-in let go.
    const ComPtr<HubCommonDlg> alive(this);
    return give(result, [&] {
        const auto matter = hasOneAnswer ? TaskMgr::Matter::news : TaskMgr::Matter::question;
        const auto kind = hasOneAnswer ? TaskNews::Kind::notice : TaskNews::Kind::question;
        const auto tasks = requireTaskMgr();
        TaskNews::Asking inTheNews(tasks->news(), task_, kind, text);
        if (!tasks->WaitForTaskActivation(task_, matter)) throw E_FAIL;
        inTheNews.setRead();
        const TaskQuestions::Asking asking = tasks->beginQuestion();
        return show();
    });
}

HRESULT HubCommonDlg::PromptForMedia(IUnknown* drive, LONG neededMedia, PromptMediaResult* result) {
    return PromptForMediaWithText(drive, {}, neededMedia, result);
}

HRESULT HubCommonDlg::PromptForMediaWithText(IUnknown* drive, std::u16string_view text,
                                             LONG neededMedia, PromptMediaResult* result) {
    return ask(result, text, false, [&] {
        return promptForMedia(drive, static_cast<NeedMediaType>(neededMedia), text, task_);
    });
}

HRESULT HubCommonDlg::ShowMsgBox(std::u16string_view message, LONG flags, LONG* result) {
    const auto names = std::exchange(nextNames_, {});
    return ask(result, message, (flags & MB_TYPEMASK) == MB_OK, [&] {
        return ShowAppMessageBox(message, static_cast<UINT>(flags), {},
                                 {names.first, names.second});
    });
}

HRESULT HubCommonDlg::NameButtons(std::u16string_view first, std::u16string_view second) {
    return resultOf([&] { nextNames_ = {std::u16string(first), std::u16string(second)}; });
}

HRESULT HubCommonDlg::ShowYesToAllDlg(std::u16string_view title, std::u16string_view text,
                                      ReturnType* result) {
    return ask(result, text, false, [&] {
        return FileReplace({.title = std::u16string(title), .text = std::u16string(text)})
            .ask(mainWindow());
    });
}

HRESULT HubCommonDlg::ShowAskDlg(std::u16string_view title, std::u16string_view message,
                                 AskDlgType flags, VARIANT_BOOL* dontAsk, AskDlgResult* result) {
    const auto names = std::exchange(nextNames_, {});
    if (!dontAsk) return E_POINTER;
    return ask(result, message, (flags & ADT_OkOnly) != 0, [&] {
        const bool withCheckBox = flags & ADT_ShowDontAsk;
        AskDlg question({.caption = std::u16string(title),
                         .text = std::u16string(message),
                         .okOnly = (flags & ADT_OkOnly) != 0,
                         .showDontAsk = withCheckBox,
                         .dontAsk = withCheckBox && *dontAsk,
                         .yes = names.first,
                         .no = names.second});
        const auto button = question.DoModal(mainWindow());
        *dontAsk = question.dontAsk();
        return button == IDOK ? ADR_Ok : button == IDYES ? ADR_Yes : ADR_No;
    });
}

HRESULT HubCommonDlg::AddFileToFilesDlg(std::u16string_view file, std::u16string_view reason) {
    return resultOf([&] { files_.AddEntry(file, reason); });
}

HRESULT HubCommonDlg::ClearFilesDlg() {
    return resultOf([&] { files_.Clear(); });
}

HRESULT HubCommonDlg::get_FileCountFilesDlg(LONG* count) {
    return give(count, static_cast<LONG>(files_.count()));
}

HRESULT HubCommonDlg::ShowFilesDlg(std::u16string_view title, std::u16string_view okText,
                                   FileDialogType flags, LONG explainCode, ReturnType* result) {
    return ask(result, title, (flags & FDT_OkOnly) != 0, [&] {
        return files_.show(mainWindow(),
                           {std::u16string(title), std::u16string(okText), flags, explainCode});
    });
}

}  // namespace tovan::launcher
