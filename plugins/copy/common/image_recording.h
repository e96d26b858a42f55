#pragma once

#include "plugins/copy/common/insert_media_task.h"
#include "plugins/copy/common/recording.h"

namespace tovan::caddeck {

/// Makes a disc from an image file: the user's own, or the one that a copy has staged.
class ImageRecording {
  public:
    /// The user has chosen it, or a copy has read its original into it.
    enum class Origin { chosen, staged };

    /// `originals`: those of the copy that stages its images here.
    ImageRecording(const TaskHost& host, Afterword afterword, std::function<void(Outcome)> ended,
                   ReadOriginals* originals = nullptr);

    void StartImageRecording(std::u16string image, const Drive& recorder, Origin origin);
    bool isRunning() const { return recording_.isRunning(); }
    void forgetBluRayKind() { recording_.forgetBluRayKind(); }

    /// Of the last start.
    const std::u16string& image() const { return image_; }

  private:
    HRESULT start(StartDiscTaskType what) const;
    bool canVerify() const;
    std::optional<Failure> failure(HRESULT code, bool atStart) const;
    std::optional<Failure> imageFailure(HRESULT code, bool atStart) const;

    const TaskHost& host_;
    const ComPtr<Ostrel::RecordImageTaskQv> task_;
    Recording recording_;
    InsertMediaTask insertMediaTask_{std::bind_front(&Recording::OnInsertMedia, &recording_)};
    std::u16string image_;
    Origin origin_{};
};

/// Whether the product records cue sheets too.
inline bool takesExtendedImages(const plugin::PluginHost& host) {
    return host.product(u"RecordExtendedImageTypes") == u"1";
}

}  // namespace tovan::caddeck
