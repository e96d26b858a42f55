#pragma once

#include "engine/disclib/results.h"
#include "outside/recorder/values.h"

namespace tovan::engine {

/// What a task tells of a job that has failed. `sense` is what the drive has said of it, and
/// `unit` how the drive was last seen: either may tell more than the step that has failed, so that
/// a disc is blamed only for what is its fault.
HRESULT causeOf(HRESULT jobResult, const recorder::Sense& sense, recorder::UnitStatus unit);

}  // namespace tovan::engine
