/*
 * Carries out one tool on a disc: a quick or full erase, finalizing, or a test of the medium. A
 * table pairs each tool with the disc it needs and the job that does it, and type_ picks the row.
 * The base class first asks neededMedia(), which refuses what cannot be done; makeJob() then
 * builds the job for the disc that was found, and OnJobEnd() decides what its end counts as.
 */
#include "engine/tasks/disc_tool_task_qv.h"

#include "engine/disclib/disc_jobs.h"
#include "engine/disclib/results.h"

namespace tovan::engine {
namespace {

using Target = std::shared_ptr<Drive>;

struct Tool {
    ToolTaskType type;
    NeedMediaType media;
    std::unique_ptr<Job> (*job)(Target target, std::uint64_t reading);
};

constexpr Tool kTools[] = {
    {TTT_QuickErase, NMT_DISC | NMT_ERASABLE,
     [](Target target, std::uint64_t reading) -> std::unique_ptr<Job> {
         return std::make_unique<EraseJob>(target, reading, true);
     }},
    {TTT_FullErase, NMT_DISC | NMT_ERASABLE,
     [](Target target, std::uint64_t reading) -> std::unique_ptr<Job> {
         return std::make_unique<EraseJob>(target, reading, false);
     }},
    {TTT_Finalize, NMT_DISC | NMT_FINALIZABLE,
     [](Target target, std::uint64_t reading) -> std::unique_ptr<Job> {
         return std::make_unique<FinalizeJob>(target, reading);
     }},
    {TTT_MediaTest, NMT_DISC | NMT_APPEND,
     [](Target target, std::uint64_t) -> std::unique_ptr<Job> {
         return std::make_unique<MediaTestJob>(target);
     }},
};

const Tool& toolOf(ToolTaskType type) {
    for (const Tool& tool : kTools) {
        // Where Build::testsMedia is false, a media test is as unknown as TTT_None, which has no
        // row.
        if (tool.type == type && (type != TTT_MediaTest || Build::testsMedia)) return tool;
    }
    throw task_error::unknownTool;
}

}  // namespace

HRESULT DiscToolTaskQv::put_TaskType(ToolTaskType type) {
    type_ = type;
    return S_OK;
}

HRESULT DiscToolTaskQv::get_MediaTestResult(MediaTestResult* result) {
    *result = testResult_;
    return S_OK;
}

MediaRequirement DiscToolTaskQv::neededMedia(StartDiscTaskType what) {
    // Looked up first, so that an unknown tool is reported as such even when only a trial run was
    // asked for.
    const Tool& tool = toolOf(type_);
    // Erasing and finalizing can be neither tried nor pretended.
    const bool isMeant = what == SDTT_Write && !engine().onlyPretends();
    if (!isMeant && type_ != TTT_MediaTest) throw task_error::notPossible;
    return {tool.media};
}

std::unique_ptr<Job> DiscToolTaskQv::makeJob(StartDiscTaskType) {
    return toolOf(type_).job(drive().sharedUnit(), reading());
}

HRESULT DiscToolTaskQv::OnJobEnd(Job& job, HRESULT result) {
    const auto* const test = dynamic_cast<MediaTestJob*>(&job);
    if (!test || result == kJobCancelled) return result;
    // Kept before the result is mapped, so that a failed disc still leaves its finding. A
    // cancelled test has returned above and leaves the earlier one.
    testResult_ = test->found();
    // That the disc cannot be written is a result of the test, not a failure of it.
    return MapJobError(result) == task_error::writeFailed ? kJobDone : result;
}

}  // namespace tovan::engine
