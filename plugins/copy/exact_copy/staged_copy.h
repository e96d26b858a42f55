#pragma once

#include "plugins/copy/common/image_recording.h"
#include "plugins/copy/exact_copy/staged_image.h"
#include "plugins/framework/simulated_recorder.h"

namespace tovan::caddeck {

/// Copies through the hard disk: reads the original into an image, and records that.
class StagedCopy {
  public:
    /// `readsOriginal`: the original is in and about to be read; false calls that off.
    StagedCopy(const TaskHost& host, ReadOriginals& originals, Afterword afterword,
               std::function<bool()> readsOriginal, std::function<void(Outcome)> ended);

    void start(const Drive& source, const Drive& recorder);
    /// Whether the original has been read, and its image is still there.
    bool hasImage() const;
    void recordAgain(const Drive& recorder);
    /// Deletes the image.
    void Finish();

  private:
    plugin::RunScript readingScript();
    bool OnInsertMedia(IUnknown& drive, NeedMediaType needed) const;
    bool acceptsDiscs();
    std::u16string imagePath() const;
    void OnPreEnd(LONG result);
    std::optional<Failure> failure(HRESULT code, bool atStart) const;
    std::u16string noRoomText() const;
    void OnReadingEnd(Outcome outcome);
    void OnEnd(Outcome outcome);

    const TaskHost& host_;
    ReadOriginals& originals_;
    const std::function<bool()> readsOriginal_;
    const std::function<void(Outcome)> ended_;
    /// Outlives the runs that use it.
    std::optional<StagedImage> image_;
    const ComPtr<Ostrel::ICreateImageTaskQv> task_;
    Run reading_;
    ImageRecording recording_;
    EventSink<Ostrel::IDiscTaskQvEvents2> preEndEvents_;

    Drive source_;
    Drive recorder_;
    plugin::RoomForCopy room_;
    bool isRead_ = false;
};

}  // namespace tovan::caddeck
