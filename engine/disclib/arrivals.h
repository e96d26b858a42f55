#pragma once

#include <map>
#include <set>
#include <string>
#include <vector>

#include "engine/disclib/file_list.h"

namespace tovan::engine {

/// What has come into the folders of a list since the last look, in lists of its own. A file or
/// folder that was only moved or renamed is among that. It stays the same part of the project, so
/// whatever is known of it goes on there.
class Arrivals {
  public:
    explicit Arrivals(const Belongings& known) : known_(known) {}
    void add(FileList& found);

    bool hold(const FileList::KnownFile& file) const {
        return !file.entry.folder && find(file) != files_.end();
    }
    /// A file has left its place. False when it is not among these.
    bool takeOver(const FileList::KnownFile& file, const FileHistory& history);
    /// A folder has, after what it held.
    void takeOver(const FileList::FollowedFolder& folder);
    /// Once all that has gone is known: folders have the names that their user has given them, and
    /// lack what was taken out.
    void settleFolders();

  private:
    struct Arrived {
        FileList* list;
        FileList::KnownFile file;
    };
    using Files = std::multimap<std::u16string, Arrived>;
    /// The very file, or else one that looks the same and is no other that the list has.
    Files::const_iterator find(const FileList::KnownFile& file) const;
    void noteFolders(std::u16string before, std::u16string now);
    void settle(FileList& list, const std::u16string& path,
                const FileList::FollowedFolder& before) const;
    bool isTakenOver(FileList& list, const std::u16string& path) const;

    const Belongings& known_;
    std::vector<FileList*> lists_;
    /// Those that nobody has taken for an earlier one, by their versions.
    Files files_;
    std::map<std::uint64_t, Files::const_iterator> byIdentity_;
    /// Where the others are in their lists.
    std::set<std::pair<FileList*, std::u16string>> takenOver_;
    /// Folders that have files of another under the same names, by the path of that one.
    std::map<std::u16string, std::u16string> folders_;
    std::vector<FileList::FollowedFolder> gone_;
};

}  // namespace tovan::engine
