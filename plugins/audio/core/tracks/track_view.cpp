/*
 * Fills a list view with the tracks of a disc, working out texts and icons when the list asks for
 * them. Rows are inserted with callback placeholders, and OnGetDispInfo() answers from the tracks
 * as they stand, so a change needs refresh() to repaint but no copying into the list. Column
 * widths depend on the list's width and on which columns are hidden; refresh() fits them again
 * when that set changes. Kinds of disc that number their rows get the number painted by
 * OnCustomDraw() where the icon would be.
 */
#include "plugins/audio/core/tracks/track_view.h"

#include <algorithm>

#include "platform/controls/list_selection.h"
#include "platform/controls/row_look.h"
#include "platform/drawing/dc.h"
#include "platform/resources/resources.h"
#include "platform/system/shown_path.h"
#include "platform/window/paint.h"
#include "platform/window/window_font.h"
#include "plugins/audio/core/tracks/cd_text.h"
#include "plugins/audio/dialogs/cd_properties.h"
#include "plugins/audio/resource_ids.h"
#include "plugins/framework/disc_time.h"

namespace tovan::brantor {
namespace {

using plugin::BlocksToSeconds;

constexpr SIZE kIconSize{16, 16};
constexpr int kRowHeight = 33;
constexpr LONG kUsualWidth = 555;
constexpr LONG kRoomForScrollBar = 16;
/// The row's number stands there.
constexpr int kNoImage = -2;
/// Puts the first title above the texts, not above the icons.
constexpr std::u16string_view kIconIndent = u"\u2003\u2003";

LONG kilobytesOf(const SongFile& file) {
    // Rounds up, so 1 byte is 1 KB and 1025 bytes are 2, and caps the result at what a LONG holds.
    return static_cast<LONG>(std::min<std::uint64_t>((file.stamp.bytes + 1023) / 1024, INT32_MAX));
}

}  // namespace

// Keeps references to host, disc and tracks, which have to outlive the view. kind_ has to be
// declared before list_, since its id() helps to find the control.
TrackView::TrackView(const plugin::TaskHost& host, const Compilation& disc,
                     const std::vector<Track>& tracks)
    : host_(host),
      disc_(disc),
      kind_(disc.kind()),
      tracks_(tracks),
      list_(host.control(kind_.id(u"listbox"))) {
    SetupListView();
    SetupListIcons();
    refresh();
}

void TrackView::SetupListView() const {
    for (int index = 0; const Column& column : kind_.columns) {
        const std::u16string title =
            std::u16string(index == 0 ? kIconIndent : u"") + host_.skinText(column.titleId);
        list_.insertColumn(index++, {.text = title, .format = LVCFMT_LEFT});
    }
    if (LONG paper = 0; SUCCEEDED(host_.functions().GetXMLColor(u"paper.eclr", &paper))) {
        list_.setBkColor(static_cast<COLORREF>(paper));
    }
    list_.setItemHeight(kRowHeight);
    list_.setExtendedStyle(LVS_EX_DROPSBETWEEN, LVS_EX_DROPSBETWEEN);
    // Needs the columns inserted above, since it reads their titles back from the header.
    fitColumns(GetClientRect(list_).width());
}

void TrackView::SetupListIcons() {
    ImageList icons(kIconSize);
    const auto add = [&](UINT id) {
        return icons.ReplaceIcon(-1, Icon::decode(findIcon(host_.library(), id), kIconSize));
    };
    folderIcon_ = add(icon::kFolder);
    playingIcon_ = add(icon::kPlaying);
    fileIcon_ = add(icon::kAudioFile);
    list_.setImageList(icons);
}

/// Few tracks have a composer or an ISRC. Until one has, the file's name gets their room.
bool TrackView::isIdle(const Column& column) const {
    if (column.field != Column::composer && column.field != Column::isrc) return false;
    // Without tracks this is true as well, so both columns are hidden then.
    return std::ranges::all_of(tracks_, [&](const Track& track) {
        return column.field == Column::isrc
                   ? track.isrc.empty()
                   : disc_.textsOf(track, preferDoubleByte_).composer.empty();
    });
}

/// Beside the finder there is little room, and a track's title tells more than its file.
bool TrackView::isHidden(const Column& column, LONG width) const {
    constexpr LONG kRoomForFiles = 500;
    // A width of 0 or less does not hide the files, which agrees with fitColumns(), where 555
    // stands in for it.
    return column.field == Column::path ? width > 0 && width < kRoomForFiles : isIdle(column);
}

/// Nothing for a column of texts, which may be cut short.
std::u16string TrackView::longestNumber(Column::Field field) const {
    constexpr LONG kLongestTime = 100 * 60 * 60 - 1;
    constexpr LONG kMostDigits = 1023 * 1024;
    if (field == Column::length) return host_.formatTime(kLongestTime);
    return field == Column::size ? host_.formatKB(kMostDigits) : u"";
}

// Shares the room out by percentage, then gives the filler what is left. A width of 555 leaves
// room for 539; if, say, the visible columns have 80 percent and a hidden one 20, shares is 90,
// and a column of 30 gets 539 * 30 / 90 = 179. Titles and longest numbers set a lower bound, so in
// a narrow list the columns can add up to more than the room.
void TrackView::fitColumns(LONG width) const {
    if (width <= 0) width = kUsualWidth;
    const LONG room = width - kRoomForScrollBar;
    const auto hides = [&](const Column& column) { return isHidden(column, width); };
    // The files take what the others leave, or else the titles. Hidden columns leave half of their
    // room to those, and half to all.
    const int last = static_cast<int>(kind_.columns.size()) - 1;
    const int filler = hides(kind_.columns[last]) ? 0 : last;
    int shares = 0;
    for (const Column& column : kind_.columns)
        shares += hides(column) ? column.percent / 2 : column.percent;

    const auto titles = list_.header().columns();
    const Font font = GetWindowFont(list_);
    const auto fit = [&](int index, LONG wanted) {
        // No title is cut, and no number.
        const LONG title = look::titleWidth(font, (*titles)[index].text);
        const LONG number = look::cellWidth(font, longestNumber(kind_.columns[index].field));
        const LONG width = std::max({wanted, title, number});
        list_.setColumnWidth(index, width);
        return width;
    };
    LONG left = room;
    for (int index = 0; index <= last; ++index) {
        const Column& column = kind_.columns[index];
        // refresh() takes a width of 0 to mean hidden.
        if (hides(column))
            list_.setColumnWidth(index, 0);
        else if (index != filler)
            left -= fit(index, room * column.percent / shares);
    }
    fit(filler, left);
}

// Rows

std::vector<int> TrackView::selection() const {
    return selectedItems(list_);
}

void TrackView::select(int row) const {
    constexpr UINT kChosen = LVIS_SELECTED | LVIS_FOCUSED;
    // Row -1 stands for all rows. Only the selection is cleared, so with a negative row the focus
    // stays where it was.
    list_.setItemState(-1, 0, LVIS_SELECTED);
    if (row < 0) return;
    list_.setItemState(row, kChosen, kChosen);
    // Shift+click extends the selection from the mark, so it has to move along.
    list_.setSelectionMark(row);
    list_.ensureVisible(row);
}

int TrackView::rowAt(POINT screen) const {
    return list_.hitTest(ScreenToClient(list_, screen)).item;
}

void TrackView::insertRow(int row) const {
    list_.insertItem({.item = row, .text = LPSTR_TEXTCALLBACK, .image = I_IMAGECALLBACK});
    for (int column = 1; column < std::ssize(kind_.columns); ++column) {
        list_.setItem({.item = row, .subItem = column, .text = LPSTR_TEXTCALLBACK});
    }
}

void TrackView::refresh() {
    // Comes first, since isHidden() looks for composers in the texts that this setting picks.
    preferDoubleByte_ = IsDoubleByteCDText(host_);
    for (int index = 0; const Column& column : kind_.columns) {
        const LONG width = GetClientRect(list_).width();
        // One call of fitColumns() sets all columns right, so those that follow in the loop are
        // compared by their new widths.
        const bool wasHidden = (*list_.header().columns())[index++].width == 0;
        if (wasHidden != isHidden(column, width)) fitColumns(width);
    }
    if (!tracks_.empty() && list_.nextItem(-1, LVNI_FOCUSED) < 0) {
        list_.setItemState(0, LVIS_FOCUSED, LVIS_FOCUSED);
    }
    InvalidateRect(list_);
}

void TrackView::markPlaying(int row) {
    playing_ = row;
    InvalidateRect(list_);
}

// Cells

void TrackView::OnGetDispInfo(NMLVDISPINFO& cell) const {
    // Guards the indexing in textOf() and GetFileIconIndex() against a row for which tracks_ has
    // no entry.
    if (cell.item >= std::ssize(tracks_)) return;
    if (cell.mask & LVIF_TEXT) cell.text = textOf(cell.item, kind_.columns[cell.subItem].field);
    if (cell.mask & LVIF_IMAGE) cell.image = GetFileIconIndex(cell.item);
}

std::u16string TrackView::textOf(int row, Column::Field field) const {
    const Track& track = tracks_[row];
    const CdText text = disc_.textsOf(track, preferDoubleByte_);
    const std::u16string& path = track.origin.empty() ? track.path : track.origin;
    switch (field) {
        case Column::title:
            return text.title;
        case Column::name:
            return shownName(track.name);
        case Column::length:
            return track.isMissing() ? u"" : host_.formatTime(BlocksToSeconds(track.file.length));
        case Column::performer:
            return text.performer;
        case Column::composer:
            return text.composer;
        case Column::pregap:
            // The first row shows 2 whatever its track holds; in the others 300 blocks, at 75 to
            // the second, show as 4.
            return format(u"%d",
                          row == 0 ? TrackProperties::kFirstPregap : BlocksToSeconds(track.pregap));
        case Column::isrc:
            return track.isrc;
        case Column::size:
            return track.isFolder || track.isMissing() ? u""
                                                       : host_.formatKB(kilobytesOf(track.file));
        case Column::path:
            // The order counts: a staged track, or one with a copy, is described as such before
            // its readiness is asked, and the plain path is left for a track that is ready.
            if (track.staged) return host_.skinText(u"audioTask.fromCd.estr");
            if (track.hasCopy())
                return host_.skinText(u"audioTask.file.copied.estr", shownPath(track.foundAt));
            if (!track.isReady())
                return placeText(host_, track.missingSong(path, track.stateOfAll()));
            // Its folders tell it from its copies, and the first column has its name.
            return shownPath(path);
    }
    return {};
}

int TrackView::GetFileIconIndex(int row) const {
    // The playing icon comes before the number, and OnCustomDraw() leaves that row out to match.
    if (row == playing_) return playingIcon_;
    if (kind_.numbersRows()) return kNoImage;
    return tracks_[row].isFolder ? folderIcon_ : fileIcon_;
}

// Works in stages: the list's prepaint requests a call for each item, an item's prepaint requests
// another after it is drawn, and there the number goes over the finished row.
Answer TrackView::OnCustomDraw(const NMCUSTOMDRAW& draw) const {
    if (!kind_.numbersRows() || draw.hwndFrom != list_.hwnd()) return passOn();
    if (draw.drawStage == CDDS_PREPAINT) return CDRF_NOTIFYITEMDRAW;
    if (draw.drawStage == CDDS_ITEMPREPAINT) return CDRF_NOTIFYPOSTPAINT;
    const int row = static_cast<int>(draw.item);
    if (draw.drawStage != CDDS_ITEMPOSTPAINT || row == playing_) return passOn();
    const RECT number{draw.rect.left, draw.rect.top,
                      draw.rect.left + look::kCellPadding + kIconSize.cx, draw.rect.bottom};
    // A selected row keeps the text colour already set in the DC.
    if (!(draw.itemState & CDIS_SELECTED)) draw.dc->SetTextColor(look::quietText());
    draw.dc->DrawText(format(u"%d", row + 1), number, look::cellFormat(HDF_RIGHT));
    return CDRF_DODEFAULT;
}

}  // namespace tovan::brantor
