/*
 * Turns a folder's listing into sorted rows, and a selection or typed text into a Decision. A
 * change of folder, listing, filter, hidden items or sorting ends in arrangeRows(), which rebuilds
 * rows_ as pointers into listing_; they hold only until that listing is replaced. A selection is
 * decided at once from the rows. Typed text is resolved to paths first, and the function returned
 * for it asks the disk when it is called.
 */
#include "launcher/dialogs/open_save/file_chooser.h"

#include <algorithm>
#include <filesystem>

#include "platform/base/path_text.h"
#include "platform/base/text.h"
#include "platform/system/paths.h"
#include "platform/system/shown_path.h"

namespace tovan::launcher {
namespace {

using Decision = FileChooser::Decision;

// "d:" and "d:\music" pass; "d:music" doesn't, and counts as a name in the folder.
bool beginsWithDrive(std::u16string_view text) {
    return text.size() > 1 && text[1] == u':' && (text.size() == 2 || text[2] == u'\\');
}

/// The Save dialog marks a proposed name without its type, so who types over that with a type gets
/// it twice.
std::u16string withTypeOnce(std::u16string_view path, std::span<const FileFilter> filters) {
    // "data.iso.iso" has the type ".iso" and the stem "data.iso", which ends in it again, so the
    // stem is returned. For "data.iso" the stem is "data", and the path stays.
    const std::u16string type = savedType(path, filters);
    const std::u16string_view stem = path.substr(0, path.size() - type.size());
    return std::u16string(!type.empty() && hasExtension(stem, type) ? stem : path);
}

/// Looks at the disk. `usualType` is for a new file.
Decision decideTyped(std::u16string path, const FileChooser::Rules& rules,
                     std::span<const FileFilter> filters, std::u16string_view usualType) {
    using enum FileChooser::Purpose;
    if (rules.purpose == folder) {
        return {isFolder(path) ? Decision::choose : Decision::noSuchFolder, {path}};
    }
    // A folder's name gets no type, so that it can be entered: "tour" becomes "tour.iso" only if
    // no folder "tour" is there.
    if (rules.purpose == save && !isFolder(path)) {
        path = withTypeOnce(path, filters);
        if (savedType(path, filters).empty()) path += usualType;
    }
    // Asked again because the path may have just got a type, and a folder may bear that name too.
    if (isFolder(path)) return {Decision::enterFolder, {path}};
    if (const std::u16string parent = parentFolder(path); !isFolder(parent)) {
        return {Decision::noSuchFolder, {parent.empty() ? path : parent}};
    }
    const bool exists = GetFileAttributes(path).has_value();
    const bool isMissing = rules.purpose == open && rules.mustExist && !exists;
    return {isMissing ? Decision::noSuchFile : Decision::choose,
            {path},
            rules.purpose == save && exists};
}

}  // namespace

// A path without attributes to read counts as no folder.
bool isFolder(std::u16string_view path) {
    return GetFileAttributes(path).value_or(0) & FILE_ATTRIBUTE_DIRECTORY;
}

FileChooser::FileChooser(Rules rules, std::vector<FileFilter> filters)
    : rules_(rules), filters_(std::move(filters)) {}

// rows_ points into the listing dropped here until arrangeRows() clears it, so nothing may use the
// rows in between.
void FileChooser::enter(std::u16string folder) {
    folder_ = std::move(folder);
    listing_.reset();
    arrangeRows();
}

void FileChooser::setListing(FolderListing listing) {
    listing_ = std::move(listing);
    arrangeRows();
}

// filter() takes filterIndex_ unchecked, so this test is what keeps it in range.
void FileChooser::selectFilter(int index) {
    if (index < 0 || index >= std::ssize(filters_)) return;
    filterIndex_ = index;
    arrangeRows();
}

void FileChooser::showHidden(bool shown) {
    showsHidden_ = shown;
    arrangeRows();
}

// Compares with the old column, so it has to come before sortColumn_ is set. A new column starts
// ascending.
void FileChooser::sortBy(Column column) {
    ascending_ = column != sortColumn_ || !ascending_;
    sortColumn_ = column;
    arrangeRows();
}

// Static, since a reference to it is returned.
const FileFilter& FileChooser::filter() const {
    static const FileFilter any;
    return filters_.empty() ? any : filters_[filterIndex_];
}

bool FileChooser::suits(const FolderItem& item) const {
    if (item.isFolder()) return true;
    return rules_.purpose != Purpose::folder && filter().accepts(item.lowerCaseName);
}

void FileChooser::arrangeRows() {
    rows_.clear();
    if (!listing_) return;
    for (const FolderItem& item : listing_->items) {
        if (suits(item) && (showsHidden_ || !item.isHidden())) rows_.push_back(&item);
    }
    // The listing is in the order of the names.
    if (sortColumn_ == Column::modified)
        std::ranges::stable_sort(rows_, {}, &FolderItem::lastWrite);
    // Stable, so files of one size stay in the order of their names.
    if (sortColumn_ == Column::size) {
        std::ranges::stable_sort(rows_, {},
                                 [](auto* row) { return row->isFolder() ? 0 : row->size; });
    }
    if (!ascending_) std::ranges::reverse(rows_);
    // Comes last, as reversing puts folders behind. By size, descending: folder, 5, 9 turns into
    // 9, 5, folder, and then into folder, 9, 5.
    std::ranges::stable_partition(rows_, &FolderItem::isFolder);
}

Decision FileChooser::decide(std::span<const int> selectedRows) const {
    const bool takesFolders = rules_.foldersToo || rules_.purpose == Purpose::folder;
    // A selected row is there already, so saving to it replaces it without asking the disk.
    Decision decision{Decision::choose, {}, rules_.purpose == Purpose::save};
    for (const int row : selectedRows) {
        const FolderItem& item = *rows_.at(row);
        std::u16string path = joinPath(folder_, item.name);
        if (item.isFolder() && rules_.selectedFilesOnly) return {};
        // Among several rows, folders that can't be chosen are left out; a single one is entered.
        // Two such folders alone come to nothing.
        if (!item.isFolder() || takesFolders) {
            decision.paths.push_back(std::move(path));
        } else if (selectedRows.size() == 1) {
            return {Decision::enterFolder, {path}};
        }
    }
    return decision.paths.empty() ? Decision{} : decision;
}

std::vector<std::u16string> FileChooser::typedPaths(std::u16string_view typed) const {
    if (rules_.selectedFilesOnly) return {};
    if (trim(typed).empty()) {
        return rules_.purpose == Purpose::folder ? std::vector{folder_}
                                                 : std::vector<std::u16string>();
    }
    if (!rules_.several || !typed.starts_with(u'"')) return {resolve(typed)};
    std::vector<std::u16string> paths;
    // Between the names in "a.iso" "b.iso" the split leaves a blank piece, which is skipped.
    for (const std::u16string_view name : split(typed, u"\"")) {
        if (!trim(name).empty()) paths.push_back(resolve(name));
    }
    return paths;
}

std::function<Decision()> FileChooser::decide(std::u16string_view typed) const {
    // Paths are resolved now, against the present folder, and the rest is copied. Entering another
    // folder later doesn't change what was typed.
    return [rules = rules_, filters = filters_, usualType = filter().extension(),
            paths = typedPaths(typed)] {
        Decision all{Decision::choose};
        for (const std::u16string& path : paths) {
            Decision one = decideTyped(path, rules, filters, usualType);
            // The first path that can't simply be chosen decides for all: if the second of three
            // is missing, only that one is reported.
            if (one.kind != Decision::choose) return one;
            all.paths.push_back(std::move(one.paths.front()));
            all.replaces |= one.replaces;
        }
        return all.paths.empty() ? Decision() : all;
    };
}

std::u16string FileChooser::resolve(std::u16string_view typed) const {
    // Skips the backslash if there is one. For a bare "d:" the start stays 2, as 3 would be past
    // the end and throw.
    if (beginsWithDrive(typed))
        return joinPath(typed.substr(0, 2), typed.substr(2 + (typed.size() > 2)));
    const bool fromHome = typed == u"~" || typed.starts_with(u"~/");
    std::filesystem::path host = toHostPath(fromHome ? pathFromShown(u"~") : folder_);
    // An absolute path takes the folder's place.
    host /= toUtf8(typed.substr(fromHome ? std::min<std::size_t>(2, typed.size()) : 0));
    host = host.lexically_normal();
    // Typing ".." in /a/b gives "/a/" after normalizing. That has no file name, so parent_path()
    // takes off the slash.
    return fromHostPath((host.has_filename() ? host : host.parent_path()).native());
}

std::u16string FileChooser::withFilterExtension(std::u16string_view name) const {
    const std::u16string wanted = filter().extension();
    if (name.empty() || wanted.empty() || rules_.purpose != Purpose::save) {
        return std::u16string(name);
    }
    // A known type is exchanged, any other ending kept: with ".iso" wanted and ".img" known,
    // "data.img" becomes "data.iso", but "Tour vol. 2" becomes "Tour vol. 2.iso".
    name.remove_suffix(savedType(name, filters_).size());
    return std::u16string(name) + wanted;
}

}  // namespace tovan::launcher
