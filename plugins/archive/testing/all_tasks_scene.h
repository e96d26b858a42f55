#pragma once

#include <set>

#include "engine/interfaces/engine_values.h"
#include "engine/interfaces/simulated_drive.h"
#include "outside/recorder/testing/programs.h"
#include "platform/shell/drag_drop.h"
#include "platform/system/installed_files.h"
#include "plugins/archive/ferrow_lib.h"
#include "plugins/testing/plugin_scene.h"

namespace tovan::ferrow {

struct QuilletInstalled {
    QuilletInstalled() { EXPECT_TRUE(registerLibrary(u"Quillet.dll")); }
};

/// The launcher with the build of the plug-in that declines no task.
class AllTasksScene : QuilletInstalled, public plugin::PluginScene {
  protected:
    explicit AllTasksScene(const GUID& task, std::u16string language = u"ENU")
        : PluginScene({.plugin = {u"AllTasks\\Ferrow.dll", u"Ferrow.Plugin"},
                       .task = task,
                       .language = std::move(language)}) {}

    /// Makes a file; the answer is its path as the suite writes it.
    std::u16string file(const std::string& name, const std::string& content) const {
        return fromHostPath(launcher.folder.write(name, content).native());
    }

    void drop(const std::vector<std::u16string>& paths, POINT screen) {
        Drag drag(makeDataObject({}, paths), DROPEFFECT_COPY);
        const auto isTaken = [&] { return drag.move(screen, 0) == DROPEFFECT_COPY; };
        // On a busy machine the task may still say that a disk takes its time.
        ASSERT_TRUE(isTaken() || comesTo(isTaken));
        drag.drop(screen, 0);
    }
    void drop(const std::vector<std::u16string>& paths, HWND window) {
        const RECT place = GetWindowRect(window);
        drop(paths, POINT{(place.left + place.right) / 2, place.bottom - 30});
    }

    /// Of the disc that was recorded last.
    std::u16string discImage() const {
        const auto drive = findDrive(*launcher.suite().GetEngine(), launcher.drivePath());
        return valueOf(drive.query<ISimulatedDriveQv>(), &ISimulatedDriveQv::get_ImagePath).str();
    }

    static std::string xorriso(std::u16string_view image, const std::string& commands) {
        return recorder::outputOf("xorriso -report_about SORRY -indev '" + toHostPath(image) +
                                  "' " + commands);
    }

    /// "path=content" of every file, as xorriso finds them.
    std::set<std::string> filesOn(std::u16string_view image) const {
        const TemporaryFolder out;
        xorriso(image, "-osirrox on -extract / " + out.host().native());
        std::set<std::string> files;
        for (const auto& entry : std::filesystem::recursive_directory_iterator(out.host())) {
            const std::string name = entry.path().lexically_relative(out.host());
            if (entry.is_regular_file()) files.insert(name + '=' + out.read(name));
        }
        return files;
    }

    /// Until what the click has begun is over, or asks something that nobody answers.
    void click(std::u16string_view id) {
        const HWND task = GetParent(control(id));
        PluginScene::click(id);
        EXPECT_TRUE(comesTo([&] { return IsWindowEnabled(task); }));
    }

    /// Whether the boxes since the last call have said these things, one each.
    testing::AssertionResult said(const std::vector<std::string>& words) {
        std::vector<std::string> texts = boxes.take();
        const auto hasSaidAll = [&] {
            for (std::string& each : boxes.take()) texts.push_back(std::move(each));
            return texts.size() >= words.size();
        };
        if (!hasSaidAll()) std::ignore = comesTo(hasSaidAll);
        // The last one closes.
        if (!words.empty()) settle();
        const auto holds = [](const std::string& text, const std::string& part) {
            return text.find(part) != text.npos;
        };
        if (std::ranges::equal(texts, words, holds)) return testing::AssertionSuccess();
        return testing::AssertionFailure() << testing::PrintToString(texts);
    }
};

}  // namespace tovan::ferrow
