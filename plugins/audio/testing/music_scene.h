#pragma once

#include <gmock/gmock.h>
#include <unistd.h>

#include <filesystem>
#include <functional>

#include "launcher/core/task_objects/hub_task_ui.h"
#include "launcher/core/tasks/task_mgr.h"
#include "launcher/suite_skin/menu_ids.h"
#include "outside/recorder/qv_library.h"
#include "outside/recorder/testing/programs.h"
#include "platform/controls/list_view.h"
#include "platform/shell/drag_drop.h"
#include "platform/window/input.h"
#include "plugins/audio/brantor_lib.h"
#include "plugins/testing/plugin_scene.h"

namespace tovan::brantor {

using recorder::outputOf;

/// A tone as another program encodes it, by the extension. That program takes longer to start than
/// many a test to run, so what it has made is kept beside the tests.
inline std::u16string makeSong(const TemporaryFolder& folder, const std::string& name,
                               int seconds = 4, const std::string& title = "",
                               const std::string& artist = "", const std::string& album = "",
                               int pitch = 440) {
    namespace fs = std::filesystem;
    const fs::path file = folder.write(name);
    const std::string command = "ffmpeg -v error -y -f lavfi -i sine=" + std::to_string(pitch) +
                                ":d=" + std::to_string(seconds) + " -ac 2 -metadata title='" +
                                title + "' -metadata artist='" + artist + "' -metadata album='" +
                                album + "' ";
    const fs::path songs = fs::read_symlink("/proc/self/exe").parent_path() / "songs";
    const std::string id =
        std::to_string(std::hash<std::string>()(command)) + file.extension().native();
    const fs::path kept = songs / id;
    if (!fs::exists(kept)) {
        fs::create_directory(songs);
        // Another test may be about to make the same.
        const fs::path fresh = songs / (std::to_string(getpid()) + '-' + id);
        EXPECT_EQ(outputOf(command + '\'' + fresh.native() + '\''), "");
        fs::rename(fresh, kept);
    }
    fs::copy_file(kept, file, fs::copy_options::overwrite_existing);
    return fromHostPath(file.native());
}

/// It sounds like none of those.
inline std::u16string makeOtherSong(const TemporaryFolder& folder, const std::string& name,
                                    const std::string& title = "") {
    return makeSong(folder, name, 4, title, "", "", 1000);
}

/// Somebody who puts music on a disc, in either of the two tasks.
class MusicScene : public plugin::PluginScene {
  public:
    MusicScene(const GUID& task, std::u16string_view language = u"ENU",
               std::u16string_view project = {})
        : PluginScene(
              {.plugin = kBrantor,
               .task = project.empty() ? std::optional(task) : std::nullopt,
               .language = std::u16string(language),
               .commandLine = project.empty() ? u"" : u'"' + std::u16string(project) + u'"'}),
          prefix_(task == kAudioCDTaskClass ? u"audioCDTask." : u"jukeboxCDTask.") {
        store(u"WarnAudioCDClosed", 0);
    }
    /// For tests that start the launcher more than once.
    void TestBody() override {}

    using PluginScene::boxes, PluginScene::comesTo, PluginScene::finish, PluginScene::go,
        PluginScene::keep, PluginScene::launcher, PluginScene::paneText, PluginScene::ui,
        PluginScene::willChoose;

    ListView list() const { return ListView(control(prefix_ + u"listbox")); }
    void press(std::u16string_view button) { click(prefix_ + std::u16string(button) + u".btn"); }
    POINT pointOf(int row) const {
        const RECT label = list().itemRect(row, LVIR_LABEL).value();
        return ClientToScreen(list(), {label.left + 4, label.top + 4});
    }
    std::vector<std::string> column(int index) const {
        std::vector<std::string> cells;
        for (int row = 0; row < list().itemCount(); ++row) {
            cells.push_back(toUtf8(list().itemText(row, index)));
        }
        return cells;
    }

    void dropAt(POINT screen, const std::vector<std::u16string>& paths) {
        {
            Drag drag(makeDataObject({}, paths), DROPEFFECT_COPY | DROPEFFECT_MOVE);
            drag.move(screen, 0);
            EXPECT_EQ(drag.drop(screen, 0), DROPEFFECT_COPY);
        }
        finish();
    }
    /// Below the rows.
    void drop(const std::vector<std::u16string>& paths) {
        const RECT place = GetWindowRect(list());
        dropAt({place.left + 100, place.bottom - 30}, paths);
    }

    bool save(std::u16string_view path) {
        const GUID task = launcher.tasks().GetCurrentTaskElement()->guid;
        return launcher.tasks().saveProject(task, path) == launcher::SaveResult::saved;
    }

    /// With the questions that come before it.
    void saveByMenu() { SendMessage(frame(), WM_COMMAND, launcher::menu::kSave); }

    void open(std::u16string_view path) {
        willChoose(path);
        SendMessage(frame(), WM_COMMAND, launcher::menu::kOpen);
        finish();
        // The dialog for the file is no news.
        news_ = boxes.take();
        news_.erase(news_.begin());
    }
    /// What the dialogs have said while the last project was opened.
    const std::vector<std::string>& toldOnOpening() const { return news_; }

    /// The file that the simulated recorder has made.
    std::string image() const {
        std::u16string path;
        qv(library::imagePath, launcher.unit(), path);
        return toHostPath(path);
    }

    const TemporaryFolder music;

  private:
    const std::u16string prefix_;
    std::vector<std::string> news_;
};

}  // namespace tovan::brantor
