/*
 * Times opening a folder of 50,000 entries in the file view, with the paint that follows. The
 * entries are added once, before the laps, and all share one small source file.
 */
#include "bench/comparison.h"
#include "launcher/testing/file_view_scene.h"
#include "platform/base/format.h"
#include "platform/window/paint.h"

namespace tovan::bench {
namespace {

void openLargeFolder(Laps& laps) {
    constexpr int kEntries = 50'000;
    launcher::FileViewScene scene;
    const std::u16string source = fromHostPath(scene.launcher.folder.write("a.jpg", "x").native());
    for (int entry = 0; entry < kEntries; ++entry) {
        CheckError(scene.files->AddFile(source, format(u"\\Photos\\IMG_%d.jpg", entry)));
    }
    while (laps.next()) {
        scene.view().NavigateTo(u"\\Photos");
        UpdateWindow(scene.list());
        // Going back to the root off the clock makes the next lap open the folder anew; the count
        // must be checked before that.
        laps.aside([&] {
            require(scene.list().itemCount() == kEntries, "entries are missing");
            scene.view().NavigateTo(u"\\");
        });
    }
}

using namespace std::chrono_literals;

const Row largeFolder{"open a folder of 50,000 entries in the file view",
                      Limit{openLargeFolder, 300ms}};

}  // namespace
}  // namespace tovan::bench
