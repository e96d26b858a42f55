/*
 * Talks to the quick scan panel by window messages and locks the project while a scan runs.
 * scanStarted() disables the project's controls and sets the progress to 0, showProgress() reports
 * and learns from the answer whether to go on, and scanEnded() sets 100 and enables the controls
 * again. Each start needs its end, or the task stays marked as running.
 */
#include "plugins/archive/data_disc/scan_panel.h"

#include <array>

#include "platform/window/message_loop.h"
#include "plugins/archive/quick_scan/quick_scan_messages.h"

namespace tovan::ferrow {

LRESULT ScanPanel::send(UINT message, WPARAM wparam, LPARAM lparam) const {
    return SendMessage(host_.control(u"dataTask.quickScan"), message, wparam, lparam);
}

std::u16string ScanPanel::source() const {
    // As long as a path on the host can be.
    std::array<char16_t, 4096> path{};
    // The size is in characters, not bytes. The zeroed array gives an empty path if the panel
    // writes nothing.
    send(quick_scan::kGetSource, path.size(), reinterpret_cast<LPARAM>(path.data()));
    return path.data();
}

void ScanPanel::reset() const {
    send(quick_scan::kReset);
}

void ScanPanel::recorded() const {
    send(quick_scan::kRecorded);
}

void ScanPanel::scanStarted() const {
    offerProject(false);
    send(quick_scan::kProgress, 0);
}

bool ScanPanel::showProgress(LONG percent) const {
    const bool goesOn =
        SUCCEEDED(static_cast<HRESULT>(send(quick_scan::kProgress, static_cast<WPARAM>(percent))));
    // Resets only the panel; the project stays locked until scanEnded().
    if (!goesOn) reset();
    return goesOn;
}

void ScanPanel::scanEnded() const {
    send(quick_scan::kProgress, 100);
    offerProject(true);
}

void ScanPanel::offerProject(bool offered) const {
    for (const std::u16string_view id :
         {u"dataTask.viewManager", u"dataTask.newProject.button", u"dataTask.addData.button"}) {
        EnableWindow(host_.control(id), offered);
    }
    // The engine fills the project on another thread meanwhile.
    host_.set(TPBT_Running, !offered);
    host_.taskUI().SetCursor(offered ? CT_Normal : CT_Busy);
    host_.taskUI().EnableActionButton(offered);
}

}  // namespace tovan::ferrow
