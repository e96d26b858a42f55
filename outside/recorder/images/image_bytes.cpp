#include "outside/recorder/images/image_bytes.h"

#include <algorithm>
#include <cstring>
#include <mutex>

#include "outside/recorder/sound/audio_file.h"
#include "platform/system/paths.h"

namespace tovan::recorder {

namespace {

class PlainBytes : public ImageBytes {
  public:
    explicit PlainBytes(HostFile file) : file_(std::move(file)) {}

    std::uint64_t size() const override { return file_.size(); }
    std::uint64_t storedSize() const override { return std::min(size(), file_.storedSize()); }
    std::size_t readUpTo(std::uint64_t at, std::span<std::byte> into) override {
        const std::size_t count = file_.readUpTo(at, into);
        if (count < into.size() && at + count < version_.size)
            throw Failure::whileReading(Result::readFailed, "the file has been cut short");
        return count;
    }
    bool hasChanged() const override { return file_.version() != version_; }

  private:
    HostFile file_;
    FileVersion version_ = file_.version();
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

class DecodedBytes : public ImageBytes {
  public:
    explicit DecodedBytes(std::u16string path)
        : path_(std::move(path)),
          file_(HostFile::open(findHostPath(path_))),
          version_(file_.version()),
          reader_(openSound(codecs_, path_)) {}

    std::uint64_t size() const override {
        return reader_.properties().samples * sizeof(StereoSample);
    }

    std::size_t readUpTo(std::uint64_t at, std::span<std::byte> into) override {
        std::scoped_lock lock(reading_);
        if (at != next_ && !reader_.seek(at / sizeof(StereoSample))) throw soundFailure(path_);
        std::vector<StereoSample> samples(into.size() / sizeof(StereoSample));
        const auto count = reader_.read(samples);
        if (!count) throw soundFailure(path_);
        const std::size_t bytes = *count * sizeof(StereoSample);
        std::memcpy(into.data(), samples.data(), bytes);
        next_ = at + bytes;
        return bytes;
    }

    bool hasChanged() const override { return file_.version() != version_; }

    void check(Progress& progress) override {
        AudioReader whole = openSound(codecs_, path_);
        findPeaks(whole, path_, progress);
    }

  private:
    const AudioCodecs codecs_;
    const std::u16string path_;
    const HostFile file_;
    const FileVersion version_;
    std::mutex reading_;
    AudioReader reader_;
    std::uint64_t next_ = 0;
};

}  // namespace

std::shared_ptr<ImageBytes> plainBytes(HostFile file) {
    return std::make_shared<PlainBytes>(std::move(file));
}

std::shared_ptr<ImageBytes> swappedBytes(HostFile file) {
    return std::make_shared<SwappedBytes>(std::move(file));
}

std::shared_ptr<ImageBytes> decodedBytes(const std::filesystem::path& path) {
    return std::make_shared<DecodedBytes>(fromHostPath(path.native()));
}

}  // namespace tovan::recorder
