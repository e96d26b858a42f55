#include "plugins/audio/core/recording/left_out_songs.h"

#include "platform/system/shown_path.h"
#include "plugins/framework/file_list_dialog.h"

namespace tovan::brantor {
namespace {

using plugin::FileListDialog;

constexpr LONG kExplainFileCheck = 1;

}  // namespace

void LeftOutSongs::clear() {
    account_ = {};
    isRecording_ = false;
    lost_ = {};
}

void LeftOutSongs::add(std::u16string_view path, FileErrorType reason) {
    const std::u16string song(path);
    const std::u16string why = plugin::fileErrorText(host_, reason);
    if (!isRecording_) return account_.leaveOut(song, why);
    account_.distrust(song, why);
    lost_ = {shownName(path), why};
}

void LeftOutSongs::addLinkedFolder(std::u16string_view path) {
    account_.leaveOut(std::u16string(path),
                      host_.skinText(u"audioTask.message.addfile.linkedFolder.estr"));
}

void LeftOutSongs::addMissing(std::u16string_view path, SongState state) {
    account_.leaveOut(std::u16string(path), reasonText(host_, state));
}

bool LeftOutSongs::ask() const {
    const FileListDialog question{.flags = FDT_ShowReason, .explainCode = kExplainFileCheck};
    const ReturnType answer = question.show(host_, account_.leftOut());
    return answer != RT_No && answer != RT_Cancel;
}

void LeftOutSongs::tell(std::u16string_view title) const {
    FileListDialog{.title = std::u16string(title),
                   .flags = FDT_OkOnly | FDT_ShowReason,
                   .explainCode = kExplainFileCheck}
        .show(host_, account_.leftOut());
}

std::u16string LeftOutSongs::account() const {
    return account_.text(host_, host_.skinText(u"audioTask.message.leftOut.rest.estr"));
}

}  // namespace tovan::brantor
