#pragma once

#include <set>

#include "platform/com/event_sink.h"
#include "plugins/archive/recorder/recorder_run.h"
#include "plugins/framework/run_texts.h"

namespace tovan::ferrow {

DataDiscRecorder::Top topOf(DataDiscRecorder::Container& project);

/// Answers the engine's questions while it copies the project to a folder, and tells how that has
/// ended. The engine replaces the copies of earlier backups by itself; what it asks about is the
/// user's own, and stays in an unattended run.
class FolderCopyClient {
  public:
    FolderCopyClient(const plugin::TaskHost& host, const ComPtr<Quillet::DataDiscTaskQv>& task,
                     const DataDiscRecorder::Hooks& hooks, RecorderRun& run);

    bool hasBegun() const { return state_.hasBegun; }
    // These end the run between two copies, and are false when there was none.
    bool endStopped();
    bool endWhole();

  private:
    using Events = Quillet::IDataDiscTaskQvEvents;

    void OnSaveToPathStart();
    void OnSaveToPathProgress(Quillet::ITaskProgressQv* source, VARIANT_BOOL* cancel);
    void OnSaveToPathReplace(std::u16string_view target, LONG* answer);
    void OnSaveToPathError(LONG error, std::u16string_view path, LONG* answer);
    void OnSaveToPathEnd(VARIANT_BOOL success);

    /// Whether it may be replaced, or RT_Cancel.
    ReturnType decideAbout(const std::u16string& target);
    /// What an answer for all of them is about. Who gives up other versions of their own files, or
    /// the copies of one folder, means neither read-only ones nor those of any other folder.
    struct Kind {
        int question = 0;
        /// Whose copies they are, if another backup has made them.
        std::u16string source;
        bool isReadOnly = false;
        auto operator<=>(const Kind&) const = default;
    };
    /// One about a file or folder that is there.
    struct Question {
        Kind kind;
        std::u16string text;
    };
    std::optional<Question> questionAbout(const std::u16string& target) const;
    ReturnType ask(const Question& question) const;
    bool askToKeepAll() const;
    /// Empty when the project has no file for that place.
    std::u16string sourceOf(std::u16string_view target) const;
    std::u16string folder() const { return run_.destination(); }
    /// What ends the copy, if that is the cause; else only one thing is left out.
    std::optional<plugin::Failure> endedBy(LONG error) const;
    plugin::Failure because(int why, std::u16string_view where, HRESULT code = S_OK) const;
    void succeed(const std::set<std::u16string>& places);
    void failStopped();
    /// The run goes on with a further copy of what has changed since its files were found.
    bool looksAgain(bool success);

    const plugin::TaskHost& host_;
    const ComPtr<Quillet::DataDiscTaskQv>& task_;
    const DataDiscRecorder::Hooks& hooks_;
    RecorderRun& run_;

    /// Of all copies of a run.
    struct State {
        /// The files were checked, and some may have been copied.
        bool hasBegun = false;
        /// Where they are in the destination, by the tops of the projects; empty for right there.
        std::set<std::u16string> places;
        /// By the answer to a question.
        bool isStopped = false;
        /// Copies that its user would not have replaced. Nobody is asked about one again.
        std::set<std::u16string> keptFiles;
        /// The answer to that question, once it was asked.
        std::optional<bool> keepsAll;
        /// Of which the answer was to replace all.
        std::set<Kind> replacesAll;
        /// A folder of the source has disappeared with all that was still to be copied from it.
        std::u16string goneFolder;
        /// What else has ended the copy.
        std::optional<plugin::Failure> failure;
    } state_;

    EventSink<Events> events_;
};

}  // namespace tovan::ferrow
