#include "platform/system/tree_walk.h"

#include <dirent.h>
#include <fcntl.h>
#include <linux/magic.h>
#include <sys/stat.h>
#include <sys/vfs.h>

#include <algorithm>
#include <memory>
#include <optional>
#include <span>
#include <utility>
#include <vector>

#include "platform/base/last_error.h"
#include "platform/system/host_error.h"
#include "platform/system/share_out.h"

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
    bool isFolder = false;
};

/// All or nothing, with the reason in errno: half a folder would pass for a whole one.
std::optional<std::vector<Name>> namesIn(DIR& listing) {
    std::vector<Name> names;
    while (true) {
        errno = 0;
        const dirent* const next = readdir(&listing);
        if (!next) return errno == 0 ? std::optional(std::move(names)) : std::nullopt;
        const std::string_view name = next->d_name;
        if (name != "." && name != "..")
            names.push_back({next->d_name, next->d_type == DT_REG, next->d_type == DT_DIR});
    }
}

/// Each has a place for what its repairs recover, which nobody but the administrator can read.
bool isOfFileSystem(const TreeEntry& folder, std::string_view name) {
    if (name != "lost+found") return false;
    struct stat above {};
    const bool isKnown = stat((folder.path + "/..").c_str(), &above) == 0;
    return isKnown && (above.st_dev != folder.id.device || above.st_ino == folder.id.inode);
}

/// A folder's names, and then what they stand for.
class Listing {
  public:
    explicit Listing(const TreeEntry& folder)
        : folder_(folder), open_(opendir(folder.path.c_str()), closedir) {
        auto names = open_ ? namesIn(*open_) : std::nullopt;
        if (names) {
            names_ = std::move(*names);
        } else {
            failure_ = failed(folder);
        }
    }

    const std::optional<TreeEntry>& failure() const { return failure_; }

    /// Looks at them the first time.
    const std::vector<TreeEntry>& entries(const TreeVisitor& visitor) {
        std::erase_if(names_, [&](const Name& name) {
            return isOfFileSystem(folder_, name.text) ||
                   (name.isRegularFile && !visitor.wantsFile(folder_, name.text)) ||
                   (name.isFolder && !visitor.wantsFolder(folder_, name.text));
        });
        std::ranges::sort(names_, {}, &Name::text);
        const std::string inside = folder_.path.ends_with('/') ? folder_.path : folder_.path + '/';
        entries_.reserve(names_.size());
        for (const Name& name : std::exchange(names_, {})) {
            const Parent parent{dirfd(open_.get()), folder_.id.device};
            entries_.push_back(describe(parent, name.text, inside + name.text));
        }
        // A deep tree must not use up the descriptors.
        open_.reset();
        return entries_;
    }

  private:
    const TreeEntry& folder_;
    std::unique_ptr<DIR, int (*)(DIR*)> open_;
    std::vector<Name> names_;
    std::optional<TreeEntry> failure_;
    std::vector<TreeEntry> entries_;
};

/// One for each of the entries; none for those that are to be read when their turn has come.
std::vector<std::optional<Listing>> readAhead(std::span<const TreeEntry> entries,
                                              const TreeVisitor& visitor) {
    // Starting a thread takes as long as reading a few small folders.
    constexpr std::size_t kFewestToThread = 4;
    std::vector<std::size_t> wanted;
    for (std::size_t i = 0; i < entries.size(); ++i) {
        if (entries[i].kind == folder && visitor.mayReadAhead(entries[i])) wanted.push_back(i);
    }
    std::vector<std::optional<Listing>> listings(entries.size());
    const auto read = [&](std::size_t job) {
        listings[wanted[job]].emplace(entries[wanted[job]]).entries(visitor);
    };
    shareOut(wanted.size(), kFewestToThread, read,
             [&](std::size_t) { return !visitor.isCancelled(); });
    return listings;
}

void visit(const TreeEntry& entry, std::optional<Listing> listing, double share,
           TreeVisitor& visitor) {
    if (visitor.isCancelled()) return;
    if (entry.kind != folder) return visitor.meet(entry);
    if (!listing) listing.emplace(entry);
    if (listing->failure()) return visitor.meet(*listing->failure());
    if (!visitor.enter(entry)) return visitor.advance(share);

    const std::span children = listing->entries(visitor);
    share /= static_cast<double>(std::ranges::count(children, folder, &TreeEntry::kind) + 1);
    constexpr std::size_t kAhead = 64;
    for (std::size_t at = 0; at < children.size(); at += kAhead) {
        const std::span next = children.subspan(at, std::min(kAhead, children.size() - at));
        std::vector listings = readAhead(next, visitor);
        for (std::size_t i = 0; i < next.size(); ++i)
            visit(next[i], std::move(listings[i]), share, visitor);
    }
    // Not before: the next folder may lie on a disk that sleeps.
    visitor.advance(share);
    visitor.leave();
}

}  // namespace

void walkTree(const std::string& top, TreeVisitor& visitor, TopLink link) {
    Parent above;
    if (link == TopLink::kept) above.device = 0;
    visit(describe(above, top, top), std::nullopt, 1, visitor);
}

bool isWithin(std::string_view path, std::string_view folder) {
    return path.starts_with(folder) &&
           (path.size() == folder.size() || path[folder.size()] == '/' || folder.ends_with('/'));
}

}  // namespace tovan
