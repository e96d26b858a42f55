#pragma once

#include <gmock/gmock.h>

#include "launcher/core/task_objects/hub_task_ui.h"
#include "launcher/core/tasks/task_mgr.h"
#include "outside/recorder/testing/programs.h"
#include "platform/controls/combo_box.h"
#include "platform/controls/list_view.h"
#include "platform/system/host_folders.h"
#include "platform/system/installed_files.h"
#include "platform/system/volumes.h"
#include "platform/window/input.h"
#include "platform/window/keys.h"
#include "plugins/archive/backup/schedules/schedule_naming.h"
#include "plugins/archive/ferrow_lib.h"
#include "plugins/testing/plugin_scene.h"

namespace tovan::ferrow {

/// A person with a folder of files in front of the backup task.
class BackupScene : public plugin::PluginScene {
  public:
    static inline const Plugin kFerrow{u"Archive\\Ferrow.dll", u"Ferrow.Plugin"};
    /// The entries of the schedule panel's box.
    enum Often { kOnce, kDaily, kWeekly, kEveryMinutes };
    /// Answers to the question about a copy that is there already.
    enum Existing { kKeepCopy = 139, kReplaceAll = 143, kReplaceCopy = 142 };
    /// In minutes; so long that waiting for a run never makes the next one due.
    static constexpr DWORD kInterval = 900;

    explicit BackupScene(std::optional<GUID> task = kArchiveTaskClass,
                         std::u16string language = u"ENU")
        : PluginScene({.plugin = withItsEngine(), .task = task, .language = std::move(language)}) {}
    /// For who needs a second one in a test.
    void TestBody() override {}

    using PluginScene::boxes;
    using PluginScene::cancel;
    using PluginScene::comesTo;
    using PluginScene::frame;
    using PluginScene::go;
    using PluginScene::launcher;
    using PluginScene::pane;
    using PluginScene::paneText;
    using PluginScene::rows;
    using PluginScene::select;
    using PluginScene::send;
    using PluginScene::setFaults;
    using PluginScene::store;
    using PluginScene::storedText;
    using PluginScene::taskHost;
    using PluginScene::text;
    using PluginScene::ui;

    static std::u16string pathOf(const std::filesystem::path& host) {
        return fromHostPath(host.native());
    }

    void chooseSource(const std::filesystem::path& folder) {
        // The dialog would refuse it and stay open, and the test with it.
        if (!is_directory(folder)) throw std::runtime_error("no such folder: " + folder.native());
        willChoose(pathOf(folder));
        click(u"archiveTask.browse.button");
        boxes.take();
    }
    void setDestination(std::u16string_view path) {
        const plugin::TaskHost host = taskHost(kArchiveWindow);
        if (GetDriveType(path) != DRIVE_CDROM) host.set(TPST_FixedPath, path);
        host.set(TPST_CurrentPath, path);
    }
    void chooseFolders() {
        chooseSource(source.host());
        setDestination(pathOf(target.host()));
    }
    void clickRow(std::u16string_view list, int row) {
        const RECT place = *ListView(control(list)).itemRect(row, LVIR_LABEL);
        launcher.desktop.click(ClientToScreen(control(list), {place.left + 8, place.top + 8}));
        settle();
    }
    void clickKind(int row) {
        if (!IsWindowVisible(control(u"archiveTask.listView")))
            click(u"archiveTask.extensions.radio");
        clickRow(u"archiveTask.listView", row);
    }
    /// Of the schedule in that row.
    LONG idOfRow(int row) const {
        return static_cast<LONG>(ListView(control(u"scheduler.listView")).itemParam(row));
    }

    /// Waits for the end of a run that has been asked for.
    DialogType ended() {
        settle();
        return finish();
    }
    DialogType backUp() {
        go();
        return ended();
    }

    void choose(Often often) {
        if (IsWindowVisible(control(u"scheduler.expand.btn"))) click(u"scheduler.expand.btn");
        SetFocus(control(u"scheduler.option.combo"));
        launcher.desktop.tap(VK_HOME);
        for (int step = 0; step < often; ++step) launcher.desktop.tap(VK_DOWN);
    }
    void willName(std::u16string name) {
        boxes.will([name](HWND dialog) {
            SetDlgItemText(dialog, ScheduleNameDialog::kName, name);
            PostMessage(dialog, WM_COMMAND, IDOK);
        });
    }
    void saveSchedule(std::u16string name, Often often) {
        choose(often);
        SetWindowText(control(u"scheduler.every.edit"), format(u"%d", kInterval));
        willName(std::move(name));
        save();
        boxes.take();
    }
    /// Returns once the disks have answered, and with them all questions.
    void save() {
        click(u"archiveTask.save.button");
        EXPECT_TRUE(comesTo([&] { return !ui().GetBool(TPBT_Running); }));
    }

    /// The images of the simulated recorder, the oldest first.
    static std::vector<std::filesystem::path> discs() {
        std::vector<std::filesystem::path> images;
        std::error_code none;
        for (const auto& entry : std::filesystem::directory_iterator(discImageFolder(), none)) {
            if (entry.path().extension() == ".iso") images.push_back(entry.path());
        }
        std::ranges::sort(images, {}, [](const auto& image) { return last_write_time(image); });
        return images;
    }
    /// Adds what a disc holds to the target folder.
    void extract(const std::filesystem::path& image) const {
        recorder::outputOf("LC_ALL=C.UTF-8 xorriso -osirrox on -indev 'stdio:" + image.native() +
                           "' -extract / " + target.host().native() + "; chmod -R u+w " +
                           target.host().native());
    }
    /// What `diff` finds between the source and its copy.
    std::string differences(const std::string& copy = "All files") const {
        return recorder::outputOf("LC_ALL=C diff -r --no-dereference " + source.host().native() +
                                  " '" + (target.host() / copy).native() + "' 2>&1; true");
    }

    const TemporaryFolder source;
    const TemporaryFolder target;

  private:
    static Plugin withItsEngine() {
        if (!registerLibrary(u"Quillet.dll")) throw std::runtime_error("no Quillet.dll");
        return kFerrow;
    }
};

}  // namespace tovan::ferrow
