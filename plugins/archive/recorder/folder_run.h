#pragma once

#include "engine/interfaces/quillet_lib.h"
#include "plugins/archive/recorder/problem_files.h"

namespace tovan::ferrow {

/// Answers the engine's questions while it copies the project to a folder.
class FolderRun {
  public:
    /// Nobody is asked when it is `unattended`: older copies are replaced, the rest is left out.
    FolderRun(const plugin::TaskHost& host, ProblemFiles& problems,
              ComPtr<Quillet::IFileContainerQv> files, std::u16string folder, bool unattended);

    ReplaceResultType OnSaveToPathReplace(const std::u16string& target);
    /// IDABORT, IDRETRY or IDIGNORE.
    int OnSaveToPathError(HRESULT error, std::u16string_view path);
    void noteCancelled() { isCancelled_ = true; }

    /// Whether the folder or its disk has been taken away since the copy began.
    bool isGone() const;
    /// Why the copy has not come to its end.
    plugin::Failure failure() const;

  private:
    ReturnType askToReplace(const std::u16string& target) const;
    /// Empty when the project has no file for that place.
    std::u16string sourceOf(std::u16string_view target) const;

    const plugin::TaskHost& host_;
    ProblemFiles& problems_;
    const ComPtr<Quillet::IFileContainerQv> files_;
    const std::u16string folder_;
    const std::string mountPoint_;
    const bool isUnattended_;
    bool isCancelled_ = false;
    /// A text whose insert is the folder.
    int failure_;
};

}  // namespace tovan::ferrow
