#pragma once

#include <functional>
#include <vector>

#include "engine/disclib/file_list.h"
#include "platform/system/tree_record.h"

namespace tovan::engine {

/// What has come into the folders that those of a list follow, and what has gone from them. It is
/// found in the background and knows no list: whoever owns that lends it the folders, and takes the
/// news if somebody still wants them.
class FolderNews {
  public:
    /// Takes as long as the disks do. Of a folder that is not there, or whose disk is another by
    /// now, there are none.
    FolderNews(const std::vector<FileList::FollowedFolder>& folders,
               const std::function<bool()>& isStopped);
    /// What is new comes beside what has a name there already.
    void applyTo(FileList& files) const;

  private:
    struct News {
        FileList::FollowedFolder folder;
        std::vector<TreeRecord> newcomers;
        std::set<std::u16string> gone;
    };
    std::vector<News> news_;
};

}  // namespace tovan::engine
