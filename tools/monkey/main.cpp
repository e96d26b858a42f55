// monkey [seed [steps [share of damaged files, in percent]]]
//
// Aborts at a crash, a hang, an error that nobody handles, a screen on which no window takes input,
// a program that cannot be left, and a window that outlasts it. Under the sanitizers leaks fail the
// run at its end. Workers run by the real clock, so a seed repeats its steps only as far as they
// answer alike.

#include <pthread.h>

#include <csignal>
#include <cstdio>
#include <future>
#include <thread>

#include "launcher/skin/xml_window.h"
#include "platform/controls/tool_tip.h"
#include "platform/testing/memory_speaker.h"
#include "platform/testing/temporary_home.h"
#include "platform/window/window_list.h"
#include "tools/monkey/cage.h"
#include "tools/monkey/monkey.h"
#include "tools/monkey/sight.h"

namespace {

using namespace tovan;
using namespace tovan::monkey;

constexpr int kCannotRunHere = 77;
constexpr std::chrono::seconds kLongestSilence(120);

int play(Stretch& stretch) {
    if (!lockIn(std::getenv("HOME"))) {
        std::puts("Without Landlock the monkey could damage files and discs.");
        return kCannotRunHere;
    }
    while (stretch.stepsTaken < stretch.steps) {
        const MemorySpeaker speaker;
        if (stretch.damage > 0) stretch.belongings.damageProgramData(stretch.dice);
        Monkey(stretch).run();
        for (const HWND left : topLevelWindows()) {
            // The tool tip that all windows share lasts as long as the process.
            if (left != launcher::GetToolTipWindow()) fail("the end has left " + describe(left));
        }
    }
    stretch.tally.print();
    std::fflush(stdout);
    return EXIT_SUCCESS;
}

}  // namespace

int main(int argc, char** argv) {
    const auto argument = [&](int index, int usual) {
        return index < argc ? std::atoi(argv[index]) : usual;
    };
    const TemporaryHome home;
    Stretch stretch{.dice = Dice(argument(1, 1)),
                    .belongings = Belongings(std::getenv("HOME")),
                    .damage = argument(3, 0),
                    .steps = argument(2, 10'000)};

    // This thread stays outside of the cage, to watch and to take the home away.
    std::packaged_task<int(Stretch&)> task(play);
    std::future<int> outcome = task.get_future();
    std::jthread player(std::move(task), std::ref(stretch));
    for (unsigned pulse = 0; outcome.wait_for(kLongestSilence) == std::future_status::timeout;) {
        if (std::exchange(pulse, stretch.pulse) != stretch.pulse) continue;
        std::puts("FOUND: the program hangs");
        std::fflush(stdout);
        pthread_kill(player.native_handle(), SIGABRT);
    }
    return outcome.get();
}
