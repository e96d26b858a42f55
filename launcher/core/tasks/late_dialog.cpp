#include "launcher/core/tasks/late_dialog.h"

#include "launcher/core/services.h"
#include "launcher/core/tasks/task_mgr.h"
#include "launcher/skin/skin_app.h"
#include "platform/dialogs/message_box_buttons.h"
#include "platform/dialogs/modal_run.h"
#include "platform/window/message_loop.h"

namespace tovan::launcher {
namespace {

/// Ends a dialog that was put off, from within.
struct Withdrawn {};

int showBox(const LateDialog& message, HWND owner, UINT type,
            std::initializer_list<std::u16string_view> buttons) {
    const auto stillMatters = [&] { return !message.matters || message.matters(); };
    return askWhile(stillMatters, owner, message.text, GetSkinApp().GetAppName(), type, buttons);
}

}  // namespace

bool LateDialog::ask(const Show& show) const {
    // Work has an end that must be heard. Whoever closes the program has no use for the rest.
    const bool mustBeHeard = kind != TaskNews::Kind::question && task != kLauncherItself;
    const auto matter = mustBeHeard ? TaskQuestions::Matter::news : TaskQuestions::Matter::question;
    const auto tasks = requireTaskMgr();
    TaskNews::Asking inTheNews(tasks->news(), task, kind, text);
    const auto isWanted = [&] { return !inTheNews.isTaken() && (!matters || matters()); };
    const auto comeUp = [&] {
        const bool isFree = tasks->WaitForTaskActivation(task, matter, isWanted);
        if (inTheNews.isTaken()) return HWND();
        if (!isFree) throw Withdrawn();
        inTheNews.setShown(true);
        return GetSkinApp().GetMainWindow();
    };
    try {
        const HWND owner = comeUp();
        const auto comeBack = [&] {
            inTheNews.setShown(false);
            return comeUp();
        };
        // What a task asks holds up its work.
        const bool makesWay = kind == TaskNews::Kind::notice && task == kLauncherItself;
        const PostponableDialogs mayBeLeft(comeBack, makesWay);
        show(owner);
        return true;
    } catch (const Withdrawn&) {
        return false;
    }
}

void LateDialog::tell(const Show& show) const {
    if (requireTaskMgr()->canTell(task)) return void(ask(show));
    runOnOwnStack([dialog = *this, show] { dialog.ask(show); });
}

int askLate(const LateDialog& question, UINT type,
            std::initializer_list<std::u16string_view> buttons) {
    int answer = IDCANCEL;
    question.ask([&](HWND owner) { answer = showBox(question, owner, type, buttons); });
    return answer;
}

void tellLate(const LateDialog& message, UINT icon) {
    message.tell([message, icon](HWND owner) { showBox(message, owner, MB_OK | icon, {}); });
}

}  // namespace tovan::launcher
