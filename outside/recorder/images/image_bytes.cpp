#include "outside/recorder/images/image_bytes.h"

#include <algorithm>
#include <cerrno>
#include <cstring>
#include <mutex>

#include "outside/recorder/sound/audio_file.h"
#include "platform/system/paths.h"

namespace tovan::recorder {

namespace {

/// An open file, which stays the same one when its name is given to another.
class FileBytes : public ImageBytes {
  public:
    FileBytes(std::filesystem::path path, HostFile file)
        : path_(std::move(path)), file_(std::move(file)) {}

    std::filesystem::path changedFile() const override {
        return file_.version() == version_ ? std::filesystem::path() : path_;
    }
    std::filesystem::path path() const override { return path_; }

  protected:
    const HostFile& file() const { return file_; }

  private:
    const std::filesystem::path path_;
    const HostFile file_;
    const FileVersion version_ = file_.version();
};

class PlainBytes : public FileBytes {
  public:
    using FileBytes::FileBytes;

    std::uint64_t size() const override { return file().size(); }
    std::uint64_t storedSize() const override { return std::min(size(), file().storedSize()); }
    std::size_t readUpTo(std::uint64_t at, std::span<std::byte> into) override {
        const std::size_t count = file().readUpTo(at, into);
        if (count < into.size() && !changedFile().empty())
            throw Failure::whileReading(Result::imageChanged, "the file has been cut short");
        return count;
    }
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

class DecodedBytes : public FileBytes {
  public:
    DecodedBytes(std::filesystem::path path, HostFile file)
        : FileBytes(std::move(path), std::move(file)),
          name_(fromHostPath(this->path().native())),
          reader_(openSound(codecs_, name_)) {}

    std::uint64_t size() const override {
        return reader_.properties().samples * sizeof(StereoSample);
    }
    bool isFinerThanCd() const override { return reader_.properties().isFinerThanCd; }

    std::size_t readUpTo(std::uint64_t at, std::span<std::byte> into) override {
        std::scoped_lock lock(reading_);
        // The disk may give what follows.
        if (!reader_) reader_ = openSound(codecs_, name_);
        if (!reader_.seek(at / sizeof(StereoSample))) throw soundFailure(name_);
        std::vector<StereoSample> samples(into.size() / sizeof(StereoSample));
        const auto count = reader_.read(samples);
        if (!count) throw soundFailure(name_);
        const std::size_t bytes = *count * sizeof(StereoSample);
        std::memcpy(into.data(), samples.data(), bytes);
        return bytes;
    }

    void check(Progress& progress) override {
        AudioReader whole = openSound(codecs_, name_);
        findPeaks(whole, name_, progress);
    }

  private:
    const AudioCodecs codecs_;
    const std::u16string name_;
    std::mutex reading_;
    AudioReader reader_;
};

class JoinedBytes : public ImageBytes {
  public:
    explicit JoinedBytes(std::vector<std::shared_ptr<ImageBytes>> files)
        : files_(std::move(files)) {}

    std::uint64_t size() const override {
        std::uint64_t size = 0;
        for (const auto& file : files_) size += file->size();
        return size;
    }

    std::size_t readUpTo(std::uint64_t at, std::span<std::byte> into) override {
        std::size_t done = 0;
        for (const auto& file : files_) {
            const std::uint64_t size = file->size();
            const std::uint64_t from = std::min(at, size);
            at -= from;
            const auto part =
                into.subspan(done, std::min<std::uint64_t>(into.size() - done, size - from));
            if (part.empty()) continue;
            std::size_t count = 0;
            readFrom(*file, [&] { count = file->readUpTo(from, part); });
            done += count;
            if (count < part.size()) break;
        }
        return done;
    }

    std::filesystem::path changedFile() const override {
        for (const auto& file : files_)
            if (auto changed = file->changedFile(); !changed.empty()) return changed;
        return {};
    }
    void check(Progress& progress) override {
        for (const auto& file : files_) readFrom(*file, [&] { file->check(progress); });
    }
    std::filesystem::path path() const override { return {}; }

  private:
    const std::vector<std::shared_ptr<ImageBytes>> files_;
};

}  // namespace

void readFrom(const ImageBytes& file, const std::function<void()>& work) {
    try {
        work();
    } catch (Failure& failure) {
        if (!failure.reading) throw;
        if (failure.file.empty()) failure.file = file.path();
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

std::shared_ptr<ImageBytes> decodedBytes(std::filesystem::path path, HostFile file) {
    return std::make_shared<DecodedBytes>(std::move(path), std::move(file));
}

std::shared_ptr<ImageBytes> joinedBytes(std::vector<std::shared_ptr<ImageBytes>> files) {
    return std::make_shared<JoinedBytes>(std::move(files));
}

}  // namespace tovan::recorder
