#include "plugins/audio/project/project_places.h"

#include <algorithm>

#include "platform/base/path_text.h"
#include "platform/system/folders.h"
#include "plugins/audio/project/song_search.h"
#include "plugins/framework/looked_at.h"

namespace tovan::brantor {
namespace {

/// A folder that has another path now.
struct MovedFolder {
    std::u16string then;
    std::u16string now;

    /// Empty for what is not in it.
    std::u16string placeOf(const std::u16string& path) const {
        if (then.empty() || now.empty() || then == now) return {};
        if (path == then) return now;
        const std::u16string inside = joinPath(then, {});
        return path.starts_with(inside) ? joinPath(now, path.substr(inside.size())) : u"";
    }
};

bool isAnythingAt(const std::u16string& path) {
    plugin::lookAt(path);
    return GetFileAttributes(path).has_value();
}

/// The highest folder that has come along with one, such as its disk: below it, both paths are the
/// same.
MovedFolder withAllAround(MovedFolder folder) {
    while (folder.then != folder.now && fileName(folder.then) == fileName(folder.now) &&
           !fileName(folder.then).empty())
        folder = {parentFolder(folder.then), parentFolder(folder.now)};
    return folder;
}

/// Whether the project's music has come along. One song that is as it was tells for all: others may
/// have folders of the same names.
bool hasMusic(const MovedFolder& folder, const std::vector<Track>& rows) {
    const auto isThere = [&](const std::u16string& path, const SongMark& mark) {
        const std::u16string place = folder.placeOf(path);
        plugin::lookAt(place);
        return !place.empty() && !mark.isOfFolder() && isFileLike(mark, place);
    };
    return std::ranges::any_of(rows, [&](const Track& row) {
        return isThere(row.path, row.file.mark) ||
               std::ranges::any_of(row.contents, [&](const Track::Content& file) {
                   return isThere(file.source, file.mark);
               });
    });
}

}  // namespace

void followProject(std::vector<Track>& rows, const SongPlaces& then, const SongPlaces& today) {
    const MovedFolder project{then.project, today.project};
    const bool hasTravelled = hasMusic(project, rows);
    std::vector<MovedFolder> moved;
    for (const MovedFolder& folder :
         {project, {then.music, today.music}, {then.home, today.home}}) {
        const MovedFolder whole = withAllAround(folder);
        // As long as the old one is there, the other may be its backup.
        if (!isAnythingAt(folder.then) && hasMusic(whole, rows)) moved.push_back(whole);
    }
    const auto placeToday = [&](const std::u16string& path) {
        if (path.empty()) return path;
        const std::u16string beside = hasTravelled ? project.placeOf(path) : u"";
        if (!beside.empty() && isAnythingAt(beside)) return beside;
        if (isAnythingAt(path)) return path;
        for (const MovedFolder& folder : moved) {
            const std::u16string place = folder.placeOf(path);
            if (!place.empty() && isAnythingAt(place)) return place;
        }
        return path;
    };
    for (Track& row : rows) {
        row.chosenPath = placeToday(row.chosenPath);
        const std::u16string path = placeToday(row.path);
        if (row.chosenPath == path) row.chosenPath.clear();
        // It exists only on the disc, and its songs lie anywhere.
        for (Track::Content& file : row.contents) {
            if (row.path.empty()) file.source = placeToday(file.source);
        }
        if (path == row.path) continue;
        moveTo(path, row);
        // Nobody looks for the folder that it was.
        if (row.isFolder) row.file.mark = markOfFolder(path);
    }
}

}  // namespace tovan::brantor
