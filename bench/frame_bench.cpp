/*
 * Times two things that happen to the main frame, a change of its size and a change of task, each
 * with the paint it causes. The scene activates a task and paints the frame at its full size
 * before the first lap, so that this is not counted.
 */
#include "bench/comparison.h"
#include "launcher/core/tasks/task_mgr.h"
#include "launcher/testing/running_launcher.h"
#include "launcher/testing/scripted_plugin.h"
#include "platform/window/paint.h"
#include "platform/window/window.h"

namespace tovan::bench {
namespace {

using namespace launcher;

constexpr SIZE kFrame{1600, 1000};

struct Scene {
    Scene() {
        launcher.tasks().ActivateTask(plugin[u"burn"].id);
        MoveWindow(frame, RECT::at({}, kFrame));
        UpdateWindow(frame);
    }

    // Declared before the launcher, so that it exists when the launcher starts and outlives it.
    ScriptedPlugin plugin;
    RunningLauncher launcher{{.screen = {1920, 1080}}};
    const HWND frame = launcher.suite().fullFrameWindow();
};

void dragCorner(Laps& laps) {
    Scene scene;
    LONG smaller = 0;
    while (laps.next()) {
        // Runs through 3, 6 and so on to 57, then 0: each lap differs from the last, so the frame
        // really has a new size to lay out.
        smaller = (smaller + 3) % 60;
        MoveWindow(scene.frame, {0, 0, kFrame.cx - smaller, kFrame.cy - smaller});
        UpdateWindow(scene.frame);
    }
}

void switchTask(Laps& laps) {
    Scene scene;
    GUID next = scene.plugin[u"rip"].id;
    GUID after = scene.plugin[u"burn"].id;
    while (laps.next()) {
        scene.launcher.tasks().ActivateTask(next);
        UpdateWindow(scene.frame);
        // The next lap goes back to the other task; activating the one already shown would measure
        // nothing.
        std::swap(next, after);
    }
}

using namespace std::chrono_literals;

const Row corner{"lay out and paint the full frame while its corner is dragged",
                 Limit{dragCorner, 16ms}};
const Row task{"show another task whose window exists", Limit{switchTask, 16ms}};

}  // namespace
}  // namespace tovan::bench
