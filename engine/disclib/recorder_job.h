#pragma once

#include <memory>
#include <stop_token>

#include "engine/disclib/pace.h"
#include "engine/disclib/write_progress.h"

namespace tovan::engine {

/// A job that the recording library does. Its drives are busy meanwhile, and keep their discs.
class RecorderJob : public Job {
  public:
    ~RecorderJob() override;

    HRESULT Start(Operation operation) final;
    HRESULT Poll() final;
    void Cancel() final;

  protected:
    explicit RecorderJob(std::vector<std::shared_ptr<Drive>> drives) : drives_(std::move(drives)) {}

    /// Has the library begin.
    virtual recorder::Result begin(recorder::Job job, Operation operation) = 0;
    /// Fills in what GetStatus() tells of a stage, after `now` seconds of work.
    virtual void OnProgress(const recorder::JobState& state, int now);
    /// For begin(), so that amounts are those of the original.
    void countBytesOf(const recorder::Disc& original);
    /// For begin(), which messages may interrupt.
    std::stop_token stopToken() const { return stop_.get_token(); }

  private:
    void CollectErrorInfo(const recorder::JobState& state, recorder::Result result);
    FailureReport reportOf(const recorder::JobState& state, recorder::Result result) const;
    void blameDriveOrFile(const recorder::JobState& state, FailureReport& report) const;
    void logFailure(const recorder::JobState& state, recorder::Result result) const;
    void end();

    std::vector<std::shared_ptr<Drive>> drives_;
    recorder::Job job_ = recorder::Job::none;
    DWORD started_ = 0;
    Pace pace_;
    std::stop_source stop_;
};

/// How a client wants discs to be written.
struct WriteSettings {
    /// In hundredths of single speed; recorder::kFullSpeed for as fast as possible.
    std::int32_t speedOfCd = recorder::kFullSpeed;
    std::int32_t speedOfDvd = recorder::kFullSpeed;
    std::int32_t speedOfBluRay = recorder::kFullSpeed;
    std::int32_t speedOfHdDvd = recorder::kFullSpeed;
    bool survivesUnderruns = true;
    bool fastBluRay = false;
    bool closesDisc = true;
    bool trackAtOnce = false;
    /// Only go through the motions.
    bool testOnly = false;
    /// Blocks that may be written beyond the end of a CD.
    std::uint32_t overburn = 0;
    /// 0 leaves it to the recorder.
    std::uint32_t fifoBytes = 0;

    std::int32_t speedOf(recorder::Family family) const;
};

/// A job that changes the disc in a drive.
class ToDiscJob : public RecorderJob {
  public:
    bool isForDisc() const override { return true; }
    void eraseFirst(std::uint64_t reading, bool quick) override;

  protected:
    ToDiscJob(std::shared_ptr<Drive> target, const WriteSettings& settings,
              std::shared_ptr<Drive> source = nullptr);

    Drive& target() const { return *target_; }
    recorder::Result begin(recorder::Job job, Operation operation) final;
    /// Has the library begin to write, once it is settled how.
    virtual recorder::Result change(recorder::Job job, const recorder::WriteOptions& options) = 0;
    /// Finds out what to expect, once the disc is known.
    virtual void PrepareProgress(const recorder::WriteOptions& options);
    void OnProgress(const recorder::JobState& state, int now) override;

    /// The disc as it was when the job began, or as it will be once it is erased.
    const recorder::Disc& disc() const { return disc_; }

  private:
    recorder::Result verify(recorder::Job job, const recorder::WriteOptions& options);
    recorder::WriteOptions BuildWriteFlags(Operation operation) const;
    bool followErase(const recorder::JobState& state, int now);

    const std::shared_ptr<Drive> target_;
    const WriteSettings settings_;
    recorder::Disc disc_;
    std::optional<recorder::UsedDisc> erases_;
    EraseProgress eraseProgress_;
    WriteProgress progress_;
    /// When the recording itself has begun, in seconds.
    int begun_ = 0;
};

}  // namespace tovan::engine
