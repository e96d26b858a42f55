/*
 * Supplies a two-drive copy with its source and says which side failed. original() claims the
 * source drive and notes the reading number of its disc, makeCopyJob() compares that number again
 * before it builds the job, and OnJobEnd() sorts a failure to reading or writing. They share
 * readerFailed_, which get_ReaderError() hands out.
 */
#include "engine/tasks/direct_disc_copy_task_qv.h"

#include "engine/disclib/disc_jobs.h"

namespace tovan::engine {

HRESULT DirectDiscCopyTaskQv::get_SourceDrive(ComPtr<Build::IDriveQv>* drive) {
    *drive = source_;
    return S_OK;
}
HRESULT DirectDiscCopyTaskQv::put_SourceDrive(Build::IDriveQv* drive) {
    if (isRunning()) return task_error::busy;
    // The cast is safe: only DriveQv implements this interface.
    source_ = static_cast<DriveQv*>(drive);
    return S_OK;
}

HRESULT DirectDiscCopyTaskQv::get_ReaderError(VARIANT_BOOL* error) {
    *error = readerFailed_;
    return S_OK;
}

recorder::Disc DirectDiscCopyTaskQv::original() {
    // Set before the checks, so that whatever is thrown up to the return of useDrive counts
    // against the source drive.
    readerFailed_ = true;
    if (!source_ || !source_->engine() || source_ == &drive()) throw task_error::noSourceDrive;
    recorder::Disc original = useDrive(*source_, {NMT_DISC | NMT_NONBLANK});
    readerFailed_ = false;
    reading_ = source_->unit().state().reading;
    return original;
}

std::unique_ptr<Job> DirectDiscCopyTaskQv::makeCopyJob(const WriteSettings& settings) {
    // Its user may have taken or changed it while they were asked about the new disc.
    const auto isStillIn = [this] {
        return source_->unit().GetDisc(stopToken()) && source_->unit().state().reading == reading_;
    };
    if (phase() != SDTT_VerifyDataOnly && !isStillIn()) {
        // GetDisc was given the stop token, so a stop is ruled out before the source gets the
        // blame.
        if (stopToken().stop_requested()) throw kJobCancelled;
        readerFailed_ = unpluggedDrive() == source_.get();
        throw readerFailed_ ? task_error::driveGone : task_error::sourceGone;
    }
    return std::make_unique<CopyDiscJob>(source_->sharedUnit(), drive().sharedUnit(), settings);
}

HRESULT DirectDiscCopyTaskQv::OnJobEnd(Job& job, HRESULT result) {
    // An unplugged drive settles the side by itself; the job's whileReading counts only when no
    // drive is missing.
    const DriveQv* const unplugged = FAILED(result) ? unpluggedDrive() : nullptr;
    readerFailed_ =
        unplugged ? unplugged == source_.get() : FAILED(result) && job.GetErrorInfo().whileReading;
    return result;
}

}  // namespace tovan::engine
