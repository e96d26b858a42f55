#include "engine/disclib/file_scan.h"

#include <dirent.h>
#include <fcntl.h>
#include <sys/stat.h>

#include <algorithm>
#include <memory>

#include "platform/base/text.h"
#include "platform/system/host_files.h"
#include "platform/system/paths.h"

namespace tovan::engine {
namespace {

std::vector<std::string> toHostPaths(const std::vector<std::u16string>& folders) {
    std::vector<std::string> paths;
    for (const std::u16string& folder : folders) {
        if (std::string path = toHostPath(folder); !path.empty()) paths.push_back(std::move(path));
    }
    return paths;
}

bool isWithin(std::string_view folder, std::string_view other) {
    return folder.starts_with(other) &&
           (folder.size() == other.size() || folder[other.size()] == '/' || other.ends_with('/'));
}

bool isWithinAny(std::string_view folder, const std::vector<std::string>& others) {
    return std::ranges::any_of(others, [&](const auto& other) { return isWithin(folder, other); });
}

}  // namespace

bool FileScan::Rule::allows(std::string_view folder) const {
    return (included.empty() || isWithinAny(folder, included)) && !isWithinAny(folder, excluded);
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
                byExtension_[toLower(hasDot ? extension : u'.' + extension)] |= bit;
            }
        }
        rules_.push_back(
            {toHostPaths(category.includedFolders), toHostPaths(category.excludedFolders)});
        anyIncluded_ |= !rules_.back().included.empty();
        bit <<= 1;
    }
}

void FileScan::search(std::u16string_view folder) {
    enter({toHostPath(folder), u""}, 1);
    // Links come last, so that a folder is found where it really is.
    while (!links_.empty()) {
        const Subfolder next = std::move(links_.back());
        links_.pop_back();
        enter(next, 0);
    }
}

void FileScan::enter(const Subfolder& folder, double share) {
    Categories allowed = 0;
    for (std::size_t i = 0; i < rules_.size(); ++i) {
        if (rules_[i].allows(folder.path)) allowed |= Categories{1} << i;
    }
    if (cancelled_ || (!allowed && !anyIncluded_)) return;

    std::unique_ptr<DIR, int (*)(DIR*)> names(opendir(folder.path.c_str()), closedir);
    struct stat own {};
    if (!names || fstat(dirfd(names.get()), &own) != 0) {
        folders_.push_back({folder.path, folder.relativePath, 0, false});
        return;
    }
    if (!entered_.emplace(own.st_dev, own.st_ino).second) return;
    folders_.push_back({folder.path, folder.relativePath,
                        fromUnixTime(own.st_mtim.tv_sec, own.st_mtim.tv_nsec), true});

    const std::size_t firstFile = files_.size();
    std::vector<std::string> subfolders;
    std::vector<std::string> links;
    const int here = dirfd(names.get());
    while (const dirent* const entry = readdir(names.get())) {
        const std::string_view name = entry->d_name;
        if (name == "." || name == "..") continue;
        int type = entry->d_type;
        // Some file systems leave it to the caller to find out.
        if (struct stat found{};
            type == DT_UNKNOWN && fstatat(here, entry->d_name, &found, AT_SYMLINK_NOFOLLOW) == 0) {
            type = IFTODT(found.st_mode);
        }
        if (type == DT_DIR) {
            subfolders.emplace_back(name);
        } else if (struct stat target{}; type == DT_LNK &&
                                         fstatat(here, entry->d_name, &target, 0) == 0 &&
                                         S_ISDIR(target.st_mode)) {
            links.emplace_back(name);
        } else if (const Categories categories = categoriesOf(name) & allowed) {
            take(here, entry->d_name, categories);
        }
    }
    names.reset();

    std::ranges::sort(files_.begin() + static_cast<std::ptrdiff_t>(firstFile), files_.end(), {},
                      &File::name);
    std::ranges::sort(subfolders);
    const auto inHere = [&](const std::string& name) {
        const std::string_view slash = folder.path.ends_with('/') ? "" : "/";
        const std::u16string_view above = folder.relativePath;
        return Subfolder{
            folder.path + std::string(slash) + name,
            std::u16string(above) + (above.empty() ? u"" : u"\\") + fromHostName(name)};
    };
    for (const std::string& name : links) links_.push_back(inHere(name));
    const double part = share / static_cast<double>(subfolders.size() + 1);
    part_ = part_ + part;
    for (const std::string& name : subfolders) enter(inHere(name), part);
}

FileScan::Categories FileScan::categoriesOf(std::string_view name) const {
    Categories found = unlimited_;
    if (byExtension_.empty()) return found;
    for (std::size_t dot = name.find('.'); dot != name.npos; dot = name.find('.', dot + 1)) {
        const auto known = byExtension_.find(toLower(fromUtf8(name.substr(dot))));
        if (known != byExtension_.end()) found |= known->second;
    }
    return found;
}

void FileScan::take(int folder, const char* name, Categories categories) {
    struct stat file {};
    if (fstatat(folder, name, &file, 0) != 0 || !S_ISREG(file.st_mode)) return;
    const FILETIME lastWrite = fromUnixTime(file.st_mtim.tv_sec, file.st_mtim.tv_nsec);
    if (!isNewEnough(lastWrite)) return;
    const auto size = static_cast<std::uint64_t>(file.st_size);
    files_.push_back(
        {static_cast<std::uint32_t>(folders_.size() - 1), name, size, lastWrite, categories});
    ++filesFound_;
    bytesFound_ += size;
}

bool FileScan::isNewEnough(FILETIME lastWrite) const {
    // Local time is never further away than this, and takes long to find out.
    constexpr FILETIME kDay = 864'000'000'000;
    if (lastWrite >= since_ + kDay) return true;
    return lastWrite + kDay >= since_ && FileTimeToLocalFileTime(lastWrite) >= since_;
}

}  // namespace tovan::engine
