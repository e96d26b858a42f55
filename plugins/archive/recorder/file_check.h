/*
 * Connects the file checks of a data disc task to a run: progress goes to the run's display,
 * refused files are gathered in its problem list, and the end of the check puts the questions and
 * decides whether the engine goes on.
 */
#pragma once

#include "platform/com/event_sink.h"
#include "plugins/archive/recorder/recorder_run.h"

namespace tovan::ferrow {

/// Hears which files the engine cannot save, and asks about them before a recording begins.
class FileCheck {
  public:
    FileCheck(const plugin::TaskHost& host, const ComPtr<Quillet::DataDiscTaskQv>& task,
              RecorderRun& run);

  private:
    using Events = Quillet::IDataDiscTaskQvEvents;
    using File = Quillet::IFileInfoQv;

    void OnFileCheckStart();
    void OnFileCheckProgress(LONG percent, VARIANT_BOOL* cancel);
    void OnFileError(FileErrorType reason, File* file, VARIANT_BOOL* cancel);
    void OnCatalogFileError(FileErrorType reason, File* file, VARIANT_BOOL* cancel);
    void OnFileCheckEnd(VARIANT_BOOL* cancel);
    ComPtr<Quillet::IDriveQv> drive() const;
    FileTarget target() const;

    const plugin::TaskHost& host_;
    // A reference to the caller's pointer, which must outlive this object.
    const ComPtr<Quillet::DataDiscTaskQv>& task_;
    RecorderRun& run_;
    // Last, so that the members its handlers use are set up before it and destroyed after it.
    EventSink<Events> events_;
};

}  // namespace tovan::ferrow
