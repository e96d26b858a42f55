#pragma once

#include "engine/disclib/results.h"
#include "outside/recorder/values.h"

namespace tovan::engine {

/// What a task tells of a job that has failed, whatever the job was there for. `sense` is what the
/// drive has said of it, and `wasUnplugged` whether a drive of the task was disconnected meanwhile:
/// either may tell more than the step that has failed, so that a disc is blamed only for what is
/// its fault.
HRESULT causeOf(HRESULT jobResult, const recorder::Sense& sense, bool wasUnplugged);

}  // namespace tovan::engine
