/*
 * Gathers songs that are left out, each path with the text of its reason, and shows them as a
 * question, a notice or one sentence. The same list serves all three until it is cleared.
 */
#include "plugins/audio/core/left_out_songs.h"

#include <algorithm>

#include "platform/base/path_text.h"

namespace tovan::brantor {
namespace {

using plugin::FileListDialog;

constexpr LONG kExplainFileCheck = 1;

}  // namespace

void LeftOutSongs::clear() {
    songs_.clear();
}

void LeftOutSongs::add(std::u16string_view path, FileErrorType reason) {
    // A path that is already listed keeps its first reason.
    if (std::ranges::find(songs_, path, &FileListDialog::File::path) != songs_.end()) return;
    songs_.push_back({std::u16string(path), plugin::fileErrorText(host_, reason)});
}

bool LeftOutSongs::ask() {
    const FileListDialog question{.flags = FDT_ShowReason, .explainCode = kExplainFileCheck};
    const ReturnType answer = question.show(host_, songs_);
    // Leaving the dialog with Cancel counts as No.
    return answer != RT_No && answer != RT_Cancel;
}

void LeftOutSongs::tell(std::u16string_view title) {
    FileListDialog{std::u16string(title), host_.hubText(hub_text::kButtonOk),
                   FDT_OkOnly | FDT_ShowReason, kExplainFileCheck}
        .show(host_, songs_);
}

std::u16string LeftOutSongs::summary() const {
    // Needs at least one song, since it names the first one.
    return host_.skinText(songs_.size() == 1 ? u"audioTask.message.leftOut.one.estr"
                                             : u"audioTask.message.leftOut.many.estr",
                          fileName(songs_.front().path), songs_.size());
}

}  // namespace tovan::brantor
