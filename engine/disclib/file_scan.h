#pragma once

#include <atomic>
#include <set>
#include <string>
#include <unordered_map>
#include <vector>

#include "platform/base/time.h"

namespace tovan::engine {

/// Scans folders for the files of some categories. It changes nothing, so it can run on any
/// thread while others ask how far it is.
class FileScan {
  public:
    struct Category {
        std::u16string name;
        /// ".jpg"; ".*" takes every file.
        std::vector<std::u16string> extensions;
        /// Only files in these folders are taken, if there are any; never those in the others.
        std::vector<std::u16string> includedFolders;
        std::vector<std::u16string> excludedFolders;
    };
    /// A bit for each.
    using Categories = std::uint64_t;
    static constexpr std::size_t kMostCategories = 64;

    struct File {
        /// An index of folders().
        std::uint32_t folder = 0;
        /// The host's.
        std::string name;
        std::uint64_t size = 0;
        FILETIME lastWrite = 0;
        Categories categories = 0;
    };
    struct Folder {
        /// Of the host.
        std::string path;
        /// Where it was found: "a\b" in the folder that was searched.
        std::u16string relativePath;
        FILETIME lastWrite = 0;
        bool isReadable = true;
    };

    /// Files count that were written at this local time or later; 0 for all.
    FileScan(std::vector<Category> categories, FILETIME since);

    /// Every folder is searched once, however many links lead to it.
    void search(std::u16string_view folder);
    void cancel() { cancelled_ = true; }

    // While it searches.
    std::uint32_t filesFound() const { return filesFound_; }
    std::uint64_t bytesFound() const { return bytesFound_; }
    int percent() const { return static_cast<int>(part_ * 100 + 0.5); }
    bool isCancelled() const { return cancelled_; }

    // Afterwards: folders by their names, each followed by what is in it.
    const std::vector<Folder>& folders() const { return folders_; }
    const std::vector<File>& files() const { return files_; }
    const std::vector<Category>& categories() const { return categories_; }
    /// Whether no file was left out.
    bool takesEverything() const { return unlimited_ && !since_; }

  private:
    struct Rule {
        std::vector<std::string> included;
        std::vector<std::string> excluded;

        bool allows(std::string_view folder) const;
    };
    struct Subfolder {
        std::string path;
        std::u16string relativePath;
    };

    void enter(const Subfolder& folder, double share);
    void take(int folder, const char* name, Categories categories);
    Categories categoriesOf(std::string_view name) const;
    bool isNewEnough(FILETIME lastWrite) const;

    const std::vector<Category> categories_;
    const FILETIME since_;
    std::vector<Rule> rules_;
    std::unordered_map<std::u16string, Categories> byExtension_;
    /// Of those that take every file.
    Categories unlimited_ = 0;
    bool anyIncluded_ = false;

    std::vector<Folder> folders_;
    std::vector<File> files_;
    std::set<std::pair<std::uint64_t, std::uint64_t>> entered_;
    std::vector<Subfolder> links_;

    std::atomic<std::uint32_t> filesFound_ = 0;
    std::atomic<std::uint64_t> bytesFound_ = 0;
    std::atomic<double> part_ = 0;
    std::atomic<bool> cancelled_ = false;
};

}  // namespace tovan::engine
