#pragma once

#include "platform/com/event_sink.h"
#include "plugins/archive/recorder/recorder_run.h"
#include "plugins/framework/run_texts.h"

namespace tovan::ferrow {

/// Answers the engine's questions while it copies the project to a folder, and tells how that has
/// ended. Nobody is asked in an unattended run: older copies are replaced, the rest is left out.
class FolderCopy {
  public:
    FolderCopy(const plugin::TaskHost& host, const ComPtr<Quillet::DataDiscTaskQv>& task,
               const DataDiscRecorder::Hooks& hooks, RecorderRun& run);

  private:
    using Events = Quillet::IDataDiscTaskQvEvents;

    void OnSaveToPathStart();
    void OnSaveToPathProgress(Quillet::ITaskProgressQv* source, VARIANT_BOOL* cancel);
    void OnSaveToPathReplace(std::u16string_view target, LONG* answer);
    void OnSaveToPathError(LONG error, std::u16string_view path, LONG* answer);
    void OnSaveToPathEnd(VARIANT_BOOL success);

    ReturnType askToReplace(const std::u16string& target) const;
    /// Empty when the project has no file for that place.
    std::u16string sourceOf(std::u16string_view target) const;
    /// Whether the folder or its disk has been taken away since the copy began.
    bool isGone() const;
    /// Why the copy has not come to its end.
    plugin::Failure failure() const;
    void succeed();

    const plugin::TaskHost& host_;
    const ComPtr<Quillet::DataDiscTaskQv>& task_;
    const DataDiscRecorder::Hooks& hooks_;
    RecorderRun& run_;

    // Of the present copy
    std::u16string folder_;
    std::string mountPoint_;
    bool isCancelled_ = false;
    bool isFull_ = false;

    EventSink<Events> events_;
};

}  // namespace tovan::ferrow
