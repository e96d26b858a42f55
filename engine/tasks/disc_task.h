#pragma once

#include "engine/disclib/job.h"
#include "engine/tasks/check_media.h"
#include "engine/tasks/record_settings_qv.h"
#include "engine/tasks/running_task.h"
#include "platform/com/event_source.h"

namespace tovan {

/// What all tasks share: the drive and its disc, the phases, and the events in their order.
///
/// A kind of task says which disc it needs and makes a job for each phase; both throw what shall
/// become the result of Start(). Work before or after a recording is a job too: it runs, reports
/// and fails like any other.
///
/// Events are told with nothing half done, because their handlers may do anything: show dialogs,
/// cancel, start this task or another one, or let go of it.
class DiscTask : public Build::DiscTaskQv {
  public:
    HRESULT get_Drive(ComPtr<Build::IDriveQv>* drive) override;
    HRESULT put_Drive(Build::IDriveQv* drive) override;
    HRESULT put_MediaType(NeedMediaType media) override;
    HRESULT Start(StartDiscTaskType what) override;
    HRESULT Cancel() override;
    HRESULT get_CurrentPhase(StartDiscTaskType* phase) override;
    HRESULT put_EjectWhenDone(VARIANT_BOOL eject) override;
    HRESULT put_UnlockWhenDone(VARIANT_BOOL unlock) override;

    /// Only Ostrel's clients see this.
    HRESULT put_AllowBDREVerify(VARIANT_BOOL allow);

  protected:
    DiscTask() = default;
    ~DiscTask() = default;

    // What a kind of task says.
    virtual MediaWish neededMedia(StartDiscTaskType what) = 0;
    virtual std::unique_ptr<Job> makeJob(StartDiscTaskType phase) = 0;
    /// A job has ended. The answer is what counts.
    virtual HRESULT judge(Job&, HRESULT result) { return result; }
    /// The run is over, or was never begun; before anybody hears of it.
    virtual void finished(HRESULT /*result*/) {}

    virtual ConnectionPoint<Build::IDiscTaskQvEvents>& events() = 0;
    virtual ConnectionPoint<Build::IDiscTaskQvEvents2>& preEndEvents() = 0;

    // What it may use while it makes a job.
    DriveQv& drive() const { return *drive_; }
    /// The disc in the task's drive, as it was when it was found fitting.
    const recorder::Disc& disc() const { return run_->disc; }
    EngineQv& engine() const { return run_->task.engine(); }
    NeedMediaType mediaType() const { return mediaType_; }
    /// Takes another drive for this run, once it holds a fitting disc.
    recorder::Disc useDrive(DriveQv& drive, const MediaWish& wish);

  private:
    /// From Start() to the last event. The next run may begin before that.
    struct Run {
        explicit Run(ComPtr<EngineQv> engine) : task(std::move(engine)) {}

        RunningTask task;
        std::vector<StartDiscTaskType> phases;
        recorder::Disc disc;
        std::unique_ptr<Job> job;
        bool cancelled = false;
    };

    void prepare(StartDiscTaskType what);
    std::vector<StartDiscTaskType> phasesOf(StartDiscTaskType what) const;
    void startPhase();
    void followLater(DWORD milliseconds, void (DiscTask::*step)());
    void begin();
    void follow();
    void tellProgress(const JobStatus& status);
    void end(HRESULT result);

    ComPtr<DriveQv> drive_;
    NeedMediaType mediaType_{};
    bool ejects_ = false;
    bool unlocks_ = true;
    bool verifiesBdRe_ = false;
    StartDiscTaskType phase_ = SDTT_None;
    std::shared_ptr<Run> run_;
};

/// Base of the classes of tasks: `Interface` is what its clients use, `Events` what it tells them
/// beyond the events of every task.
///
///     class DiscToolTaskQv : public Task<Build::DiscToolTaskQv> {
template <class Interface, class... Events>
class Task : public ComObject<
                 Interface, DiscTask, Build::DiscTaskQv, RecordSettingsQv, Build::RecordDiscTaskQv,
                 EventSource<Build::IDiscTaskQvEvents, Build::IDiscTaskQvEvents2, Events...>> {
  private:
    ConnectionPoint<Build::IDiscTaskQvEvents>& events() final {
        return this->template connectionPoint<Build::IDiscTaskQvEvents>();
    }
    ConnectionPoint<Build::IDiscTaskQvEvents2>& preEndEvents() final {
        return this->template connectionPoint<Build::IDiscTaskQvEvents2>();
    }
};

}  // namespace tovan
