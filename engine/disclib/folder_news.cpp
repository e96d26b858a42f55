#include "engine/disclib/folder_news.h"

#include <algorithm>
#include <filesystem>

#include "engine/disclib/tree_adder.h"
#include "platform/base/path_text.h"
#include "platform/system/host_folders.h"
#include "platform/system/paths.h"
#include "platform/system/unfinished_copies.h"

namespace tovan::engine {
namespace {

/// Nothing of a folder that cannot be listed to its end. The check of the files that it had tells
/// why they cannot be read.
std::set<std::string> namesIn(const std::string& folder) {
    std::set<std::string> names;
    std::error_code failed;
    std::filesystem::directory_iterator entry(folder, failed);
    for (; !failed && entry != std::filesystem::directory_iterator(); entry.increment(failed))
        names.insert(entry->path().filename());
    return failed ? std::set<std::string>() : names;
}

/// Who adds their home does not want each disc image to hold the one before.
bool holdsOwnImages(const std::string& folder,
                    const std::vector<FileList::FollowedFolder>& folders) {
    const std::string images = discImageFolder();
    const std::u16string above = parentFolder(fromHostPath(images));
    return folder == images &&
           std::ranges::count(folders, above, &FileList::FollowedFolder::source) > 0;
}

}  // namespace

FolderNews::FolderNews(const std::vector<FileList::FollowedFolder>& folders,
                       const std::function<bool()>& isStopped) {
    for (const auto& [path, source, known] : folders) {
        const std::string folder = toHostPath(source);
        if (holdsOwnImages(folder, folders)) continue;
        for (const std::string& name : namesIn(folder)) {
            if (isStopped()) return;
            const std::u16string ownName = fromHostName(name);
            // Another task gives an unfinished copy its name once it is whole.
            if (!known.contains(ownName) && !isUnfinishedCopy(name))
                newcomers_.push_back(
                    {joinPath(path, ownName), {folder + '/' + name, TopLink::kept, isStopped}});
        }
    }
}

void FolderNews::addTo(FileList& files) const {
    if (newcomers_.empty()) return;
    // As a project of its own it comes beside other files of the same name, and a loaded disc does
    // not get again what it has.
    FileList found;
    TreeAdder adder(found, TreeAdder::For::computers, [](const auto&...) { return std::nullopt; });
    for (const auto& [path, source] : newcomers_) adder.add(source, path);
    files.merge(found);
}

}  // namespace tovan::engine
