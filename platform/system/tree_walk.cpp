#include "platform/system/tree_walk.h"

#include <dirent.h>
#include <fcntl.h>
#include <linux/magic.h>
#include <sys/stat.h>
#include <sys/sysmacros.h>
#include <sys/vfs.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <filesystem>
#include <memory>
#include <optional>
#include <span>
#include <utility>
#include <vector>

#include "platform/base/last_error.h"
#include "platform/system/descriptor.h"
#include "platform/system/disk_look.h"
#include "platform/system/disk_places.h"
#include "platform/system/host_error.h"
#include "platform/system/share_out.h"
#include "platform/system/silent_disks.h"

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

/// FAT numbers its files anew each time that it is mounted.
bool keepsNumbers(const std::string& path) {
    constexpr std::int64_t kExfat = 0x2011BAB0;
    struct statfs system {};
    return statfs(path.c_str(), &system) == 0 && system.f_type != MSDOS_SUPER_MAGIC &&
           system.f_type != kExfat;
}

std::uint64_t mixed(std::uint64_t one, std::uint64_t other) {
    constexpr std::uint64_t kOdd = 0x9E3779B97F4A7C15;
    const std::uint64_t sum = (one * kOdd ^ one >> 32) + other;
    return (sum ^ sum >> 29) * kOdd;
}

using Facts = struct statx;

bool find(int folder, const std::string& name, int flags, Facts& facts) {
    return statx(folder, name.c_str(), flags | AT_NO_AUTOMOUNT, STATX_BASIC_STATS | STATX_BTIME,
                 &facts) == 0;
}
std::uint64_t deviceOf(const Facts& facts) {
    return makedev(facts.stx_dev_major, facts.stx_dev_minor);
}

/// For the reason in errno.
TreeEntry failed(TreeEntry entry) {
    hostFailure();
    entry.kind = unreadable;
    entry.error = GetLastError();
    return entry;
}

TreeEntry unanswered(TreeEntry entry) {
    entry.kind = unreadable;
    entry.error = ERROR_NOT_READY;
    return entry;
}

/// The disk on which a walk begins. What leads to another one, the system's table of mounts tells.
class DiskBorder {
  public:
    enum class Others {
        passedOver,
        /// As far as they answer.
        entered,
    };

    /// Who gives `looks` waits for the others to wake up.
    DiskBorder(const std::string& top, Others others, const DiskLooks* looks = nullptr)
        : others_(others),
          looks_(looks),
          topLength_(top.size() - (top.ends_with('/') ? 1 : 0)),
          disk_(mounts_.diskOf(top)) {
        std::error_code failed;
        const std::filesystem::path real = std::filesystem::canonical(top, failed);
        if (real != "/") realTop_ = failed ? top.substr(0, topLength_) : real.native();
    }

    bool isPassedOver(const std::string& path) const {
        return others_ == Others::passedOver && isMountPoint(path);
    }
    bool mayFollow(const std::string& link) const {
        return others_ == Others::entered || mounts_.diskOf(link) == disk_;
    }
    /// Whether this leads to a disk that does not answer. Else nobody has to ask.
    bool isSilent(const std::string& path, bool isLink) const {
        if (others_ != Others::entered) return false;
        const std::string disk = isLink ? mounts_.otherDiskBehind(realPath(path)) : path;
        if (isLink ? mounts_.isAwake(disk) : !isMountPoint(path)) return false;
        if (!looks_) return !silentDiskOf(path).empty();
        const DiskLook look(*looks_, disk);
        const std::string silent = silentDiskOf(path);
        if (silent.empty()) return false;
        awaitSilentDisks({silent});
        return !silentDiskOf(path).empty();
    }

  private:
    /// Whether anything else is mounted at a path below the top.
    bool isMountPoint(const std::string& path) const {
        return mounts_.isMountPoint(realPath(path));
    }
    std::string realPath(const std::string& path) const {
        return realTop_ + path.substr(topLength_);
    }

    const Others others_;
    const DiskLooks* const looks_;
    const MountedDisks mounts_;
    const std::size_t topLength_;
    /// Without links, and empty for "/".
    std::string realTop_;
    const std::string disk_;
};

/// What holds for the whole walk.
struct Walk {
    TreeVisitor& visitor;
    /// Null when it goes to all disks, whether they answer or not.
    const DiskBorder* border = nullptr;
    /// For who wonders why it stands still.
    const DiskLooks* looks = nullptr;
};

/// The open folder in which a name stands. The top of a walk has none.
struct Parent {
    int descriptor = AT_FDCWD;
    std::optional<std::uint64_t> device;
    /// Whether its disk keeps the numbers of its files.
    bool keepsNumbers = false;
};

std::uint64_t identityOf(const TreeEntry& entry, const Facts& facts, const Parent& parent) {
    const bool isKnown =
        entry.id.device == parent.device ? parent.keepsNumbers : keepsNumbers(entry.path);
    if (isKnown && facts.stx_mask & STATX_BTIME) {
        const auto born = fromUnixTime(facts.stx_btime.tv_sec, facts.stx_btime.tv_nsec);
        return mixed(facts.stx_ino, born);
    }
    return entry.kind == folder ? 0 : identityOfCopies(entry.size, entry.lastWrite);
}

TreeEntry describe(const Parent& parent, const std::string& name, std::string path,
                   const DiskBorder* border = nullptr) {
    TreeEntry entry{.path = std::move(path)};
    if (border && border->isPassedOver(entry.path)) {
        entry.kind = mountPoint;
        return entry;
    }
    const auto isSilent = [&](bool isLink) {
        return border && border->isSilent(entry.path, isLink);
    };
    if (isSilent(false)) return unanswered(std::move(entry));
    const auto isKernels = [&](const Facts& facts) {
        return deviceOf(facts) != parent.device && isOfKernel(entry.path);
    };
    Facts facts{};
    if (!find(parent.descriptor, name, AT_SYMLINK_NOFOLLOW, facts)) return failed(std::move(entry));
    const bool isLink = S_ISLNK(facts.stx_mode);
    if (isLink && isSilent(true)) return unanswered(std::move(entry));
    const bool isFollowed = isLink && (!border || border->mayFollow(entry.path));
    if (Facts target{}; isFollowed) {
        if (find(parent.descriptor, name, 0, target)) {
            const bool isTop = !parent.device;
            const bool follows =
                S_ISDIR(target.stx_mode) ? isTop : S_ISREG(target.stx_mode) && !isKernels(target);
            if (follows) facts = target;
        } else if (errno == EACCES || errno == EIO) {
            // There may be a file behind it.
            return failed(std::move(entry));
        }
    }
    if (S_ISDIR(facts.stx_mode)) {
        entry.kind = isKernels(facts) ? kernel : folder;
    } else {
        entry.kind = S_ISREG(facts.stx_mode) ? file : S_ISLNK(facts.stx_mode) ? link : special;
        entry.size = facts.stx_size;
    }
    entry.lastWrite = fromUnixTime(facts.stx_mtime.tv_sec, facts.stx_mtime.tv_nsec);
    entry.id = {deviceOf(facts), facts.stx_ino};
    entry.identity = identityOf(entry, facts, parent);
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
    Listing(const TreeEntry& folder, const DiskLooks* looks) : folder_(folder) {
        std::optional<DiskLook> look;
        if (looks) look.emplace(*looks, folder.path);
        open_.reset(opendir(folder.path.c_str()));
        auto names = open_ ? namesIn(*open_) : std::nullopt;
        if (names) {
            names_ = std::move(*names);
        } else {
            failure_ = failed(folder);
        }
    }

    const std::optional<TreeEntry>& failure() const { return failure_; }

    /// Looks at them the first time.
    const std::vector<TreeEntry>& entries(const Walk& walk) {
        std::erase_if(names_, [&, &visitor = std::as_const(walk.visitor)](const Name& name) {
            return isOfFileSystem(folder_, name.text) ||
                   (name.isRegularFile && !visitor.wantsFile(folder_, name.text)) ||
                   (name.isFolder && !visitor.wantsFolder(folder_, name.text));
        });
        std::ranges::sort(names_, {}, &Name::text);
        const std::string inside = folder_.path.ends_with('/') ? folder_.path : folder_.path + '/';
        entries_.reserve(names_.size());
        for (const Name& name : std::exchange(names_, {})) {
            const Parent parent{dirfd(open_.get()), folder_.id.device, folder_.identity != 0};
            TreeEntry entry = describe(parent, name.text, inside + name.text, walk.border);
            if (entry.kind != special) entries_.push_back(std::move(entry));
        }
        // A deep tree must not use up the descriptors.
        open_.reset();
        return entries_;
    }

  private:
    const TreeEntry& folder_;
    std::unique_ptr<DIR, int (*)(DIR*)> open_{nullptr, closedir};
    std::vector<Name> names_;
    std::optional<TreeEntry> failure_;
    std::vector<TreeEntry> entries_;
};

/// One for each of the entries; none for those that are to be read when their turn has come.
std::vector<std::optional<Listing>> readAhead(std::span<const TreeEntry> entries,
                                              const Walk& walk) {
    // Starting a thread takes as long as reading a few small folders.
    constexpr std::size_t kFewestToThread = 4;
    std::vector<std::size_t> wanted;
    for (std::size_t i = 0; i < entries.size(); ++i) {
        if (entries[i].kind == folder && walk.visitor.mayReadAhead(entries[i])) wanted.push_back(i);
    }
    std::vector<std::optional<Listing>> listings(entries.size());
    const auto read = [&](std::size_t job) {
        listings[wanted[job]].emplace(entries[wanted[job]], walk.looks).entries(walk);
    };
    shareOut(wanted.size(), kFewestToThread, read,
             [&](std::size_t) { return !walk.visitor.isCancelled(); });
    return listings;
}

void visit(const TreeEntry& entry, std::optional<Listing> listing, double share, const Walk& walk) {
    TreeVisitor& visitor = walk.visitor;
    if (visitor.isCancelled()) return;
    if (entry.kind != folder) return visitor.meet(entry);
    if (!listing) listing.emplace(entry, walk.looks);
    if (listing->failure()) return visitor.meet(*listing->failure());
    if (!visitor.enter(entry)) return visitor.advance(share);

    const std::span children = listing->entries(walk);
    share /= static_cast<double>(std::ranges::count(children, folder, &TreeEntry::kind) + 1);
    constexpr std::size_t kAhead = 64;
    for (std::size_t at = 0; at < children.size(); at += kAhead) {
        const std::span next = children.subspan(at, std::min(kAhead, children.size() - at));
        std::vector listings = readAhead(next, walk);
        for (std::size_t i = 0; i < next.size(); ++i)
            visit(next[i], std::move(listings[i]), share, walk);
    }
    // Not before: the next folder may lie on a disk that sleeps.
    visitor.advance(share);
    visitor.leave();
}

}  // namespace

void walkTree(const std::string& top, TreeVisitor& visitor, TopLink link) {
    visit(lookAtEntry(top, link), std::nullopt, 1, {visitor});
}

void walkDisk(const std::string& top, TreeVisitor& visitor) {
    const DiskBorder border(top, DiskBorder::Others::passedOver);
    visit(lookAtEntry(top, TopLink::followed), std::nullopt, 1, {visitor, &border});
}

void walkAnsweringDisks(const std::string& top, TreeVisitor& visitor) {
    const DiskBorder border(top, DiskBorder::Others::entered);
    visit(lookAtEntry(top, TopLink::followed), std::nullopt, 1, {visitor, &border});
}

void walkWakingDisks(const std::string& top, TreeVisitor& visitor, const DiskLooks& looks) {
    const DiskBorder border(top, DiskBorder::Others::entered, &looks);
    visit(lookAtEntry(top, TopLink::followed), std::nullopt, 1, {visitor, &border, &looks});
}

TreeEntry lookAtEntry(const std::string& path, TopLink link) {
    Parent above;
    if (link == TopLink::kept) above.device = 0;
    return describe(above, path, path);
}

std::uint64_t identityOfCopies(std::uint64_t size, FILETIME lastWrite) {
    // Not every disk and program keeps more.
    return size == 0 ? 0 : mixed(size, lastWrite / kFileTimeStepsPerSecond);
}

bool isMistakable(const TreeEntry& entry) {
    return entry.kind == file && entry.identity != 0 &&
           entry.identity == identityOfCopies(entry.size, entry.lastWrite);
}

void tellApart(TreeEntry& file) {
    std::array<std::uint64_t, 8192> sample{};
    const Descriptor open(::open(file.path.c_str(), O_RDONLY | O_NONBLOCK | O_CLOEXEC));
    const std::uint64_t start =
        (file.size - std::min<std::uint64_t>(file.size, sizeof(sample))) / 2;
    if (!open || pread(open.get(), sample.data(), sizeof(sample), static_cast<off_t>(start)) <= 0)
        return;
    for (const std::uint64_t part : sample) file.identity = mixed(file.identity, part);
}

bool isWithin(std::string_view path, std::string_view folder) {
    return path.starts_with(folder) &&
           (path.size() == folder.size() || path[folder.size()] == '/' || folder.ends_with('/'));
}

}  // namespace tovan
