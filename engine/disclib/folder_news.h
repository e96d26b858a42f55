#pragma once

#include <functional>
#include <vector>

#include "engine/disclib/file_list.h"
#include "platform/system/tree_record.h"

namespace tovan::engine {

/// What has come into the folders that those of a list follow.
class FolderNews {
  public:
    /// Takes as long as the disks do.
    FolderNews(const std::vector<FileList::FollowedFolder>& folders,
               const std::function<bool()>& isStopped);
    /// Beside what has a name there already.
    void addTo(FileList& files) const;

  private:
    struct Newcomer {
        std::u16string path;
        TreeRecord source;
    };
    std::vector<Newcomer> newcomers_;
};

}  // namespace tovan::engine
