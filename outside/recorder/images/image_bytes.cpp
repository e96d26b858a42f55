/*
 * Gives access to the bytes of image files, as they are or with each pair swapped, and works out
 * why opening or reading one has failed. An open file remembers its version from the start, and
 * later checks compare with that. Work that reads is meant to run inside readFrom, which completes
 * a Failure on its way out with the file, the cause and whether the image has changed.
 */
#include "outside/recorder/images/image_bytes.h"

#include <algorithm>
#include <cerrno>
#include <cstring>

namespace tovan::recorder {

namespace {

/// An open file, which stays the same one when its name is given to another.
class PlainBytes : public ImageBytes {
  public:
    PlainBytes(const std::filesystem::path& path, HostFile file)
        : origin_(originOf(path)), file_(std::move(file)) {}

    std::uint64_t size() const override { return file_.size(); }
    std::uint64_t storedSize() const override { return std::min(size(), file_.storedSize()); }
    std::size_t readUpTo(std::uint64_t at, std::span<std::byte> into) override {
        const DiskLook look(origin_.file.native(), looks_);
        const std::size_t count = file_.readUpTo(at, into);
        // Too few bytes may just mean the end of the file. Only together with a changed version do
        // they count as a failure.
        if (count < into.size() && !changedFile().empty())
            throw Failure::whileReading(Result::imageChanged, "the file has been cut short");
        return count;
    }
    std::filesystem::path changedFile() const override {
        const DiskLook look(origin_.file.native(), looks_);
        return file_.version() == version_ ? std::filesystem::path() : origin_.file;
    }
    const Origin& originAt(std::uint64_t) const override { return origin_; }
    // Reads nothing; it keeps the looks of this progress for the reads and version checks that
    // follow.
    void check(Progress& progress) override { looks_ = progress.looks(); }

  private:
    const Origin origin_;
    const HostFile file_;
    // Members are initialized in the order of their declaration, so this has to stay below file_.
    const FileVersion version_ = file_.version();
    DiskLooks looks_;
};

class SwappedBytes : public PlainBytes {
  public:
    using PlainBytes::PlainBytes;

    std::size_t readUpTo(std::uint64_t at, std::span<std::byte> into) override {
        const std::size_t count = PlainBytes::readUpTo(at, into);
        // 01 02 03 04 becomes 02 01 04 03. Pairs count from `at`, so reads have to begin at an
        // even place; an odd last byte stays as it is.
        for (std::size_t i = 0; i + 1 < count; i += 2) std::swap(into[i], into[i + 1]);
        return count;
    }
};

}  // namespace

Result whyNoImage(const Origin& file, Result told) {
    const Result why = whyUnreadable(file, told);
    return why == Result::fileMissing ? Result::noImage : why;
}

void readFrom(const ImageBytes& file, const std::function<void()>& work) {
    try {
        work();
    } catch (Failure& failure) {
        // Other failures say nothing about the image and pass unchanged.
        if (!failure.reading) throw;
        if (failure.file.empty()) blame(file.originAt(0), failure);
        failure.result = whyNoImage({failure.file, failure.disk}, failure.result);
        // Such a result stands, and the versions are compared only when the image is not gone.
        if (isImageGone(failure.result)) throw;
        if (const auto changed = file.changedFile(); !changed.empty()) {
            failure.result = Result::imageChanged;
            failure.file = changed;
        }
        // The failure was caught by reference, so this passes on the same object with what has
        // been filled in.
        throw;
    }
}

HostFile openImageFile(const std::filesystem::path& path) {
    const DiskLook look(path.native());
    HostFile file = HostFile::open(path);
    if (file) return file;
    // Kept at once, since the calls below may overwrite errno.
    const int error = errno;
    const Origin origin = originOf(path);
    Failure failure(whyNoImage(origin, resultOfOpening(error)),
                    path.native() + ": " + std::strerror(error));
    blame(origin, failure);
    throw failure;
}

std::shared_ptr<ImageBytes> plainBytes(const std::filesystem::path& path, HostFile file) {
    return std::make_shared<PlainBytes>(path, std::move(file));
}

std::shared_ptr<ImageBytes> swappedBytes(const std::filesystem::path& path, HostFile file) {
    return std::make_shared<SwappedBytes>(path, std::move(file));
}

}  // namespace tovan::recorder
