#pragma once

#include <compare>
#include <cstdint>
#include <string>
#include <string_view>

#include "platform/base/time.h"

/// The one way through a folder and all below it, for everybody who copies or records trees. Every
/// name reaches the visitor once, also one that cannot be read. Only what holds nothing that
/// anybody could keep is passed over: FIFOs, sockets and devices, and "lost+found" at the top of a
/// disk. Paths are the host's, so that names that differ only in case stay apart.
namespace tovan {

class DiskLooks;

/// What tells a file or folder from all others, under whatever path.
struct FileId {
    std::uint64_t device = 0;
    std::uint64_t inode = 0;

    auto operator<=>(const FileId&) const = default;
};

struct TreeEntry {
    enum class Kind {
        /// Also a symbolic link to one.
        file,
        folder,
        /// A symbolic link to anything else, or to nothing. Only the top of a walk is followed to a
        /// folder, if at all. For walkDisk(), also one to a file on another disk.
        link,
        /// A FIFO, a socket or a device. Nobody opens one, and a walk tells of it only as its top.
        special,
        /// A folder of a kernel file system such as /proc.
        kernel,
        /// Another disk is mounted there, on which walkDisk() does not go. That was not asked, so
        /// nothing but its path is known.
        mountPoint,
        /// It cannot be looked at, or it is a folder that cannot be listed to its end.
        unreadable,
    };

    Kind kind = Kind::unreadable;
    std::string path;
    std::uint64_t size = 0;
    FILETIME lastWrite = 0;
    FileId id;
    /// The same for as long as it exists, wherever it goes on its disk. Where a disk keeps nothing
    /// of that kind, as FAT, a file has that of its size and its time, and a folder 0.
    std::uint64_t identity = 0;
    /// Why it is unreadable: one of last_error.h.
    DWORD error = 0;

    std::string_view name() const { return std::string_view(path).substr(path.rfind('/') + 1); }
};

class TreeVisitor {
  public:
    /// A folder that could be listed. True has its entries follow, by their names, and then
    /// leave().
    virtual bool enter(const TreeEntry& folder) = 0;
    virtual void leave() = 0;
    /// Everything else.
    virtual void meet(const TreeEntry& entry) = 0;

    /// Asked before a regular file is looked at, which takes most of the time.
    virtual bool wantsFile(const TreeEntry& /*folder*/, std::string_view /*name*/) const {
        return true;
    }
    /// The same for a folder, whose disk may not even tell that it is there.
    virtual bool wantsFolder(const TreeEntry& /*above*/, std::string_view /*name*/) const {
        return true;
    }
    /// Whether a folder may be read before it is entered, in parallel with its neighbours. For such
    /// a one, these two are asked on several threads at once.
    virtual bool mayReadAhead(const TreeEntry& /*folder*/) const { return false; }
    /// Another share of the walk is done; together they are at most 1.
    virtual void advance(double /*share*/) {}
    virtual bool isCancelled() const { return false; }

  protected:
    ~TreeVisitor() = default;
};

enum class TopLink { followed, kept };
/// `top` may be a file as well.
void walkTree(const std::string& top, TreeVisitor& visitor, TopLink link = TopLink::followed);
/// The same on the disk of `top` alone: another one that is mounted below it may be out of reach.
void walkDisk(const std::string& top, TreeVisitor& visitor);
/// The same on all disks that answer. What lies on another one, be it mounted below the top or the
/// target of a link, is `unreadable`, with ERROR_NOT_READY: see silentDiskOf().
void walkAnsweringDisks(const std::string& top, TreeVisitor& visitor);
/// The same for who wants all of it: it gives each disk the time to wake up. For which one it waits
/// stands in `looks`.
void walkWakingDisks(const std::string& top, TreeVisitor& visitor, const DiskLooks& looks);
/// What a walk would meet there, without listing a folder.
TreeEntry lookAtEntry(const std::string& path, TopLink link = TopLink::kept);

/// That of a file whose disk keeps no other, and of its copies; 0 for an empty one.
std::uint64_t identityOfCopies(std::uint64_t size, FILETIME lastWrite);
/// Whether the file has only that, which it may share with others.
bool isMistakable(const TreeEntry& entry);
/// Has a sample of its content tell such a file from them. One that cannot be read stays as it is.
void tellApart(TreeEntry& file);

/// Whether a path of the host is that of a folder or lies below it.
bool isWithin(std::string_view path, std::string_view folder);

}  // namespace tovan
