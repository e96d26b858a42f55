#pragma once

#include "platform/com/event_sink.h"
#include "plugins/archive/recorder/category_scan.h"
#include "plugins/archive/recorder/data_disc_recorder.h"
#include "plugins/archive/recorder/disc_label.h"
#include "plugins/archive/recorder/disc_set_run.h"
#include "plugins/archive/recorder/disc_settings.h"
#include "plugins/archive/recorder/folder_run.h"
#include "plugins/framework/run_texts.h"

namespace tovan::ferrow {

/// What a DataDiscRecorder is made of. It hands each event of the engine to the part that knows the
/// answer, and keeps the panes in step.
class DataDiscRecorder::Parts {
  public:
    struct Run {
        /// Empty for the one that is chosen in the launcher.
        std::u16string destination;
        bool isUnattended = false;
        /// Where the simulated recorder has put the discs so far.
        std::vector<std::u16string> imageNotes;
    };

    Parts(const plugin::TaskHost& host, std::u16string helpTopic, Hooks hooks);
    ~Parts();

    void begin(Run next);
    void end();
    /// Ends the run without a word, or tells why it has failed.
    void endQuietly();
    void fail(HRESULT code, bool modal);
    void fail(plugin::Failure failure, HRESULT code = S_OK, std::u16string_view details = {});

    std::u16string destination() const;
    bool isOnDisc() const;

    const plugin::TaskHost& host;
    std::u16string helpTopic;
    const Hooks hooks;
    const ComPtr<Quillet::DataDiscTaskQv> task;
    const ComPtr<Quillet::IDiscTaskQv> discTask;

    ProblemFiles problems{host};
    MediaPrompts prompts{host, *task};
    CategoryScan scan{host, task, helpTopic};
    DiscSetRun set{host, task, problems, prompts};
    DiscSettings settings;

    std::optional<Run> run;
    DiscLabel label;
    bool isScanCancelled = false;

  private:
    using DiscEvents = Quillet::IDiscTaskQvEvents;
    using DataEvents = Quillet::IDataDiscTaskQvEvents;
    using File = Quillet::IFileInfoQv;

    void OnInsertMedia(Drive* drive, NeedMediaType needed, VARIANT_BOOL* cancel);
    void OnInsertNextMedia(Drive* drive, NeedMediaType needed, VARIANT_BOOL* cancel);
    void OnCheckMedia(Drive* drive, VARIANT_BOOL* cancel);
    void OnLoadDisc(Container* container);

    void OnScanStart();
    void OnScanProgress(LONG files, LONG kilobytes, LONG percent, VARIANT_BOOL* cancel);
    void OnScanEnd();

    void OnFileCheckStart();
    void OnFileCheckProgress(LONG percent, VARIANT_BOOL* cancel);
    void OnFileError(FileErrorType reason, File* file, VARIANT_BOOL* cancel);
    void OnCatalogFileError(FileErrorType reason, File* file, VARIANT_BOOL* cancel);
    void OnFileCheckEnd(VARIANT_BOOL* cancel);

    void OnProgress(Quillet::ITaskProgressQv* source);
    void OnComplete();
    void OnError(Quillet::ITaskErrorQv* error);
    void OnCancelled();
    /// What a recording that the user has stopped leaves behind.
    plugin::Failure stopped() const;
    void OnEnd();

    void OnSaveToPathStart();
    void OnSaveToPathProgress(Quillet::ITaskProgressQv* source, VARIANT_BOOL* cancel);
    void OnSaveToPathReplace(std::u16string_view target, LONG* answer);
    void OnSaveToPathError(LONG error, std::u16string_view path, LONG* answer);
    void OnSaveToPathEnd(VARIANT_BOOL success);

    /// True when the user has cancelled.
    bool showStep(const plugin::ProgressText& text, LONG percent = 0, LONG secondsLeft = 0) const;
    plugin::ProgressText recordingStep(const plugin::Progress& progress) const;
    void recordNextDisc();
    void completeRecording();
    /// Says first what is left out, and `whole` only when nothing is.
    void complete(const std::u16string& whole, std::vector<std::u16string> places,
                  CompleteFlagType buttons);
    /// Behind the complete pane the destination is free again, and the launcher may be closed.
    void release() const;
    ComPtr<Drive> drive() const;

    /// Some files have changed after the user was asked about the others.
    bool hasLateProblems_ = false;
    /// Of a recording that could not read a file, that one.
    std::u16string fileAtWork_;
    /// None until the disc that is in has been touched.
    std::optional<StartDiscTaskType> phaseOnDisc_;
    std::optional<FolderRun> folder_;
    EventSink<DiscEvents> discEvents_;
    EventSink<DataEvents> dataEvents_;
};

}  // namespace tovan::ferrow
