#include "engine/disclib/list_news.h"

#include <sys/stat.h>

#include <algorithm>
#include <cerrno>
#include <filesystem>
#include <list>
#include <ranges>

#include "engine/disclib/arrivals.h"
#include "engine/disclib/tree_adder.h"
#include "platform/base/last_error.h"
#include "platform/base/path_text.h"
#include "platform/shell/own_files.h"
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
    /// Nothing for one that is there.
    std::optional<FileErrorType> troubleWith(const FollowedFolder& folder) {
        otherDisk_.reset();
        struct stat status {};
        const bool isThere = stat(folder.source.c_str(), &status) == 0;
        if (!isThere && errno != ENOENT && errno != ENOTDIR) return FET_BusyFile;
        if (isThere && status.st_dev == disk_ && isWithin(folder.source, top_)) return {};
        const FolderState state = stateOfFolder(fromHostPath(folder.source));
        if (state == FolderState::gone) return FET_MissingFile;
        if (state != FolderState::there || !isThere) return FET_DiskNotConnected;
        std::string disk = idOfRemovableDisk(status.st_dev);
        if (disk != folder.disk) {
            otherDisk_ = std::move(disk);
            return FET_DiskNotConnected;
        }
        top_ = folder.source;
        disk_ = status.st_dev;
        return {};
    }

    /// The id of the one that has taken the place of the last one's.
    const std::optional<std::string>& otherDisk() const { return otherDisk_; }

  private:
    std::string top_;
    dev_t disk_ = 0;
    std::optional<std::string> otherDisk_;
};

/// What the folders of a list have lost, each by its path on the disc and its source. What lay
/// below such a one is no loss of its own.
class GoneEntries {
  public:
    void add(const FollowedFolder& folder, const std::set<std::u16string>& names) {
        for (const std::u16string& name : names)
            gone_.emplace(folder.path, folder.source + '/' + toHostName(name));
    }
    bool hold(const FollowedFolder& folder) const {
        if (gone_.empty()) return false;
        std::filesystem::path source = folder.source;
        for (std::u16string above = parentFolder(folder.path); !above.empty();
             above = parentFolder(above), source = source.parent_path())
            if (gone_.contains({above, source.native()})) return true;
        return false;
    }

  private:
    std::set<std::pair<std::u16string, std::string>> gone_;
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

ListNews::ListNews(const std::vector<FollowedFolder>& folders,
                   const std::function<bool()>& isStopped) {
    // Who adds their home does not want each disc image to hold the one before.
    const std::filesystem::path images = discImageFolder();
    const bool leavesOutImages =
        std::ranges::count(folders, images.parent_path().native(), &FollowedFolder::source) > 0;
    const OwnFiles own;
    ChosenFolders chosen;
    GoneEntries gone;
    for (const FollowedFolder& folder : folders) {
        if (isStopped()) return;
        const bool isTold = isInLost(folder.source) || gone.hold(folder);
        if ((folder.source == images && leavesOutImages) || isTold) continue;
        const auto trouble = chosen.troubleWith(folder);
        const auto isMerged = [&] {
            return std::ranges::count(folders, folder.path, &FollowedFolder::path) > 1;
        };
        if (trouble == FET_MissingFile && !folder.hasFiles && isMerged()) {
            moved_.push_back(folder);
            gone.add(folder, folder.known);
            continue;
        }
        const auto names = trouble ? std::nullopt : namesIn(folder.source);
        if (chosen.otherDisk()) onOtherDisks_[folder.source] = *chosen.otherDisk();
        if (!names) {
            const std::u16string source = fromHostPath(folder.source);
            lost_[folder.source] = {trouble.value_or(FET_BusyFile),
                                    folder.path,
                                    {.name = fileName(source), .source = source, .folder = true}};
            continue;
        }
        News news{folder};
        for (const std::u16string& name : without(without(*names, folder.known), folder.takenOut)) {
            const std::string path = folder.source + '/' + toHostName(name);
            if (own.isLeftOut(path, folder.source)) continue;
            TreeRecord found(path, TopLink::kept, isStopped);
            if (isStopped()) return;
            const bool hasPassed = found.top().error == ERROR_FILE_NOT_FOUND;
            if (!hasPassed) news.newcomers.push_back(std::move(found));
        }
        news.gone = without(folder.known, *names);
        // One that has nothing left of all that it had may be another: its user is asked.
        if (news.gone != folder.known) gone.add(folder, news.gone);
        if (!news.newcomers.empty() || !news.gone.empty()) news_.push_back(std::move(news));
    }
}

void ListNews::lookAt(const std::vector<FileList::KnownFile>& files,
                      const std::function<bool()>& isStopped) {
    for (const FileList::KnownFile& file : files) {
        if (isStopped()) return;
        if (isInLost(file.entry.source)) continue;
        if (const auto change = FileList::changeOf(file)) changes_.push_back(*change);
    }
}

std::vector<FileProblem> ListNews::lost() const {
    std::vector<FileProblem> folders;
    std::ranges::copy(lost_ | std::views::values, std::back_inserter(folders));
    return folders;
}

bool ListNews::isInLost(std::string_view path) const {
    return std::ranges::any_of(lost_ | std::views::keys,
                               [&](const std::string& folder) { return isWithin(path, folder); });
}

bool ListNews::acceptDisks(FileList& files,
                           const std::function<bool(const std::u16string& folder)>& mayUse) const {
    bool isAny = false;
    for (const auto& [folder, disk] : onOtherDisks_) {
        if (!mayUse(fromHostPath(folder))) continue;
        files.followOnDisk(folder, disk);
        isAny = true;
    }
    return isAny;
}

void ListNews::applyTo(FileList& files) const {
    for (const FollowedFolder& folder : moved_) files.unfollow(folder);
    const std::string images = discImageFolder();
    // As projects of their own they come beside other files of the same name, and a loaded disc
    // does not get again what it has.
    std::list<FileList> found;
    Arrivals arrived;
    for (const auto& [folder, newcomers, gone] : news_) {
        if (newcomers.empty()) continue;
        FileList& own = found.emplace_back();
        TreeAdder adder(own, TreeAdder::For::computers,
                        [](const auto&...) { return std::nullopt; });
        for (const TreeRecord& each : newcomers)
            adder.add(each, joinPath(folder.path, fromHostName(each.top().name())));
        for (const FollowedFolder& each : own.followedFolders())
            if (each.source == images) own.remove(each.path);
        arrived.add(own);
    }
    files.noteReplaced(changes_, arrived);
    files.renew(changes_);
    for (const News& each : news_) files.dropGone(each.folder, each.gone, arrived);
    arrived.settleFolders();
    for (const FileList& each : found) files.merge(each);
}

}  // namespace tovan::engine
