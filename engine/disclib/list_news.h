#pragma once

#include <functional>
#include <map>
#include <vector>

#include "engine/disclib/file_list.h"
#include "platform/system/paths.h"
#include "platform/system/tree_record.h"

namespace tovan::engine {

/// One look at the originals of a list: which were written to, what has come into the folders that
/// it follows, what has gone from them, and which of these folders are not there at all. It is made
/// in the background and knows no list: whoever owns that takes the news if somebody still wants
/// them. All that is counted, told and recorded of the list goes by the last look.
class ListNews {
  public:
    // These take as long as the disks do.

    ListNews(const std::vector<FileList::FollowedFolder>& folders,
             const std::function<bool()>& isStopped);
    void lookAt(const std::vector<FileList::KnownFile>& files,
                const std::function<bool()>& isStopped);

    /// What is new comes beside what has a name there already. What could not be looked at stays as
    /// it was known.
    void applyTo(FileList& files) const;
    /// The folders that are not there, that lie on another disk by now, or that cannot be listed;
    /// none that lies below such a one.
    std::vector<FileProblem> lost() const;
    bool isInLost(std::u16string_view source) const {
        return !lost_.empty() && isInLost(std::string_view(toHostPath(source)));
    }
    /// For a path of the host.
    bool isInLost(std::string_view path) const;

    /// Has the list follow those on another disk that `mayUse` agrees to. Then it takes another
    /// look to know what they hold; false when there are none.
    bool acceptDisks(FileList& files,
                     const std::function<bool(const std::u16string& folder)>& mayUse) const;

  private:
    struct News {
        FileList::FollowedFolder folder;
        std::vector<TreeRecord> newcomers;
        std::set<std::u16string> gone;
    };
    std::vector<News> news_;
    /// They were moved, and then merged from their new places.
    std::vector<FileList::FollowedFolder> moved_;
    std::vector<FileList::Change> changes_;
    /// By their paths on the host.
    std::map<std::string, FileProblem, std::less<>> lost_;
    /// Those of them that lie on another disk by now, with its id.
    std::map<std::string, std::string> onOtherDisks_;
};

}  // namespace tovan::engine
