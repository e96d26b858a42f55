#pragma once

#include "plugins/copy/common/engine_objects.h"

namespace tovan::caddeck {

/// Reads a disc into an image file.
class ImageSaving {
  public:
    ImageSaving(const TaskHost& host, std::function<void(Outcome)> ended);

    void start(const Drive& source, std::u16string path, FileImageType type);

  private:
    plugin::RunScript script(std::function<void(Outcome)> ended);
    std::optional<Failure> folderFailure() const;
    std::optional<Failure> failure(HRESULT code, bool atStart) const;

    const TaskHost& host_;
    const ComPtr<Ostrel::ICreateImageTaskQv> task_;
    Run run_;
    Drive source_;
    std::u16string path_;
    std::u16string remark_;
    bool joinsSessions_ = false;
    FileImageType type_{};
};

}  // namespace tovan::caddeck
