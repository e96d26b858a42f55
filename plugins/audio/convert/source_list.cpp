/*
 * Shows a disc's tracks as rows with check boxes and reads the user's choice back from them. Each
 * row carries its track's number, which checkedTracks returns, so no second list of tracks is kept
 * here. Keys change the check marks of the selected rows, and the columns are fitted anew when the
 * size watch calls.
 */
#include "plugins/audio/convert/source_list.h"

#include "platform/controls/list_selection.h"
#include "platform/window/input.h"
#include "platform/window/keys.h"

namespace tovan::brantor {
namespace {

enum Column { kName, kLength };

constexpr int kLengthWidth = 96;
constexpr int kRowHeight = 32;
constexpr int kRoomForScrollBar = 20;

}  // namespace

SourceList::SourceList(const plugin::TaskHost& host)
    : host_(host), list_(host.control(u"convertTask.listbox")) {
    constexpr DWORD kStyle = LVS_EX_CHECKBOXES | LVS_EX_FULLROWSELECT;
    list_.setExtendedStyle(kStyle, kStyle);
    list_.setItemHeight(kRowHeight);
    list_.insertColumn(kName, {.text = host.skinText(u"convertTask.listview.column.name.estr")});
    list_.insertColumn(kLength,
                       {.text = host.skinText(u"convertTask.listview.column.length.estr")});
    fitColumns();
}

void SourceList::fitColumns() const {
    const int room = GetPlace(list_).width() - kRoomForScrollBar;
    // A list 400 wide leaves 380: 284 for the names and 96 for the lengths. At 150 the names would
    // get 34, so they are held at 96 and the columns run past the edge.
    list_.setColumnWidth(kName, std::max(kLengthWidth, room - kLengthWidth));
    list_.setColumnWidth(kLength, kLengthWidth);
}

void SourceList::show(std::span<const SourceTrack> tracks) const {
    list_.deleteAllItems();
    for (const SourceTrack& track : tracks) {
        // The row cannot stand for the number: they differ as soon as a data track is left out.
        const int row = list_.insertItem({.text = track.label, .param = track.number});
        list_.setItem({.item = row, .subItem = kLength, .text = host_.formatTime(track.seconds)});
    }
    CheckAll();
    list_.setItemState(0, LVIS_SELECTED | LVIS_FOCUSED, LVIS_SELECTED | LVIS_FOCUSED);
    ShowWindow(list_, tracks.empty() ? Show::hide : Show::noActivate);
}

std::vector<LONG> SourceList::checkedTracks() const {
    std::vector<LONG> numbers;
    for (int row = 0; row < list_.itemCount(); ++row) {
        if (list_.checked(row)) numbers.push_back(static_cast<LONG>(list_.itemParam(row)));
    }
    return numbers;
}

bool SourceList::OnListKeyDown(int key) const {
    const bool control = isKeyDown(VK_CONTROL);
    if (control && key == 'A') {
        list_.setItemState(-1, LVIS_SELECTED, LVIS_SELECTED);
    } else if (control && (key == 'Q' || key == 'W')) {
        for (const int row : selectedItems(list_)) list_.check(row, key == 'W');
    } else if (!control && key == VK_SPACE) {
        // Each row turns over by itself, so a mixed selection stays mixed.
        for (const int row : selectedItems(list_)) list_.check(row, !list_.checked(row));
    } else {
        return false;
    }
    return true;
}

}  // namespace tovan::brantor
