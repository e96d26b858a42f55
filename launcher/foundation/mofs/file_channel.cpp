#include "launcher/foundation/mofs/file_channel.h"

#include <algorithm>

#include "platform/base/last_error.h"
#include "platform/system/file_details.h"

namespace tovan::launcher::mofs {
namespace {

/// No file system keeps more in an extended attribute.
constexpr std::uint64_t kLargestResource = 64 << 10;

Access accessOf(unsigned mode) {
    if (!(mode & kAnyWrite)) return Access::read;
    return mode & kAnyRead ? Access::readWrite : Access::write;
}

bool failure(DWORD reason) {
    SetLastError(reason);
    return false;
}

}  // namespace

NTFS_FILE_CHANNEL::NTFS_FILE_CHANNEL(const NTFS_DIR_ENTRY& entry, unsigned mode)
    : BASE_COMMON(MOFSVolumeTypeName(VT_NTFS)),
      entry_(entry),
      mode_(mode),
      file_(entry.getPath(), accessOf(mode),
            mode & (kReadAlone | kWriteAlone) ? Share::none : Share::readWrite,
            Disposition::openExisting) {
    outcome(getFlag(), u"open");
}

int NTFS_FILE_CHANNEL::setPos(std::int64_t& position, File::From origin) {
    std::uint64_t from = origin == File::From::current ? position_ : 0;
    if (origin == File::From::end && getEof(from) != kOk) return lastError();
    const auto wanted = static_cast<std::int64_t>(from + position);
    if (!file_.seek(wanted)) return reportLastError(u"setPos");
    position_ = position = wanted;
    return reportError(kOk);
}

int NTFS_FILE_CHANNEL::getEof(std::uint64_t& size) {
    std::optional<std::uint64_t> known;
    if (!(mode_ & kResourceFork)) {
        known = file_.size();
    } else if (const auto content = resource()) {
        known = content->size();
    }
    size = known.value_or(0);
    return outcome(known.has_value(), u"getEof");
}

int NTFS_FILE_CHANNEL::setEof(std::uint64_t size) {
    return outcome(mode_ & kResourceFork ? changeResource(size, {}, true) : file_.resize(size),
                   u"setEof");
}

int NTFS_FILE_CHANNEL::read(std::span<std::byte> into, std::size_t& count) {
    std::optional<std::size_t> got;
    if (!(mode_ & kResourceFork)) {
        got = file_.read(into);
    } else if (const auto content = resource()) {
        const auto rest = std::span(*content).subspan(std::min(position_, content->size()));
        got = std::min(rest.size(), into.size());
        std::ranges::copy(rest.first(*got), into.begin());
    }
    count = got.value_or(0);
    position_ += count;
    return outcome(got.has_value(), u"read");
}

int NTFS_FILE_CHANNEL::gather_read(std::span<std::span<std::byte>> buffers, std::size_t& total) {
    total = 0;
    for (std::span<std::byte>& buffer : buffers) {
        std::size_t count = 0;
        if (const int code = read(buffer, count)) return code;
        total += count;
        if (count < buffer.size()) {
            buffer = buffer.first(count);
            break;
        }
    }
    return reportError(kOk);
}

int NTFS_FILE_CHANNEL::write(std::span<const std::byte> data) {
    const std::uint64_t end = position_ + data.size();
    if (!(mode_ & kResourceFork ? changeResource(end, data, false) : file_.write(data))) {
        const int code = reportLastError(u"write");
        // A part of it may have been written.
        file_.seek(static_cast<std::int64_t>(position_));
        return code;
    }
    position_ = end;
    return mode_ & kUnbuffered ? flush() : reportError(kOk);
}

int NTFS_FILE_CHANNEL::close() {
    return outcome(file_ ? file_.close() : failure(ERROR_INVALID_HANDLE), u"close");
}

std::optional<std::vector<std::byte>> NTFS_FILE_CHANNEL::resource() const {
    if (file_) return readStream(entry_.getPath(), kResourceStream);
    SetLastError(ERROR_INVALID_HANDLE);
    return std::nullopt;
}

bool NTFS_FILE_CHANNEL::changeResource(std::uint64_t end, std::span<const std::byte> data,
                                       bool cuts) {
    if (!(mode_ & kAnyWrite)) return failure(ERROR_ACCESS_DENIED);
    if (end > kLargestResource) return failure(ERROR_DISK_FULL);
    auto content = resource();
    if (!content) return false;
    if (cuts || end > content->size()) content->resize(end);
    std::ranges::copy(data, content->begin() + (end - data.size()));
    return writeStream(entry_.getPath(), kResourceStream, *content);
}

}  // namespace tovan::launcher::mofs
