#include "plugins/copy/common/video_folder_set.h"

#include "platform/base/path_text.h"
#include "plugins/copy/common/folder_tree.h"

namespace tovan::caddeck {

VideoFolderSet::VideoFolderSet(const TaskHost& host, std::function<void(Outcome)> ended)
    : host_(host),
      ended_(std::move(ended)),
      task_(createEngineObject<Ostrel::IDataDiscTaskQv>(Ostrel::kDataDiscTaskQv)),
      recording_(host, task_.get(),
                 {.start = std::bind_front(&VideoFolderSet::startEngine, this),
                  .canVerify = [] { return true; },
                  .failure = [](HRESULT, bool) { return std::optional<Failure>(); },
                  .ended = std::bind_front(&VideoFolderSet::OnDiscEnd, this)}) {
    task_->put_FileSystemDVD(FST_ISO9660L2Relaxed | FST_Joliet | FST_UDF102);
    task_->put_EnableVideoTS(true);
}

void VideoFolderSet::start(std::u16string folder, LONG discCount, const Drive& recorder) {
    if (recording_.isRunning()) return;
    folder_ = std::move(folder);
    discCount_ = discCount;
    StartDVDVideoDisc(1, recorder);
}

void VideoFolderSet::StartDVDVideoDisc(LONG number, Drive recorder) {
    disc_ = number;
    host_.panes().hide();
    const NeedMediaType blank = NMT_DVD | NMT_BLANK;
    // The tray holds the disc before.
    task_.query<Ostrel::IDiscTaskQv>()->put_MediaType(number == 1 ? blank : blank | NMT_NOCLOSE);
    recording_.start(recorder);
}

HRESULT VideoFolderSet::startEngine(StartDiscTaskType what) const {
    const BSTR files(joinPath(folder_, format(uR"(VIDEO_TS\Disk%d\DVDVolume\VIDEO_TS)", disc_)));
    return task_->AddFilesAndStart(what, SAFEARRAY(std::vector{files}));
}

void VideoFolderSet::OnDiscEnd(Outcome outcome) {
    if (outcome == Outcome::completed && disc_ < discCount_) {
        return StartDVDVideoDisc(disc_ + 1, recording_.recorder());
    }
    DeleteFolderTree(std::exchange(folder_, {}));
    ended_(outcome);
}

}  // namespace tovan::caddeck
