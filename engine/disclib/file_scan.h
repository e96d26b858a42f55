#pragma once

#include <atomic>
#include <deque>
#include <optional>
#include <string>
#include <unordered_map>
#include <vector>

#include "platform/shell/own_files.h"
#include "platform/system/disk_look.h"
#include "platform/system/tree_walk.h"

namespace tovan::engine {

/// Scans folders for the files of some categories. It changes nothing, so it can run on any
/// thread while others ask how far it is.
class FileScan final : private TreeVisitor {
  public:
    struct Category {
        std::u16string name;
        /// ".jpg"; ".*" takes every file.
        std::vector<std::u16string> extensions;
        /// Only files in these folders are taken, if there are any; never those in the others,
        /// among which a single file may stand too.
        std::vector<std::u16string> includedFolders;
        std::vector<std::u16string> excludedFolders;
    };
    /// A bit for each.
    using Categories = std::uint64_t;
    static constexpr std::size_t kMostCategories = 64;

    /// What is wanted and no folder that could be listed.
    struct File {
        /// An index of folders().
        std::uint32_t folder = 0;
        TreeEntry::Kind kind{};
        /// The host's.
        std::string name;
        std::uint64_t size = 0;
        FILETIME lastWrite = 0;
        /// As TreeEntry has it.
        std::uint64_t identity = 0;
        Categories categories = 0;
        /// Why it is unreadable.
        DWORD error = 0;
    };
    struct Folder {
        TreeEntry entry;
        /// An index of folders(); none for one that was searched.
        std::optional<std::uint32_t> parent;
        /// Those whose files may lie in it.
        Categories categories = 0;
    };

    /// Files count that were written at this local time or later; 0 for all.
    FileScan(std::vector<Category> categories, FILETIME since);

    /// A folder that lies in another of them is searched once.
    void search(const std::vector<std::u16string>& folders);
    void cancel() { cancelled_ = true; }

    // While it searches.
    std::uint32_t filesFound() const { return filesFound_; }
    std::uint64_t bytesFound() const { return bytesFound_; }
    int percent() const { return static_cast<int>(part_ * 100 + 0.5); }
    bool isCancelled() const override { return cancelled_; }
    /// The disk or folder for which it stands still; mostly empty.
    std::u16string awaited() const { return looks_.slowest(); }

    // Afterwards: folders by their names, each followed by what is in it.
    const std::vector<Folder>& folders() const { return folders_; }
    const std::deque<File>& files() const { return files_; }
    /// Folders that were to be searched and cannot be.
    const std::vector<TreeEntry>& refused() const { return refused_; }
    const std::vector<Category>& categories() const { return categories_; }
    /// Those with files that do not count for their age.
    Categories withOlderFiles() const { return withOlderFiles_; }
    /// Whether one of these takes every file.
    bool takesEverything(Categories categories) const { return unlimited_ & categories && !since_; }

  private:
    struct Rule {
        std::vector<std::string> included;
        std::vector<std::string> excluded;

        bool allows(std::string_view folder) const;
        /// Whether it allows the folder or one below it.
        bool reaches(std::string_view folder) const;
    };

    bool enter(const TreeEntry& folder) override;
    void leave() override { levels_.pop_back(); }
    void meet(const TreeEntry& entry) override;
    bool wantsFile(const TreeEntry& folder, std::string_view name) const override;
    bool wantsFolder(const TreeEntry& above, std::string_view name) const override;
    bool mayReadAhead(const TreeEntry& folder) const override;
    void advance(double share) override;

    Categories where(bool (Rule::*holds)(std::string_view) const, std::string_view folder) const;
    bool isSearchedAlready(const TreeEntry& folder) const;
    bool hidesFiles(const TreeEntry& link) const;
    void take(const TreeEntry& entry, TreeEntry::Kind kind, Categories categories);
    Categories categoriesOf(std::string_view name) const;
    bool isNewEnough(FILETIME lastWrite) const;

    const std::vector<Category> categories_;
    const FILETIME since_;
    std::vector<Rule> rules_;
    /// In no category, unless they are searched for themselves.
    const OwnFiles own_;
    std::unordered_map<std::u16string, Categories> byExtension_;
    /// Of those that take every file.
    Categories unlimited_ = 0;

    std::vector<Folder> folders_;
    std::deque<File> files_;
    std::vector<TreeEntry> refused_;
    Categories withOlderFiles_ = 0;
    /// The folders that are searched, without links in their paths.
    std::vector<std::string> tops_;
    /// Those of them that have been.
    std::vector<FileId> searched_;
    /// The one that the walk is in.
    std::string top_;
    /// The folders from there on.
    std::vector<std::uint32_t> levels_;

    const DiskLooks looks_;
    std::atomic<std::uint32_t> filesFound_ = 0;
    std::atomic<std::uint64_t> bytesFound_ = 0;
    std::atomic<double> part_ = 0;
    std::atomic<bool> cancelled_ = false;
};

}  // namespace tovan::engine
