#include "platform/base/code_page.h"
#include "platform/com/server.h"
#include "plugins/archive/backup/archive_task.h"
#include "plugins/archive/backup/schedules/scheduler_ctrl.h"
#include "plugins/archive/data_disc/data_task.h"
#include "plugins/archive/drop/zel_drop_wnd.h"
#include "plugins/archive/options/backup_option_page.h"
#include "plugins/archive/packet_writing/zel_task.h"
#include "plugins/archive/plugin.h"
#include "plugins/archive/quick_scan/quick_scan_ctrl.h"
#include "plugins/framework/launcher_program.h"
#include "plugins/framework/plugin_wnd_entry.h"

/// All that "Ferrow.dll" offers: its windows, its option page and its classes.
namespace tovan::ferrow {
namespace {

using plugin::PluginWndEntry;

const PluginWndEntry<DataTask> dataWindow(kDataWindow);
const PluginWndEntry<QuickScanCtrl> quickScanWindow(kQuickScanWindow);
const PluginWndEntry<ArchiveTask> archiveWindow(kArchiveWindow);
const PluginWndEntry<SchedulerCtrl> schedulerWindow(kSchedulerWindow);

const PluginWndEntry<ZelTask> zelWindow(kZelWindow);
const PluginWndEntry<ZelDropWnd> dropWindow(kZelDropWindow);
const PluginWndEntry<ZelDropWnd> miniDropWindow(kZelMiniDropWindow);

plugin::PluginOptDlgEntry<BackupOptionPage> optionPage(BackupOptionPage::kDialog, u"Backup", 90);

#ifdef FERROW_ALL_TASKS
/// The build for tests, in which the launcher loads the tasks that the product declines.
class MainObject final : public Plugin {
    bool OnQueryLoadTask(std::u16string_view) override { return true; }
};
#else
using MainObject = Plugin;
#endif

}  // namespace
}  // namespace tovan::ferrow

const tovan::Server tovan::thisServer{
    .name = u"Ferrow",
    .appId = "{7C1B5E0A-52D4-4B6F-9E83-A1F40D6C2B97}"_guid,
    .library = ferrow::kFerrowLib,
    .classes =
        {
            {ferrow::kPluginClass, u"Plugin", createObject<ferrow::MainObject>},
            {ferrow::kDataTaskClass, u"DataTask", createObject<ferrow::DataTask>},
            {ferrow::kZelTaskClass, u"ZelTask", createObject<ferrow::ZelTask>},
            {ferrow::kQuickScanCtrlClass, u"QuickScanCtrl", createObject<ferrow::QuickScanCtrl>},
            {ferrow::kArchiveTaskClass, u"ArchiveTask", createObject<ferrow::ArchiveTask>},
            {ferrow::kSchedulerCtrlClass, u"SchedulerCtrl", createObject<ferrow::SchedulerCtrl>},
            {ferrow::kZelDropWndClass, u"ZelDropWnd", createObject<ferrow::ZelDropWnd>},
        },
};

/// For a host that runs entries of libraries: starts the launcher with that command line.
MODULE_ENTRY void Launch(void* /*window*/, void* /*module*/, const char* commandLine,
                         int /*show*/) {
    tovan::plugin::launch(u"Gorrin.exe", commandLine);
}
