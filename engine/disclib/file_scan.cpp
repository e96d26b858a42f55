/*
 * Walks folder trees and records the files that belong to one or more categories, chosen by name
 * ending, folder and age. A set of categories is a bit mask whose bit i stands for the i-th
 * category, and the constructor, the rules and the results all keep that order. A search turns the
 * categories' folders into rules, then walks the tops one after another, and the walk calls back
 * to enter folders and meet entries. The stack of entered folders ties each file to its folder;
 * while it is empty, the walk is still at a top.
 */
#include "engine/disclib/file_scan.h"

#include <algorithm>
#include <filesystem>

#include "platform/base/text.h"
#include "platform/shell/earlier_copies.h"
#include "platform/system/paths.h"
#include "platform/system/silent_disks.h"
#include "platform/system/unfinished_copies.h"

namespace tovan::engine {
namespace {

/// Those of disks that do not answer are as they were given.
std::vector<std::string> toHostPaths(const std::vector<std::u16string>& folders) {
    std::vector<std::string> paths;
    for (const std::u16string& folder : folders) paths.push_back(toHostPath(folder));
    const std::vector<std::string> silentDisks = silentDisksOf(paths);
    // Only disks that answered are asked for the real path. Both lists are matched by index, so
    // empty paths can go only after this loop.
    for (std::size_t i = 0; i < folders.size(); ++i)
        if (silentDisks[i].empty()) paths[i] = findHostPath(folders[i]);
    std::erase(paths, "");
    return paths;
}

bool isWithinAny(std::string_view folder, const std::vector<std::string>& others) {
    return std::ranges::any_of(others, [&](const auto& other) { return isWithin(folder, other); });
}

}  // namespace

// Exclusion wins over inclusion. Having no included folders means everywhere, which needs its own
// test because isWithinAny is false for an empty list.
bool FileScan::Rule::allows(std::string_view folder) const {
    return (included.empty() || isWithinAny(folder, included)) && !isWithinAny(folder, excluded);
}

// With only /a/b included, /a is not allowed but is reached, since the walk must pass through it
// to get to /a/b.
bool FileScan::Rule::reaches(std::string_view folder) const {
    return allows(folder) || std::ranges::any_of(included, [&](const auto& below) {
               return isWithin(below, folder);
           });
}

FileScan::FileScan(std::vector<Category> categories, FILETIME since)
    : categories_(std::move(categories)), since_(since) {
    Categories bit = 1;
    for (const Category& category : categories_) {
        for (const std::u16string& extension : category.extensions) {
            if (extension == u".*") {
                unlimited_ |= bit;
            } else {
                const bool hasDot = extension.starts_with(u'.');
                // "JPG", "jpg" and ".jpg" all end up under ".jpg", the form that categoriesOf
                // looks up. Categories that share an extension add their bits to one entry.
                byExtension_[toLower(hasDot ? extension : u'.' + extension)] |= bit;
            }
        }
        bit <<= 1;
    }
}

void FileScan::search(const std::vector<std::u16string>& folders) {
    rules_.clear();
    for (const Category& category : categories_) {
        rules_.push_back(
            {toHostPaths(category.includedFolders), toHostPaths(category.excludedFolders)});
    }
    // All tops must be known before the first walk: hidesFiles compares link targets with every
    // one of them, and advance divides by their number.
    std::error_code ignored;
    for (const std::u16string& folder : folders) {
        tops_.push_back(std::filesystem::weakly_canonical(findHostPath(folder), ignored));
    }
    for (const std::u16string& folder : folders) {
        top_ = findHostPath(folder);
        walkWakingDisks(top_, *this, looks_);
    }
}

FileScan::Categories FileScan::where(bool (Rule::*holds)(std::string_view) const,
                                     std::string_view folder) const {
    if (own_.isLeftOut(folder, top_)) return 0;
    Categories categories = 0;
    for (std::size_t i = 0; i < rules_.size(); ++i) {
        // The 1 must be as wide as the mask, or shifts for later categories would overflow an int.
        if ((rules_[i].*holds)(folder)) categories |= Categories{1} << i;
    }
    return categories;
}

// Given /a/b and then /a, the walk of /a skips b, whose id is among the searched tops. Given /a
// first, the top /a/b is found among the folders already recorded.
bool FileScan::isSearchedAlready(const TreeEntry& folder) const {
    if (!levels_.empty()) return std::ranges::find(searched_, folder.id) != searched_.end();
    return std::ranges::any_of(folders_,
                               [&](const Folder& each) { return each.entry.id == folder.id; });
}

bool FileScan::enter(const TreeEntry& folder) {
    // This check must come before the folder is recorded below, or it would find itself.
    if (!where(&Rule::reaches, folder.path) || isSearchedAlready(folder)) return false;
    if (levels_.empty()) searched_.push_back(folder.id);
    folders_.push_back({folder, levels_.empty() ? std::nullopt : std::optional(levels_.back()),
                        where(&Rule::allows, folder.path)});
    levels_.push_back(static_cast<std::uint32_t>(folders_.size() - 1));
    return true;
}

// Tests the name first, which spares the folder rules for names of no category. An exclusion of
// the single file is applied only in meet, which tests the entry's own path.
bool FileScan::wantsFile(const TreeEntry& folder, std::string_view name) const {
    const Categories named = categoriesOf(name);
    return named && named & where(&Rule::allows, folder.path);
}

/// Who leaves out the folder of a server must not wait for that.
bool FileScan::wantsFolder(const TreeEntry& above, std::string_view name) const {
    return where(&Rule::reaches, (std::filesystem::path(above.path) / name).native()) != 0;
}

bool FileScan::mayReadAhead(const TreeEntry& folder) const {
    return where(&Rule::reaches, folder.path) && !isSearchedAlready(folder);
}

void FileScan::meet(const TreeEntry& entry) {
    using enum TreeEntry::Kind;
    // No folder has been entered, so this is a top that cannot be searched, and take would have no
    // level to file it under.
    if (levels_.empty()) return refused_.push_back(entry);
    if (entry.kind == kernel) return;
    if (entry.kind == unreadable) {
        // It may be a folder, and hold files of any category.
        return take(entry, unreadable, where(&Rule::reaches, entry.path));
    }
    const Categories named = categoriesOf(entry.name()) & where(&Rule::allows, entry.path);
    if (isNewEnough(entry.lastWrite))
        take(entry, entry.kind, named);
    else
        withOlderFiles_ |= named;
    // Where the link itself is not kept, nothing else would tell of the files behind it.
    if (entry.kind == link && !named && hidesFiles(entry)) {
        take(entry, unreadable, where(&Rule::reaches, entry.path));
    }
}

/// Whether a link leads to a folder that is not searched.
bool FileScan::hidesFiles(const TreeEntry& link) const {
    // A broken link fails here and counts as hiding nothing. The target is resolved fully because
    // tops_ holds resolved paths too.
    std::error_code failed;
    const std::filesystem::path target = std::filesystem::canonical(link.path, failed);
    return !failed && is_directory(target, failed) && !isWithinAny(target.native(), tops_);
}

void FileScan::take(const TreeEntry& entry, TreeEntry::Kind kind, Categories categories) {
    if (!categories) return;
    files_.push_back({levels_.back(), kind, std::string(entry.name()), entry.size, entry.lastWrite,
                      entry.identity, categories, entry.error});
    // Links and unreadable entries are listed but stay out of the totals.
    if (kind != TreeEntry::Kind::file) return;
    ++filesFound_;
    bytesFound_ += entry.size;
}

void FileScan::advance(double share) {
    // Each top has an equal part of the whole: half of one top among four adds 0.125.
    part_ = part_ + share / static_cast<double>(tops_.size());
}

FileScan::Categories FileScan::categoriesOf(std::string_view name) const {
    // Another task is writing it, and will have renamed it before it can be recorded.
    if (isUnfinishedCopy(name) || name == EarlierCopies::kRecordName) return 0;
    Categories found = unlimited_;
    if (byExtension_.empty()) return found;
    // Tries the ending from each dot, so "x.tar.gz" is looked up as ".tar.gz" and ".gz" and gets
    // the categories of both.
    for (std::size_t dot = name.find('.'); dot != name.npos; dot = name.find('.', dot + 1)) {
        const auto known = byExtension_.find(toLower(fromUtf8(name.substr(dot))));
        if (known != byExtension_.end()) found |= known->second;
    }
    return found;
}

bool FileScan::isNewEnough(FILETIME lastWrite) const {
    // Local time is never further away than this, and takes long to find out.
    constexpr FILETIME kDay = 864'000'000'000;
    if (lastWrite >= since_ + kDay) return true;
    // Only times within a day of the limit are converted. The day is added to lastWrite, not taken
    // from since_, which may be 0.
    return lastWrite + kDay >= since_ && FileTimeToLocalFileTime(lastWrite) >= since_;
}

}  // namespace tovan::engine
