#pragma once

#include <functional>
#include <span>

#include "launcher/finder/music/music_groups.h"

/// The rows of the finder's lists, and what can be said of them without a window.
namespace tovan::launcher {

struct FileListItem {
    enum class Kind {
        file,
        closedGroup,
        openGroup,
        closedUnknownGroup,
        openUnknownGroup,
        closedDrive,
        openDrive,
        /// Says why a list or a group is empty.
        noneFound,
    };

    static FileListItem ofFile(MusicPtr file, GroupPtr parent = nullptr);
    static std::vector<FileListItem> ofFiles(std::span<const MusicPtr> files,
                                             const GroupPtr& parent = nullptr);
    static FileListItem ofGroup(GroupPtr group);
    static FileListItem ofNoneFound(std::u16string text, GroupPtr parent = nullptr);

    bool isFile() const { return kind == Kind::file; }
    bool isGroup() const;
    bool isOpen() const;
    /// Changes only what can be opened.
    void setOpen(bool open);
    /// Whether they stand for the same, in the same state.
    bool looksLike(const FileListItem& other) const {
        return kind == other.kind && indent() == other.indent() && path() == other.path() &&
               name() == other.name();
    }
    int indent() const { return info && group ? 1 : 0; }
    const std::u16string& name() const { return info ? info->title : group->name; }
    /// Of a group its key.
    const std::u16string& path() const { return info ? info->path : group->key; }

    Kind kind = Kind::file;
    /// Null for a group.
    MusicPtr info;
    /// What the row stands for; of others the group that it was opened from, if any.
    GroupPtr group;
    /// What tells the row from others of its name, if there are any.
    std::u16string place;
};

enum class FileColumn { name, size, time, type, path };
inline constexpr int kFileColumnCount = 5;

/// A name that others have too comes with what tells its place from theirs.
std::u16string cellText(const FileListItem& row, FileColumn column);

/// The places of the rows, in the order that the column gives them. Equal ones keep theirs.
std::vector<std::size_t> sortedOrder(std::span<const FileListItem> rows, FileColumn column,
                                     bool ascending);

/// What tasks take: `a.mp3|<DIR name="Album">b.mp3|c.mp3|</DIR>`. A group has all its files, and a
/// playlist its own path, unless some of their files follow in the selection.
std::u16string BuildDragText(std::span<const FileListItem> selection);

}  // namespace tovan::launcher
