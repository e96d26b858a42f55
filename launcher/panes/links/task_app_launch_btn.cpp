/*
 * Shows an external program as a link and starts it on a click. The record from SetApplication has
 * to be there before the window is made, since OnCreate copies its name into the window text;
 * drawing and launching read it later.
 */
#include "launcher/panes/links/task_app_launch_btn.h"

#include "launcher/core/tasks/command_tasks.h"
#include "launcher/core/tasks/task_element.h"
#include "launcher/skin/xml_window_factory.h"
#include "platform/controls/button.h"
#include "platform/drawing/image_list.h"

namespace tovan::launcher {
namespace {

XMLWindowFactoryImpl<TaskAppLaunchBtn> taskAppLaunchBtnFactory{
    std::u16string(TaskAppLaunchBtn::kTag)};

}  // namespace

const MessageMap& TaskAppLaunchBtn::messages() const {
    static const MessageMap map(
        {
            on<WM_CREATE>(&TaskAppLaunchBtn::OnCreate),
            onReflected<WM_COMMAND>(&TaskAppLaunchBtn::Launch),
        },
        LinkButton::messages());
    return map;
}

void TaskAppLaunchBtn::SetApplication(const ExternalAppRecord& application) {
    application_ = application;
    SetTitle(application.name);
}

LRESULT TaskAppLaunchBtn::OnCreate() {
    const LRESULT result = LinkButton::OnCreate();
    SetWindowText(hwnd(), application_.name);
    return result;
}

// Draws the system image list's icon at the origin and ignores the state, so the picture is the
// same whether the link is up, hot or pressed.
void TaskAppLaunchBtn::DrawStateImage(DC& dc, const RECT&, ButtonState) {
    ImageList::system().Draw(dc, application_.iconIndex, {});
}

// The parent reflects the click back here. Other notifications, and a record without a program,
// are passed on.
Answer TaskAppLaunchBtn::Launch(int, int code) {
    if (code != BN_CLICKED || application_.program.empty()) return passOn();
    launchProgram({.target = application_.program,
                   .parameters = application_.parameters,
                   .workingDirectory = application_.workingDirectory,
                   .createProcess = application_.createProcess,
                   .minimizeAtLaunch = application_.minimizeAtLaunch,
                   .restoreAtClose = application_.restoreAtClose});
    return 0;
}

}  // namespace tovan::launcher
