/*
 * Drives the dialog inside a running launcher with scripted clicks and keys, and checks the answer
 * of show() and the commands that reached the active task.
 */
#include "launcher/dialogs/file_list_dlg.h"

#include <gmock/gmock.h>

#include "launcher/core/tasks/task_mgr.h"
#include "launcher/testing/dialog_scene.h"
#include "launcher/testing/running_launcher.h"
#include "launcher/testing/scripted_plugin.h"
#include "platform/window/keys.h"

namespace tovan::launcher {
namespace {

TEST(FileList, SortsExplainsAndTakesEscapeForNo) {
    ScriptedPlugin plugin;
    RunningLauncher launcher;
    MemoryDesktop& desktop = launcher.desktop;
    launcher.tasks().ActivateTask(plugin[u"burn"].id);
    FileListDlg files;
    files.AddEntry(uR"(C:\srv\Zebra.mp3)", u"The file is missing.");
    files.AddEntry(uR"(C:\srv\ant.mp3)", u"This is no audio file.");

    // Queued before show(), which does not return until the dialog has ended.
    desktop.then([&] {
        keepDialogPicture(desktop, "file-list");
        const ListView list(control(146));
        // The map has Zebra first, as capitals come before small letters there; the list ignores
        // case.
        EXPECT_EQ(list.itemText(0), u"/srv/ant.mp3");
        clickOn(desktop, list.header());
        EXPECT_EQ(list.itemText(0, 1), u"The file is missing.");
        clickOn(desktop, control(147));
        clickOn(desktop, control(IDOK));
    });
    EXPECT_EQ(files.show({}, {.okCaption = u"Record without these files",
                              .flags = FDT_ShowReason | FDT_ShowExplain}),
              RT_Ok);
    EXPECT_THAT(plugin[u"burn"].commands, testing::IsSupersetOf({CT_Error_Explain, CT_Explain}));

    // The entries are still there, but no option is set, and Escape is the way out.
    desktop.then([&] { desktop.tap(VK_ESCAPE); });
    EXPECT_EQ(files.show({}, {}), RT_No);
}

}  // namespace
}  // namespace tovan::launcher
