/*
 * Runs the window for opening, saving and picking folders, while FileChooser holds the folder, the
 * rows and the rules and decides what a selection or a typed name means. Every change of folder
 * goes through enter(), which shows what is known and fills in the listing when it arrives.
 * Questions to the disk are answered later by callbacks, so whatever makes an answer outdated must
 * drop its question first. The selection and the name field mirror each other, with
 * nameIsSelection_ telling which of them the text came from. Each decision ends in carryOut(), the
 * one place that closes the dialog with IDOK.
 */
#include "launcher/dialogs/open_save/chooser_dlg.h"

#include "launcher/dialogs/control_helpers.h"
#include "launcher/dialogs/dialog_templates.h"
#include "launcher/dialogs/open_save/new_folder_dlg.h"
#include "launcher/foundation/text_size.h"
#include "launcher/foundation/texts.h"
#include "launcher/hubapi/interfaces/button_names.h"
#include "launcher/skin/centered_message_box.h"
#include "launcher/suite_skin/string_ids.h"
#include "platform/base/format.h"
#include "platform/base/path_text.h"
#include "platform/controls/combo_box.h"
#include "platform/drawing/dc.h"
#include "platform/system/shown_path.h"
#include "platform/window/input.h"
#include "platform/window/keys.h"

namespace tovan::launcher {
namespace {

using Decision = FileChooser::Decision;
using Offer = PathCompleter::Offer;
using Purpose = FileChooser::Purpose;
using enum AnchoredControls::Follow;

// Posted by the dialog to itself, to handle a burst of selection changes once, after the last of
// them.
constexpr UINT kSelectionSettled = WM_USER + 100;
constexpr LONG kButtonPadding = 16;

/// One name as it is, several in quotes: as many as a field can show.
std::u16string namesOf(const FileChooser& chooser, std::span<const int> rows) {
    constexpr std::size_t kMostNames = 50;
    // Callers pass at least one row that is still listed. Rows "a" and "b" give "a" "b" with the
    // quotes; of 51 rows the first 50 are named and an ellipsis follows.
    if (rows.size() == 1) return chooser.rows()[rows[0]]->shownName;
    std::u16string names;
    for (const int row : rows.first(std::min(rows.size(), kMostNames))) {
        names += (names.empty() ? u"\"" : u" \"") + chooser.rows()[row]->shownName + u'"';
    }
    return rows.size() > kMostNames ? names + u" …" : names;
}

}  // namespace

ChooserDlg::Parts::Parts(HWND dialog, const FileChooser& chooser)
    : places(GetDlgItem(dialog, kPlaces)),
      files(GetDlgItem(dialog, kFiles), GetDlgItem(dialog, kNote), chooser),
      location(GetDlgItem(dialog, kLocation), chooser, Offer::folders),
      name(GetDlgItem(dialog, kName), chooser,
           chooser.rules().purpose == Purpose::save ? Offer::foldersInPaths : Offer::whatSuits),
      anchors(dialog, {{kPlaces, stay, stretch},
                       {kLocation, stretch, stay},
                       {kNewFolder, move, stay},
                       {kFiles, stretch, stretch},
                       {kNote, stretch, center},
                       {kNameLabel, stay, move},
                       {kName, stretch, move},
                       {kTypeLabel, stay, move},
                       {kType, stretch, move},
                       {kHidden, stay, move},
                       {IDOK, move, move},
                       {IDCANCEL, move, move}}) {}

ChooserDlg::ChooserDlg(FileChooser& chooser, Look look)
    : CDialogImpl(languageLibrary(), dialog::kOpenSave),
      chooser_(chooser),
      look_(std::move(look)),
      paper_(GetSysColor(SysColor::window)) {}

const MessageMap& ChooserDlg::messages() const {
    static const MessageMap map{
        on<WM_INITDIALOG>(&ChooserDlg::OnInitDialog),
        on<WM_SIZE>(&ChooserDlg::OnSize),
        on<WM_GETMINMAXINFO>(&ChooserDlg::OnGetMinMaxInfo),
        on<WM_CTLCOLORSTATIC>(&ChooserDlg::OnCtlColorStatic),
        onMessage(kSelectionSettled, &ChooserDlg::OnSelectionSettled),
        onNotify(kPlaces, LVN_ITEMCHANGED, &ChooserDlg::OnPlaceChanged),
        onNotify(kFiles, LVN_GETDISPINFO, &ChooserDlg::OnGetDispInfo),
        onNotify(kFiles, LVN_COLUMNCLICK, &ChooserDlg::OnColumnClick),
        onNotify(kFiles, LVN_ITEMCHANGED, &ChooserDlg::OnItemChanged),
        onNotify(kFiles, LVN_DBLCLK, &ChooserDlg::OnDoubleClick),
        onCommand(kLocation, EN_CHANGE, &ChooserDlg::OnLocationChange),
        onCommand(kName, EN_CHANGE, &ChooserDlg::OnNameChange),
        onCommand(kType, CBN_SELCHANGE, &ChooserDlg::OnTypeChange),
        onCommand(kHidden, &ChooserDlg::OnHidden),
        onCommand(kUp, &ChooserDlg::OnUp),
        onCommand(kNewFolder, &ChooserDlg::OnNewFolder),
        onCommand(IDOK, &ChooserDlg::OnOK),
    };
    return map;
}

// The window

void ChooserDlg::OnInitDialog() {
    arrangeControls();
    // Built after arrangeControls() has moved the controls, so that the anchors start from their
    // final places.
    parts_.emplace(hwnd(), chooser_);
    parts_->anchors.fitScreen();
    keys_.emplace([this](MSG& message) { return PreTranslateKey(message); });
    enter(chooser_.folder());
    // Has to follow enter(), because forgetTypedFolder() may clear the field or cut the name
    // short.
    parts_->name.show(look_.proposedName);
    updateOK();

    // The name field is read-only when folders can be chosen too, and of no use when only selected
    // files count; the list gets the focus then.
    const bool typed = !chooser_.rules().foldersToo && !chooser_.rules().selectedFilesOnly;
    SetFocus(GetDlgItem(hwnd(), typed ? kName : kFiles));
    // Selects the name without its extension: for "song.ogg" the first 4 characters, so that
    // typing replaces "song" and leaves ".ogg".
    const auto stem = static_cast<int>(withExtension(look_.proposedName, u"").size());
    Edit(GetDlgItem(hwnd(), kName)).select(0, stem);
}

void ChooserDlg::arrangeControls() {
    const SIZE client = GetClientRect(hwnd()).size();
    ModifyStyle(hwnd(), 0, WS_THICKFRAME);
    // The sizing border takes its room from the client area, so the size measured before is
    // restored.
    resizeClientArea(hwnd(), client);
    SetWindowText(hwnd(), look_.title);
    // updateOK() switches between these two captions. The button may only grow here, so it ends up
    // wide enough for both, and okCaption, being last, is the one that stays.
    for (const std::u16string& caption : {LoadResString(text::kButtonOpen), look_.okCaption}) {
        SetDlgItemText(hwnd(), IDOK, caption);
        SizeControlToText(GetDlgItem(hwnd(), IDOK), {.horizontal = Anchor::end,
                                                     .mayBecomeNarrower = false,
                                                     .mayBecomeLower = false,
                                                     .padding = {kButtonPadding, 0}});
    }
    CheckDlgButton(hwnd(), kHidden, chooser_.showsHidden());
    Edit(GetDlgItem(hwnd(), kName)).setReadOnly(chooser_.rules().foldersToo);

    const ComboBox types(GetDlgItem(hwnd(), kType));
    for (const FileFilter& filter : chooser_.filters()) types.addString(filter.description());
    types.select(chooser_.filterIndex());
    if (!look_.showsFileTypes || chooser_.filters().empty()) {
        // The lists take the row's room.
        showControls(hwnd(), {kTypeLabel, kType}, false);
        // With the type field at 300 and the name field at 270, row is 30: the name moves down by
        // 30, while the lists keep their top and become 30 taller.
        const LONG row = controlPlace(hwnd(), kType).top - controlPlace(hwnd(), kName).top;
        for (const int id : {kNameLabel, kName, kPlaces, kFiles}) {
            RECT place = controlPlace(hwnd(), id).movedBy(0, row);
            if (id == kPlaces || id == kFiles) place.top -= row;
            placeControl(hwnd(), id, place);
        }
    }
    // Opening needs no new folder, so the location field takes over the button's place.
    if (chooser_.rules().purpose == Purpose::open) {
        showControls(hwnd(), {kNewFolder}, false);
        placeControl(hwnd(), kLocation,
                     controlPlace(hwnd(), kLocation).united(controlPlace(hwnd(), kNewFolder)));
    }
}

void ChooserDlg::OnSize() {
    // Sizes also arrive while arrangeControls() is at work, before there are any parts.
    if (!parts_) return;
    parts_->anchors.follow();
    parts_->files.fitColumns();
}

void ChooserDlg::OnGetMinMaxInfo(MINMAXINFO& limits) {
    if (parts_) limits.minTrackSize = parts_->anchors.minimumSize();
}

Answer ChooserDlg::OnCtlColorStatic(DC& dc, HWND control) {
    if (GetDlgCtrlID(control) != kNote) return passOn();
    dc.SetTextColor(GetSysColor(SysColor::grayText));
    // The answer to this message is the brush for the background. It belongs to the dialog, so it
    // outlives the painting.
    return paper_.handle().lparam();
}

// Sees keys before the controls do; true means that the key is used up. Only keys for direct
// children count, so a message box or the new folder dialog on top keeps its own.
bool ChooserDlg::PreTranslateKey(const MSG& key) {
    const bool alt = key.message == WM_SYSKEYDOWN;
    if ((key.message != WM_KEYDOWN && !alt) || GetParent(key.window) != hwnd()) return false;
    const int control = GetDlgCtrlID(key.window);
    const auto code = static_cast<int>(key.wparam);
    const bool ctrl = isKeyDown(VK_CONTROL);

    // False for a file or several rows, and Enter then goes on to the OK button.
    if (code == VK_RETURN && control == kFiles) return enterSelectedFolder();
    // Without a proposal to accept, Tab moves the focus as usual.
    if (code == VK_TAB && control == kName) return parts_->name.acceptProposal();
    if (code == VK_TAB && control == kLocation) return parts_->location.acceptProposal();
    if (code == VK_RETURN && control == kLocation) {
        enterTypedLocation();
    } else if ((code == VK_UP && alt) || (code == VK_BACK && control == kFiles)) {
        OnUp();
    } else if (code == 'L' && ctrl) {
        focusDialogControl(GetDlgItem(hwnd(), kLocation));
    } else if (code == 'A' && ctrl && control == kFiles && chooser_.rules().several) {
        parts_->files.selectAll(true);
    } else {
        return false;
    }
    return true;
}

// Going somewhere

void ChooserDlg::enter(std::u16string folder, std::u16string cameFrom) {
    // The answer to a question asked in the former folder must not act on this one.
    decision_.drop();
    chooser_.enter(folder);
    forgetTypedFolder();
    parts_->location.show(shownPath(folder));
    // Marking a place can select it and so call OnPlaceChanged(), which finds the folder already
    // entered and stops there.
    parts_->places.mark(folder);
    const bool hasParent = !parentFolder(folder).empty();
    // Moved before the button is disabled, or the focus would stay on a control that takes no
    // keys.
    if (!hasParent && GetDlgCtrlID(GetFocus()) == kUp) SetFocus(GetDlgItem(hwnd(), kFiles));
    enableControls(hwnd(), {kUp}, hasParent);
    showRows();
    // Late answers from disks would otherwise be merged into the listing of another folder.
    for (auto& [disk, question] : awaited_) question.drop();
    reader_.ask([folder = std::move(folder)] { return listFolder(folder); },
                [this, cameFrom = std::move(cameFrom)](FolderListing listing) {
                    // Has to come before the listing is moved away. The items without an answer
                    // are asked for again, disk by disk, so that a slow disk holds up only its
                    // own.
                    for (const auto& [disk, paths] : listing.unanswered) await(disk, paths);
                    chooser_.setListing(std::move(listing));
                    showRows();
                    // After going up this is the folder just left; otherwise it is empty.
                    parts_->files.pointTo(cameFrom);
                });
}

void ChooserDlg::await(const std::string& disk, const std::vector<std::u16string>& paths) {
    awaited_[disk].ask([paths] { return lookAt(paths); },
                       [this](std::vector<FolderItem> answers) {
                           // Whoever has selected something by now keeps that.
                           const std::set<std::u16string> selected = parts_->files.selectedNames();
                           FolderListing listing = *chooser_.listing();
                           listing.update(std::move(answers));
                           chooser_.setListing(std::move(listing));
                           parts_->files.refresh();
                           parts_->files.select(selected);
                           OnSelectionSettled();
                       });
}

/// What was typed would be chosen in place of what is shown now. The name to save under goes along.
void ChooserDlg::forgetTypedFolder() {
    const std::u16string typed = GetDlgItemText(hwnd(), kName);
    // Without a slash rfind() gives npos, and adding 1 wraps to 0, so a plain name stays as it is.
    // For "music/mix.ogg" it is 6: saving keeps "mix.ogg", and opening clears the field.
    const std::size_t name = typed.rfind(u'/') + 1;
    if (chooser_.rules().purpose == Purpose::folder || name > 0) {
        parts_->name.show(chooser_.rules().purpose == Purpose::save ? typed.substr(name) : u"");
    }
}

bool ChooserDlg::enterSelectedFolder() {
    const std::vector<int> rows = parts_->files.selectedRows();
    if (rows.size() != 1 || !chooser_.rows()[rows[0]]->isFolder()) return false;
    enter(joinPath(chooser_.folder(), chooser_.rows()[rows[0]]->name));
    return true;
}

void ChooserDlg::enterTypedLocation() {
    const std::u16string folder = chooser_.resolve(GetDlgItemText(hwnd(), kLocation));
    askDisk([folder] { return isFolder(folder); },
            [this, folder](bool isThere) {
                if (!isThere) return complain(text::kNoSuchFolder, folder);
                enter(folder);
                SetFocus(GetDlgItem(hwnd(), kFiles));
            });
}

void ChooserDlg::OnPlaceChanged(const NMLISTVIEW& change) {
    // True only for a row that has just become selected; the row that loses the selection reports
    // a change as well.
    if (!parts_ || !(change.newState & ~change.oldState & LVIS_SELECTED)) return;
    const auto folder = parts_->places.selected();
    // Ends the circle in which enter() marks a place and the mark calls back here.
    if (folder && *folder != chooser_.folder()) enter(*folder);
}

void ChooserDlg::OnUp() {
    const std::u16string parent = parentFolder(chooser_.folder());
    // At the top there is no parent, and nothing happens.
    if (!parent.empty()) enter(parent, fileName(chooser_.folder()));
}

void ChooserDlg::OnNewFolder() {
    NewFolderDlg question(chooser_);
    if (question.DoModal(hwnd()) != IDOK) return;
    enter(question.folder());
    SetFocus(GetDlgItem(hwnd(), kName));
}

void ChooserDlg::OnLocationChange() {
    parts_->location.textChanged();
}

// What is listed

void ChooserDlg::showRows() {
    parts_->files.refresh();
    OnSelectionSettled();
}

void ChooserDlg::OnColumnClick(const NMLISTVIEW& click) {
    chooser_.sortBy(static_cast<FileChooser::Column>(click.subItem));
    showRows();
}

void ChooserDlg::OnTypeChange() {
    chooser_.selectFilter(ComboBox(GetDlgItem(hwnd(), kType)).selected());
    showRows();
    parts_->name.show(chooser_.withFilterExtension(GetDlgItemText(hwnd(), kName)));
}

void ChooserDlg::OnHidden() {
    chooser_.showHidden(IsDlgButtonChecked(hwnd(), kHidden));
    showRows();
}

// Choosing

void ChooserDlg::OnItemChanged() {
    // Selecting 40 rows brings many notifications but one message: the flag stays set until
    // OnSelectionSettled() clears it.
    if (!std::exchange(selectionChanging_, true)) PostMessage(hwnd(), kSelectionSettled);
}

void ChooserDlg::OnSelectionSettled() {
    // Cleared first, because deselectFolders() below changes the selection and needs a new message
    // posted.
    selectionChanging_ = false;
    const std::vector<int> rows = parts_->files.selectedRows();
    if (!rows.empty()) decision_.drop();
    const Decision decision = chooser_.decide(rows);
    const bool namesSomething = decision.kind == Decision::choose;
    // Folders that would be left out must not look chosen. This message comes again.
    if (namesSomething && decision.paths.size() < rows.size()) {
        return parts_->files.deselectFolders();
    }
    // An empty selection clears the name only if a selection put it there; typed text stays.
    if (namesSomething || nameIsSelection_) {
        parts_->name.show(namesSomething ? namesOf(chooser_, rows) : u"");
    }
    // The name to save under goes along to other folders.
    nameIsSelection_ = namesSomething && chooser_.rules().purpose != Purpose::save;
    updateOK();
}

void ChooserDlg::OnNameChange() {
    if (!parts_->name.textChanged()) return;
    decision_.drop();
    // Deselecting the rows brings OnSelectionSettled() again, and with the flag still set that
    // would erase what was just typed.
    nameIsSelection_ = false;
    parts_->files.selectAll(false);
    updateOK();
}

void ChooserDlg::updateOK() {
    const FileChooser::Rules& rules = chooser_.rules();
    const bool typed = !rules.selectedFilesOnly && !GetDlgItemText(hwnd(), kName).empty();
    const auto selected = chooser_.decide(parts_->files.selectedRows()).kind;
    // A folder chooser can accept the current folder, so it needs neither a name nor a selection.
    // While an answer is awaited the button is off, so nothing can be confirmed twice.
    enableControls(hwnd(), {IDOK},
                   !isDeciding() && (typed || selected != Decision::nothing ||
                                     rules.purpose == Purpose::folder));
    // The button says what it does.
    const std::u16string caption =
        selected == Decision::enterFolder ? LoadResString(text::kButtonOpen) : look_.okCaption;
    if (GetDlgItemText(hwnd(), IDOK) != caption) SetDlgItemText(hwnd(), IDOK, caption);
}

void ChooserDlg::OnDoubleClick(const NMLISTVIEW& click) {
    // The item is negative for a double click beside the rows. A single folder is entered, and
    // anything else counts as OK.
    if (click.item >= 0 && !enterSelectedFolder()) OnOK();
}

void ChooserDlg::OnOK() {
    const std::vector<int> rows = parts_->files.selectedRows();
    // Selected rows go before the text, and they are decided at once without asking the disk.
    if (!rows.empty()) return carryOut(chooser_.decide(rows));
    askDisk(chooser_.decide(GetDlgItemText(hwnd(), kName)), [this](Decision typed) {
        // The text was the path of a folder and has done its work, so the proposed name returns
        // before that folder is entered.
        if (typed.kind == Decision::enterFolder) parts_->name.show(look_.proposedName);
        carryOut(std::move(typed));
    });
}

// Runs the question apart from the window and hands its answer to done. The button is updated
// before done(), which may close the dialog or show a message.
template <class Question, class Done>
void ChooserDlg::askDisk(Question question, Done done) {
    decision_.ask(std::move(question), [this, done](auto answer) {
        updateOK();
        done(std::move(answer));
    });
    // A disabled button would take no keys.
    if (GetDlgCtrlID(GetFocus()) == IDOK) SetFocus(GetDlgItem(hwnd(), kName));
    // Only now is a question pending, so this is the call that disables OK.
    updateOK();
}

void ChooserDlg::carryOut(Decision decision) {
    switch (decision.kind) {
        case Decision::nothing:
            return;
        case Decision::enterFolder:
            enter(decision.paths.front());
            // The next thing typed replaces the name that was left in the field.
            return Edit(GetDlgItem(hwnd(), kName)).selectAll();
        case Decision::noSuchFile:
            return complain(text::kNoSuchFile, decision.paths.front());
        case Decision::noSuchFolder:
            return complain(text::kNoSuchFolder, decision.paths.front());
        case Decision::choose:
            // Refusing leaves the dialog open with the name in place, so that another can be
            // typed.
            if (decision.replaces && !mayReplace(decision.paths.front())) return;
            chosen_ = std::move(decision.paths);
            return EndDialog(hwnd(), IDOK);
    }
}

bool ChooserDlg::mayReplace(std::u16string_view path) {
    // Callers that don't want the question get their path at once, even if the file exists.
    if (!look_.asksBeforeReplacing) return true;
    const std::u16string question =
        FormatMessage(LoadResString(text::kAskOverwrite), {shownName(path)});
    // The two captions take the place of Yes and No, in that order, so the first one still answers
    // IDYES.
    return ShowAppMessageBox(question, MB_YESNO | MB_ICONWARNING, hwnd(),
                             {LoadResString(hub_text::kVerbReplace),
                              LoadResString(hub_text::kVerbAnotherName)}) == IDYES;
}

void ChooserDlg::complain(int textId, std::u16string_view path) {
    ShowAppMessageBox(FormatMessage(LoadResString(textId), {shownPath(path)}), MB_ICONWARNING,
                      hwnd());
}

}  // namespace tovan::launcher
