/*
 * Reads, writes and sizes host files through their descriptors, and gives new files their names
 * only once their content is on the disk. Short transfers and interrupted calls are continued in
 * loops, and what still fails becomes a Failure that tells a full disk from other errors and marks
 * trouble with reading. A new file passes from the constructor of NewFile through writes to
 * finish(), which syncs it, names it and syncs its folder. Code that writes into a folder runs
 * inside writeInto(), which turns a plain file failure into one about the folder.
 */
#include "outside/recorder/base/host_file.h"

#include <fcntl.h>
#include <sys/statvfs.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstring>

#include "outside/recorder/base/failure.h"
#include "platform/system/chosen_folders.h"
#include "platform/system/disk_look.h"
#include "platform/system/host_files.h"
#include "platform/system/paths.h"
#include "platform/system/target_folder.h"
#include "platform/system/unfinished_copies.h"

namespace tovan::recorder {

namespace {

// That is 8,388,608 bytes. readText() compares before it allocates, so a huge file costs no
// memory.
constexpr std::uint64_t kLongestText = 8u << 20;

[[noreturn]] void throwError(const char* what) {
    // Kept first, since building the message may change errno.
    const int error = errno;
    // A used-up quota and a file that outgrows the permitted size count as a full disk too.
    const bool full = error == ENOSPC || error == EDQUOT || error == EFBIG;
    throw Failure(full ? Result::diskFull : Result::fileFailed,
                  std::string(what) + ": " + std::strerror(error));
}

}  // namespace

FileVersion versionOf(const struct stat& facts) {
    // Nanoseconds reach to the year 2262.
    constexpr std::int64_t kMostSeconds = 9'000'000'000;
    // 9e9 seconds make 9e18 nanoseconds, which still fits below the 9.22e18 that a signed 64-bit
    // number can hold. A time beyond that is clamped, as the product would overflow.
    const std::int64_t seconds = std::clamp(facts.st_mtim.tv_sec, -kMostSeconds, kMostSeconds);
    return {static_cast<std::uint64_t>(facts.st_size),
            seconds * 1'000'000'000 + facts.st_mtim.tv_nsec};
}

HostFile HostFile::open(const std::filesystem::path& path) {
    if (isStream(path)) {
        // The caller learns the reason from errno alone, so a refusal without any system call has
        // to set it.
        errno = EINVAL;
        return {};
    }
    // What has become a FIFO meanwhile would wait for a writer.
    HostFile file(::open(path.c_str(), O_RDONLY | O_NONBLOCK | O_NOCTTY | O_CLOEXEC));
    struct stat facts {};
    if (!file || ::fstat(file.descriptor(), &facts) != 0) return {};
    if (S_ISREG(facts.st_mode) || S_ISBLK(facts.st_mode)) return file;
    // The descriptor goes first, because closing it may change errno.
    file = {};
    errno = EINVAL;
    return {};
}

HostFile HostFile::openToChange(const std::filesystem::path& path) {
    // Without O_CREAT the file has to exist already.
    HostFile file(::open(path.c_str(), O_RDWR | O_NOCTTY | O_CLOEXEC));
    if (!file) throwError("open");
    return file;
}

std::uint64_t HostFile::size() const {
    struct stat facts {};
    if (::fstat(descriptor(), &facts) != 0) throwError("size");
    return static_cast<std::uint64_t>(facts.st_size);
}

std::uint64_t HostFile::storedSize() const {
    struct stat facts {};
    if (::fstat(descriptor(), &facts) != 0) throwError("size");
    // st_blocks counts units of S_BLKSIZE, 512 bytes, whatever the block size of the file system:
    // 8 of them are 4096 bytes, however long a sparse file claims to be.
    return static_cast<std::uint64_t>(facts.st_blocks) * S_BLKSIZE;
}

FileVersion HostFile::version() const {
    struct stat facts {};
    return ::fstat(descriptor(), &facts) == 0 ? versionOf(facts) : FileVersion();
}

std::size_t HostFile::readUpTo(std::uint64_t at, std::span<std::byte> into) const {
    std::size_t done = 0;
    while (done < into.size()) {
        // pread() may deliver less than it was asked for. After 4096 of 10000 bytes the next round
        // asks for 5904 at `at` + 4096. The file position stays where it is, which copyFrom()
        // relies on.
        const ssize_t count = ::pread(descriptor(), into.data() + done, into.size() - done,
                                      static_cast<off_t>(at + done));
        if (count < 0 && errno == EINTR) continue;
        if (count < 0) throw Failure::whileReading(Result::readFailed, std::strerror(errno));
        if (count == 0) break;
        done += static_cast<std::size_t>(count);
    }
    return done;
}

void HostFile::read(std::uint64_t at, std::span<std::byte> into) const {
    if (readUpTo(at, into) != into.size())
        throw Failure::whileReading(Result::readFailed, "the file ends too early");
}

void HostFile::write(std::uint64_t at, std::span<const std::byte> data) const {
    while (!data.empty()) {
        const ssize_t count =
            ::pwrite(descriptor(), data.data(), data.size(), static_cast<off_t>(at));
        if (count < 0 && errno == EINTR) continue;
        if (count < 0) throwError("write");
        at += static_cast<std::uint64_t>(count);
        data = data.subspan(static_cast<std::size_t>(count));
    }
}

// The null offsets make the kernel use and move the file positions of both descriptors, so both
// must still stand at the start.
void HostFile::copyFrom(const HostFile& source) const {
    for (std::uint64_t left = source.size(); left > 0;) {
        const ssize_t count =
            ::copy_file_range(source.descriptor(), nullptr, descriptor(), nullptr, left, 0);
        if (count < 0 && errno == EINTR) continue;
        if (count < 0) throwError("copy");
        // Nothing more comes although size() had promised `left` bytes. Without this the loop
        // would never end.
        if (count == 0) throw Failure::whileReading(Result::readFailed, "the file has shrunk");
        left -= static_cast<std::uint64_t>(count);
    }
}

void HostFile::resize(std::uint64_t size) const {
    if (::ftruncate(descriptor(), static_cast<off_t>(size)) != 0) throwError("resize");
}

void HostFile::sync() const {
    // fdatasync() also writes the metadata needed to read the data back, such as a new length, but
    // may leave out the time stamps.
    if (::fdatasync(descriptor()) != 0) throwError("sync");
}

void HostFile::requireRoom(std::uint64_t bytes) const {
    struct statvfs disk {};
    // Without an answer the check is skipped, and the writing itself has to show whether there is
    // room.
    if (::fstatvfs(descriptor(), &disk) != 0) return;
    const std::uint64_t room = std::uint64_t{disk.f_bavail} * disk.f_frsize;
    if (room < bytes)
        throw Failure(Result::diskFull, "the disk has " + std::to_string(room) + " of " +
                                            std::to_string(bytes) + " bytes");
}

void HostFile::writeSteadily(std::uint64_t before, std::uint64_t now) const {
    if (!tovan::writeSteadily(descriptor(), before, now)) throwError("write");
}

// Not every file system knows O_TMPFILE. Whenever that open fails, a temporary copy with a name
// takes its place, and only if that cannot be made either is a Failure thrown. O_EXCL must not be
// added, since it would forbid linking the file to a name later.
NewFile::NewFile(const std::filesystem::path& folder)
    : folder_(folder), file_(::open(folder.c_str(), O_TMPFILE | O_RDWR | O_CLOEXEC, 0666)) {
    removeUnfinishedCopies(folder);
    if (file_) return;
    temporary_ = UnfinishedCopy(folder);
    file_ = HostFile(temporary_.make(0666));
    if (!file_) throwError("new file");
}

/// False when the name is taken.
bool NewFile::takeName(const std::filesystem::path& path) {
    // Following this link in /proc leads linkat() to the open file itself, which has no path of
    // its own.
    const std::string self = "/proc/self/fd/" + std::to_string(file_.descriptor());
    // FAT and exFAT have neither files without a name nor hard links.
    const bool named = temporary_ ? temporary_.moveTo(path, false)
                                  : ::linkat(AT_FDCWD, self.c_str(), AT_FDCWD, path.c_str(),
                                             AT_SYMLINK_FOLLOW) == 0;
    if (!named && errno != EEXIST) throwError("name");
    return named;
}

// The content is synced before any name is given, so that a crash cannot leave the final name on a
// file that is not yet whole.
bool NewFile::finish(const std::filesystem::path& path, bool replace,
                     const std::function<void()>& begin) {
    file_.sync();
    // Only a rename replaces, and it needs a name to begin with.
    while (replace && !temporary_) {
        // `temporary_` is still empty here, so takeName() links the file to the temporary name. If
        // that name is taken, the next round tries again with a new UnfinishedCopy.
        UnfinishedCopy named(folder_);
        if (takeName(named.path())) temporary_ = std::move(named);
    }
    // If this throws, `path` has not been touched and an old file there stays.
    if (begin) begin();
    if (!replace && !takeName(path)) return false;
    if (replace && !temporary_.moveTo(path, true)) throwError("rename");
    HostFile folder(::open(folder_.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC));
    // The name is an entry of the folder, which needs a sync of its own. The file is in place by
    // now, so an error here is not reported.
    if (folder) ::fsync(folder.descriptor());
    return true;
}

void writeInto(const std::filesystem::path& folder, const std::function<void()>& work) {
    const DiskLook look(folder.native());
    // This comes before the work, which might otherwise create the folder anew in the empty place
    // of its disk.
    if (stateOfFolder(fromHostPath(folder.native())) == FolderState::disconnected) {
        Failure failure(Result::folderGone);
        failure.file = folder;
        throw failure;
    }
    const TargetFolder target(folder);
    try {
        work();
    } catch (const Failure& failure) {
        // A full disk and trouble with the source say nothing about the folder and pass unchanged.
        if (failure.result != Result::fileFailed || failure.reading) throw;
        // A text that merely describes the old result would contradict the new one, so it is
        // dropped.
        const bool hasOwnWords = failure.what() != std::string_view(describe(failure.result));
        const std::filesystem::path gone = target.findGone();
        // A file in its place takes no files either.
        const bool isForbidden = ::access((folder / ".").c_str(), W_OK) != 0;
        // What is gone is looked for first, because access() fails for a missing folder too and
        // would make it seem forbidden.
        Failure ofFolder(!gone.empty() ? Result::folderGone
                         : isForbidden ? Result::folderForbidden
                                       : Result::folderFailed,
                         hasOwnWords ? failure.what() : "");
        ofFolder.file = gone.empty() ? folder : gone;
        throw ofFolder;
    }
}

// Climbs to the nearest parent that exists: with only /a left of /a/b/c, it is the device of /a.
// If no step can be looked at, `facts` stays zeroed and the result is 0.
std::uint64_t diskWith(std::filesystem::path folder) {
    struct stat facts {};
    while (::stat(folder.c_str(), &facts) != 0 && folder.has_relative_path())
        folder = folder.parent_path();
    return facts.st_dev;
}

std::optional<std::string> readText(const std::filesystem::path& path) {
    const HostFile file = HostFile::open(path);
    if (!file || file.size() > kLongestText) return std::nullopt;
    std::string text(file.size(), '\0');
    // The file may have shrunk since its size was taken, so the text is cut to what was read.
    text.resize(file.readUpTo(0, std::as_writable_bytes(std::span(text))));
    return text;
}

void writeText(const std::filesystem::path& path, std::string_view text) {
    // The new file is made in the same folder because a rename cannot cross file systems.
    NewFile file(path.parent_path());
    file.file().write(0, std::as_bytes(std::span(text)));
    file.finish(path, true);
}

}  // namespace tovan::recorder
