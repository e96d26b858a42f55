#include "engine/disclib/folder_news.h"

#include <sys/stat.h>

#include <algorithm>
#include <filesystem>

#include "engine/disclib/tree_adder.h"
#include "platform/base/last_error.h"
#include "platform/base/path_text.h"
#include "platform/system/chosen_folders.h"
#include "platform/system/host_folders.h"
#include "platform/system/mounts.h"
#include "platform/system/paths.h"
#include "platform/system/unfinished_copies.h"

namespace tovan::engine {
namespace {

using FollowedFolder = FileList::FollowedFolder;

/// Tells the folders that were chosen from what else is at their paths by now: another disk, or the
/// empty place of one that is out. Below such a folder are its own, up to the next disk.
class ChosenFolders {
  public:
    bool has(const FollowedFolder& folder) {
        struct stat status {};
        if (stat(folder.source.c_str(), &status) != 0) return false;
        if (status.st_dev == disk_ && isWithin(folder.source, top_)) return true;
        const bool isIt = idOfRemovableDisk(status.st_dev) == folder.disk &&
                          stateOfFolder(fromHostPath(folder.source)) == FolderState::there;
        if (!isIt) return false;
        top_ = folder.source;
        disk_ = status.st_dev;
        return true;
    }

  private:
    std::string top_;
    dev_t disk_ = 0;
};

/// Nothing of a folder that cannot be listed to its end.
std::optional<std::set<std::u16string>> namesIn(const std::string& folder) {
    std::set<std::u16string> names;
    std::error_code failed;
    std::filesystem::directory_iterator entry(folder, failed);
    for (; !failed && entry != std::filesystem::directory_iterator(); entry.increment(failed)) {
        const std::string name = entry->path().filename();
        // Another task gives an unfinished copy its name once it is whole.
        if (!isUnfinishedCopy(name)) names.insert(fromHostName(name));
    }
    return failed ? std::nullopt : std::optional(names);
}

std::set<std::u16string> without(const std::set<std::u16string>& names,
                                 const std::set<std::u16string>& others) {
    std::set<std::u16string> rest;
    std::ranges::set_difference(names, others, std::inserter(rest, rest.end()));
    return rest;
}

}  // namespace

FolderNews::FolderNews(const std::vector<FollowedFolder>& folders,
                       const std::function<bool()>& isStopped) {
    // Who adds their home does not want each disc image to hold the one before.
    const std::filesystem::path images = discImageFolder();
    const bool leavesOutImages =
        std::ranges::count(folders, images.parent_path().native(), &FollowedFolder::source) > 0;
    ChosenFolders chosen;
    for (const FollowedFolder& folder : folders) {
        if (isStopped()) return;
        if ((folder.source == images && leavesOutImages) || !chosen.has(folder)) continue;
        const auto names = namesIn(folder.source);
        if (!names) continue;
        News news{folder};
        for (const std::u16string& name : without(without(*names, folder.known), folder.takenOut)) {
            TreeRecord found(folder.source + '/' + toHostName(name), TopLink::kept, isStopped);
            if (isStopped()) return;
            const bool hasPassed = found.top().error == ERROR_FILE_NOT_FOUND;
            if (!hasPassed) news.newcomers.push_back(std::move(found));
        }
        news.gone = without(folder.known, *names);
        // One that has nothing left of all that it had may be another: its user is asked.
        if (news.gone.size() == folder.known.size()) news.gone.clear();
        if (!news.newcomers.empty() || !news.gone.empty()) news_.push_back(std::move(news));
    }
}

void FolderNews::applyTo(FileList& files) const {
    const std::string images = discImageFolder();
    for (const auto& [folder, newcomers, gone] : news_) {
        files.dropGone(folder, gone);
        if (newcomers.empty()) continue;
        // As a project of its own it comes beside other files of the same name, and a loaded disc
        // does not get again what it has.
        FileList found;
        TreeAdder adder(found, TreeAdder::For::computers,
                        [](const auto&...) { return std::nullopt; });
        for (const TreeRecord& each : newcomers)
            adder.add(each, joinPath(folder.path, fromHostName(each.top().name())));
        for (const FollowedFolder& each : found.followedFolders())
            if (each.source == images) found.remove(each.path);
        files.merge(found);
    }
}

}  // namespace tovan::engine
