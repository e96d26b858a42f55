#include "bench/comparison.h"
#include "bench/home_folder.h"
#include "platform/window/message_window.h"
#include "plugins/archive/testing/backup_scene.h"

namespace tovan::bench {
namespace {

using ferrow::BackupScene;
using namespace std::chrono_literals;

/// The disc fails at its first block, which ends the run there.
void reachFirstBlock(benchmark::State& state) {
    BackupScene scene;
    scene.chooseSource(home());
    scene.setFaults({.writeErrorAfter = 1});
    for (auto _ : state) {
        if (scene.backUp() != DLG_Error) state.SkipWithError("no block was written");
        scene.send(CT_Error_Cancel);
    }
}

void cancelScan(benchmark::State& state) {
    BackupScene scene;
    scene.chooseSource(home());
    for (auto _ : state) {
        state.PauseTiming();
        MessageWindow person;
        person.later(50, [&] {
            state.ResumeTiming();
            scene.cancel();
        });
        if (scene.backUp() != DLG_None) state.SkipWithError("it was not cancelled");
    }
}

void find(benchmark::State& state) {
    const std::string command = "find " + home() + " -printf '%s %T@ %p\\n' > /dev/null";
    for (auto _ : state) {
        if (std::system(command.c_str()) != 0) state.SkipWithError("no find");
    }
}

const Row firstBlock{"backup of 200,000 files: from Start to the first block",
                     Contest{reachFirstBlock, find, 3.0}};
const Row cancel{"backup of 200,000 files: cancel the scan", Limit{cancelScan, 500ms}};

}  // namespace
}  // namespace tovan::bench
