/*
 * Shows the user's music in two lists that share one place, of which only one is visible and
 * enabled at a time. A change of location puts the present rows aside and fills the list from the
 * tracks of a drive, from rows kept earlier or from the cache. What the library reports and what
 * changes the filter both lead to Refilter, after which the owner is told where it needs to know.
 * While the cache loads, changes to the filter are only stored, and the rows follow when loading
 * ends.
 */
#include "launcher/finder/audio_list_ctrl.h"

#include <algorithm>
#include <utility>

#include "platform/system/paths.h"
#include "platform/window/input.h"
#include "platform/window/keys.h"
#include "platform/window/message_loop.h"

namespace tovan::launcher {
namespace {

// Drive letters continue the enumeration from Location::drive, which stands for A: C is
// Location::drive + 2, and adding the offset gives C again.
constexpr int kDriveCodeOffset = u'A' - static_cast<int>(Location::drive);

// The hidden list is disabled too, so that it gets no keyboard or mouse input.
void offer(HWND window, bool offered) {
    ShowWindow(window, offered ? Show::show : Show::hide);
    EnableWindow(window, offered);
}

}  // namespace

// Done here while the members still exist, because destroying the window runs OnDestroy, which
// uses the library and the kept rows.
CAudioListCtrl::~CAudioListCtrl() {
    DestroyWindow(hwnd());
}

const MessageMap& CAudioListCtrl::messages() const {
    static const MessageMap map(
        {
            on<WM_DESTROY>(&CAudioListCtrl::OnDestroy),
            on<WM_SIZE>(&CAudioListCtrl::OnSize),
            on<WM_KEYDOWN>(&CAudioListCtrl::OnKeyDown),
            on<WM_LBUTTONDOWN>(&CAudioListCtrl::OnLButtonDown),
        },
        CFileList::messages());
    return map;
}

bool CAudioListCtrl::CreateListWindows(HWND parent, const RECT& place) {
    // Both windows must exist before FillLocation, which shows one and hides the other.
    if (!inner_.Create(parent, place) || !Create(parent, place)) return false;
    FillLocation();
    return true;
}

Answer CAudioListCtrl::OnDestroy() {
    StopAll();
    content_.forgetKept();
    return passOn();
}

Answer CAudioListCtrl::OnSize() {
    // The inner list is a sibling and not a child, so it has to be moved along explicitly.
    MoveWindow(inner_, GetPlace(hwnd()));
    return passOn();
}

// The two lists

const CFileList& CAudioListCtrl::shownList() const {
    if (location_ == Location::allFiles) return inner_;
    return *this;
}

bool CAudioListCtrl::isOwnWindow(HWND window) const {
    const auto isOf = [&](const CFileList& list) {
        return window == list.hwnd() || window == list.view().header().hwnd();
    };
    // Null is excluded first, as it could equal the handle of a list without a window.
    return window && (isOf(*this) || isOf(inner_));
}

bool CAudioListCtrl::HasFocus() const {
    return isOwnWindow(GetFocus());
}

void CAudioListCtrl::ClearSelection() {
    inner_.ClearSelection();
    CFileList::ClearSelection();
}

// Settings go to both lists whichever is visible, so that they hold after a change of location.
// The base is named explicitly, since a plain call would come back here without end.
void CAudioListCtrl::SetColumnText(FileColumn column, std::u16string_view text, int width) {
    inner_.SetColumnText(column, text, width);
    CFileList::SetColumnText(column, text, width);
}

void CAudioListCtrl::ShowSizeColumn(bool show) {
    // The wish is stored apart from what is shown, so the column returns once a drive is left.
    wantsSizeColumn_ = show;
    show = show && location_ != Location::drive;
    inner_.ShowSizeColumn(show);
    CFileList::ShowSizeColumn(show);
}

void CAudioListCtrl::SetTimeShowsSize(bool showsSize) {
    inner_.SetTimeShowsSize(showsSize);
    CFileList::SetTimeShowsSize(showsSize);
}

void CAudioListCtrl::SetMenuItemText(FileMenuItem item, std::u16string_view text) {
    inner_.SetMenuItemText(item, text);
    CFileList::SetMenuItemText(item, text);
}

void CAudioListCtrl::SetDragFormat(UINT format) {
    inner_.SetDragFormat(format);
    CFileList::SetDragFormat(format);
}

void CAudioListCtrl::SetStateIcon(FileListItem::Kind kind, const Icon& icon) {
    inner_.SetStateIcon(kind, icon);
    CFileList::SetStateIcon(kind, icon);
}

// Locations

Location CAudioListCtrl::LocationFromDrive(char16_t letter) {
    return Location{letter - kDriveCodeOffset};
}

char16_t CAudioListCtrl::DriveFromLocation(Location location) {
    if (location < Location::drive) return 0;
    return static_cast<char16_t>(static_cast<int>(location) + kDriveCodeOffset);
}

void CAudioListCtrl::SetLocationInternal(Location location) {
    // Must come before the letter changes. Going from D to E, the parent hears that D is left and,
    // if drives are shown, that E is entered.
    if (location_ == Location::drive) tellDriveView(false);
    SaveLocationRows();
    if (location > Location::drive) driveLetter_ = DriveFromLocation(location);
    // Values above Location::drive are folded into it, as the letter is remembered separately.
    // Location::drive itself keeps the present letter.
    location_ = std::min(location, Location::drive);
    FillLocation();
    if (showsDrive(driveLetter_)) tellDriveView(true);
}

void CAudioListCtrl::SaveLocationRows() {
    // Filed under the old location, so this runs before location_ changes. Tracks of a drive can
    // be had again from content_, and empty rows would later be shown instead of being built.
    if (location_ != Location::drive && !rows().empty()) content_.keep(location_, rows());
}

void CAudioListCtrl::FillLocation() {
    // Asked before the windows change, because a list that is hidden and disabled cannot keep the
    // focus.
    const bool hadFocus = HasFocus();
    offer(inner_, location_ == Location::allFiles);
    offer(hwnd(), location_ != Location::allFiles);
    if (hadFocus) SetFocus(shownList());
    ShowSizeColumn(wantsSizeColumn_);

    if (showsDrive(driveLetter_)) return setRows(content_.tracksIn(driveLetter_));
    if (auto kept = content_.takeKept(location_)) return setRows(std::move(*kept));
    // An empty list is right during a load: OnCacheLoaded fills it through Refilter.
    setRows(IsCacheLoading() ? std::vector<FileListItem>() : content_.BuildLocationView(location_));
}

bool CAudioListCtrl::showsNothing() const {
    const std::vector<FileListItem>& rows = shownList().rows();
    // A row that says nothing was found counts as nothing.
    return rows.empty() || rows.front().kind == FileListItem::Kind::noneFound;
}

bool CAudioListCtrl::hasSongs() const {
    // The inner list has the files at every location, so this does not depend on what is on view.
    return !inner_.rows().empty() && inner_.rows().front().isFile();
}

void CAudioListCtrl::Refilter() {
    // Kept rows were made with the former filter. Tracks of a drive do not come from the cache and
    // stay as they are.
    content_.forgetKept();
    inner_.updateRows(content_.allFiles());
    if (location_ != Location::drive) updateRows(content_.BuildLocationView(location_, rows()));
    tellSelection();
}

// Groups

void CAudioListCtrl::ExpandRow(int row) {
    if (row < 0 || row >= std::ssize(rows())) return;
    const FileListItem& item = rows()[static_cast<std::size_t>(row)];
    if (!item.isGroup() || item.isOpen()) return;
    // A playlist may open only later, after the library has checked it; other groups open at once.
    item.group->isPlaylist ? openPlaylist(item.path()) : showFilesOf(row);
}

void CAudioListCtrl::showFilesOf(int row) {
    // Callers may pass -1 for a playlist that has gone. A group already open is left alone, or its
    // files would be inserted twice.
    if (row < 0 || rows()[static_cast<std::size_t>(row)].isOpen()) return;
    setOpen(row, true);
    replaceRows(row + 1, 0, content_.filesIn(rows()[static_cast<std::size_t>(row)].group));
}

void CAudioListCtrl::CollapseRow(int row) {
    if (row < 0 || row >= std::ssize(rows()) || !rows()[static_cast<std::size_t>(row)].isOpen())
        return;
    setOpen(row, false);
    // The files of a group are the indented rows right below it. With the group in row 2 and three
    // files, end - first is 3 and rows 3 to 5 are removed.
    const auto first = rows().begin() + row + 1;
    const auto end = std::find_if_not(first, rows().end(), std::mem_fn(&FileListItem::indent));
    replaceRows(row + 1, static_cast<int>(end - first), {});
}

int CAudioListCtrl::rowOf(std::u16string_view playlist) const {
    const auto found = std::ranges::find_if(
        rows(), [&](const FileListItem& row) { return row.isGroup() && row.path() == playlist; });
    return found == rows().end() ? -1 : static_cast<int>(found - rows().begin());
}

void CAudioListCtrl::openPlaylist(const std::u16string& path) {
    // The answer may come when the rows have changed, so the path is captured by value and its row
    // looked up then.
    library_.askForState(path, [this, path](MusicLibrary::PlaylistState state) {
        if (state == MusicLibrary::PlaylistState::current) return showFilesOf(rowOf(path));
        // A request during a refresh is dropped, so that awaitedPlaylist_ still names the one
        // being read.
        if (library_.isRefreshingPlaylist()) return;
        // One that has gone leaves the list that way.
        awaitedPlaylist_ = path;
        library_.refreshPlaylist(path);
    });
}

void CAudioListCtrl::OnPlaylistRefreshFinished() {
    Refilter();
    const int row = rowOf(awaitedPlaylist_);
    // A new name gives it a new row. What the user has chosen meanwhile stays chosen alone.
    if (row >= 0 && view().nextItem(-1, LVNI_SELECTED) < 0) {
        view().setItemState(row, LVIS_SELECTED | LVIS_FOCUSED, LVIS_SELECTED | LVIS_FOCUSED);
        view().ensureVisible(row);
        tellSelection();
    }
    owner_.OnPlaylistRefreshFinished();
    // Looked up again, since the owner may have changed the rows. If the playlist is gone, rowOf
    // gives -1 and nothing opens.
    showFilesOf(rowOf(awaitedPlaylist_));
}

Answer CAudioListCtrl::OnKeyDown(int key) {
    const int row = view().nextItem(-1, LVNI_SELECTED);
    const bool onGroup = row >= 0 && rows()[static_cast<std::size_t>(row)].isGroup();
    if (!onGroup || (key != VK_LEFT && key != VK_RIGHT)) return passOn();
    key == VK_LEFT ? CollapseRow(row) : ExpandRow(row);
    // The key is used up here, so the list does not also scroll sideways.
    return 0;
}

Answer CAudioListCtrl::OnLButtonDown(unsigned, POINT at) {
    // Taken before the click is handled, while the row is still where the user saw it. The range
    // is checked afterwards, as the rows may have changed.
    const int row = view().hitTest(at).item;
    // The click selects first: closing a group may scroll another row under the mouse.
    const LRESULT result = callReplaced();
    if (row >= 0 && row < std::ssize(rows())) {
        rows()[static_cast<std::size_t>(row)].isOpen() ? CollapseRow(row) : ExpandRow(row);
    }
    tellSelection();
    return result;
}

// Drives

bool CAudioListCtrl::showsDrive(char16_t letter) const {
    return showsDrives_ && location_ == Location::drive && letter == driveLetter_;
}

void CAudioListCtrl::tellDriveView(bool entered) const {
    // Sent and not posted, so the parent has dealt with it before the letter and the rows change.
    SendMessage(GetParent(hwnd()), kDriveViewChanged, driveLetter_, entered);
}

void CAudioListCtrl::AddDriveItem(std::u16string_view path, std::u16string_view name, LONG frames) {
    // The first character is read as the drive letter, so an empty path must not get further.
    if (path.empty()) return;
    const FileListItem& row = content_.addTrack(path, name, frames);
    if (showsDrive(path.front())) InsertItem(-1, row);
}

void CAudioListCtrl::RemoveDriveItems(char16_t letter) {
    // The tracks are forgotten even if another location is on view; the list is emptied only for
    // the drive it stands on.
    content_.removeTracks(letter);
    if (location_ != Location::drive || letter != driveLetter_) return;
    DeleteAllItems();
    tellSelection();
}

// The music

void CAudioListCtrl::SetHideAudioLength(int seconds) {
    // The exchange comes first, so the new value is stored even during a load, and rows are
    // rebuilt only for a real change.
    if (std::exchange(content_.filter.shortestSeconds, seconds) != seconds && !IsCacheLoading())
        Refilter();
}

void CAudioListCtrl::setFolder(std::u16string_view folder) {
    // Spelled as the scan spells what it finds.
    std::u16string top = folder.empty() ? u"" : fromHostPath(toHostPath(folder));
    // With the closing backslash “C:\Music” does not also match “C:\Music2”.
    if (!top.empty() && !top.ends_with(u'\\')) top += u'\\';
    if (std::exchange(content_.filter.folder, top) != top && !IsCacheLoading()) Refilter();
}

void CAudioListCtrl::SetUnknownGroupLabel(Location location, std::u16string_view text) {
    content_.unknownLabels[location] = text;
}

bool CAudioListCtrl::LoadCache(const CachePaths& paths) {
    library_.LoadCache(paths);
    return IsCacheLoading();
}

void CAudioListCtrl::forgetMissing() {
    if (location_ == Location::drive) return;
    std::vector<MusicPtr> songs;
    for (const FileListItem& item : GetSelectedItems()) {
        if (item.isFile()) songs.push_back(item.info);
        // A selected group stands for its files, so a song may be passed twice if it is selected
        // itself as well.
        if (item.isGroup()) std::ranges::copy(item.group->files, std::back_inserter(songs));
    }
    library_.forgetMissing(std::move(songs));
}

void CAudioListCtrl::OnFilesChanged() {
    if (!IsCacheLoading()) Refilter();
    owner_.OnFilesChanged();
}

void CAudioListCtrl::OnCacheLoaded() {
    Refilter();
    owner_.OnCacheLoaded();
}

void CAudioListCtrl::OnScanStarted() {
    // That nothing was found may not hold any longer.
    if (!hasSongs()) inner_.DeleteAllItems();
    owner_.OnScanStarted();
}

void CAudioListCtrl::OnScanFinished(const ScanCounts& counts, bool) {
    Refilter();
    // Asked after Refilter, so songs that the filter hides do not count, while playlists do.
    owner_.OnScanFinished(counts, hasSongs() || !library_.cache().playlists().empty());
}

void CAudioListCtrl::OnProgress(FindProgress& progress) {
    owner_.OnProgress(progress);
    // The owner has been called first and may have set cancel. QueryStop alone ends only the scan;
    // cancel ends a load as well.
    if (!progress.cancel && !QueryStop()) return;
    library_.cancelScan();
    if (progress.cancel) library_.cancelLoading();
}

}  // namespace tovan::launcher
