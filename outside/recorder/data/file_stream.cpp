#include "outside/recorder/data/file_stream.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <cstdlib>
#include <cstring>
#include <memory>

#include "outside/recorder/base/host_file.h"
#include "outside/recorder/data/iso_library.h"

namespace tovan::recorder {

namespace {

constexpr std::size_t kReadAhead = 256 * 1024;
/// Tells these files from others in an image: the same file twice is recorded once.
constexpr unsigned kFileSystem = 0x52454331;

/// What the library's own structure looks like; C++ cannot read its declaration.
struct Stream {
    IsoStreamIface* kind;
    int references;
    struct Data* data;
};

struct Data {
    SourceFile file;
    SourceFiles& files;

    struct Open {
        HostFile file;
        std::uint64_t at = 0;
        std::size_t used = 0;
        std::size_t filled = 0;
        std::array<std::byte, kReadAhead> buffer;
    };
    std::unique_ptr<Open> open = nullptr;
};

Data& of(IsoStream* stream) {
    return *reinterpret_cast<Stream*>(stream)->data;
}

int open(IsoStream* stream) {
    Data& data = of(stream);
    data.files.begin(data.file.path);
    data.open = std::unique_ptr<Data::Open>(new Data::Open);
    data.open->file = HostFile::open(data.file.path);
    if (!data.open->file) {
        data.files.fail(Result::fileMissing, data.file.path);
        return ISO_FILE_ERROR;
    }
    ::posix_fadvise(data.open->file.descriptor(), 0, 0, POSIX_FADV_SEQUENTIAL);
    return 1;
}

int read(IsoStream* stream, void* buffer, std::size_t count) {
    Data& data = of(stream);
    Data::Open& from = *data.open;
    auto* into = static_cast<std::byte*>(buffer);
    std::size_t done = 0;
    while (done < count) {
        if (from.used == from.filled) {
            const std::uint64_t left = data.file.size - from.at;
            if (left == 0) break;
            const std::span space =
                std::span(from.buffer).first(std::min<std::uint64_t>(left, kReadAhead));
            from.used = from.filled = 0;
            try {
                from.filled = from.file.readUpTo(from.at, space);
            } catch (const Failure&) {
            }
            if (from.filled < space.size()) {
                data.files.fail(Result::readFailed, data.file.path);
                return ISO_FILE_READ_ERROR;
            }
            from.at += from.filled;
        }
        const std::size_t part = std::min(count - done, from.filled - from.used);
        std::memcpy(into + done, from.buffer.data() + from.used, part);
        from.used += part;
        done += part;
    }
    return static_cast<int>(done);
}

std::int64_t modified(const struct stat& facts) {
    return facts.st_mtim.tv_sec * 1'000'000'000 + facts.st_mtim.tv_nsec;
}

/// A file that only grew is on the disc as it was; one that was changed in between is a mixture.
int close(IsoStream* stream) {
    Data& data = of(stream);
    struct stat now {};
    if (data.open->file && data.open->at == data.file.size &&
        ::fstat(data.open->file.descriptor(), &now) == 0 &&
        static_cast<std::uint64_t>(now.st_size) <= data.file.size &&
        modified(now) != data.file.modified)
        data.files.fail(Result::readFailed, data.file.path);
    data.open.reset();
    return 1;
}

off_t size(IsoStream* stream) {
    return static_cast<off_t>(of(stream).file.size);
}

int isRepeatable(IsoStream*) {
    return 1;
}

void identify(IsoStream* stream, unsigned* fileSystem, dev_t* device, ino_t* number) {
    const SourceFile& file = of(stream).file;
    *fileSystem = kFileSystem;
    *device = file.device;
    *number = file.number;
}

void release(IsoStream* stream) {
    delete &of(stream);
}

int updateSize(IsoStream*) {
    return 1;
}

IsoStream* inputOf(IsoStream*, int) {
    return nullptr;
}

IsoStreamIface kind = {
    4,       {'u', 's', 'e', 'r'}, open,    close,   size,   read, isRepeatable, identify,
    release, updateSize,           inputOf, nullptr, nullptr};

}  // namespace

void SourceFiles::begin(const std::string& path) {
    ++opened_;
    if (Progress* const progress = progress_) progress->setItem(opened_, path);
}

void SourceFiles::fail(Result result, const std::string& path) {
    std::scoped_lock lock(changing_);
    if (!failure_) failure_ = Failure::whileReading(result, path);
}

void SourceFiles::throwIfFailed() const {
    std::scoped_lock lock(changing_);
    if (failure_) throw *failure_;
}

SourceFile lookAt(const std::string& path) {
    struct stat facts {};
    if (::stat(path.c_str(), &facts) != 0 || !S_ISREG(facts.st_mode) ||
        ::access(path.c_str(), R_OK) != 0)
        throw Failure::whileReading(Result::fileMissing, path);
    return {path,
            static_cast<std::uint64_t>(facts.st_size),
            modified(facts),
            (facts.st_mode & S_IXUSR) != 0,
            facts.st_dev,
            facts.st_ino};
}

iso_stream* newFileStream(SourceFile file, SourceFiles& files) {
    // The library frees the structure itself.
    auto* const stream = static_cast<Stream*>(std::malloc(sizeof(Stream)));
    if (!stream) throw std::bad_alloc();
    *stream = {&kind, 1, new Data{std::move(file), files}};
    return reinterpret_cast<iso_stream*>(stream);
}

}  // namespace tovan::recorder
