/*
 * Starts and stops the recording library and keeps the list of drives found in it. A successful
 * start leads straight into a scan, and scans are refused until then. Each scan builds a new
 * current list, but takes its objects from a longer one that lasts until the stop.
 */
#include "engine/disclib/qv_engine.h"

#include <algorithm>
#include <cstdlib>

#include "engine/disclib/drive_locks.h"
#include "engine/disclib/log.h"
#include "engine/disclib/results.h"
#include "outside/recorder/qv_library.h"

namespace tovan::engine {

HRESULT QvEngine::Start(std::u16string_view excludedLetters) {
    if (started_) return S_OK;
    writeLog(u"Initializing Qv Toolkit");
    constexpr int kUsualMode = 4;
    constexpr int kFallbackMode = 1;
    HRESULT result = QvResultToHResult(qv(library::start, kUsualMode, 0));
    if (FAILED(result)) result = QvResultToHResult(qv(library::start, kFallbackMode, 0));
    if (FAILED(result)) return result;
    // Set before the check of the drive locks, because Stop() does nothing unless this is true and
    // would leave the library running.
    started_ = true;
    constexpr int kTraceLevel = 3;
    if (std::getenv("QV_TRACE")) qv(library::trace, kTraceLevel, 0, 0);
    if (DriveLocks::library()) return ScanForDrives(excludedLetters);
    Stop();
    return E_FAIL;
}

HRESULT QvEngine::Stop() {
    if (!started_) return S_OK;
    writeLog(u"Stopping Qv Toolkit");
    started_ = false;
    drives_.clear();
    known_.clear();
    return QvResultToHResult(qv(library::stop));
}

HRESULT QvEngine::ScanForDrives(std::u16string_view excludedLetters) {
    if (!started_) return QvResultToHResult(recorder::ToolkitResult::notStarted);
    std::vector<std::shared_ptr<Drive>> found;
    const int count = qv(library::unitCount);
    for (int i = 0; i < count; ++i) {
        recorder::Unit unit{};
        // A unit that cannot be opened is left out, and the scan still succeeds.
        if (qv(library::openUnit, i, unit) != recorder::Result::done) continue;
        if (excludedLetters.find(qv(library::letter, unit)) != excludedLetters.npos) continue;
        // A drive that was unplugged and comes back is found here and gets its former object, so
        // pointers held elsewhere still match.
        const auto known = std::ranges::find_if(
            known_, [&](const std::shared_ptr<Drive>& drive) { return drive->isStill(unit); });
        found.push_back(known == known_.end() ? known_.emplace_back(std::make_shared<Drive>(unit))
                                              : *known);
    }
    // Replaced only once the scan is complete; drives no longer found stay in known_.
    drives_ = std::move(found);
    return S_OK;
}

}  // namespace tovan::engine
