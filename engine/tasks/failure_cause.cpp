#include "engine/tasks/failure_cause.h"

#include <algorithm>

namespace tovan::engine {
namespace {

/// Of the additional sense codes of SPC those that name a cause.
constexpr struct {
    std::uint8_t asc;
    HRESULT cause;
} kCauses[] = {
    {0x27, task_error::writeProtected},
    {0x28, task_error::discGone},
    {0x30, task_error::discUnusable},
    {0x3A, task_error::discGone},
};

/// These tell only which step has failed, not why.
constexpr HRESULT kSteps[] = {task_error::writeFailed, task_error::readFailed,
                              task_error::jobFailed, task_error::notPossible};

/// What else a drive that is gone looks like.
constexpr HRESULT kLikeUnplugged[] = {task_error::discGone, task_error::different,
                                      task_error::driveBusy};

}  // namespace

HRESULT causeOf(HRESULT jobResult, const recorder::Sense& sense, bool wasUnplugged) {
    const HRESULT told = MapJobError(jobResult);
    const bool isStep = std::ranges::count(kSteps, told) > 0;
    if (wasUnplugged && (isStep || std::ranges::count(kLikeUnplugged, told) > 0))
        return task_error::driveGone;
    if (!isStep || sense.key == 0) return told;
    const auto* const known =
        std::ranges::find(kCauses, sense.asc, [](const auto& each) { return each.asc; });
    return known == std::end(kCauses) ? told : known->cause;
}

}  // namespace tovan::engine
