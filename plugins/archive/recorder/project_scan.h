#pragma once

#include "platform/com/event_sink.h"
#include "plugins/archive/recorder/recorder_run.h"

namespace tovan::ferrow {

/// Fills the project with what the engine finds in a folder, by categories, and has the questions
/// before and after that.
class ProjectScan {
  public:
    /// `helpTopic` is what the task's help shows; it is another one while a question is open.
    ProjectScan(const plugin::TaskHost& host, const ComPtr<Quillet::DataDiscTaskQv>& task,
                const DataDiscRecorder::Hooks& hooks, RecorderRun& run, std::u16string& helpTopic);

    HRESULT add(std::u16string_view name, const SAFEARRAY& extensions,
                const SAFEARRAY& includePaths, const SAFEARRAY& excludePaths);
    HRESULT reset();
    HRESULT lookFor(const FileKinds& kinds, const std::vector<std::u16string>& passedOver);

    /// Returns when the scan is over. Without `keepFolders` it asks before it replaces what an
    /// earlier scan has found, and checks its result before any of that is in the project.
    HRESULT run(LONG timeLo, LONG timeHi, bool keepFolders);
    bool wasCancelled() const { return isCancelled_; }
    bool checkResult(bool interactive) const;
    std::vector<std::u16string> found() const;

  private:
    using Events = Quillet::IDataDiscTaskQvEvents;

    void OnScanStart();
    void OnScanProgress(LONG files, LONG kilobytes, LONG percent, VARIANT_BOOL* cancel);
    void OnScanEnd();

    bool showFound(LONG files, LONG kilobytes, LONG percent) const;
    bool mayAdd();
    bool replaceEarlier() const;
    bool mayReplaceFolders() const;
    bool isFound(const std::u16string& name) const;
    /// Only the date has kept some of them back.
    bool hasOlderFiles(const std::u16string& name) const;
    /// The categories that have a folder in the project.
    std::vector<std::u16string> present() const;
    /// Those for which the last scan has found nothing.
    std::vector<std::u16string> missing() const;

    const plugin::TaskHost& host_;
    const ComPtr<Quillet::DataDiscTaskQv>& task_;
    const DataDiscRecorder::Hooks& hooks_;
    RecorderRun& run_;
    std::u16string& helpTopic_;
    std::vector<std::u16string> names_;
    /// Whatever its kind, so that only an empty folder has nothing.
    bool looksForAll_ = false;
    /// Those that had a folder before the scan, which says nothing about what it has found.
    std::vector<std::u16string> presentBefore_;
    bool isCancelled_ = false;
    EventSink<Events> events_;
};

}  // namespace tovan::ferrow
