#include "outside/recorder/images/image_bytes.h"

#include <algorithm>
#include <cerrno>
#include <cstring>

namespace tovan::recorder {

namespace {

/// An open file, which stays the same one when its name is given to another.
class PlainBytes : public ImageBytes {
  public:
    PlainBytes(std::filesystem::path path, HostFile file)
        : path_(std::move(path)), file_(std::move(file)) {}

    std::uint64_t size() const override { return file_.size(); }
    std::uint64_t storedSize() const override { return std::min(size(), file_.storedSize()); }
    std::size_t readUpTo(std::uint64_t at, std::span<std::byte> into) override {
        const DiskLook look(path_.native(), looks_);
        const std::size_t count = file_.readUpTo(at, into);
        if (count < into.size() && !changedFile().empty())
            throw Failure::whileReading(Result::imageChanged, "the file has been cut short");
        return count;
    }
    std::filesystem::path changedFile() const override {
        const DiskLook look(path_.native(), looks_);
        return file_.version() == version_ ? std::filesystem::path() : path_;
    }
    std::filesystem::path pathAt(std::uint64_t) const override { return path_; }
    void check(Progress& progress) override { looks_ = progress.looks(); }

  private:
    const std::filesystem::path path_;
    const HostFile file_;
    const FileVersion version_ = file_.version();
    DiskLooks looks_;
};

class SwappedBytes : public PlainBytes {
  public:
    using PlainBytes::PlainBytes;

    std::size_t readUpTo(std::uint64_t at, std::span<std::byte> into) override {
        const std::size_t count = PlainBytes::readUpTo(at, into);
        for (std::size_t i = 0; i + 1 < count; i += 2) std::swap(into[i], into[i + 1]);
        return count;
    }
};

}  // namespace

void readFrom(const ImageBytes& file, const std::function<void()>& work) {
    try {
        work();
    } catch (Failure& failure) {
        if (!failure.reading) throw;
        if (failure.file.empty()) failure.file = file.pathAt(0);
        std::error_code unknown;
        if (!failure.file.empty() && !std::filesystem::exists(failure.file, unknown)) {
            failure.result = Result::noImage;
        } else if (const auto changed = file.changedFile(); !changed.empty()) {
            failure.result = Result::imageChanged;
            failure.file = changed;
        }
        throw;
    }
}

HostFile openImageFile(const std::filesystem::path& path) {
    static constexpr std::pair<int, Result> kReasons[] = {
        {ENOENT, Result::noImage},        {ENOTDIR, Result::noImage},
        {EACCES, Result::imageForbidden}, {EPERM, Result::imageForbidden},
        {EINVAL, Result::damagedImage},
    };
    const DiskLook look(path.native());
    HostFile file = HostFile::open(path);
    if (file) return file;
    const int error = errno;
    const auto* const reason = std::ranges::find(kReasons, error, &std::pair<int, Result>::first);
    Failure failure(reason == std::end(kReasons) ? Result::readFailed : reason->second,
                    path.native() + ": " + std::strerror(error));
    failure.file = path;
    throw failure;
}

std::shared_ptr<ImageBytes> plainBytes(std::filesystem::path path, HostFile file) {
    return std::make_shared<PlainBytes>(std::move(path), std::move(file));
}

std::shared_ptr<ImageBytes> swappedBytes(std::filesystem::path path, HostFile file) {
    return std::make_shared<SwappedBytes>(std::move(path), std::move(file));
}

}  // namespace tovan::recorder
