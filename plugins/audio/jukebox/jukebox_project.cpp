#include "plugins/audio/jukebox/jukebox_project.h"

#include <algorithm>
#include <map>

#include "platform/base/path_text.h"
#include "platform/system/folders.h"

namespace tovan::brantor {

AudioProjectFile writeJukebox(std::span<const Track::Content> everything) {
    AudioProjectFile file{AudioProjectFile::Signature::jukebox};
    for (const Track::Content& entry : everything) {
        // Inside a row, no source is what tells a folder, also when that has gone.
        const bool isRow = entry.place.rfind(u'\\') == 0;
        file.AddEntry(entry.isFolder && !isRow ? u"" : entry.source, entry.place, entry.mark);
    }
    return file;
}

void addChoices(std::span<const Track> rows, AudioProjectFile& project) {
    auto entry = project.entries.begin();
    for (const Track& row : rows) {
        entry = std::ranges::find(entry, project.entries.end(), u'\\' + row.name,
                                  &AudioProjectFile::Entry::second);
        if (entry == project.entries.end()) return;
        entry->chosenPath = row.chosenPath;
        entry->offeredPath = row.offeredPath();
        entry->leftOut = row.leftOut;
        ++entry;
    }
}

std::vector<Track> readJukebox(const AudioProjectFile& file) {
    std::vector<Track> rows;
    std::map<std::u16string, std::size_t> rowNamed;
    for (const auto& [source, mediaPath, mark, chosenPath, offeredPath, leftOut, typed, tags] :
         file.entries) {
        std::u16string place = mediaPath.substr(mediaPath.starts_with(u'\\'));
        if (place.empty()) place = fileName(source);
        if (place.empty()) continue;
        const bool isFolder = source.empty() || mark.isOfFolder() ||
                              GetFileAttributes(source).value_or(0) & FILE_ATTRIBUTE_DIRECTORY;
        const std::size_t separator = place.find(u'\\');
        const std::u16string name = place.substr(0, separator);
        if (separator == place.npos) {
            rowNamed[name] = rows.size();
            rows.push_back({.path = source,
                            .isFolder = isFolder,
                            .file = {.mark = mark},
                            .chosenPath = chosenPath,
                            .followed = {offeredPath},
                            .name = name,
                            .leftOut = leftOut});
            continue;
        }
        const auto [known, isNew] = rowNamed.emplace(name, rows.size());
        if (isNew) rows.push_back({.name = name});
        Track& folder = rows[known->second];
        folder.isFolder = true;
        folder.contents.push_back({.place = place.substr(separator + 1),
                                   .source = source,
                                   .isFolder = isFolder,
                                   .mark = mark});
    }
    return rows;
}

}  // namespace tovan::brantor
