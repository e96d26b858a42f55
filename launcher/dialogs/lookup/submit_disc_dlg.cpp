/*
 * Fills a form with genres and numbered tracks, lets the user name them, and hands the texts to
 * the submission object. While the form is open, the controls themselves hold the texts; only the
 * genre ids and the last disc artist are kept beside them. A new disc artist is passed on to the
 * tracks when its field is left, and once more on OK. OK first closes an open cell, then checks
 * the required fields, then sends, and the dialog ends only if all of that succeeds.
 */
#include "launcher/dialogs/lookup/submit_disc_dlg.h"

#include "launcher/core/engine_values.h"
#include "launcher/dialogs/dialog_templates.h"
#include "launcher/foundation/texts.h"
#include "launcher/skin/centered_message_box.h"
#include "launcher/suite_skin/string_ids.h"
#include "platform/base/com_error.h"
#include "platform/base/format.h"
#include "platform/controls/combo_box.h"
#include "platform/window/input.h"
#include "platform/window/metrics.h"

namespace tovan::launcher {
namespace {

using Submission = Ostrel::ISubmitDiscQv;

enum SubmitControl { kTitle = 160, kArtist = 161, kGenre = 162, kTracks = 163 };
// Also the order in which fillTracks() inserts the columns, so the values must stay 0 and 1.
enum Column { kTitleColumn, kArtistColumn };

}  // namespace

SubmitDiscDlg::SubmitDiscDlg(ComPtr<Submission> submission)
    : CDialogImpl(languageLibrary(), dialog::kSubmitDisc), submission_(std::move(submission)) {}

const MessageMap& SubmitDiscDlg::messages() const {
    static const MessageMap map{
        on<WM_INITDIALOG>(&SubmitDiscDlg::OnInitDialog),
        onMessage(SubmitArtistEditCtrl::doneMessage(), &SubmitDiscDlg::OnArtistDone),
        onCommand(IDOK, &SubmitDiscDlg::OnOK),
        onCommand(IDCANCEL, &SubmitDiscDlg::OnCancel),
        reflectNotifications(),
    };
    return map;
}

void SubmitDiscDlg::OnInitDialog() {
    tracks_.subclass(GetDlgItem(hwnd(), kTracks));
    artist_.subclass(GetDlgItem(hwnd(), kArtist));
    fillGenres();
    fillTracks();
}

void SubmitDiscDlg::fillGenres() {
    const ComboBox genres(GetDlgItem(hwnd(), kGenre));
    for (LONG genre = 1; genre <= valueOf(submission_, &Submission::GetGenreCount); ++genre) {
        BSTR name;
        BSTR id;
        // A genre that can't be read is left out of both the box and genreIds_, so that a row of
        // the box remains a valid index into the ids.
        if (FAILED(submission_->GetGenre(genre, &name, &id))) continue;
        genres.addString(name);
        genreIds_.push_back(id.str());
    }
    genres.select(0);
}

void SubmitDiscDlg::fillTracks() {
    const ListView list(tracks_);
    // Half of the width for each column, less the scroll bar's, so that a long list doesn't need
    // to scroll sideways as well.
    const LONG width = (GetClientRect(list).width() - GetSystemMetrics(SM_CXVSCROLL)) / 2;
    list.setExtendedStyle(LVS_EX_FULLROWSELECT, LVS_EX_FULLROWSELECT);
    list.insertColumn(kTitleColumn,
                      {.text = LoadResString(text::kColumnTrackTitle), .width = width});
    list.insertColumn(kArtistColumn,
                      {.text = LoadResString(text::kColumnTrackArtist), .width = width});

    // The placeholder counts as the first disc artist, so the first name typed replaces it in
    // every untouched row.
    lastArtist_ = LoadResString(text::kUnknownArtist);
    for (LONG track = 1; track <= valueOf(submission_, &Submission::GetTrackCount); ++track) {
        const int row = list.insertItem(
            {.text = FormatMessage(LoadResString(text::kTrackNumber), {format(u"%d", track)})});
        list.setItem({.item = row, .subItem = kArtistColumn, .text = lastArtist_});
    }
}

// Compares texts instead of remembering which rows were edited. With "Ann" and "Guest" in the list
// and "Ann" as the last artist, typing "Bob" gives "Bob" and "Guest". A track that was given the
// disc's artist by hand follows too.
void SubmitDiscDlg::OnArtistDone() {
    const std::u16string artist = GetWindowText(artist_);
    // An emptied field changes no track, and lastArtist_ stays, so the tracks still follow the
    // next name.
    if (artist.empty()) return;
    const ListView list(tracks_);
    for (int row = 0; row < list.itemCount(); ++row) {
        if (list.itemText(row, kArtistColumn) != lastArtist_) continue;
        list.setItem({.item = row, .subItem = kArtistColumn, .text = artist});
    }
    lastArtist_ = artist;
}

void SubmitDiscDlg::OnOK() {
    // Enter comes without either field having lost the focus.
    tracks_.finishEditing();
    // Comes after the open cell is closed, so that an artist just typed there is compared and not
    // overwritten.
    OnArtistDone();
    // The first empty field gets the focus, the artist before the title, and nothing has been sent
    // by then.
    for (const int required : {kArtist, kTitle}) {
        if (GetDlgItemText(hwnd(), required).empty())
            return focusDialogControl(GetDlgItem(hwnd(), required));
    }
    // A failed call leaves submit() through CheckError(), and resultOf() makes it a result again.
    // The form stays as it is for another try.
    if (SUCCEEDED(resultOf([this] { submit(); }))) return EndDialog(hwnd(), IDOK);
    ShowAppMessageBox(LoadResString(text::kSubmissionFailed), MB_ICONWARNING, hwnd());
}

void SubmitDiscDlg::submit() {
    CheckError(submission_->SetDiscArtist(GetDlgItemText(hwnd(), kArtist)));
    CheckError(submission_->SetDiscTitle(GetDlgItemText(hwnd(), kTitle)));
    const int genre = ComboBox(GetDlgItem(hwnd(), kGenre)).selected();
    if (genre >= 0 && !genreIds_[genre].empty()) {
        CheckError(submission_->SetDiscGenre(genreIds_[genre]));
        const ListView list(tracks_);
        for (int row = 0; row < list.itemCount(); ++row) {
            // Rows count from 0, the submission's tracks from 1.
            CheckError(submission_->SetTrackTitle(row + 1, list.itemText(row, kTitleColumn)));
            CheckError(submission_->SetTrackArtist(row + 1, list.itemText(row, kArtistColumn)));
        }
    }
    CheckError(submission_->Submit());
}

}  // namespace tovan::launcher
