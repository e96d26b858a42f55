/*
 * Finds the longest time that one turn of the message loop takes while the file dialog lists a
 * large folder. The dialog call does not return until the dialog closes, so the measuring is
 * handed to the desktop beforehand; it watches the list fill, tells the result and closes the
 * dialog.
 */
#include "bench/comparison.h"
#include "launcher/dialogs/open_save/chooser_dlg.h"
#include "launcher/dialogs/open_save/open_save_dialog.h"
#include "launcher/testing/suite_texts.h"
#include "platform/testing/temporary_folder.h"
#include "platform/window/input.h"
#include "platform/window/memory_desktop.h"
#include "platform/window/message_loop.h"

namespace tovan::bench {
namespace {

using namespace std::chrono_literals;

constexpr int kEntries = 50'000;

/// The longest time for which the dialog takes no input, until its list is complete.
Clock::duration longestStall(HWND dialog) {
    const ListView list(GetDlgItem(dialog, launcher::ChooserDlg::kFiles));
    Clock::duration longest{};
    // Ends only when the list is complete, so the folder must hold at least this many files that
    // the filter lets through.
    while (list.itemCount() < kEntries) {
        const Clock::time_point before = Clock::now();
        MessageLoop::pump(0);
        // Turns of 3, 40 and 8 ms give 40 ms: input waits for a single turn, not for their sum.
        longest = std::max(longest, Clock::now() - before);
    }
    return longest;
}

void openLargeFolder(Laps& laps) {
    MemoryDesktop desktop;
    const launcher::SuiteTexts texts;
    const TemporaryFolder folder;
    for (int entry = 0; entry < kEntries; ++entry) folder.write(std::to_string(entry) + ".mp3");
    while (laps.next()) {
        desktop.then([&] {
            const HWND dialog = GetActiveWindow();
            // The told time stands for the whole lap, so opening and closing the dialog do not
            // count.
            laps.tell(longestStall(dialog));
            SendMessage(dialog, WM_CLOSE);
        });
        std::vector<std::u16string> chosen;
        launcher::OpenSaveDialog().GetOpenFileNames({}, {}, u"All|*.*|", folder.path(u""), {},
                                                    launcher::kUsualFileFlags, chosen);
    }
}

const Row largeFolder{"the file dialog's longest stall in a folder of 50,000 entries",
                      Limit{openLargeFolder, 100ms}};

}  // namespace
}  // namespace tovan::bench
