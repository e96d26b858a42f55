#pragma once

#include <functional>
#include <optional>
#include <span>

#include "launcher/dialogs/open_save/file_filter.h"
#include "launcher/dialogs/open_save/folder_listing.h"

namespace tovan::launcher {

/// The open, save and folder dialog without its window: where it is, what it lists there, and what
/// a selection or a typed name comes to.
class FileChooser {
  public:
    enum class Purpose { open, save, folder };
    struct Rules {
        Purpose purpose = Purpose::open;
        bool several = false;
        /// Folders can be chosen along with files.
        bool foldersToo = false;
        /// Nothing but a selection of files will do.
        bool selectedFilesOnly = false;
        bool mustExist = true;
    };
    enum class Column { name, size, modified };

    struct Decision {
        enum Kind { nothing, enterFolder, choose, noSuchFile, noSuchFolder } kind = nothing;
        /// What is chosen, entered or missing.
        std::vector<std::u16string> paths;
        /// A file is there that would be saved over.
        bool replaces = false;
    };

    FileChooser(Rules rules, std::vector<FileFilter> filters);

    const Rules& rules() const { return rules_; }

    // Where it is
    const std::u16string& folder() const { return folder_; }
    /// There are no rows until the listing is handed in.
    void enter(std::u16string folder);
    void setListing(FolderListing listing);
    const std::optional<FolderListing>& listing() const { return listing_; }

    // What it shows
    const std::vector<FileFilter>& filters() const { return filters_; }
    int filterIndex() const { return filterIndex_; }
    /// From 0; one that doesn't exist is ignored.
    void selectFilter(int index);
    bool showsHidden() const { return showsHidden_; }
    void showHidden(bool shown);
    /// The same column again turns the order round. Folders always come first.
    void sortBy(Column column);
    Column sortColumn() const { return sortColumn_; }
    bool sortsAscending() const { return ascending_; }
    const std::vector<const FolderItem*>& rows() const { return rows_; }
    /// Whether the item is of a kind that may be chosen or entered.
    bool suits(const FolderItem& item) const;

    // What it comes to
    Decision decide(std::span<const int> selectedRows) const;
    /// For a name, a path as people write it, or several names in quotes. Their disk has to be
    /// asked, so this is for the background, and uses nothing of the chooser.
    std::function<Decision()> decide(std::u16string_view typed) const;
    /// The path of a typed name, which may be relative to folder().
    std::u16string resolve(std::u16string_view typed) const;
    /// The name with the extension of the selected file type, if that has one.
    std::u16string withFilterExtension(std::u16string_view name) const;

  private:
    const FileFilter& filter() const;
    void arrangeRows();
    std::vector<std::u16string> typedPaths(std::u16string_view typed) const;

    Rules rules_;
    std::vector<FileFilter> filters_;
    int filterIndex_ = 0;
    std::u16string folder_;
    std::optional<FolderListing> listing_;
    std::vector<const FolderItem*> rows_;
    bool showsHidden_ = false;
    Column sortColumn_ = Column::name;
    bool ascending_ = true;
};

bool isFolder(std::u16string_view path);

}  // namespace tovan::launcher
