#pragma once

#include "plugins/archive/recorder/disc_set_run.h"
#include "plugins/archive/recorder/disc_settings.h"
#include "plugins/archive/recorder/recorder_run.h"
#include "plugins/framework/run_texts.h"

namespace tovan::ferrow {

/// Records the project on discs, real or simulated, or as an image: asks for each disc, goes on to
/// the next, and tells how it has ended.
class DiscRecording {
  public:
    using Drive = Quillet::IDriveQv;
    using Hooks = DataDiscRecorder::Hooks;

    DiscRecording(const plugin::TaskHost& host, const ComPtr<Quillet::DataDiscTaskQv>& task,
                  const Hooks& hooks, RecorderRun& run);

    /// For a new run.
    void reset() { state_ = {}; }
    /// Answers what to start the engine's task with.
    StartDiscTaskType applySettings() const;

    // A set of discs

    void setLabel(std::u16string label) { set_.setLabel(std::move(label)); }
    HRESULT prepareSet(const ComPtr<Drive>& drive);
    /// Asks about the further discs, and records the first.
    HRESULT startSet();
    void endSet() { set_.end(); }

    /// Ends the run, and tells why.
    void fail(HRESULT code, bool modal);
    void fail(plugin::Failure failure, HRESULT code = S_OK, IUnknown* error = nullptr);

  private:
    using DiscEvents = Quillet::IDiscTaskQvEvents;
    using DataEvents = Quillet::IDataDiscTaskQvEvents;

    /// Until the engine has found the disc.
    void waitFor(Drive* drive);
    void OnInsertMedia(Drive* drive, NeedMediaType needed, VARIANT_BOOL* cancel);
    void OnInsertNextMedia(Drive* drive, NeedMediaType needed, VARIANT_BOOL* cancel);
    void OnCheckMedia(Drive* drive, VARIANT_BOOL* cancel);
    void OnLoadDisc(Quillet::IFileContainerQv* container);

    void OnProgress(Quillet::ITaskProgressQv* source);
    void OnComplete();
    /// True when the disc has all its files.
    bool endUnverified(int why);
    void OnError(Quillet::ITaskErrorQv* error);
    void OnCancelled();
    /// Whether the run goes on with files that are back, since its user was asked about them.
    bool looksAgain();
    void OnEnd();

    ProgressScreenFlagType stopRule(const plugin::Progress& progress) const;
    plugin::ProgressText describe(const plugin::Progress& progress) const;
    void tellOfImage() const;
    void complete();
    void endQuietly();

    /// Of a set, the one whose turn it is.
    void recordDisc();
    /// What is to be said of it; nothing for the user's own decision.
    std::optional<plugin::Failure> failureOf(HRESULT code) const;
    /// The same before anything is recorded.
    std::optional<plugin::Failure> failureBefore(HRESULT code) const;
    /// A disc is not made. That ends the run, but a set only when the user wants no other try.
    void endDisc(std::optional<plugin::Failure> failure, HRESULT code, IUnknown* error = nullptr);
    bool isRepeated(const std::optional<plugin::Failure>& failure) const;
    /// What a recording that the user has stopped leaves behind.
    bool continuesDisc() const;
    plugin::Failure stopped() const;

    /// Also by an earlier try, as long as no other disc is in.
    DiscFate fate() const;

    ComPtr<Drive> drive() const;
    /// With words for what is in the drive.
    plugin::PluginHost texts() const;
    StartDiscTaskType phase() const;
    /// What to start the engine's task with.
    StartDiscTaskType steps() const;

    const plugin::TaskHost& host_;
    const ComPtr<Quillet::DataDiscTaskQv>& task_;
    const ComPtr<Quillet::IDiscTaskQv> discTask_;
    const Hooks& hooks_;
    RecorderRun& run_;

    MediaPrompts prompts_{host_, *task_};
    DiscSetRun set_{host_, task_, run_.problems(), prompts_};

    struct State {
        /// The engine is at the disc that is in.
        bool hasBegun = false;
        /// What has become of the disc whose recording was tried before.
        DiscFate leftByTries = DiscFate::unchanged;
        /// The text that tells why a good disc was not compared to its end; 0 if all were.
        int whyUnverified = 0;
        /// Where the simulated recorder has put the discs so far.
        std::vector<std::u16string> imageNotes;
    } state_;

    EventSink<DiscEvents> discEvents_;
    EventSink<DataEvents> dataEvents_;
};

}  // namespace tovan::ferrow
