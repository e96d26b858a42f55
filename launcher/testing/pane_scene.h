/*
 * A test fixture that starts the launcher with one scripted plug-in and reaches the windows of the
 * task view by their ids. A test calls start() before anything else, since the other helpers use
 * the launcher that it creates. After that it typically selects a task by the GUID from taskOf,
 * then reads, clicks or keeps a picture.
 */
#pragma once

#include <gmock/gmock.h>

#include "launcher/core/task_objects/hub_task_ui.h"
#include "launcher/core/tasks/task_mgr.h"
#include "launcher/skin/xml_window.h"
#include "launcher/testing/box_reader.h"
#include "launcher/testing/running_launcher.h"
#include "launcher/testing/scripted_plugin.h"
#include "platform/testing/pictures.h"
#include "platform/window/input.h"

namespace tovan::launcher {

/// The running launcher with a scripted plug-in, for tests of what its task view shows.
class PaneScene : public testing::Test {
  protected:
    explicit PaneScene(std::string_view skin = ScriptedPlugin::kSkin) : plugin(skin) {}

    /// Ends the launcher that runs, if any.
    void start(std::u16string_view language = u"ENU", const std::function<void()>& prepare = {}) {
        // emplace destroys the old launcher before it builds the new one, so two never run side by
        // side.
        launcher.emplace(RunningLauncher::Options{
            .plugins = {{u"", ScriptedPlugin::registryName()}}, .beforeStart = [&] {
                writeSetting(setting::kBuildLang, language);
                // Runs after the language is written, so a test can still replace that setting
                // here.
                if (prepare) prepare();
            }});
        language_ = toUtf8(language);
    }

    TaskMgr& tasks() const { return launcher->tasks(); }
    MemoryDesktop& desktop() { return launcher->desktop; }
    void select(const GUID& task) {
        EXPECT_TRUE(tasks().shell().taskList->SelectTask(task));
        // Lets time pass on the desktop, so that what the selection sets off can happen before the
        // test looks.
        desktop().passTime(1000);
    }
    /// The task whose window is made from that element.
    GUID taskOf(std::u16string_view category, std::u16string_view window) const {
        // The first match within the category wins, and a missing one throws rather than giving an
        // empty GUID.
        for (const FullTaskElement* task : tasks().FindCategoryTasks(category)->tasks) {
            if (task->windowName == window) return task->guid;
        }
        throw std::runtime_error("no task " + toUtf8(window));
    }

    /// Anywhere in the task view; null when there is none.
    XMLWindow* find(std::u16string_view id) const {
        return tasks().shell().taskView->areaWindow().FindChildWindow(id, true);
    }
    HWND at(std::u16string_view id) const { return find(id) ? find(id)->hwnd() : HWND(); }
    std::string text(std::u16string_view id) const { return toUtf8(GetWindowText(at(id))); }
    bool shows(std::u16string_view id) const { return IsWindowVisible(at(id)); }
    void click(std::u16string_view id) {
        // The middle of the window in desktop coordinates, so the click goes by place and whatever
        // lies on top there gets it.
        const RECT place = GetWindowRect(at(id));
        desktop().click({(place.left + place.right) / 2, (place.top + place.bottom) / 2});
    }
    void keep(const std::string& name) {
        desktop().passTime(200);
        keepPicture(desktop().picture(launcher->suite().fullFrameWindow()), name + "-" + language_);
    }

    // Declared before the launcher and therefore destroyed after it.
    ScriptedPlugin plugin;
    std::optional<RunningLauncher> launcher;

  private:
    // Goes into the names of pictures, so that runs in several languages do not overwrite each
    // other's: "pane" kept under ENU becomes "pane-ENU".
    std::string language_;
};

}  // namespace tovan::launcher
