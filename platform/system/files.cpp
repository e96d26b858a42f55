/*
 * Opens regular files of the host under the suite's paths and works on them through a descriptor.
 * Opening keeps a fixed order: find the host's name, open without emptying, look at what was
 * opened, claim it against other users, and empty it last. The claim is made on the opened file
 * rather than on its name, so a file to be written that was deleted in between is opened anew.
 * readFile() builds on File and gathers a whole content up to a limit.
 */
#include "platform/system/files.h"

#include <fcntl.h>
#include <sys/stat.h>

#include <chrono>
#include <thread>

#include "platform/base/last_error.h"
#include "platform/system/host_error.h"
#include "platform/system/host_files.h"
#include "platform/system/paths.h"

namespace tovan {
namespace {

/// How often a file may be replaced between its opening and the claim on it.
constexpr int kAttempts = 8;

int openFlags(bool reads, bool writes, Disposition disposition) {
    int flags = reads && writes ? O_RDWR : writes ? O_WRONLY : O_RDONLY;
    // createAlways gets no O_TRUNC: open() would then empty the file before the claim shows
    // whether somebody else holds it.
    if (disposition != Disposition::openExisting) flags |= O_CREAT;
    if (disposition == Disposition::createNew) flags |= O_EXCL;
    // What has become a FIFO meanwhile would wait for somebody at its other end.
    return flags | O_NONBLOCK | O_NOCTTY | O_CLOEXEC;
}

/// A new file may get the inode of one that was just deleted, and for a moment meets the claim to
/// that.
OpenFileClaim claimNew(const struct stat& status, Access access, Share share) {
    // With a pause of at least a millisecond after each refusal, this waits about a fifth of a
    // second or longer before it gives up.
    constexpr int kTries = 200;
    OpenFileClaim claim(status, access, share);
    for (int i = 0; i < kTries && !claim.granted(); ++i) {
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
        claim = OpenFileClaim(status, access, share);
    }
    return claim;
}

}  // namespace

File::File(std::u16string_view path, Access access, Share share, Disposition disposition) {
    const std::string host = findHostPath(path);
    if (host.empty()) return;
    const bool empties = disposition == Disposition::createAlways;
    // Emptying needs a descriptor that is open for writing, even if the caller asks for read
    // access alone.
    const bool writes = access != Access::read || empties;
    const int flags = openFlags(access != Access::write, writes, disposition);

    // Asked before open(), since merely opening a FIFO already shows at its other end.
    if (isStream(host)) {
        SetLastError(ERROR_ACCESS_DENIED);
        return;
    }
    for (int attempt = 0; attempt < kAttempts; ++attempt) {
        Descriptor file(open(host.c_str(), flags, 0666));
        struct stat status {};
        if (!file || fstat(file.get(), &status) != 0) {
            hostFailure(host);
            return;
        }
        if (!S_ISREG(status.st_mode) || (writes && isReadOnly(status.st_mode))) {
            SetLastError(ERROR_ACCESS_DENIED);
            return;
        }
        OpenFileClaim claim = disposition == Disposition::createNew
                                  ? claimNew(status, access, share)
                                  : OpenFileClaim(status, access, share);
        if (!claim.granted()) return;
        // Deleted or replaced before the claim: what is written would be lost.
        if (writes && fstat(file.get(), &status) == 0 && status.st_nlink == 0) continue;
        if (empties && ftruncate(file.get(), 0) != 0) {
            hostFailure();
            return;
        }
        // The members are set last, so a failure above leaves the object without a file.
        claim_ = std::move(claim);
        file_ = std::move(file);
        return;
    }
    SetLastError(ERROR_SHARING_VIOLATION);
}

bool File::close() {
    // The descriptor closes before the claim goes, so nobody is let in while this file is still
    // open.
    const bool kept = file_.close() || hostFailure();
    claim_ = {};
    return kept;
}

std::optional<std::size_t> File::read(std::span<std::byte> into) {
    std::size_t done = 0;
    while (done < into.size()) {
        // One call may bring less than was asked for, so this goes on until the buffer is full or
        // a count of 0 marks the end.
        const ssize_t count = ::read(file_.get(), into.data() + done, into.size() - done);
        if (count == 0) break;
        if (count > 0) {
            done += static_cast<std::size_t>(count);
        } else if (errno != EINTR) {
            hostFailure();
            return std::nullopt;
        }
    }
    return done;
}

bool File::write(std::span<const std::byte> data) {
    while (!data.empty()) {
        // After a partial write the view moves on to the rest. A count of 0 sets no errno, so it
        // is reported as a full disk.
        const ssize_t count = ::write(file_.get(), data.data(), data.size());
        if (count > 0)
            data = data.subspan(static_cast<std::size_t>(count));
        else if (count == 0 || errno != EINTR)
            return hostFailure(count == 0 ? ENOSPC : errno);
    }
    return true;
}

bool File::seek(std::int64_t offset, From from) {
    const int whence = from == From::start ? SEEK_SET : from == From::current ? SEEK_CUR : SEEK_END;
    return lseek(file_.get(), offset, whence) >= 0 || hostFailure();
}

std::optional<std::uint64_t> File::position() const {
    const off_t position = lseek(file_.get(), 0, SEEK_CUR);
    if (position >= 0) return static_cast<std::uint64_t>(position);
    hostFailure();
    return std::nullopt;
}

std::optional<std::uint64_t> File::size() const {
    struct stat status {};
    if (fstat(file_.get(), &status) == 0) return static_cast<std::uint64_t>(status.st_size);
    hostFailure();
    return std::nullopt;
}

bool File::resize(std::uint64_t size) {
    return ftruncate(file_.get(), static_cast<off_t>(size)) == 0 || hostFailure();
}

bool File::flush() {
    return fsync(file_.get()) == 0 || hostFailure();
}

std::optional<std::vector<std::byte>> readFile(std::u16string_view path, std::uint64_t limit) {
    File file(path, Access::read, Share::readWrite, Disposition::openExisting);
    if (!file) return std::nullopt;
    // Some files of the host have a content but no size, so this reads until nothing more comes.
    std::vector<std::byte> content;
    // The extra byte lets the first read show the end: 5000 bytes under a limit of 5000 ask for
    // 5001 and get 5000. Under a limit of 4999 they ask for 5000, get them all and are refused.
    std::size_t expected = static_cast<std::size_t>(std::min(file.size().value_or(0), limit)) + 1;
    while (true) {
        const std::size_t known = content.size();
        content.resize(known + expected);
        const auto count = file.read(std::span(content).subspan(known));
        if (!count) return std::nullopt;
        content.resize(known + *count);
        if (content.size() > limit) {
            SetLastError(ERROR_MORE_DATA);
            return std::nullopt;
        }
        if (*count < expected) return content;
        // The buffer about doubles with each further round, but grows by at least 4096 bytes, as a
        // file without a size starts with a single one.
        expected = std::max<std::size_t>(content.size(), 4096);
    }
}

}  // namespace tovan
