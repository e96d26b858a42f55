/*
 * Shows how a finished task came out and passes the user's choice to the plug-in as a command.
 * Creation settles whether a labeler can be offered at all, Attach() puts up a general sentence
 * with the task's name, and the plug-in's flags and text then refine both. Layout, focus and the
 * Enter key are left to OutcomePane.
 */
#include "launcher/panes/run/task_complete.h"

#include "launcher/controls/static_text.h"
#include "launcher/core/config/config.h"
#include "launcher/core/tasks/outcome.h"
#include "launcher/core/tasks/task_mgr.h"
#include "launcher/foundation/texts.h"
#include "launcher/hubapi/labels/disc_labeler.h"
#include "launcher/skin/color_element.h"
#include "launcher/skin/xml_skin.h"
#include "launcher/skin/xml_window_factory.h"
#include "launcher/suite_skin/command_ids.h"
#include "launcher/suite_skin/string_ids.h"
#include "platform/base/format.h"

namespace tovan::launcher {
namespace {

XMLWindowFactoryImpl<TaskComplete> taskCompleteFactory(u"taskComplete");

constexpr std::u16string_view kTick = u"taskComplete.simg";
constexpr std::u16string_view kWarning = u"taskComplete.warning.simg";
constexpr std::u16string_view kStatus = u"taskComplete.status.stxt";
constexpr std::u16string_view kLabelerButton = u"taskComplete.labeler.btn";
constexpr std::u16string_view kMakeAnotherButton = u"taskComplete.makeAnother.btn";
constexpr std::u16string_view kDoneButton = u"taskComplete.done.btn";

}  // namespace

// Done answers Enter, since the other two buttons would start further work.
TaskComplete::TaskComplete() : OutcomePane(kStatus, kDoneButton) {}

const MessageMap& TaskComplete::messages() const {
    static const MessageMap map(
        {
            on<WM_CREATE>(&TaskComplete::OnCreate),
            onPress(command::kTaskCompleteDone, &TaskComplete::OnDone),
            onPress(command::kTaskCompleteLabeler, &TaskComplete::OnLabeler),
            onPress(command::kTaskCompleteMakeAnother, &TaskComplete::OnMakeAnother),
        },
        OutcomePane::messages());
    return map;
}

LRESULT TaskComplete::OnCreate() {
    const LRESULT result = OutcomePane::OnCreate();
    if (XMLWindow* const labeler = FindChildWindow(kLabelerButton)) {
        labeler->SetToolTipText(
            FormatMessage(LoadResString(text::kMakeLabel), {Config::GetBrandName()}));
    }
    offer({kLabelerButton}, CreateDiscLabeler()->IsInstalled());
    return result;
}

void TaskComplete::Attach(TaskElement* task) {
    OutcomePane::Attach(task);
    // Only a full task element has a display name to put into the sentence; for any other the
    // headline is left as it is.
    if (const auto* const full = dynamic_cast<const FullTaskElement*>(task)) {
        showMessage(FormatMessage(LoadResString(text::kTaskComplete), {full->displayName}));
    }
}

void TaskComplete::SetFlags(LONG flags) {
    const bool isWhole = outcomeOf(flags) == Outcome::complete;
    offer({kTick}, isWhole);
    offer({kWarning}, !isWhole);
    // What is missing must not be overlooked.
    if (auto* const details = child<TovanStaticText>(kDetails); details && !isWhole)
        details->setTextColor(GetSkin()->GetColor(u"text.eclr")->rgb());
    // A set flag does not offer the button, as that would bring back a labeler which OnCreate()
    // found not installed. It also means that a button withdrawn by one call is not returned by a
    // later one.
    if (!(flags & CFT_ShowDiscLabeler)) offer({kLabelerButton}, false);
    if (!(flags & CFT_ShowMakeAnother)) offer({kMakeAnotherButton}, false);
    RepositionChildren();
}

void TaskComplete::SetText(std::u16string_view text) {
    // An empty text would otherwise wipe out the sentence from Attach().
    if (!text.empty()) showMessage(text);
}

void TaskComplete::OnDone() {
    tasks().beginCommand(CT_Complete_Done);
}

void TaskComplete::OnLabeler() {
    tasks().beginCommand(CT_Complete_DiscLabel);
}

void TaskComplete::OnMakeAnother() {
    tasks().beginCommand(CT_Complete_MakeAnother);
}

}  // namespace tovan::launcher
