/*
 * Lets files be dropped onto a list view and passes them to `onDrop_` with the row under the
 * pointer. `marked_` holds that row between the calls, or -1 for none, and `mark` keeps the
 * highlight in step with it.
 */
#include "plugins/audio/core/file_drop_target.h"

#include "platform/base/code_page.h"
#include "platform/window/input.h"
#include "plugins/audio/core/add_list.h"

namespace tovan::brantor {

std::u16string addListOf(IDataObject& data) {
    // Real files win; the search's own drag format is tried only without them.
    if (const auto files = filesIn(data); !files.empty()) return joinList(files);
    STGMEDIUM medium;
    if (FAILED(data.GetData({RegisterClipboardFormat(u"_SndFindDragItemFormat_")}, &medium))) {
        return {};
    }
    const auto bytes = medium.hGlobal.bytes();
    const std::string_view text(reinterpret_cast<const char*>(bytes.data()), bytes.size());
    // The memory block can be larger than its text, which ends at the first zero byte, or with the
    // block if there is none.
    return fromAnsi(text.substr(0, text.find('\0')));
}

HRESULT FileDropTarget::DragEnter(IDataObject*, DWORD keys, POINT screen, DWORD* effect) {
    SetFocus(list_);
    return DragOver(keys, screen, effect);
}

HRESULT FileDropTarget::DragOver(DWORD, POINT screen, DWORD* effect) {
    mark(list_.hitTest(ScreenToClient(list_, screen)).item);
    *effect = DROPEFFECT_COPY;
    return S_OK;
}

HRESULT FileDropTarget::DragLeave() {
    mark(-1);
    return S_OK;
}

HRESULT FileDropTarget::Drop(IDataObject* data, DWORD keys, POINT screen, DWORD* effect) {
    DragOver(keys, screen, effect);
    // Read before the next line clears the mark, which also resets `marked_`.
    const int row = marked_;
    mark(-1);
    return data ? resultOf([&] { onDrop_(*data, row); }) : E_POINTER;
}

void FileDropTarget::mark(int row) {
    if (row == marked_) return;
    if (marked_ >= 0) list_.setItemState(marked_, 0, LVIS_DROPHILITED);
    if (row >= 0) list_.setItemState(row, LVIS_DROPHILITED, LVIS_DROPHILITED);
    marked_ = row;
}

}  // namespace tovan::brantor
