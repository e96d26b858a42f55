#include "platform/shell/exact_copy.h"

#include <fcntl.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <limits>
#include <vector>

#include "platform/base/last_error.h"
#include "platform/system/descriptor.h"
#include "platform/system/disk_look.h"
#include "platform/system/host_error.h"
#include "platform/system/host_files.h"
#include "platform/system/unfinished_copies.h"

namespace tovan {
namespace {

/// A new file that goes again unless it gets a name.
class UnnamedFile {
  public:
    explicit UnnamedFile(const std::string& folder)
        : copy_(folder), file_(copy_.make(S_IRUSR | S_IWUSR)) {}

    explicit operator bool() const { return static_cast<bool>(file_); }
    int get() const { return file_.get(); }
    void setTimes(const std::array<timespec, 2>& times) const { futimens(get(), times.data()); }
    bool name(const std::string& path, bool replaces) {
        return (file_.close() && copy_.moveTo(path, replaces)) || failToName(path);
    }

  private:
    UnfinishedCopy copy_;
    Descriptor file_;
};

struct Part {
    off_t begin = 0;
    off_t end = std::numeric_limits<off_t>::max();
};

bool mayHaveHoles(const struct stat& file) {
    constexpr off_t kBlock = 512;
    return file.st_blocks * kBlock < file.st_size;
}

/// FAT and exFAT have none. There a new length is one call that writes zeros, perhaps for minutes.
bool keepsHoles(int emptyFile) {
    constexpr off_t kHole = 1 << 20;
    struct stat made {};
    const bool isHole =
        ftruncate(emptyFile, kHole) == 0 && fstat(emptyFile, &made) == 0 && mayHaveHoles(made);
    return ftruncate(emptyFile, 0) == 0 && isHole;
}

/// The first part from there on that is no hole; an empty one at the end. It moves the file's
/// position.
Part nextData(int file, off_t from, off_t size) {
    const off_t data = lseek(file, from, SEEK_DATA);
    if (data < 0) return errno == ENXIO ? Part{size, size} : Part{from};
    const off_t hole = lseek(file, data, SEEK_HOLE);
    return hole > data ? Part{data, hole} : Part{data};
}

/// Leaves a hole in the copy: the image of a virtual disk may be larger than the disk it goes to.
bool skipTo(off_t place, int from, int to) {
    return ftruncate(to, place) == 0 && lseek(from, place, SEEK_SET) == place &&
           lseek(to, place, SEEK_SET) == place;
}

/// The bytes of the next piece; 0 at the end, negative after a failure. The kernel copies by itself
/// only within one disk, or between two of one kind.
ssize_t copyPiece(int from, const std::string& source, int to, std::uint64_t most) {
    constexpr std::size_t kPiece = 1 << 20;
    const std::size_t wanted = std::min<std::uint64_t>(kPiece, most);
    const ssize_t inKernel = copy_file_range(from, nullptr, to, nullptr, wanted, 0);
    if (inKernel > 0) return inKernel;
    // The kernel does not copy between all file systems, and on some it says 0 too early.
    std::array<char, kPiece / 4> buffer;
    const ssize_t count = [&] {
        const DiskLook look(source);
        return read(from, buffer.data(), std::min(buffer.size(), wanted));
    }();
    for (ssize_t done = 0; done < count;) {
        const ssize_t written = write(to, buffer.data() + done, count - done);
        if (written < 0) return written;
        done += written;
    }
    return count;
}

/// FAT has no file of 4 GB, however much room there is.
bool failToFill() {
    return errno == EFBIG ? failWith(ERROR_NOT_SUPPORTED) : hostFailure();
}

bool hasChanged(int file, const struct stat& before) {
    struct stat now {};
    return fstat(file, &now) != 0 || now.st_size != before.st_size ||
           now.st_mtim.tv_sec != before.st_mtim.tv_sec ||
           now.st_mtim.tv_nsec != before.st_mtim.tv_nsec;
}

}  // namespace

bool keepsHoles(const std::string& folder) {
    const UnnamedFile probe(folder);
    return keepsHoles(probe.get());
}

std::uint64_t bytesWithoutHoles(const std::string& source, const struct stat& status) {
    if (!mayHaveHoles(status)) return static_cast<std::uint64_t>(status.st_size);
    const DiskLook look(source);
    const Descriptor file(open(source.c_str(), O_RDONLY | O_NONBLOCK | O_CLOEXEC));
    std::uint64_t bytes = 0;
    for (off_t at = 0; at < status.st_size;) {
        const Part data = nextData(file.get(), at, status.st_size);
        at = std::min(data.end, status.st_size);
        bytes += static_cast<std::uint64_t>(std::max<off_t>(at - data.begin, 0));
    }
    return bytes;
}

bool copyFileExactly(const std::string& source, const std::string& target, bool replaces,
                     const CopyProgress& progress) {
    // What has become a FIFO meanwhile must not block.
    const Descriptor from = [&] {
        const DiskLook look(source);
        return Descriptor(open(source.c_str(), O_RDONLY | O_NONBLOCK | O_CLOEXEC));
    }();
    struct stat original {};
    if (!from || fstat(from.get(), &original) != 0) return hostFailure(source);
    if (!S_ISREG(original.st_mode)) return failWith(ERROR_NOT_SUPPORTED);
    UnnamedFile to(target.substr(0, target.rfind('/')));
    if (!to) return hostFailure(target);

    std::uint64_t copied = 0;
    Part data;
    if (mayHaveHoles(original) && keepsHoles(to.get())) data.end = 0;
    for (off_t at = 0;;) {
        if (at == data.end) {
            data = nextData(from.get(), at, original.st_size);
            at = data.begin;
            if (!skipTo(at, from.get(), to.get())) return failToFill();
        }
        const ssize_t count = copyPiece(from.get(), source, to.get(), data.end - at);
        if (count < 0 || !writeSteadily(to.get(), at, at + count)) return failToFill();
        at += count;
        copied += static_cast<std::uint64_t>(count);
        if (!progress(copied)) return failWith(ERROR_CANCELLED);
        if (count == 0) break;
    }
    if (hasChanged(from.get(), original)) return failWith(ERROR_SHARING_VIOLATION);
    fchmod(to.get(), original.st_mode & ACCESSPERMS);
    to.setTimes(timesOf(original));
    // The last good copy gives way only to one that the disk has.
    if (replaces && fsync(to.get()) != 0 && errno != EINVAL) return hostFailure();
    // Its disk may have taken its time for that.
    if (!progress(copied)) return failWith(ERROR_CANCELLED);
    return to.name(target, replaces);
}

bool hasSameContent(const std::string& source, const std::string& target,
                    const CopyProgress& progress) {
    constexpr std::size_t kPiece = 1 << 18;
    std::ifstream one(source, std::ios::binary), other(target, std::ios::binary);
    std::vector<char> a(kPiece), b(kPiece);
    for (std::uint64_t compared = 0; one && other;) {
        {
            const DiskLook look(source);
            one.read(a.data(), kPiece);
        }
        other.read(b.data(), kPiece);
        const auto size = static_cast<std::size_t>(one.gcount());
        if (one.bad() || other.bad() || one.gcount() != other.gcount() ||
            std::memcmp(a.data(), b.data(), size) != 0)
            return false;
        compared += size;
        if (!progress(compared)) return false;
    }
    return one.eof() && other.eof();
}

bool failToName(const std::string& path) {
    const int code = errno;
    if (code == EILSEQ || code == ENAMETOOLONG) return failWith(ERROR_NOT_SUPPORTED);
    // Drivers differ in how they refuse a ":" or "?".
    const bool isRefused = (code == EINVAL || code == ENOENT) &&
                           access(path.substr(0, path.rfind('/')).c_str(), F_OK) == 0;
    return isRefused ? failWith(ERROR_INVALID_NAME) : hostFailure(path, code);
}

bool makeLink(const std::string& text, const std::string& target, const struct stat& original) {
    if (symlink(text.c_str(), target.c_str()) == 0) {
        setTime(target, original);
        return true;
    }
    const bool hasNone = errno == EPERM || errno == EOPNOTSUPP || errno == ENOSYS;
    return hasNone ? failWith(ERROR_NOT_SUPPORTED) : hostFailure(target);
}

void setTime(const std::string& path, const struct stat& original) {
    utimensat(AT_FDCWD, path.c_str(), timesOf(original).data(), AT_SYMLINK_NOFOLLOW);
}

void setModeAndTime(const std::string& folder, const struct stat& original) {
    setTime(folder, original);
    chmod(folder.c_str(), original.st_mode & ALLPERMS);
}

std::chrono::nanoseconds timeGranularity(const std::string& folder) {
    using namespace std::chrono_literals;
    constexpr timespec kFine{1'000'000'001, 123'456'789};
    const UnnamedFile probe(folder);
    probe.setTimes({kFine, kFine});
    struct stat kept {};
    if (fstat(probe.get(), &kept) != 0 || kept.st_mtim.tv_nsec == kFine.tv_nsec) return 0s;
    return kept.st_mtim.tv_nsec == 0 ? 2000ms : 10ms;
}

bool isOneName(const std::string& folder, const std::string& name, const std::string& other) {
    const auto isFound = [&](const std::string& spelling) {
        struct stat ignored {};
        return lstat((folder + '/' + spelling).c_str(), &ignored) == 0;
    };
    if (!isFound(name) || !isFound(other)) return false;
    // Inode numbers do not tell: some file systems make one up for each spelling.
    int listed = 0;
    std::error_code failed;
    for (std::filesystem::directory_iterator each(folder, failed), end; each != end;
         each.increment(failed)) {
        listed += each->path().filename() == name || each->path().filename() == other;
    }
    return listed < 2;
}

}  // namespace tovan
