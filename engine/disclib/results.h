#pragma once

#include "engine/interfaces/refused_image.h"
#include "engine/interfaces/task_errors.h"
#include "outside/recorder/result.h"
#include "platform/base/hresult.h"

/// The results of the engine's layers. The recorder answers small numbers; they become HRESULTs,
/// which jobs hand on; tasks tell their clients one of their own codes.
namespace tovan::engine {

/// Also of a job: done, or still at work.
HRESULT QvResultToHResult(recorder::Result result);
HRESULT QvResultToHResult(recorder::ToolkitResult result);

/// For calls that are over when they return: S_OK, or why they failed.
inline HRESULT resultOfCall(recorder::Result result) {
    return result == recorder::Result::done ? S_OK : QvResultToHResult(result);
}

inline constexpr HRESULT kJobDone = makeResult(0x20000001);
inline constexpr HRESULT kJobRunning = makeResult(0x20000002);
inline constexpr HRESULT kJobCancelled = makeResult(0xE0000070);

/// What a task tells of a job that failed.
HRESULT MapJobError(HRESULT jobResult);

/// What that result of a job says of the file at work.
FileTrouble troubleOf(HRESULT jobResult);

}  // namespace tovan::engine
