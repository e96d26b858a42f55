/*
 * Finds songs again whose folders have got other names. presentPathOf() takes the part of a path
 * behind a home and tries it in today's home, then without its first folder in today's music
 * folder. A guess counts only if something exists there; otherwise the old path is kept.
 */
#include "plugins/audio/project/moved_music.h"

#include "platform/base/path_text.h"
#include "platform/system/folders.h"

namespace tovan::brantor {
namespace {

bool exists(std::u16string_view path) {
    return GetFileAttributes(path).has_value();
}

/// What follows a home in a path: one beside today's, or one of the same name elsewhere. Empty when
/// the path leads through none.
std::u16string placeInHome(std::u16string_view path, std::u16string_view today) {
    const std::u16string beside = joinPath(parentFolder(today), {});
    const std::u16string sameName = u'\\' + fileName(today) + u'\\';
    std::size_t end = path.npos;
    if (path.starts_with(beside)) {
        // With today's home "D:\homes\ida", "D:\homes\ida.old\Music\b.mp3" gives "Music\b.mp3":
        // whatever name follows "D:\homes\" is taken for a home.
        end = path.find(u'\\', beside.size());
    } else if (const std::size_t found = path.find(sameName); found != path.npos) {
        // The last backslash of "\ida\" is the end, as in the case above.
        end = found + sameName.size() - 1;
    }
    return end == path.npos ? u"" : std::u16string(path.substr(end + 1));
}

}  // namespace

std::u16string presentPathOf(const std::u16string& path, const UserFolders& today) {
    if (path.empty() || exists(path)) return path;
    const std::u16string place = placeInHome(path, today.home);
    if (place.empty()) return path;
    if (std::u16string moved = joinPath(today.home, place); exists(moved)) return moved;

    const std::size_t end = place.find(u'\\');
    // If that first folder is still in today's home, it was not renamed. The song itself is gone
    // from it, and one of the same name in the music folder would be another.
    if (end == place.npos || exists(joinPath(today.home, place.substr(0, end)))) return path;
    std::u16string renamed = joinPath(today.music, place.substr(end + 1));
    return exists(renamed) ? renamed : path;
}

AudioProjectFile withPresentPaths(AudioProjectFile project, const UserFolders& today) {
    for (AudioProjectFile::Entry& entry : project.entries) {
        // Entries without a source keep their empty path, and none is dropped or reordered.
        entry.first = presentPathOf(entry.first, today);
    }
    return project;
}

}  // namespace tovan::brantor
