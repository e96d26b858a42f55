/*
 * Fills a combo box with destinations and keeps the choice by path, not by row, whenever the list
 * is rebuilt. FillItems() takes the selected path, listItems() rebuilds the rows from the sources,
 * the task and the browsed folder, and then the path is selected again. rows_ mirrors the items
 * index for index, so both must change together. All boxes are in one shared list whose first is
 * the primary; choices pass between linked boxes through it.
 */
#include "launcher/hubcontrols/drive_combo_box.h"

#include <algorithm>

#include "launcher/core/task_objects/hub_task_ui.h"
#include "launcher/hubapi/interfaces/drive_box_messages.h"
#include "launcher/skin/xml_attribute_parser.h"
#include "launcher/skin/xml_window_factory.h"
#include "platform/base/text.h"
#include "platform/base/text_boundaries.h"
#include "platform/system/shown_path.h"
#include "platform/system/volumes.h"
#include "platform/window/message_loop.h"

namespace tovan::launcher {
namespace {

XMLWindowFactoryImpl<DriveComboBox> driveComboBoxFactory(u"driveComboBox");

/// The oldest first.
std::vector<DriveComboBox*> allBoxes;

/// Recorders of one maker differ at the end of their names.
std::u16string withLeftEllipsis(const DC& dc, std::u16string_view text, LONG width) {
    std::u16string shown(text);
    // Cuts from the text and not from what is shown, so the dots do not pile up. If nothing fits,
    // the text runs empty and the dots alone remain.
    while (!text.empty() && dc.GetTextExtent(shown).cx > width) {
        text.remove_prefix(nextCharacter(text, 0));
        shown = u"..." + std::u16string(text);
    }
    return shown;
}

/// Only of the letter of a drive, the case does not count.
bool isSamePath(std::u16string_view a, std::u16string_view b) {
    // "d:\Music" equals "D:\Music" but not "D:\music". The check for an empty path keeps substr(1)
    // from throwing; if the first letters match and one path is not empty, neither is the other.
    return equalIgnoringCase(a.substr(0, 1), b.substr(0, 1)) &&
           (a.empty() || a.substr(1) == b.substr(1));
}

// Knows no limit of its own: the caller sees to it that the buffer holds the text and the closing
// zero.
void copyTo(LPARAM buffer, std::u16string_view text) {
    *std::ranges::copy(text, reinterpret_cast<char16_t*>(buffer)).out = 0;
}

}  // namespace

DriveComboBox::DriveComboBox() {
    allBoxes.push_back(this);
}

DriveComboBox::~DriveComboBox() {
    // When the primary box goes, the next oldest takes its place.
    std::erase(allBoxes, this);
}

const MessageMap& DriveComboBox::messages() const {
    static const MessageMap map(
        {
            on<WM_CREATE>(&DriveComboBox::OnCreate),
            onNotify(TTN_GETDISPINFO, &DriveComboBox::OnGetDispInfo),
            onMessage(CBM_CHOSEN, &DriveComboBox::tellLinkedBoxes),
            onMessage(CBM_CLOSED, &DriveComboBox::OnListClosed),
            onMessage(drive_box::kRefill, &DriveComboBox::OnRefill),
            onMessage(drive_box::kGetItemPath, &DriveComboBox::OnGetItemPath),
            onMessage(drive_box::kSetBrowsedPath, &DriveComboBox::OnSetBrowsedPath),
            onMessage(drive_box::kGetBrowsedPath, &DriveComboBox::OnGetBrowsedPath),
            onMessage(drive_box::kSetDvdOnly, &DriveComboBox::OnSetDvdOnly),
        },
        IconComboBox::messages());
    return map;
}

void DriveComboBox::ReadAttributes(const XMLAttributeParser& attributes) {
    IconComboBox::ReadAttributes(attributes);
    filter_.opticalDrives = attributes.GetBool(u"opticalDrives", true);
    // Without optical drives the box neither asks for recorders nor links, whatever the skin says.
    filter_.recorderOnly = filter_.opticalDrives && attributes.GetBool(u"recorderOnly", true);
    filter_.hardDrives = attributes.GetBool(u"hardDrives");
    filter_.browse = attributes.GetBool(u"browse");
    link_ = filter_.opticalDrives && attributes.GetBool(u"link");
}

void DriveComboBox::SetToolTipText(std::u16string text) {
    tip_ = std::move(text);
    // The callback makes the tool tip ask for its text each time, so OnGetDispInfo() can decide by
    // the number of items at that moment.
    GetToolTipWindow().addTool(TOOLINFO::of(hwnd(), LPSTR_TEXTCALLBACK, hwnd()));
}

void DriveComboBox::OnGetDispInfo(NMTTDISPINFO& tip) const {
    if (items().count() > 1) tip.text = tip_;
}

LRESULT DriveComboBox::OnCreate() {
    const LRESULT result = IconComboBox::OnCreate();
    FillItems();
    return result;
}

// The items

void DriveComboBox::SetDestSelStyle(LONG style) {
    // The stored style begins at 0, so a first call with 0 changes nothing and the filter from the
    // skin stays. Any other new style replaces all five flags, but the list changes only with the
    // next FillItems().
    if (std::exchange(destSelStyle_, style) == style) return;
    filter_.opticalDrives = style & DSST_Optical;
    filter_.browse = style & DSST_Browse;
    filter_.dvdOnly = style & DSST_DVDOnly;
    filter_.recorderOnly = style & DSST_RecordOnly;
    filter_.hardDrives = style & DSST_ShowHDDPaths;
}

void DriveComboBox::SetDVDOnly(bool dvdOnly) {
    if (std::exchange(filter_.dvdOnly, dvdOnly) != dvdOnly) FillItems();
}

void DriveComboBox::RefreshAll() {
    for (std::size_t i = 0; i < allBoxes.size(); ++i) allBoxes[i]->FillItems();
}

void DriveComboBox::OnListClosed() {
    if (isOutdated_) FillItems();
}

void DriveComboBox::FillItems() {
    // While the list is open this only leaves a mark, and OnListClosed() catches up.
    isOutdated_ = items().isDropped();
    if (isOutdated_) return;
    // A copy, taken before listItems() clears the rows it comes from.
    const std::u16string selected = GetSelectedPath();
    listItems(selected);
    // A linked box selects directly instead of through SelectPath(), which would push its own
    // choice to the primary. A refill thus takes over the primary's choice where it has such an
    // item.
    if (link_ && this != allBoxes.front()) {
        items().select(std::max(0, indexOf(selected)));
        follow(*allBoxes.front());
    } else {
        SelectPath(selected);
    }
}

void DriveComboBox::listItems(std::u16string_view chosen) {
    // Its rows would choose others from now on.
    items().showDropDown(false);
    DestinationSources sources = findDestinationSources(filter_, chosen);
    // A task's entry has its path in data; the row number is given later by listDestinations().
    if (task_) {
        for (const auto& own : task_->destinations()) {
            (own.insertAfter ? sources.after : sources.before).push_back({own.text, own.data});
        }
    }

    items().resetContent();
    rows_.clear();
    for (Destination& row : listDestinations(sources, filter_)) {
        insert(items().count(), std::move(row));
    }
    // A box that offers neither disks nor browsing forgets its folder; otherwise the folder goes
    // back on top of the new rows.
    if (!filter_.hardDrives && !filter_.browse) browsedPath_.clear();
    InsertBrowsedItem();
}

void DriveComboBox::insert(int index, Destination row) {
    // The text is used before the row is moved into rows_ at the same index, which keeps both
    // lists in step.
    items().setItemData(items().insertString(index, row.text), row.data);
    rows_.insert(rows_.begin() + index, std::move(row));
}

void DriveComboBox::InsertBrowsedItem() {
    // The old folder goes first, so there is at most one. Its number is checked because the first
    // row may just as well be a drive.
    if (!rows_.empty() && rows_.front().data == Destination::kBrowsedFolder) {
        rows_.erase(rows_.begin());
        items().deleteString(0);
    }
    if (browsedPath_.empty()) return;
    std::u16string text = shownPath(browsedPath_);
    // Only the shown text loses its last slash, "C:\Music\" becoming "C:\Music"; the row keeps the
    // full path. A single "/" stays.
    if (text.size() > 1 && (text.back() == u'/' || text.back() == u'\\')) text.pop_back();
    insert(0, {std::move(text), browsedPath_, Destination::kBrowsedFolder});
}

void DriveComboBox::SetBrowsedPath(std::u16string_view path) {
    if (browsedPath_ != path) items().showDropDown(false);
    browsedPath_ = path;
    InsertBrowsedItem();
    // With an empty path the folder row is gone, and this selects whatever comes first.
    items().select(0);
}

std::u16string DriveComboBox::fitText(const DC& dc, std::u16string text, LONG width) const {
    // A browsed folder is always the first item, so the index is enough to know it. Paths are
    // shortened as paths, other names from the left.
    const bool isFolder = !browsedPath_.empty() && items().selected() == 0;
    return isFolder ? dc.PathCompactPath(text, width) : withLeftEllipsis(dc, text, width);
}

// The selection

std::u16string DriveComboBox::GetItemPath(int index) const {
    // Any index out of range, also the -1 of no selection, gives an empty path.
    return index >= 0 && index < std::ssize(rows_) ? rows_[static_cast<std::size_t>(index)].path
                                                   : std::u16string();
}

int DriveComboBox::indexOf(std::u16string_view path) const {
    // Otherwise an empty path would match the placeholder row.
    if (path.empty()) return -1;
    const auto found = std::ranges::find_if(
        rows_, [&](const Destination& row) { return isSamePath(row.path, path); });
    return found == rows_.end() ? -1 : static_cast<int>(found - rows_.begin());
}

int DriveComboBox::itemFor(std::u16string_view path) {
    // Listing again replaces all rows and loses the selection, so earlier indexes are void and the
    // caller has to select afterwards.
    if (indexOf(path) < 0 && filter_.opticalDrives && unitOf(path)) listItems(path);
    return indexOf(path);
}

bool DriveComboBox::SelectPath(std::u16string_view path) {
    const int index = itemFor(path);
    items().select(std::max(0, index));
    tellLinkedBoxes();
    return index >= 0;
}

bool DriveComboBox::follow(const DriveComboBox& other) {
    // By path: where two boxes list different things, the same row would be another recorder.
    const int index = itemFor(other.GetSelectedPath());
    // True only for a real change. A box that already has the path, or cannot list it, answers
    // false, which ends the exchange between boxes.
    return index >= 0 && index != items().selected() && items().select(index);
}

void DriveComboBox::tellLinkedBoxes() {
    DriveComboBox& primary = *allBoxes.front();
    // Another box gets past this only if it is linked and has really changed the primary's choice;
    // otherwise there is nothing to pass on.
    if (this != &primary && !(isLinked() && primary.follow(*this))) return;
    // The sender and the primary may be in this round too; they already have the path selected, so
    // follow() does nothing for them.
    for (DriveComboBox* box : allBoxes) {
        if (box->isLinked()) box->follow(primary);
    }
    if (this == &primary) return;
    // The parent of the primary is told as if the user had chosen there, and only once the linked
    // boxes have followed. When the primary itself began it, no message is sent from here.
    SendMessage(GetParent(primary), WM_COMMAND,
                MAKELONG(static_cast<WORD>(GetDlgCtrlID(primary)), CBN_SELCHANGE),
                primary.hwnd().lparam());
}

// Messages of plug-ins

LRESULT DriveComboBox::OnRefill() {
    FillItems();
    return true;
}

LRESULT DriveComboBox::OnGetItemPath(const MSG& message) {
    const std::u16string path = GetItemPath(static_cast<int>(message.wparam));
    // A path that is cut short would name another folder.
    if (path.empty() || (message.lparam && path.size() >= drive_box::kPathBuffer)) return 0;
    if (message.lparam) copyTo(message.lparam, path);
    // The length counts the closing zero, so "D:\" gives 4 and 0 is left to mean no path. Without
    // a buffer the caller just learns the size needed.
    return std::ssize(path) + 1;
}

LRESULT DriveComboBox::OnSetBrowsedPath(const MSG& message) {
    // A null pointer counts as an empty path and takes the folder away.
    SetBrowsedPath(message.lparam ? reinterpret_cast<const char16_t*>(message.lparam) : u"");
    return true;
}

LRESULT DriveComboBox::OnGetBrowsedPath(const MSG& message) {
    // The size includes the closing zero: with room for 4, "C:\Music" is cut to "C:\". A size of 0
    // must stop here, as subtracting one from it would wrap around to a huge length.
    if (message.lparam && message.wparam > 0) {
        copyTo(message.lparam, std::u16string_view(browsedPath_).substr(0, message.wparam - 1));
    }
    return true;
}

}  // namespace tovan::launcher
