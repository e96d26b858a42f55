/*
 * Declares the two objects that carry a task's state to its clients, one for progress and one for
 * failure. Both are filled by their constructor and only read from then on, so a client may keep
 * one while the task goes on.
 */
#pragma once

#include "engine/disclib/job.h"
#include "platform/com/object.h"

/// What the events of a task bring along.
namespace tovan::engine {

/// How far a task was when the event was sent.
class TaskProgressQv : public ComObject<Build::TaskProgressQv> {
  public:
    explicit TaskProgressQv(const JobStatus& status = {}) : status_(status) {}

    HRESULT get_total(LONG* total) override;
    // In the unit of get_total(), files or tracks or else blocks, so it means something only
    // beside that.
    HRESULT get_Current(LONG* current) override;
    HRESULT get_Percent(LONG* percent) override;
    HRESULT get_Duration(LONG* seconds) override;
    HRESULT get_TimeLeft(LONG* seconds) override;
    HRESULT get_Phase(LONG* phase) override;
    HRESULT get_SectorsPerSec(LONG* sectors) override;
    HRESULT get_CurrentFilePath(BSTR* path) override;
    HRESULT get_CurrentFile(LONG* number) override;
    HRESULT get_CurrentSpeed(LONG* speed) override;
    HRESULT get_TargetSpeed(LONG* speed) override;
    // Worked out from blocks even when get_total() counts files.
    HRESULT get_CurrentKB(LONG* kilobytes) override;
    HRESULT get_TotalKB(LONG* kilobytes) override;
    HRESULT get_CurrentSeconds(LONG* seconds) override;
    HRESULT get_TotalSeconds(LONG* seconds) override;

  private:
    // A copy and no reference, since the status it was made from may change or go away.
    const JobStatus status_;
};

class TaskErrorQv : public ComObject<Build::TaskErrorQv, IFailureReportQv> {
  public:
    // Taken by value and moved in, which spares a second copy of the report.
    explicit TaskErrorQv(FailureReport report = {}) : report_(std::move(report)) {}

    HRESULT get_Error(LONG* result) override;
    HRESULT get_Sense(BYTE* sense) override;
    HRESULT get_ASC(BYTE* asc) override;
    HRESULT get_ASCQ(BYTE* ascq) override;
    HRESULT get_Command(BYTE* command) override;
    HRESULT GetReport(FailureReport* report) override;

  private:
    const FailureReport report_;
};

}  // namespace tovan::engine
