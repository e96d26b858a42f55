#pragma once

#include <functional>
#include <map>

#include "engine/disclib/file_list.h"
#include "platform/shell/own_files.h"
#include "platform/system/tree_record.h"

namespace tovan::engine {

/// Adds files, and folders with all that they hold, to a list. What cannot be added keeps nothing
/// else out, and is named in the end.
///
/// An answer holds for its own kind of question: who has agreed to replace files has not agreed to
/// lose a folder. Who merges two folders agrees to all that meets below them, unless one of the two
/// is a file there. A folder that is added once more from the same source is joined without a
/// question, also about those of its files that are there already. What its user has taken out of
/// it stays out, and is named. All folders are joined when nobody answers.
class TreeAdder final : private TreeVisitor {
  public:
    /// On a data disc links stay links, and a folder goes on following the one that it was added
    /// from. Players know no links, and who makes discs for them decides what a folder holds.
    enum class For { computers, players };
    /// A name is taken: by what, where, and which source wants it. None is for who does not answer.
    using Answer = std::optional<ReplaceResultType>;
    using AskToReplace =
        std::function<Answer(const recorder::CatalogEntry& existing,
                             const std::u16string& mediaPath, const std::u16string& source)>;

    TreeAdder(FileList& files, For readers, AskToReplace ask)
        : files_(files), readers_(readers), ask_(std::move(ask)) {}

    /// Nothing is added any more once an answer was to cancel.
    void add(const TreeRecord& source, std::u16string mediaPath);
    /// By the paths of the host. Nothing in such a folder is added either.
    void passOver(std::set<std::string> entries) { passedOver_ = std::move(entries); }
    /// Has the list remember something that cannot be added, and names it.
    void leaveOut(std::u16string_view path, const std::string& source, FileErrorType reason);
    /// What was chosen, or met something of another kind below it, and is not in the list, although
    /// its user did not want to keep it out.
    const std::vector<IFileSourcesQv::NotAdded>& notAdded() const { return notAdded_; }

  private:
    bool enter(const TreeEntry& entry) override;
    void leave() override { folders_.pop_back(); }
    void meet(const TreeEntry& entry) override;
    bool isCancelled() const override { return isCancelled_; }

    struct Folder {
        std::u16string path;
        /// Its user wants what is new in the place of what is there.
        bool isMerged = false;
        /// What the list has from there, if it follows it already.
        std::optional<std::set<std::u16string>> known{};
        /// It only has the name of the one that the list has from there.
        bool isAnother = false;
    };

    std::u16string pathOf(const TreeEntry& entry) const;
    bool isPassedOver(const TreeEntry& entry);
    /// Whether something in a folder that is added once more is no part of that.
    bool staysOut(const std::u16string& path, const TreeEntry& entry);
    const std::string& diskOf(const TreeEntry& entry);
    bool isMerging() const { return !folders_.empty() && folders_.back().isMerged; }
    /// Names what was chosen and the list refuses.
    recorder::Result noted(recorder::Result result, const std::u16string& path,
                           const TreeEntry& entry);
    Answer ask(const recorder::CatalogEntry& existing, const std::u16string& path,
               const TreeEntry& entry);
    bool joins(const recorder::CatalogEntry& existing, Folder& folder, const TreeEntry& entry);
    bool replaces(const recorder::CatalogEntry& existing, const std::u16string& path,
                  const TreeEntry& entry);

    FileList& files_;
    const For readers_;
    const AskToReplace ask_;
    bool replacesAll_ = false;
    bool mergesAll_ = false;
    bool isCancelled_ = false;
    std::vector<IFileSourcesQv::NotAdded> notAdded_;
    /// On the disc: the place of the source, and the folders that the walk is in.
    std::u16string top_;
    /// Its path on the host. What the suite keeps for itself below it stays there.
    std::string asked_;
    const OwnFiles own_;
    std::set<std::string> passedOver_;
    std::vector<Folder> folders_;
    /// The ids of the disks that it has met, by their numbers.
    std::map<std::uint64_t, std::string> disks_;
};

}  // namespace tovan::engine
