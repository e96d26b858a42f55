/*
 * Lists the matches as "title - artist" and keeps the number of the picked one for the caller to
 * read after IDOK. Each row carries its match number as item data, and OnOK reads it back for the
 * OK button and a double click alike, so nothing is worked out from a row's position.
 */
#include "launcher/dialogs/lookup/multiple_disc_match_dlg.h"

#include "launcher/core/engine_values.h"
#include "launcher/dialogs/dialog_templates.h"
#include "platform/controls/list_box.h"

namespace tovan::launcher {
namespace {

enum MatchControl { kMatches = 152 };

}  // namespace

MultipleDiscMatchDlg::MultipleDiscMatchDlg(ComPtr<Ostrel::IMatchedDiscs> matches)
    : CDialogImpl(languageLibrary(), dialog::kDiscMatches), matches_(std::move(matches)) {}

const MessageMap& MultipleDiscMatchDlg::messages() const {
    static const MessageMap map{
        on<WM_INITDIALOG>(&MultipleDiscMatchDlg::OnInitDialog),
        onCommand(IDOK, &MultipleDiscMatchDlg::OnOK),
        onCommand(kMatches, LBN_DBLCLK, &MultipleDiscMatchDlg::OnOK),
    };
    return map;
}

void MultipleDiscMatchDlg::OnInitDialog() {
    const ListBox list(GetDlgItem(hwnd(), kMatches));
    for (LONG match = 1; match <= valueOf(matches_, &Ostrel::IMatchedDiscs::get_Count); ++match) {
        BSTR title;
        BSTR artist;
        matches_->GetDiscTitle(match, &title);
        matches_->GetDiscArtist(match, &artist);
        list.setItemData(list.addString(title.str() + u" - " + artist.str()), match);
    }
    // Lets Enter accept the first match at once.
    list.select(0);
}

void MultipleDiscMatchDlg::OnOK() {
    const ListBox list(GetDlgItem(hwnd(), kMatches));
    const auto match = list.itemData(list.selected());
    // Without a selected row there is no number to read: the dialog stays open and chosen_ remains
    // -1.
    if (!match) return;
    chosen_ = static_cast<LONG>(*match);
    EndDialog(hwnd(), IDOK);
}

}  // namespace tovan::launcher
