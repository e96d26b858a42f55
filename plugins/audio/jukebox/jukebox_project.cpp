#include "plugins/audio/jukebox/jukebox_project.h"

#include <map>

#include "platform/base/path_text.h"
#include "platform/system/folders.h"
#include "platform/system/paths.h"
#include "platform/system/silent_disks.h"

namespace tovan::brantor {
namespace {

/// Older projects don't tell. On a disk that keeps silent, it passes for a file until that answers.
bool isFolderAt(const std::u16string& path) {
    return silentDiskOf(toHostPath(path)).empty() &&
           GetFileAttributes(path).value_or(0) & FILE_ATTRIBUTE_DIRECTORY;
}

}  // namespace

AudioProjectFile writeJukebox(std::span<const Track> rows) {
    AudioProjectFile file{AudioProjectFile::Signature::jukebox};
    for (const Track& row : rows) {
        const std::u16string place = u'\\' + row.name;
        file.entries.push_back({.first = row.path,
                                .second = place,
                                .mark = row.added.mark ? row.added.mark : row.file.mark,
                                .chosenPath = row.chosenPath,
                                .offeredPath = row.offeredPath(),
                                .leftOut = row.leftOut,
                                .isMoved = row.isMoved,
                                .isLost = row.added.isLost});
        for (const auto* entries : {&row.contents, &row.missing}) {
            for (const Track::Content& entry : *entries) {
                // No source is what tells a folder, also when that has gone.
                file.AddEntry(entry.isFolder ? u"" : entry.source, joinPath(place, entry.place),
                              entry.mark);
            }
        }
    }
    return file;
}

std::vector<Track> readJukebox(const AudioProjectFile& file) {
    std::vector<Track> rows;
    std::map<std::u16string, std::size_t> rowNamed;
    for (const AudioProjectFile::Entry& entry : file.entries) {
        const std::u16string& source = entry.first;
        std::u16string place = entry.second.substr(entry.second.starts_with(u'\\'));
        if (place.empty()) place = fileName(source);
        if (place.empty()) continue;
        const bool isFolder =
            source.empty() || (entry.mark ? entry.mark.isOfFolder() : isFolderAt(source));
        const std::size_t separator = place.find(u'\\');
        const std::u16string name = place.substr(0, separator);
        if (separator == place.npos) {
            rowNamed[name] = rows.size();
            rows.push_back({.path = source,
                            .isFolder = isFolder,
                            .file = {.mark = entry.mark},
                            .chosenPath = entry.chosenPath,
                            .followed = {entry.offeredPath},
                            .isMoved = entry.isMoved,
                            .name = name,
                            .added = {.isLost = entry.isLost},
                            .leftOut = entry.leftOut});
            continue;
        }
        const auto [known, isNew] = rowNamed.emplace(name, rows.size());
        if (isNew) rows.push_back({.name = name});
        Track& folder = rows[known->second];
        folder.isFolder = true;
        folder.contents.push_back({.place = place.substr(separator + 1),
                                   .source = source,
                                   .isFolder = isFolder,
                                   .mark = entry.mark});
    }
    return rows;
}

}  // namespace tovan::brantor
