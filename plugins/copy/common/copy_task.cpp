/*
 * Carries out the launcher's commands for a copy task, and has a run wait for a sleeping disk.
 * ExecCmd() hands each command to a virtual method of the page and holds some back while
 * TPBT_Running is set. onceAwake() sets that same flag while its question is open, so that no
 * second run can start meanwhile, and clears it before the page goes on.
 */
#include "plugins/copy/common/copy_task.h"

#include "platform/window/input.h"
#include "plugins/copy/common/failures.h"
#include "plugins/framework/plugin_app.h"

namespace tovan::caddeck {

CopyTaskUIBase::CopyTaskUIBase(std::u16string_view taskWindowName)
    : host_(plugin::thisPlugin().host(), taskWindowName) {
    host_.applyProductSettings();
}

void CopyTaskUIBase::onceAwake(std::function<bool()> question,
                               std::function<void(bool goesOn)> next) {
    // As in a run, the launcher leaves the form as it is.
    host_.set(TPBT_Running, true);
    host_.set(TPST_ActionStatus, u"");
    atWork_ = host_.panes().keepUp();
    disk_.ask(std::move(question), [=, this](std::optional<bool> answer) {
        // Moved to a local that lives until next() has returned. The member is free by then, so
        // next() may itself begin another wait.
        const auto atWork = std::exchange(atWork_, nullptr);
        host_.set(TPBT_Running, false);
        if (!answer) host_.panes().hide();
        // What the answer says does not matter, only that one came: even a false one lets the run
        // go on.
        next(answer.has_value());
    });
}

void CopyTaskUIBase::ExecCmd(CmdType command, const VARIANT& data) {
    const bool isIdle = !host_.get(TPBT_Running);
    switch (command) {
        case CT_Go:
        case CT_Error_Retry:
        case CT_Complete_MakeAnother: {
            if (!isIdle) break;
            host_.panes().hide();
            // Taken after the last run's pane is hidden, and held until Go() or again() returns.
            const auto atWork = host_.panes().keepUp();
            command == CT_Go ? Go() : again();
            break;
        }
        case CT_Complete_Done:
        case CT_Error_Cancel:
            if (!isIdle) break;
            host_.panes().hide();
            Finish();
            break;
        case CT_OpenAddFiles:
            if (isIdle) chooseOriginal();
            break;
        // From here on nothing looks at isIdle, so the page gets these commands during a run too.
        case CT_Complete_DiscLabel:
            makeLabel();
            break;
        case CT_LoadProject:
            if (const BSTR* const path = data.get<BSTR>()) LoadImageFile(*path);
            break;
        case CT_SetInitialFocus:
            SetFocus(initialFocus());
            break;
        case CT_Help:
            host_.functions().LaunchHelp(helpTopic());
            break;
        case CT_Tutorial:
            host_.functions().LaunchTutorial(tutorial());
            break;
        case CT_Explain:
            if (data == VARIANT(kExplainUnusableDisc) || data == VARIANT(kExplainProtectedDisc)) {
                host_.functions().LaunchHelp(u"Kt_Online_Help.chm::/kt_main_copy_error.html");
            }
            break;
        default:
            break;
    }
}

}  // namespace tovan::caddeck
