#include "engine/disclib/qv_engine.h"

#include <algorithm>

#include "engine/disclib/drive_locks.h"
#include "engine/disclib/log.h"
#include "engine/disclib/results.h"
#include "outside/recorder/qv_library.h"

namespace tovan::engine {

HRESULT QvEngine::start() {
    if (started_) return S_OK;
    writeLog(u"Initializing Qv Toolkit");
    constexpr int kUsualMode = 4;
    const HRESULT result = toHResult(qv(library::start, kUsualMode, 0));
    if (FAILED(result)) return result;
    started_ = true;
    if (DriveLocks::library()) return scanForDrives({});
    stop();
    return E_FAIL;
}

HRESULT QvEngine::stop() {
    if (!started_) return S_OK;
    writeLog(u"Stopping Qv Toolkit");
    started_ = false;
    drives_.clear();
    return toHResult(qv(library::stop));
}

HRESULT QvEngine::scanForDrives(std::u16string_view excludedLetters) {
    if (!started_) return toHResult(recorder::ToolkitResult::notStarted);
    std::vector<std::shared_ptr<Drive>> found;
    const int count = qv(library::unitCount);
    for (int i = 0; i < count; ++i) {
        recorder::Unit unit{};
        if (qv(library::openUnit, i, unit) != recorder::Result::done) continue;
        if (excludedLetters.find(qv(library::letter, unit)) != excludedLetters.npos) continue;
        const auto known = std::ranges::find(drives_, unit, &Drive::unit);
        found.push_back(known == drives_.end() ? std::make_shared<Drive>(unit) : *known);
    }
    drives_ = std::move(found);
    return S_OK;
}

}  // namespace tovan::engine
