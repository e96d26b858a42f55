/*
 * Answers what clients ask about progress and failure from the copy each object holds. Plain
 * fields go through give(), which casts them to the client's type; kilobytes, seconds and speeds
 * are worked out from blocks when asked for.
 */
#include "engine/tasks/task_reports.h"

#include <algorithm>

namespace tovan::engine {
namespace {

template <class To, class From>
HRESULT give(To* to, From value) {
    *to = static_cast<To>(value);
    return S_OK;
}

std::uint64_t kilobytesOf(std::uint32_t blocks, const JobStatus& status) {
    // Widened before multiplying, as a DVD exceeds 32 bits: 2,295,104 blocks of 2048 bytes are
    // 4,700,372,992 bytes, or 4,590,208 KB.
    return std::uint64_t{blocks} * status.bytesPerBlock / 1024;
}

}  // namespace

// Files or tracks where there are any, else blocks.
HRESULT TaskProgressQv::get_total(LONG* total) {
    return give(total, status_.items ? status_.items : status_.total);
}
// Chooses by status_.items just as get_total() does, so that both count the same things.
HRESULT TaskProgressQv::get_Current(LONG* current) {
    return give(current, status_.items ? status_.item : status_.current);
}

HRESULT TaskProgressQv::get_Percent(LONG* percent) {
    return give(percent, status_.percent);
}
HRESULT TaskProgressQv::get_Duration(LONG* seconds) {
    return give(seconds, status_.duration);
}
HRESULT TaskProgressQv::get_TimeLeft(LONG* seconds) {
    return give(seconds, status_.timeLeft);
}
HRESULT TaskProgressQv::get_Phase(LONG* phase) {
    // A stall hides the phase it happened in for as long as it lasts.
    return give(phase, static_cast<LONG>(status_.isStalled ? JobPhase::stalled : status_.phase));
}
HRESULT TaskProgressQv::get_SectorsPerSec(LONG* sectors) {
    return give(sectors, status_.blocksPerSecond);
}
HRESULT TaskProgressQv::get_CurrentFilePath(BSTR* path) {
    *path = status_.path;
    return S_OK;
}
HRESULT TaskProgressQv::get_CurrentFile(LONG* number) {
    // Gives the item even where get_Current() falls back to blocks.
    return give(number, status_.item);
}

HRESULT TaskProgressQv::get_CurrentSpeed(LONG* speed) {
    // Without a single speed there is nothing to measure by, and the division below would be by
    // zero.
    if (status_.singleSpeed == 0) return give(speed, 0);
    // Memory in the drive takes blocks faster than the disc does.
    const int measured =
        static_cast<int>(std::int64_t{status_.blocksPerSecond} * 100 / status_.singleSpeed);
    // 1200 blocks per second at a single speed of 75 make 1600; with a target of 1000 the client
    // sees 1000. A target of 0 sets no limit.
    return give(speed, status_.targetSpeed ? std::min(measured, status_.targetSpeed) : measured);
}
HRESULT TaskProgressQv::get_TargetSpeed(LONG* speed) {
    return give(speed, status_.targetSpeed);
}

HRESULT TaskProgressQv::get_CurrentKB(LONG* kilobytes) {
    return give(kilobytes, kilobytesOf(status_.current, status_));
}
HRESULT TaskProgressQv::get_TotalKB(LONG* kilobytes) {
    return give(kilobytes, kilobytesOf(status_.total, status_));
}
HRESULT TaskProgressQv::get_CurrentSeconds(LONG* seconds) {
    // Whole seconds, rounded down: at the 75 frames of a CD, 4,499 blocks are 59 seconds. This
    // makes sense only where blocks are CD frames.
    return give(seconds, status_.current / recorder::kCdFramesPerSecond);
}
HRESULT TaskProgressQv::get_TotalSeconds(LONG* seconds) {
    return give(seconds, status_.total / recorder::kCdFramesPerSecond);
}

HRESULT TaskErrorQv::get_Error(LONG* result) {
    return give(result, report_.code);
}
HRESULT TaskErrorQv::get_Sense(BYTE* sense) {
    return give(sense, report_.sense);
}
HRESULT TaskErrorQv::get_ASC(BYTE* asc) {
    return give(asc, report_.asc);
}
HRESULT TaskErrorQv::get_ASCQ(BYTE* ascq) {
    return give(ascq, report_.ascq);
}
HRESULT TaskErrorQv::get_Command(BYTE* command) {
    return give(command, report_.command);
}
// Hands over all fields in one call, the single ones above included.
HRESULT TaskErrorQv::GetReport(FailureReport* report) {
    *report = report_;
    return S_OK;
}

}  // namespace tovan::engine
