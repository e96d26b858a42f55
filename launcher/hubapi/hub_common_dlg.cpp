/*
 * Shows a plug-in's dialogs for one task and hands the answers back as out values. A method that
 * shows something works out a text for the news, a kind and a function that opens the dialog, and
 * passes them to ask, which waits for the user, or to tell, which returns a fixed answer without
 * waiting. NameButtons and AskWhile set button names and a condition beforehand, and the dialog
 * that takes them uses them up. Files are gathered entry by entry and then shown by ShowFilesDlg.
 */
#include "launcher/hubapi/hub_common_dlg.h"

#include "launcher/core/services.h"
#include "launcher/core/task_objects/hub_task_ui.h"
#include "launcher/core/task_objects/out_value.h"
#include "launcher/core/tasks/late_dialog.h"
#include "launcher/core/tasks/outcome_text.h"
#include "launcher/core/tasks/task_mgr.h"
#include "launcher/dialogs/file_replace.h"
#include "launcher/foundation/texts.h"
#include "launcher/hubapi/interfaces/hub_strings.h"
#include "launcher/hubapi/interfaces/last_word.h"
#include "launcher/hubapi/media_prompt/erase_offer.h"
#include "launcher/hubapi/media_prompt/media_prompt.h"
#include "launcher/skin/centered_message_box.h"
#include "launcher/skin/skin_app.h"
#include "launcher/suite_skin/string_ids.h"
#include "platform/base/format.h"
#include "platform/dialogs/message_box_buttons.h"
#include "platform/resources/standard_texts.h"

namespace tovan::launcher {
namespace {

using Kind = TaskNews::Kind;

HWND mainWindow() {
    return GetSkinApp().GetMainWindow();
}

// Of the language library: for who asks without words of their own
constexpr int kAskLeaveOut = 42121;
constexpr int kAskLeaveOutOne = 42122;

/// Who reads of the question elsewhere does not see the list.
std::u16string withNames(std::u16string_view title, const FileListDlg& files) {
    const std::u16string headline = outcomeText(title).headline;
    return format(u"%s (%s)", headline.empty() ? std::u16string(title) : headline,
                  files.firstNames());
}

}  // namespace

// Runs show inside LateDialog::ask and returns only once that is over, so show may capture the
// caller's locals by reference. When LateDialog::ask gives false there is no answer, and E_FAIL is
// thrown instead of handing out the default Result.
template <class Result, class Show>
HRESULT HubCommonDlg::ask(Result* result, std::u16string_view text, Kind kind, Show show,
                          const std::function<bool()>& matters) {
    // Messages are handled meanwhile, and one of them may make the plug-in let go.
    const ComPtr<HubCommonDlg> alive(this);
    return give(result, [&] {
        HubTaskUI* const ui = requireTaskMgr()->GetTaskUI(task_);
        // Covers the wait as well as the dialog, as it is destroyed only when the lambda returns.
        // A task without a UI has no progress pane to mark, hence the optional.
        std::optional<HubProgressPane::Asking> asking;
        if (ui) asking.emplace(ui->progressPane());
        Result answer{};
        const LateDialog dialog{task_, kind, std::u16string(text), matters};
        if (!dialog.ask([&](HWND) { answer = show(); })) throw E_FAIL;
        return answer;
    });
}

// Returns onlyAnswer whatever show gives back. The inner lambda takes show by value because the
// dialog may open after this call has ended, when a reference to a local would dangle.
template <class Result, class Show>
HRESULT HubCommonDlg::tell(Result* result, std::u16string_view text, Result onlyAnswer, Show show,
                           Kind kind, const std::function<bool()>& matters) {
    return give(result, [&] {
        LateDialog{task_, kind, std::u16string(text), matters}.tell([show](HWND) { show(); });
        return onlyAnswer;
    });
}

HRESULT HubCommonDlg::PromptForMedia(IUnknown* drive, LONG neededMedia, PromptMediaResult* result) {
    return PromptForMediaWithText(drive, {}, neededMedia, result);
}

HRESULT HubCommonDlg::PromptForMediaWithText(IUnknown* drive, std::u16string_view text,
                                             LONG neededMedia, PromptMediaResult* result) {
    const auto needed = static_cast<NeedMediaType>(neededMedia);
    // For an empty text only the news gets the wording of textOfPrompt; promptForMedia is still
    // given the empty text itself.
    return ask(result, text.empty() ? textOfPrompt(drive, needed) : std::u16string(text),
               Kind::question, [&] { return promptForMedia(drive, needed, text, task_); });
}

HRESULT HubCommonDlg::ShowMsgBox(std::u16string_view message, LONG flags, LONG* result) {
    // Emptied before anything is shown, so the names and the condition hold for this one box, and
    // a box opened meanwhile starts without them.
    const auto names = std::exchange(nextNames_, {});
    const auto matters = std::exchange(nextMatters_, {});
    const auto show = [text = std::u16string(message), flags, names, matters]() -> LONG {
        auto type = static_cast<UINT>(flags);
        if (!matters) return ShowAppMessageBox(text, type, {}, {names.first, names.second});
        if (!(type & MB_ICONMASK)) type |= MB_ICONINFORMATION;
        return askWhile(matters, mainWindow(), text, GetSkinApp().GetAppName(), type,
                        {names.first, names.second});
    };
    // The button bits alone decide whether the caller waits. Flags of 0x40 (MB_ICONINFORMATION)
    // leave 0 under the mask, which is MB_OK, so the answer is IDOK through tell; 0x24 (MB_YESNO
    // with the question icon) leaves 4 and goes through ask.
    const bool isNotice = (flags & MB_TYPEMASK) == MB_OK;
    return isNotice ? tell(result, message, LONG{IDOK}, show,
                           flags & kLastWord ? Kind::lastWord : Kind::notice, matters)
                    : ask(result, message, Kind::question, show, matters);
}

HRESULT HubCommonDlg::NameButtons(std::u16string_view first, std::u16string_view second) {
    return resultOf([&] { nextNames_ = {std::u16string(first), std::u16string(second)}; });
}

HRESULT HubCommonDlg::AskWhile(std::function<bool()> matters) {
    return resultOf([&] { nextMatters_ = std::move(matters); });
}

HRESULT HubCommonDlg::Ask(std::u16string_view text, const std::function<void(HWND owner)>& show) {
    bool isAnswered = false;
    return ask(&isAnswered, text, Kind::question, [&] {
        show(mainWindow());
        return true;
    });
}

HRESULT HubCommonDlg::CanOfferErase(IUnknown* drive, LONG neededMedia, VARIANT_BOOL* canOffer) {
    return resultOf(
        [&] { *canOffer = erasingWouldDo(drive, static_cast<NeedMediaType>(neededMedia)); });
}

HRESULT HubCommonDlg::OfferErase(IUnknown* drive, std::u16string_view note, VARIANT_BOOL* erased) {
    return ask(erased, LoadResString(hub_text::kAskErase), Kind::question,
               [&] { return offerErase(drive, {.note = std::u16string(note)}); });
}

HRESULT HubCommonDlg::ShowYesToAllDlg(std::u16string_view title, std::u16string_view text,
                                      ReturnType* result) {
    return ask(result, text, Kind::question, [&] {
        return FileReplace({.title = std::u16string(title), .text = std::u16string(text)})
            .ask(mainWindow());
    });
}

HRESULT HubCommonDlg::ShowAskDlg(std::u16string_view title, std::u16string_view message,
                                 AskDlgType flags, VARIANT_BOOL* dontAsk, AskDlgResult* result) {
    const auto names = std::exchange(nextNames_, {});
    // The names are already taken by now, so a call refused here uses them up as well.
    if (!dontAsk) return E_POINTER;
    const bool isNotice = flags & ADT_OkOnly;
    // A notice waits here too, since the state of the check box goes back through dontAsk, which
    // must still be valid when the box closes.
    return ask(result, message, isNotice ? Kind::notice : Kind::question, [&] {
        const bool withCheckBox = flags & ADT_ShowDontAsk;
        // Without a check box the option starts unchecked and is not passed on, so *dontAsk comes
        // back false.
        MessageBoxOption option{LoadResString(text::kDontShowAgain), withCheckBox && *dontAsk};
        const auto named = [&](const std::u16string& own, StandardText usual) {
            return own.empty() && !isNotice ? standardText(usual) : own;
        };
        const int button = MessageBox(
            mainWindow(), message, title,
            isNotice ? UINT{MB_OK | MB_ICONINFORMATION}
                     : UINT{MB_YESNO | MB_ICONQUESTION} | kEnterAgrees,
            {named(names.first, StandardText::yes), named(names.second, StandardText::no)},
            withCheckBox ? &option : nullptr);
        *dontAsk = option.checked;
        return button == IDYES ? ADR_Yes : ADR_No;
    });
}

HRESULT HubCommonDlg::AddFileToFilesDlg(std::u16string_view file, std::u16string_view reason) {
    return resultOf([&] { files_->AddEntry(file, reason); });
}

HRESULT HubCommonDlg::ClearFilesDlg() {
    // A fresh list instead of emptying the old one: a dialog that tell has put off shares the old
    // object and would lose its entries. Files added before this call still land in that object.
    return resultOf([&] { files_ = std::make_shared<FileListDlg>(); });
}

HRESULT HubCommonDlg::get_FileCountFilesDlg(LONG* count) {
    return give(count, static_cast<LONG>(files_->count()));
}

HRESULT HubCommonDlg::ShowFilesDlg(std::u16string_view title, std::u16string_view okText,
                                   FileDialogType flags, LONG explainCode, ReturnType* result) {
    const auto matters = std::exchange(nextMatters_, {});
    const std::u16string text =
        title.empty() ? LoadResString(files_->count() == 1 ? kAskLeaveOutOne : kAskLeaveOut)
                      : std::u16string(title);
    const FileListDlg::Showing showing{text, std::u16string(okText), flags, explainCode, matters};
    // Shares the list and owns copies of the rest, as tell may run it after this method has
    // returned.
    const auto show = [files = files_, showing] { return files->show(mainWindow(), showing); };
    // What a task has left out, it lists when it has done the rest.
    return flags & FDT_OkOnly
               ? tell(result, format(u"%s\n%s", text, files_->firstNames()), RT_Ok, show,
                      Kind::lastWord, matters)
               : ask(result, withNames(text, *files_), Kind::question, show, matters);
}

}  // namespace tovan::launcher
