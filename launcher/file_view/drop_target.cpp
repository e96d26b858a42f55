/*
 * Judges a drag once, when it enters the list, and answers later moves from that stored verdict,
 * so that moving the mouse costs no disk access. A drop reads the files anew from the data object
 * and hands them to the commands with the screen point, from which the target folder is found.
 * Once Revoke has cleared the command pointer, a drag is refused and the list is left as it is.
 */
#include "launcher/file_view/drop_target.h"

#include <algorithm>

#include "platform/base/path_text.h"
#include "platform/system/folders.h"
#include "platform/window/background_question.h"
#include "platform/window/error_guard.h"

namespace tovan::launcher::file_view {
namespace {

// One path without a file name or without a file on the disk refuses the whole drag. If the disk
// gives no answer, the drag is let in.
bool canBeAdded(const std::vector<std::u16string>& paths) {
    return !paths.empty() && std::ranges::all_of(paths, [](const std::u16string& path) {
        return !fileName(path).empty();
    }) && askAwakeDisk([paths] {
              return std::ranges::all_of(paths, [](const std::u16string& path) {
                  return GetFileAttributes(path).has_value();
              });
          }).value_or(true);
}

}  // namespace

void CDropTarget::Revoke() {
    RevokeDragDrop(list_);
    commands_ = nullptr;
}

HRESULT CDropTarget::DragEnter(IDataObject* data, DWORD keys, POINT screen, DWORD* effect) {
    accepts_ = data && canBeAdded(filesIn(*data));
    return DragOver(keys, screen, effect);
}

HRESULT CDropTarget::DragOver(DWORD, POINT screen, DWORD* effect) {
    *effect = commands_ && accepts_ ? DROPEFFECT_COPY : DROPEFFECT_NONE;
    if (*effect) list_.markDropTarget(list_.folderRowAt(screen));
    return S_OK;
}

HRESULT CDropTarget::DragLeave() {
    if (commands_) list_.markDropTarget(-1);
    return S_OK;
}

HRESULT CDropTarget::Drop(IDataObject* data, DWORD, POINT screen, DWORD* effect) {
    DragLeave();
    *effect = DROPEFFECT_NONE;
    if (!commands_ || !accepts_ || !data) return S_OK;
    return guarded(
        [&] {
            SetForegroundWindow(GetTopLevelWindow(list_));
            commands_->DropFiles(filesIn(*data), screen);
            *effect = DROPEFFECT_COPY;
            return S_OK;
        },
        E_FAIL);
}

}  // namespace tovan::launcher::file_view
