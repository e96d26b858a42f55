/*
 * Fills the album's page with its title, performer, composer and UPC, and reads them back from the
 * fields.
 */
#include "plugins/audio/dialogs/album_edit_dlg.h"

#include "plugins/audio/resource_ids.h"

namespace tovan::brantor {

AlbumEditDlg::AlbumEditDlg(const plugin::TaskHost& host, AlbumProperties album,
                           bool doubleByteCdText)
    : EditPage(host, dialog::kAlbumEdit, doubleByteCdText), album_(std::move(album)) {}

const MessageMap& AlbumEditDlg::messages() const {
    static const MessageMap map{on<WM_INITDIALOG>(&AlbumEditDlg::OnInitDialog)};
    return map;
}

void AlbumEditDlg::OnInitDialog() {
    SetDlgItemText(hwnd(), kTitle, album_.title);
    SetDlgItemText(hwnd(), kPerformer, album_.performer);
    SetDlgItemText(hwnd(), kComposer, album_.composer);
    SetDlgItemText(hwnd(), kUpc, album_.upc);
}

bool AlbumEditDlg::mayApply() {
    // A wrong code is refused before the letters of the texts are looked at.
    if (!isValidUpc(code(kUpc)))
        return refuse(kUpc, u"audioTask.albumEdit.message.invalidUPC.estr");
    return mayKeepLetters({kTitle, kPerformer, kComposer});
}

AlbumProperties AlbumEditDlg::album() const {
    // This may be read without mayApply() when the session ends, so a code of, say, 12 digits
    // gives way to the one the page began with.
    const std::u16string upc = code(kUpc);
    return {field(kTitle), field(kPerformer), field(kComposer), isValidUpc(upc) ? upc : album_.upc};
}

}  // namespace tovan::brantor
