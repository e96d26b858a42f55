#pragma once

#include <functional>
#include <map>
#include <vector>

#include "engine/disclib/file_list.h"
#include "engine/disclib/folder_places.h"
#include "engine/disclib/path_notes.h"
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

    ListNews(const FileList::Originals& known, const std::function<bool()>& isStopped);
    void lookAt(const std::vector<FileList::KnownFile>& files,
                const std::function<bool()>& isStopped);

    /// What is new comes beside what has a name there already. What could not be looked at stays as
    /// it was known.
    void applyTo(FileList& files) const;
    /// What a list that has taken the news cannot have: the folders that are not there, that lie on
    /// another disk by now, or that cannot be listed; what has gone from the others; what has given
    /// its place to something that was taken out; and what is held back. Each stands for all that
    /// lay in it.
    std::vector<FileProblem> lost(const FileList& files) const;
    /// The files at which it has looked, and that cannot be had.
    const std::set<std::u16string>& lacking() const { return lacking_; }

    using MayUse = IFileSourcesQv::MayUse;
    /// Has the list follow the folders that only have another name, and those in the places of
    /// others that `mayUse` agrees to. Then it takes another look to know what they hold; false
    /// when there are none.
    bool followFolders(FileList& files, const MayUse& mayUse = {}) const;

  private:
    TreeEntry lookAt(const std::u16string& source) const;
    bool isInLost(std::string_view path) const { return isInAny(lost_, path); }
    /// Where something that was taken out has got the place of what the list has there.
    bool isReplaced(const std::string& source) const;
    void findReplaced(const FileList::Originals& known, const std::function<bool()>& isStopped);
    /// What becomes of something in a followed folder that the list does not have from there.
    enum class Fate {
        comes,
        /// Its user has taken it out, and it is where it was.
        staysOut,
        /// It may have been taken out, but is elsewhere by now: no disc gets it, and that is told.
        heldBack,
        /// The same of a folder. It is still that one if it holds anything of it, or nothing new.
        decidedByContent,
    };
    /// Where such a thing lies.
    struct Surroundings {
        FileList::FollowedFolder folder;
        enum Kind {
            /// The list has it, and knows what was taken out of it.
            followed,
            /// It is new itself,
            arrived,
            /// or may have been taken out.
            doubtful,
        } kind = followed;
    };
    Fate decide(const TreeEntry& found, const Surroundings& around);
    Fate fateOf(const TreeEntry& entry, const Surroundings& around);
    void holdBack(const FileList::FollowedFolder& entry, FileErrorType reason, TakenOut all);
    /// What has come into a folder since that was taken out.
    TakenOut newsIn(const TreeEntry& folder) const;
    /// Whether a new file has the content of one that was taken out, whatever its date is.
    bool isCopyOfTakenOut(const TreeEntry& file);
    class Newcomer;
    class NewsOfTakenOut;
    class TakenOutFiles;
    std::vector<std::u16string> swapped() const;

    struct News {
        FileList::FollowedFolder folder;
        std::vector<TreeRecord> newcomers;
        std::set<std::u16string> gone;
    };
    Belongings known_;
    std::function<bool()> isStopped_;
    /// Where something was taken out of a followed folder, on the host.
    std::vector<std::string> takenOutFrom_;
    /// The files that were taken out and are still there, by their sizes. They are looked for once
    /// there is something to compare them with.
    std::optional<std::multimap<std::uint64_t, std::string>> takenOutFiles_;
    std::vector<News> news_;
    /// By the paths of the host: what was taken out and lies in a followed folder.
    std::map<std::string, std::uint64_t> takenOut_;
    /// By the paths of the host as well: what its user has to hear of.
    struct HeldBack {
        FileProblem problem;
        Choices::Held what;
    };
    std::map<std::string, HeldBack> heldBack_;
    std::set<std::string> projectFiles_;
    /// They were moved, and then merged from their new places.
    std::vector<FileList::FollowedFolder> moved_;
    std::vector<FileList::Change> changes_;
    Choices::Identities identities_;
    std::vector<FileList::KnownFile> missing_;
    std::set<std::u16string> lacking_;
    /// The files that were there before, where another now looks the same.
    Choices::Identities before_;
    /// All that lies in the folders or at the places of files.
    std::set<std::uint64_t> seen_;
    /// By their paths on the host.
    std::map<std::string, FileProblem, std::less<>> lost_;
    /// What lies in the places of those.
    std::map<std::string, OtherFolder> others_;
    /// What is taken for the folders themselves.
    std::map<std::string, OtherFolder> copies_;
    /// Those of the lost ones that are beside their places.
    std::map<std::string, TreeEntry> renamed_;
};

}  // namespace tovan::engine
