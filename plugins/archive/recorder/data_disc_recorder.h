#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <vector>

#include "engine/interfaces/quillet_lib.h"
#include "plugins/archive/categories.h"
#include "plugins/archive/recorder/copy_owners.h"
#include "plugins/framework/own_image.h"
#include "plugins/framework/task_host.h"

namespace tovan::ferrow {

/// The plug-in's own failures, beside task_error.
namespace run_error {
/// The user's own decision; nothing is said.
inline constexpr HRESULT declined = makeResult(0xE0002621);
inline constexpr HRESULT noDiscs = makeResult(0xE0002623);
inline constexpr HRESULT noFileTypes = makeResult(0xE0010001);
inline constexpr HRESULT scanFailed = makeResult(0xE0010002);
/// In the middle of a copy.
inline constexpr HRESULT destinationLost = makeResult(0xE0010003);
}  // namespace run_error

struct ScanProgress {
    LONG files = 0;
    LONG kilobytes = 0;
    LONG percent = 0;
};

/// What holds for a whole run, whatever the user changes meanwhile.
struct RunChoices {
    /// Empty for the one that is chosen in the launcher.
    std::u16string destination;
    /// Nobody is asked about files.
    bool isUnattended = false;
    /// These are those of the options unless they are given.
    std::optional<ScanFlagType> layout{};
    std::optional<bool> verifies{};

    // What was chosen to be saved. The result names it, or it would be taken for more.
    /// The folder with the files; empty for files of several.
    std::u16string source{};
    /// The names of their kinds; empty for all.
    std::u16string kinds{};
    /// The moment since which they have changed; empty for whenever.
    std::u16string changedSince{};
};

/// Drives a data disc task of the engine for a task window: scans, asks for discs and about files,
/// shows the panes, goes on from one disc of a set to the next, and tells every failure.
///
/// A run begins with BeginRun() and ends by itself. The pane that tells of its end belongs to no
/// run.
class DataDiscRecorder {
  public:
    using Drive = Quillet::IDriveQv;
    using Container = Quillet::IFileContainerQv;

    /// Any may be missing.
    struct Hooks {
        std::function<void(bool running)> SetRunState;
        /// Once for every run, last of all.
        std::function<void()> OnRunFinished;
        /// Such a project is not spread over several discs.
        std::function<bool()> HasBootImage;
        std::function<std::u16string()> GetScanSourcePath;
        std::function<void()> OnProjectItemsRemoved;

        // In place of the progress pane, and of the end of the run when the scan ends
        std::function<void()> OnScanStart;
        /// True cancels.
        std::function<bool(const ScanProgress&)> OnScanProgress;
        std::function<void()> OnScanEnd;

        /// While a disc is written: what it gets.
        std::function<void(LONG kilobytes)> OnDiscSize;
        /// A disc is written that is an image, whatever verifying says of it.
        std::function<void(const std::u16string& path)> OnImageWritten;
        /// Before the recorder answers the event.
        std::function<void()> OnComplete;
        /// Whose the copies are that are in the way of one to a folder.
        std::function<std::shared_ptr<const CopyOwners>()> GetCopyOwners;
        /// What else there is to say once a copy to a folder is complete; empty for nothing.
        std::function<std::u16string()> GetRemark;
        /// Whether one of those only had the path of the present source, on another disk.
        std::function<bool(const std::u16string& source)> IsNamesake;
        /// A copy to a folder begins. However it ends, there may be copies from here on.
        std::function<void()> OnSaveToPathStart;
        std::function<void(bool success)> OnSaveToPathEnd;
        /// Before the first disc, and before and after a copy to a folder: whether the files are
        /// found anew, since they may have changed while the run waited. Then it goes on with
        /// those.
        std::function<bool()> LooksAgain;
        /// The engine's run is over, and with it any loaded disc; not between the discs of a set.
        std::function<void()> OnEnd;
        /// Once the recorder has accepted the disc; false refuses it.
        std::function<bool(const ComPtr<Drive>&)> OnCheckMedia;
        std::function<void(Container*)> OnLoadDisc;
        /// Before the error pane shows it. Whoever tells the launcher by themselves gives the
        /// reports, and so does the next.
        std::function<plugin::Reports(const plugin::Failure&)> OnFailure;
        /// Nothing is left to do. Before the complete pane shows it.
        std::function<plugin::Reports(const plugin::Completion&)> OnSuccess;
    };

    /// Makes the engine's task and listens to it, or throws. The help topic is the task's own.
    DataDiscRecorder(const plugin::TaskHost& host, std::u16string helpTopic, Hooks hooks);
    /// What is under way is cancelled, and nobody is told.
    ~DataDiscRecorder();

    Quillet::DataDiscTaskQv& task() const;
    Quillet::IDiscTaskQv& discTask() const;
    /// The project. It is another one after a disc has been loaded or unloaded.
    ComPtr<Container> container() const;
    /// What lies in no other folder there.
    struct Top {
        std::vector<std::u16string> folders;
        bool hasFiles = false;
    };
    Top top() const;

    // The run

    void BeginRun(RunChoices choices = {});
    /// Somebody has come to a run that was unattended, and wants to hear how it ends.
    void attend();
    /// It ends as soon as the engine hears of it.
    void stop();
    /// Gives the run up, if there is one.
    void EndRun();
    bool isRunning() const;
    /// When the progress has last changed. While a run waits for an answer or a disk, it does not.
    DWORD movedAt() const;
    /// Waits for its turn at a destination, and begins a run if there is none. False when the user
    /// has given up, who was told who has it: then the run has ended.
    bool takeTurnOrReport(plugin::SharedPlace place);
    /// The same at a drive, with the image of the disc that is added to put in. Why it is not in is
    /// for ReportError(), which ends the run.
    std::optional<plugin::ImageAbsence> putIn(const plugin::OwnImage& image, IUnknown* drive);
    /// Tells a failure in the error pane or in a message box, and ends the run.
    void ReportError(HRESULT result, bool modal);
    void ReportError(const plugin::Failure& failure);
    /// For a run that has nothing to record, since all is saved already. When something was left
    /// out, `rest` says that of the others.
    void reportNothingNew(const std::u16string& whole, const std::u16string& rest);

    /// Files that the last run has not saved, or not as they are.
    LONG problemCount() const;
    /// Whether their user would not have their copies replaced, and all else is saved.
    bool hasOnlyKeptCopies() const;
    /// For a new project: the user is asked about every file again.
    void forgetAgreed();
    /// Whether the last run has ended because files are back that it was to leave out. Who has no
    /// LooksAgain begins another one. True once.
    bool takeOutdated();

    // Scanning

    HRESULT AddScanCategory(std::u16string_view name, const SAFEARRAY& extensions,
                            const SAFEARRAY& includePaths, const SAFEARRAY& excludePaths);
    HRESULT ResetScanCategories();
    /// These kinds in place of all categories so far, but for the files in `passedOver`.
    HRESULT scanFor(const FileKinds& kinds, const std::vector<std::u16string>& passedOver);
    /// Returns when the scan is over. Without `keepFolders` it asks before it replaces what an
    /// earlier scan has found.
    HRESULT ScanCategories(LONG timeLo, LONG timeHi, bool keepFolders);
    bool wasScanCancelled() const;
    /// Whether the last scan has. What it could not search counts as left out from here on.
    bool hasFoundFiles();
    /// After a further scan in the same run. What its user has agreed to stays.
    void noteFoundAnew();
    /// Ends a copy to a folder that has nothing left to do; false when none has begun.
    bool endCopy();
    /// Tells of categories without files; false when it shall not go on.
    bool CheckScanResult(bool interactive);
    /// Those in which the last scan has found files.
    std::vector<std::u16string> foundCategories() const;

    // Recording. The owner starts a single disc or an image through discTask() or task().

    /// Gives the engine the label; the disc labeler gets both.
    void setLabel(std::u16string volumeLabel, std::u16string description = {});
    const std::u16string& volumeLabel() const;
    /// Gives the engine the drive and the user's speeds, and has it eject the finished disc.
    HRESULT useDrive(const ComPtr<Drive>& drive);
    /// Gives it publisher, preparer, application and the choice of dates. Answers what to start it
    /// with: writing, with or without verification.
    StartDiscTaskType applyVolumeSettings();
    /// All that, and what the discs of a set need: file systems, closing, the list of files.
    void ApplyDiscSettings();
    /// After useDrive(): ApplyDiscSettings(), shares the files out among discs like the one in the
    /// drive, asks about further discs, and records the first. A failure is for ReportError().
    HRESULT recordSet(const ComPtr<Drive>& drive);
    /// The same for files that were found anew: goes on with the disc and the answers that it has.
    HRESULT recordSetAnew(const ComPtr<Drive>& drive);

    // For the owner's window

    /// Whether the destination that is chosen in the launcher is a disc unit.
    bool IsOpticalPath() const;
    /// In the user's language.
    void ShowSkinControl(std::u16string_view id, bool show) const;
    void RaiseSkinControl(std::u16string_view id) const;
    void LaunchDiscLabeler(bool withCategories, std::u16string_view text) const;
    /// For CT_Help.
    void launchHelp() const;
    /// For CT_Explain.
    void explain(const VARIANT& code) const;

  private:
    struct Parts;
    std::unique_ptr<Parts> parts_;
};

}  // namespace tovan::ferrow
