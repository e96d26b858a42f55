/*
 * Shows a plug-in's error and sends back the user's answer. The flags choose the buttons and their
 * captions and are kept, because the commands sent later depend on them too. Cancel and Retry
 * answer the error and lock the buttons; Explain and the details leave it open. The extra text
 * lies in a control of its own, which is shown or hidden together with the caption of its button.
 */
#include "launcher/panes/run/task_error.h"

#include "launcher/core/tasks/task_mgr.h"
#include "launcher/foundation/texts.h"
#include "launcher/hubapi/interfaces/task_types.h"
#include "launcher/skin/color_element.h"
#include "launcher/skin/xml_skin.h"
#include "launcher/skin/xml_window_factory.h"
#include "launcher/suite_skin/command_ids.h"
#include "launcher/suite_skin/string_ids.h"

namespace tovan::launcher {
namespace {

XMLWindowFactoryImpl<TaskError> taskErrorFactory(u"taskError");

constexpr std::u16string_view kText = u"taskError.text.stxt";
constexpr std::u16string_view kCancelButton = u"taskError.cancel.btn";
constexpr std::u16string_view kRetryButton = u"taskError.retry.btn";
constexpr std::u16string_view kExplainButton = u"taskError.explain.btn";
constexpr std::u16string_view kDetailsButton = u"taskError.showExtra.btn";
constexpr std::u16string_view kExtra = u"taskError.extraError.ctl";

constexpr std::u16string_view kGroundColor = u"plugin.back.eclr";

}  // namespace

TaskError::TaskError() : OutcomePane(kText, kCancelButton) {}

const MessageMap& TaskError::messages() const {
    static const MessageMap map(
        {
            on<WM_CREATE>(&TaskError::OnCreate),
            on<WM_CTLCOLORSTATIC>(&TaskError::OnCtlColorStatic),
            onPress(command::kTaskCancel, &TaskError::OnCancel),
            onPress(command::kTaskErrorRetry, &TaskError::OnRetry),
            onPress(command::kTaskErrorExplain, &TaskError::OnExplain),
            onPress(command::kTaskErrorShowExtra, &TaskError::OnShowExtra),
        },
        OutcomePane::messages());
    return map;
}

LRESULT TaskError::OnCreate() {
    // The brush is made before the base goes on with creation, so that OnCtlColorStatic() has one
    // to return from the first request on.
    ground_ = Brush(GetSkin()->GetColor(kGroundColor)->rgb());
    const LRESULT result = OutcomePane::OnCreate();
    showDetails(false);
    return result;
}

LRESULT TaskError::OnCtlColorStatic(DC& dc) {
    dc.SetTextColor(GetSkin()->GetColor(u"text.eclr")->rgb());
    dc.SetBkColor(GetSkin()->GetColor(kGroundColor)->rgb());
    // The text's background color covers just the ground behind the letters; the system paints the
    // rest with this brush. It goes on using the handle after the return, so the brush has to be a
    // member.
    return ground_.handle().lparam();
}

// What the plug-in says

void TaskError::SetFlags(LONG flags) {
    // Kept for SetRetryText(), OnCancel() and OnRetry(), which would otherwise go by the flags of
    // the previous error.
    flags_ = flags;
    offer({kCancelButton}, flags & EFT_ShowCancel);
    offer({kRetryButton}, flags & EFT_ShowRetry);
    offer({kExplainButton}, flags & EFT_ShowExplain);
    offer({kDetailsButton}, flags & EFT_ShowAdvanced);
    SetWindowText(part(kRetryButton),
                  LoadResString(flags & EFT_ShowRetryAsOK ? text::kButtonOk : text::kButtonRetry));
    SetWindowText(part(kCancelButton),
                  LoadResString(flags & EFT_ShowCancelAsOK ? text::kButtonOk : text::kButtonBack));
    // The pane serves one error after the other: details without their button could not be closed.
    if (!(flags & EFT_ShowAdvanced)) showDetails(false);
    RepositionChildren();
}

void TaskError::SetAdvancedText(std::u16string_view text) {
    SetWindowText(part(kExtra), text);
}

void TaskError::SetRetryText(std::u16string_view text) {
    // This reads the flags as they are now, so SetFlags() has to come first. An empty text gives
    // the standard tip for a real retry, but an empty tip when the button says OK.
    const bool usual = text.empty() && !(flags_ & EFT_ShowRetryAsOK);
    if (XMLWindow* const retry = FindChildWindow(kRetryButton)) {
        retry->SetToolTipText(usual ? LoadResString(text::kButtonRetryText) : std::u16string(text));
    }
}

void TaskError::showDetails(bool show) {
    detailsShown_ = show;
    SetWindowText(part(kDetailsButton),
                  LoadResString(show ? text::kHideDetails : text::kShowDetails));
    ShowWindow(part(kExtra), show ? Show::show : Show::hide);
    // The new caption may be longer or shorter, and the button is sized to its words.
    RepositionChildren();
}

// What the user answers

void TaskError::OnCancel() {
    answerWith(flags_ & EFT_ShowCancelAsOK ? CT_Error_OK : CT_Error_Cancel);
}

void TaskError::OnRetry() {
    answerWith(flags_ & EFT_ShowRetryAsOK ? CT_Error_OK : CT_Error_Retry);
}

void TaskError::answerWith(LONG command) {
    // All four are disabled before the command goes out, so a second click cannot send a second
    // answer to the same error.
    for (const auto id : {kCancelButton, kRetryButton, kExplainButton, kDetailsButton}) {
        EnableWindow(part(id), false);
    }
    tasks().beginCommand(command);
}

void TaskError::OnExplain() {
    // The plug-in may do away with the pane at the first command.
    const LONG code = explainCode_;
    // Two commands go out in this order, the second with the code as its data, such as 77. The
    // buttons stay enabled, because the error still awaits its answer.
    tasks().sendCommand(CT_Error_Explain);
    tasks().sendCommand(CT_Explain, code);
}

}  // namespace tovan::launcher
