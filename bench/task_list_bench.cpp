/*
 * Measures how long one step of the slide takes when a category of the task list opens, painting
 * included, and holds the slowest step to a limit of 16 ms.
 */
#include "bench/comparison.h"
#include "launcher/frames/full/suite_frame.h"
#include "launcher/frames/full/suite_view.h"
#include "launcher/frames/task_list/task_list_view.h"
#include "launcher/hubcontrols/hub_category.h"
#include "launcher/testing/running_launcher.h"
#include "launcher/testing/scripted_plugin.h"
#include "platform/window/paint.h"

namespace tovan::bench {
namespace {

using namespace launcher;

void animationStep(Laps& laps) {
    ScriptedPlugin plugin;
    RunningLauncher launcher;
    SuiteFrame& frame = *launcher.suite().fullFrame();
    TaskListView& list = frame.view().taskList();
    const HubCategory& audio = *list.FindCategoryByName(u"Audio");
    while (laps.next()) {
        // Copy comes first so that burn is a new choice in later laps too, where it was the last
        // one.
        list.SelectTask(plugin[u"copy"].id);
        list.SelectTask(plugin[u"burn"].id);
        UpdateWindow(frame);
        Clock::duration slowest{};
        while (GetPlace(audio).height() != audio.wantedHeight()) {
            const Clock::time_point before = Clock::now();
            launcher.desktop.passTime(CategorySlideAnimation::kStepTime);
            UpdateWindow(frame);
            slowest = std::max(slowest, Clock::now() - before);
        }
        // Had the category its wanted height from the start, the loop above never ran, and zero
        // would pass for a perfect time.
        require(slowest.count() > 0, "nothing has moved");
        laps.tell(slowest);
    }
}

using namespace std::chrono_literals;

const Row step{"paint the slowest step of a category that opens", Limit{animationStep, 16ms}};

}  // namespace
}  // namespace tovan::bench
