#pragma once

#include "plugins/copy/common/recording.h"

namespace tovan::caddeck {

/// Copies from one drive straight to another.
class DirectCopy {
  public:
    /// `readsOriginal`: the original is in and about to be read; false calls that off.
    DirectCopy(const TaskHost& host, ReadOriginals& originals, Afterword afterword,
               std::function<bool()> readsOriginal, std::function<void(Outcome)> ended);

    void start(const Drive& source, const Drive& recorder);
    void Finish() { recording_.forgetBluRayKind(); }

  private:
    HRESULT startEngine(StartDiscTaskType what);
    std::optional<Failure> failure(HRESULT code, bool atStart) const;

    const TaskHost& host_;
    const ComPtr<Ostrel::DirectDiscCopyTaskQv> task_;
    Recording recording_;
    Drive source_;
    MediaLogicalType content_ = MLT_None;
};

/// Copies a CD block by block, errors and all, where the recorder can write that.
class RawCopy {
  public:
    RawCopy(const TaskHost& host, ReadOriginals& originals, CompleteFlagType buttons,
            std::function<void(Outcome)> ended);

    /// Whether the user wants such copies, and this can be one.
    bool suits(const Drive& source, const Drive& recorder) const;
    void start(const Drive& source, const Drive& recorder);

  private:
    plugin::ProgressText describeStep(const plugin::Progress& progress);

    const TaskHost& host_;
    ReadOriginals& originals_;
    const ComPtr<Ostrel::IMorvidDiscCopyTask> task_;
    Run run_;
    Drive recorder_;
    bool isWriting_ = false;
};

}  // namespace tovan::caddeck
