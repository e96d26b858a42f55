#include "plugins/audio/core/recording/left_out_songs.h"

#include <algorithm>

#include "platform/system/shown_path.h"

namespace tovan::brantor {
namespace {

using plugin::FileListDialog;

constexpr LONG kExplainFileCheck = 1;

}  // namespace

void LeftOutSongs::clear() {
    songs_.clear();
    asked_ = 0;
}

void LeftOutSongs::add(std::u16string_view path, FileErrorType reason) {
    add(path, plugin::fileErrorText(host_, reason));
}

void LeftOutSongs::addLinkedFolder(std::u16string_view path) {
    add(path, host_.skinText(u"audioTask.message.addfile.linkedFolder.estr"));
}

void LeftOutSongs::addMissing(std::u16string_view path) {
    add(path, host_.skinText(u"audioTask.message.leftOut.notOpened.estr"));
}

void LeftOutSongs::add(std::u16string_view path, std::u16string reason) {
    if (std::ranges::find(songs_, path, &FileListDialog::File::path) != songs_.end()) return;
    songs_.push_back({std::u16string(path), std::move(reason)});
}

bool LeftOutSongs::ask() {
    asked_ = std::ssize(songs_);
    const FileListDialog question{.flags = FDT_ShowReason, .explainCode = kExplainFileCheck};
    const ReturnType answer = question.show(host_, songs_);
    return answer != RT_No && answer != RT_Cancel;
}

void LeftOutSongs::tell(std::u16string_view title) {
    FileListDialog{.title = std::u16string(title),
                   .flags = FDT_OkOnly | FDT_ShowReason,
                   .explainCode = kExplainFileCheck}
        .show(host_, songs_);
}

std::u16string LeftOutSongs::summary() const {
    return host_.skinText(songs_.size() == 1 ? u"audioTask.message.leftOut.one.estr"
                                             : u"audioTask.message.leftOut.many.estr",
                          shownName(songs_.front().path), songs_.size());
}

std::u16string LeftOutSongs::lost() const {
    const Songs late = changed();
    return late.empty() ? u"" : shownName(late.back().path);
}

void LeftOutSongs::showNews() const {
    FileListDialog{.title = host_.skinText(u"audioTask.message.changedSongs.estr"),
                   .flags = FDT_OkOnly | FDT_ShowReason,
                   .explainCode = kExplainFileCheck}
        .show(host_, changed());
}

}  // namespace tovan::brantor
