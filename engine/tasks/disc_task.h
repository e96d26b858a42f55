#pragma once

#include "engine/disclib/ask_drive.h"
#include "engine/disclib/job.h"
#include "engine/interfaces/awaited_file.h"
#include "engine/interfaces/changed_texts.h"
#include "engine/interfaces/disc_fate.h"
#include "engine/interfaces/failure_report.h"
#include "engine/interfaces/refused_image.h"
#include "engine/interfaces/stop_question.h"
#include "engine/tasks/check_media.h"
#include "engine/tasks/record_settings_qv.h"
#include "engine/tasks/running_task.h"
#include "platform/com/event_source.h"

namespace tovan::engine {

/// What all tasks share: the drive and its disc, the phases, and the events in their order.
///
/// A kind of task says which disc it needs and makes a job for each phase; both throw what shall
/// become the result of Start(). Work before a recording is a job too, and runs and fails like any
/// other.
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

    HRESULT GetChangedTexts(IChangedTextsQv::Texts* changed);
    HRESULT get_DiscFate(DiscFate* fate);
    HRESULT get_AwaitedFile(std::u16string* path);
    HRESULT GetReport(FailureReport* report);
    HRESULT put_StopQuestion(IStopQuestion* question);

  protected:
    DiscTask() = default;
    ~DiscTask() = default;

    // What a kind of task says.
    virtual MediaRequirement neededMedia(StartDiscTaskType what) = 0;
    /// What comes before the job of a phase, such as a check of the files: made one after the
    /// other, `done` counts them, until there is none. These jobs tell by events of their own, out
    /// of Poll(), how far they are. What fails from here on is an event, not a result of Start().
    virtual std::unique_ptr<Job> makePreparation(StartDiscTaskType /*phase*/, int /*done*/) {
        return nullptr;
    }
    virtual std::unique_ptr<Job> makeJob(StartDiscTaskType phase) = 0;
    /// A job has ended. The answer is what counts.
    virtual HRESULT OnJobEnd(Job&, HRESULT result) { return result; }
    /// What keeps other work than a run waiting; see IAwaitedFileQv.
    virtual std::u16string awaitedBesideRuns() const { return {}; }
    /// A disc with the CD-Text that is recorded; mostly none.
    virtual recorder::Disc discWithTexts() const { return {}; }
    /// The run is over, or was never begun; before anybody hears of it.
    virtual void OnFinished(HRESULT /*result*/) {}
    /// Whether a later run needs the disc as it is in the drive, so that it is neither ejected nor
    /// let go.
    virtual bool keepsDisc() const { return false; }
    /// The clients know how it ended, and have not begun another run meanwhile.
    virtual void settled() {}
    /// Has somebody bring a fitting disc; false when nobody will.
    virtual bool OnInsertMedia(DriveQv& drive, NeedMediaType need);

    virtual ConnectionPoint<Build::IDiscTaskQvEvents>& events() = 0;
    virtual ConnectionPoint<Build::IDiscTaskQvEvents2>& preEndEvents() = 0;

    /// From the start to the end of a run. Meanwhile nothing else can be begun.
    bool isRunning() const { return run_ != nullptr; }
    /// For what takes its time before there is a job.
    std::stop_token stopToken() const { return run_ ? run_->stop.get_token() : std::stop_token(); }
    /// What only a disk can tell or do, whose user can stop the run meanwhile: throws kJobCancelled
    /// then, and `silent` when there is no answer. As with askDrive(), the question captures by
    /// value. `path` is the file or folder that the run waits for meanwhile.
    template <class Question, class Answer = std::invoke_result_t<Question>>
    Answer askDisk(std::u16string_view path, Question question, HRESULT silent) const {
        const std::stop_token stop = stopToken();
        std::optional<Answer> answer =
            lookInto(path, [&] { return askDrive(std::move(question), stop); });
        if (!answer) throw stop.stop_requested() ? kJobCancelled : silent;
        return std::move(*answer);
    }
    /// Opens a file beside the job, which may keep the run waiting as well.
    auto lookInto(std::u16string_view path, const auto& open) const {
        const std::shared_ptr<Run> run = run_;
        if (!run) return open();
        run->awaited = path;
        // Also when it throws.
        const std::shared_ptr<void> end(nullptr, [&](void*) { run->awaited.clear(); });
        return open();
    }
    /// Starts a run that needs no disc.
    HRESULT startWithoutDisc(StartDiscTaskType phase);
    /// Does something with a fitting disc that is over when this returns. What it throws becomes
    /// the result.
    HRESULT withDisc(const MediaRequirement& required, const std::function<void()>& work);

    /// The file of the computer for whose sake a job has failed; mostly none.
    std::u16string unreadableFile(const Job& job, HRESULT result) const;
    /// The same of the last run, or of an image that cannot even be opened.
    const UnusableFile& unusableFile() const { return unusableFile_; }
    void blame(UnusableFile file) { unusableFile_ = std::move(file); }

    /// Whether what is written to a disc is compared afterwards, if a client asks for it.
    bool IsVerifyAllowed(const recorder::Disc& disc) const;

    // What it may use while it makes a job.
    DriveQv& drive() const { return *drive_; }
    bool hasDrive() const { return drive_ && drive_->engine(); }
    /// The disc in the task's drive, as it was when it was found fitting.
    const recorder::Disc& disc() const { return run_->disc; }
    /// Tells whether it is still the disc that the client has accepted.
    std::uint64_t reading() const { return run_->reading; }
    EngineQv& engine() const { return run_->task.engine(); }
    NeedMediaType mediaType() const { return mediaType_; }
    StartDiscTaskType phase() const { return phase_; }
    /// One of the run's drives that was disconnected meanwhile; mostly null.
    const DriveQv* unpluggedDrive() const { return run_->task.unpluggedDrive(); }
    /// Takes another drive for this run, once it holds a fitting disc.
    recorder::Disc useDrive(DriveQv& drive, const MediaRequirement& required);
    /// The disc that the user has agreed to lose stays as it is, and can be taken out again.
    void keepDiscUnerased();

  private:
    /// From Start() to the last event. The next run may begin before that.
    struct Run {
        explicit Run(ComPtr<EngineQv> engine) : task(std::move(engine)) {}

        RunningTask task;
        /// Those still to come.
        std::vector<StartDiscTaskType> phases;
        int preparations = 0;
        /// Until the job of the phase itself is made.
        bool isPreparing = true;
        /// Until the next poll of the job.
        DWORD pause = 0;
        recorder::Disc disc;
        std::uint64_t reading = 0;
        std::unique_ptr<Job> job;
        /// What the task itself looks at. Its job tells that of its own work.
        std::u16string awaited;
        std::stop_source stop;
    };

    HRESULT begin(const std::function<void()>& prepare);
    void findDisc(MediaRequirement required, StartDiscTaskType what);
    HRESULT whyNotBegun(HRESULT result) const;
    std::vector<StartDiscTaskType> phasesOf(StartDiscTaskType what) const;
    void startPhase();
    void startJob();
    void beginJob(std::unique_ptr<Job> job, Operation operation);
    Operation operation() const;
    void blameFileOf(const Job& job, HRESULT result);
    HRESULT OnWorkEnd(HRESULT result);
    HRESULT whyUnrecorded(HRESULT result) const;
    HRESULT causeOf(HRESULT result) const;
    void goOn();
    void later(DWORD milliseconds, void (DiscTask::*step)());
    void OnStarted();
    void WatchJob();
    void tellProgress(const JobStatus& status);
    void reportFailure(HRESULT told);
    void OnTaskEnd(HRESULT result);

    ComPtr<DriveQv> drive_;
    NeedMediaType mediaType_{};
    /// NMT_NOCLOSE, if the client wishes for it.
    NeedMediaType tray_{};
    bool ejects_ = false;
    bool unlocks_ = true;
    bool verifiesBdRe_ = false;
    StartDiscTaskType phase_ = SDTT_None;
    /// From the user's word until the disc is erased, or is given back.
    std::optional<EraseConsent> consent_;
    UnusableFile unusableFile_;
    FailureReport report_;
    ComPtr<IStopQuestion> stopQuestion_;
    std::shared_ptr<Run> run_;
    /// Of the present run or the last one.
    recorder::DiscFate fate_ = recorder::DiscFate::unchanged;
    /// A blank disc that is formatted has nothing to lose.
    bool hadContent_ = false;
};

/// Base of the classes of tasks: `Interface` is what its clients use, `Events` what it tells them
/// beyond the events of every task.
///
///     class DiscToolTaskQv : public Task<Build::DiscToolTaskQv> {
template <class Interface, class... Events>
class Task : public ComObject<
                 Interface, DiscTask, Build::DiscTaskQv, RecordSettingsQv, Build::RecordDiscTaskQv,
                 IChangedTextsQv, IDiscFateQv, IRefusedImageQv, IStoppableQv, IAwaitedFileQv,
                 IFailureReportQv,
                 EventSource<Build::IDiscTaskQvEvents, Build::IDiscTaskQvEvents2, Events...>> {
  public:
    HRESULT GetChangedTexts(IChangedTextsQv::Texts* changed) final {
        return DiscTask::GetChangedTexts(changed);
    }
    HRESULT get_DiscFate(DiscFate* fate) final { return DiscTask::get_DiscFate(fate); }
    HRESULT get_AwaitedFile(std::u16string* path) final { return DiscTask::get_AwaitedFile(path); }
    HRESULT GetReport(FailureReport* report) final { return DiscTask::GetReport(report); }
    HRESULT put_StopQuestion(IStopQuestion* question) final {
        return DiscTask::put_StopQuestion(question);
    }
    HRESULT GetUnusableFile(UnusableFile* file) final {
        *file = this->unusableFile();
        return S_OK;
    }

  private:
    ConnectionPoint<Build::IDiscTaskQvEvents>& events() final {
        return this->template connectionPoint<Build::IDiscTaskQvEvents>();
    }
    ConnectionPoint<Build::IDiscTaskQvEvents2>& preEndEvents() final {
        return this->template connectionPoint<Build::IDiscTaskQvEvents2>();
    }
};

}  // namespace tovan::engine
