#include "platform/system/tree_walk.h"

#include <dirent.h>
#include <fcntl.h>
#include <linux/magic.h>
#include <sys/stat.h>
#include <sys/vfs.h>

#include <algorithm>
#include <memory>
#include <optional>
#include <vector>

#include "platform/base/last_error.h"
#include "platform/system/host_error.h"

namespace tovan {
namespace {

using enum TreeEntry::Kind;

/// Their files are views of the kernel, whose sizes mean nothing and some of which never end.
bool isOfKernel(const std::string& path) {
    constexpr std::int64_t kTypes[] = {PROC_SUPER_MAGIC,   SYSFS_MAGIC,         DEVPTS_SUPER_MAGIC,
                                       CGROUP_SUPER_MAGIC, CGROUP2_SUPER_MAGIC, DEBUGFS_MAGIC,
                                       TRACEFS_MAGIC,      SECURITYFS_MAGIC,    BPF_FS_MAGIC};
    struct statfs system {};
    return statfs(path.c_str(), &system) == 0 &&
           std::ranges::find(kTypes, system.f_type) != std::end(kTypes);
}

/// For the reason in errno.
TreeEntry failed(TreeEntry entry) {
    hostFailure();
    entry.kind = unreadable;
    entry.error = GetLastError();
    return entry;
}

/// The open folder in which a name stands. The top of a walk has none.
struct Parent {
    int descriptor = AT_FDCWD;
    std::optional<std::uint64_t> device;
};

TreeEntry describe(const Parent& parent, const std::string& name, std::string path) {
    TreeEntry entry{.path = std::move(path)};
    const auto isKernels = [&](const struct stat& status) {
        return status.st_dev != parent.device && isOfKernel(entry.path);
    };
    struct stat status {};
    if (fstatat(parent.descriptor, name.c_str(), &status, AT_SYMLINK_NOFOLLOW) != 0) {
        return failed(std::move(entry));
    }
    if (struct stat target{}; S_ISLNK(status.st_mode)) {
        if (fstatat(parent.descriptor, name.c_str(), &target, 0) == 0) {
            const bool isTop = !parent.device;
            const bool follows =
                S_ISDIR(target.st_mode) ? isTop : S_ISREG(target.st_mode) && !isKernels(target);
            if (follows) status = target;
        } else if (errno == EACCES || errno == EIO) {
            // There may be a file behind it.
            return failed(std::move(entry));
        }
    }
    if (S_ISDIR(status.st_mode)) {
        entry.kind = isKernels(status) ? kernel : folder;
    } else {
        entry.kind = S_ISREG(status.st_mode) ? file : S_ISLNK(status.st_mode) ? link : special;
        entry.size = static_cast<std::uint64_t>(status.st_size);
    }
    entry.lastWrite = fromUnixTime(status.st_mtim.tv_sec, status.st_mtim.tv_nsec);
    entry.id = {status.st_dev, status.st_ino};
    return entry;
}

struct Name {
    std::string text;
    bool isRegularFile = false;
};

/// All or nothing, with the reason in errno: half a folder would pass for a whole one.
std::optional<std::vector<Name>> namesIn(DIR& listing) {
    std::vector<Name> names;
    while (true) {
        errno = 0;
        const dirent* const next = readdir(&listing);
        if (!next) return errno == 0 ? std::optional(std::move(names)) : std::nullopt;
        const std::string_view name = next->d_name;
        if (name != "." && name != "..") names.push_back({next->d_name, next->d_type == DT_REG});
    }
}

void visit(const TreeEntry& entry, double share, TreeVisitor& visitor) {
    if (visitor.isCancelled()) return;
    if (entry.kind != folder) return visitor.meet(entry);
    std::unique_ptr<DIR, int (*)(DIR*)> listing(opendir(entry.path.c_str()), closedir);
    auto names = listing ? namesIn(*listing) : std::nullopt;
    if (!names) return visitor.meet(failed(entry));
    if (!visitor.enter(entry)) return visitor.advance(share);

    std::erase_if(*names, [&](const Name& name) {
        return name.isRegularFile && !visitor.wantsFile(name.text);
    });
    std::ranges::sort(*names, {}, &Name::text);
    const Parent parent{dirfd(listing.get()), entry.id.device};
    const std::string inside = entry.path.ends_with('/') ? entry.path : entry.path + '/';
    std::vector<TreeEntry> children;
    for (const Name& name : *names) {
        children.push_back(describe(parent, name.text, inside + name.text));
    }
    // A deep tree must not use up the descriptors.
    listing.reset();

    share /= static_cast<double>(std::ranges::count(children, folder, &TreeEntry::kind) + 1);
    visitor.advance(share);
    for (const TreeEntry& child : children) visit(child, share, visitor);
    visitor.leave();
}

}  // namespace

void walkTree(const std::string& top, TreeVisitor& visitor) {
    visit(describe({}, top, top), 1, visitor);
}

bool isWithin(std::string_view path, std::string_view folder) {
    return path.starts_with(folder) &&
           (path.size() == folder.size() || path[folder.size()] == '/' || folder.ends_with('/'));
}

}  // namespace tovan
