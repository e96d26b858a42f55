#pragma once

#include "plugins/copy/common/recording.h"

namespace tovan::caddeck {

/// Records a DVD-Video that has been spread over several discs in a temporary folder, one disc
/// after the other, and deletes the folder in the end.
class VideoFolderSet {
  public:
    VideoFolderSet(const TaskHost& host, std::function<void(Outcome)> ended);

    /// The discs are "VIDEO_TS\Disk1\DVDVolume\VIDEO_TS" and so on below `folder`.
    void start(std::u16string folder, LONG discCount, const Drive& recorder);

  private:
    void StartDVDVideoDisc(LONG number, Drive recorder);
    HRESULT startEngine(StartDiscTaskType what) const;
    void OnDiscEnd(Outcome outcome);

    const TaskHost& host_;
    const std::function<void(Outcome)> ended_;
    const ComPtr<Ostrel::IDataDiscTaskQv> task_;
    Recording recording_;
    std::u16string folder_;
    LONG discCount_ = 0;
    LONG disc_ = 0;
};

}  // namespace tovan::caddeck
