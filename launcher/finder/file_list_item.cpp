/*
 * Makes the rows of the lists and works out what a cell says, how rows are ordered and what text a
 * dragged selection becomes. A row is backed either by a music entry, which files and noneFound
 * messages have, or by a group, and name() and path() read from whichever is there. Sorting
 * returns places instead of moving rows, so that the caller can carry the selection along.
 */
#include "launcher/finder/file_list_item.h"

#include <algorithm>
#include <numeric>

#include "launcher/finder/music/song_versions.h"
#include "launcher/foundation/paths.h"
#include "launcher/foundation/texts.h"
#include "launcher/suite_skin/string_ids.h"
#include "platform/base/format.h"
#include "platform/base/path_text.h"
#include "platform/base/sort_key.h"
#include "platform/base/text.h"
#include "platform/shell/file_info.h"
#include "platform/system/folders.h"
#include "platform/system/shown_path.h"

namespace tovan::launcher {
namespace {

using enum FileListItem::Kind;

struct Opening {
    FileListItem::Kind closed;
    FileListItem::Kind open;
};
// No kind may occur in two pairs, because setOpen() goes on through the rest after changing the
// kind.
constexpr Opening kOpenings[] = {
    {closedGroup, openGroup}, {closedUnknownGroup, openUnknownGroup}, {closedDrive, openDrive}};

std::u16string typeNameOf(std::u16string_view path) {
    const std::u16string& name = SHGetFileInfo(path, FILE_ATTRIBUTE_NORMAL).typeName;
    if (!name.empty()) return name;
    return FormatMessage(LoadResString(text::kFinderFileOfType), {toUpper(GetFileExtension(path))});
}

template <class KeyOf>
std::vector<std::size_t> orderBy(std::span<const FileListItem> rows, bool ascending, KeyOf keyOf) {
    std::vector<std::invoke_result_t<KeyOf, const FileListItem&>> keys;
    keys.reserve(rows.size());
    // Each key is made once per row, not at each comparison.
    for (const FileListItem& row : rows) keys.push_back(keyOf(row));
    std::vector<std::size_t> order(rows.size());
    std::iota(order.begin(), order.end(), 0);
    std::ranges::stable_sort(order, [&](std::size_t a, std::size_t b) {
        // Descending order swaps the operands instead of reversing the result, so equal rows keep
        // their order: keys 5, 7, 5 give 1, 0, 2, where a reversal would give 1, 2, 0.
        return ascending ? keys[a] < keys[b] : keys[b] < keys[a];
    });
    return order;
}

void AppendGroupFiles(const MusicGroup& group, std::u16string& text) {
    // The task reads a playlist itself: it also tells of songs that are missing or damaged.
    if (group.isPlaylist) return void(text.append(group.key).append(u"|"));
    for (const MusicPtr& each : group.listedFiles()) text.append(each->path).append(u"|");
}

}  // namespace

FileListItem FileListItem::ofFile(MusicPtr info, GroupPtr parent) {
    return {file, std::move(info), std::move(parent)};
}

std::vector<FileListItem> FileListItem::ofFiles(std::span<const MusicPtr> files,
                                                const GroupPtr& parent) {
    std::vector<FileListItem> rows;
    rows.reserve(files.size());
    // There must be one place per file, in the same order: the number of rows made so far is the
    // index of the next file.
    for (std::u16string& place : tellingPlaces(files))
        rows.push_back({file, files[rows.size()], parent, std::move(place)});
    return rows;
}

FileListItem FileListItem::ofGroup(GroupPtr group) {
    const Kind kind = group->isUnknown ? closedUnknownGroup : closedGroup;
    return {kind, nullptr, group, group->place};
}

FileListItem FileListItem::ofNoneFound(std::u16string text, GroupPtr parent) {
    // The text takes the place of a title, so that name() returns it; with a parent the row is
    // indented like a file.
    return {noneFound, std::make_shared<CMusicInfo>(CMusicInfo{.title = std::move(text)}),
            std::move(parent)};
}

bool FileListItem::isGroup() const {
    return kind == closedGroup || kind == openGroup || kind == closedUnknownGroup ||
           kind == openUnknownGroup;
}

bool FileListItem::isOpen() const {
    return std::ranges::count(kOpenings, kind, &Opening::open) > 0;
}

void FileListItem::setOpen(bool open) {
    for (const Opening& opening : kOpenings) {
        if (kind == opening.closed || kind == opening.open)
            kind = open ? opening.open : opening.closed;
    }
}

std::u16string cellText(const FileListItem& row, FileColumn column) {
    if (column == FileColumn::name)
        return row.place.empty() ? row.name() : row.name() + u" (" + row.place + u")";
    if (!row.isFile()) return {};
    const CMusicInfo& info = *row.info;
    // A size of 0 and a negative time leave the cell empty, while 0 seconds are shown.
    switch (column) {
        case FileColumn::size:
            return info.stamp.bytes > 0 ? formatBytes(info.stamp.bytes) : u"";
        case FileColumn::time:
            return info.seconds >= 0 ? FormatDuration(info.seconds) : u"";
        case FileColumn::type:
            return typeNameOf(info.path);
        default:
            return shownPath(info.path);
    }
}

std::vector<std::size_t> sortedOrder(std::span<const FileListItem> rows, FileColumn column,
                                     bool ascending) {
    using Row = const FileListItem&;
    switch (column) {
        case FileColumn::name:
            return orderBy(rows, ascending, [](Row row) { return sortKey(row.name()); });
        case FileColumn::size:
            return orderBy(rows, ascending,
                           [](Row row) { return row.info ? row.info->kilobytes() : -1; });
        case FileColumn::time:
            // The -1 puts groups, which have no info, ahead of files with a known time when
            // ascending.
            return orderBy(rows, ascending,
                           [](Row row) { return row.info ? row.info->seconds : -1; });
        case FileColumn::type: {
            // The type name is looked up once for each extension. The sort keys are views into
            // these strings, which stay where they are when a std::map grows.
            std::map<std::u16string_view, std::string> ofTypes;
            return orderBy(rows, ascending, [&](Row row) -> std::string_view {
                if (!row.isFile()) return {};
                const std::u16string_view path = row.path();
                const auto [known, isNew] = ofTypes.try_emplace(path.substr(path.rfind(u'.') + 1));
                if (isNew) known->second = sortKey(typeNameOf(path));
                return known->second;
            });
        }
        default:
            return orderBy(rows, ascending,
                           [keyOf = PathSortKeys()](Row row) mutable { return keyOf(row.path()); });
    }
}

std::u16string BuildDragText(std::span<const FileListItem> selection) {
    std::u16string text;
    const MusicGroup* open = nullptr;
    bool filesChosen = false;
    // Ends the open group. If none of its files were chosen, all of them go in first: an Album of
    // b.mp3 and c.mp3 gives both when selected alone, but only c.mp3 when that row is selected
    // too.
    const auto close = [&] {
        if (!open) return;
        if (!filesChosen) AppendGroupFiles(*open, text);
        text += u"</DIR>";
        open = nullptr;
    };
    for (const FileListItem& row : selection) {
        if (row.isFile()) {
            // A file of another group, or of none, ends the open one. Groups are compared by
            // address, so two of the same name stay apart.
            if (row.group.get() != open) close();
            filesChosen = true;
            text.append(row.path()).append(u"|");
        } else if (row.isGroup()) {
            close();
            text += u"<DIR name=\"" + validFileName(row.name()) + u"\">";
            open = row.group.get();
            filesChosen = false;
        }
    }
    // The last group has no row after it that would close it.
    close();
    return text;
}

}  // namespace tovan::launcher
