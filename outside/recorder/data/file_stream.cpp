#include "outside/recorder/data/file_stream.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <cerrno>
#include <cstdlib>
#include <cstring>
#include <memory>
#include <utility>

#include "outside/recorder/base/host_file.h"
#include "outside/recorder/base/origin.h"
#include "outside/recorder/data/iso_library.h"

namespace tovan::recorder {

namespace {

constexpr std::size_t kReadAhead = 256 * 1024;
/// Tells these files from others in an image: the same file twice is recorded once.
constexpr unsigned kFileSystem = 0x52454331;

struct Open {
    HostFile file;
    FileVersion version;
    bool isBroken = false;
    std::uint64_t at = 0;
    std::size_t used = 0;
    std::size_t filled = 0;
    std::array<std::byte, kReadAhead> buffer;
};

/// Begins like the library's own structure, whose declaration C++ cannot read. There is one for
/// each file of an image, so all of it is a single piece of memory, with the name behind it.
struct Stream {
    IsoStreamIface* kind;
    int references;
    std::unique_ptr<Open> open;
    const SourceFolder* folder;
    std::uint64_t size;
    std::uint64_t identity;
    bool isOfDisc;

    char* name() { return reinterpret_cast<char*>(this + 1); }
    std::string path() { return folder->path + name(); }
    Origin origin() { return {path(), folder->ownDevice}; }
    void fail(Result told) { folder->files->fail(readingFailure(origin(), told)); }
    FileIdentity file() const { return {folder->device, identity, size}; }
    void noteBroken() {
        if (!std::exchange(open->isBroken, true)) folder->files->noteBroken(path(), file());
    }
};

Stream& of(IsoStream* stream) {
    return *reinterpret_cast<Stream*>(stream);
}

int open(IsoStream* stream) {
    Stream& source = of(stream);
    const std::string path = source.path();
    source.folder->files->begin(path, source.isOfDisc);
    const DiskLook look(source.folder->files->looks(), path);
    source.open = std::unique_ptr<Open>(new Open);
    Open& from = *source.open;
    from.file = HostFile::open(path);
    if (!from.file) {
        const Result told = resultOfOpening(errno);
        // Once a disk is unplugged, all that is still to come would be missing too.
        if (told == Result::readFailed || isDiskGone(source.origin())) {
            source.fail(told);
            return ISO_FILE_ERROR;
        }
    }
    from.version = from.file.version();
    if (!from.file || from.version.size != source.size) source.noteBroken();
    ::posix_fadvise(from.file.descriptor(), 0, 0, POSIX_FADV_SEQUENTIAL);
    return 1;
}

int read(IsoStream* stream, void* buffer, std::size_t count) {
    Stream& source = of(stream);
    Open& from = *source.open;
    auto* into = static_cast<std::byte*>(buffer);
    std::size_t done = 0;
    while (done < count) {
        if (from.used == from.filled) {
            const std::uint64_t left = source.size - from.at;
            if (left == 0) break;
            const std::span space =
                std::span(from.buffer).first(std::min<std::uint64_t>(left, kReadAhead));
            from.used = from.filled = 0;
            try {
                const DiskLook look(source.folder->files->looks(), source.path());
                if (from.file) from.filled = from.file.readUpTo(from.at, space);
            } catch (const Failure&) {
                source.fail(Result::readFailed);
                return ISO_FILE_READ_ERROR;
            }
            // The image has room for all that there was.
            if (from.filled < space.size()) {
                source.noteBroken();
                std::ranges::fill(space.subspan(from.filled), std::byte{});
                from.filled = space.size();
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

/// What was written to while it was read is on the disc as a mixture. A change before that does no
/// harm where the size has stayed.
int close(IsoStream* stream) {
    Stream& source = of(stream);
    if (source.open->file.version() != source.open->version) source.noteBroken();
    source.open.reset();
    return 1;
}

off_t size(IsoStream* stream) {
    return static_cast<off_t>(of(stream).size);
}

int isRepeatable(IsoStream*) {
    return 1;
}

void identify(IsoStream* stream, unsigned* fileSystem, dev_t* device, ino_t* number) {
    const Stream& source = of(stream);
    *fileSystem = kFileSystem;
    *device = source.folder->device;
    *number = source.identity;
}

/// The library frees the memory itself.
void release(IsoStream* stream) {
    std::destroy_at(&of(stream));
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

const SourceFolder& SourceFiles::folder(std::string_view path, std::uint64_t device) {
    if (last_ && last_->path == path && last_->device == device) return *last_;
    SourceFolder folder{std::string(path), device, device, this};
    struct stat facts {};
    if (::stat(folder.path.c_str(), &facts) == 0) folder.ownDevice = facts.st_dev;
    last_ = &*folders_.insert(std::move(folder)).first;
    return *last_;
}

void SourceFiles::setProgress(Progress* progress) {
    std::scoped_lock lock(changing_);
    progress_ = progress;
    if (!progress) return;
    if (!atWork_.empty()) progress->setItem(opened_, atWork_);
    for (std::string& path : std::exchange(untold_, {})) progress->addChangedFile(std::move(path));
}

void SourceFiles::begin(const std::string& path, bool isOfDisc) {
    const std::scoped_lock lock(changing_);
    // The file that has failed stays the one at work, so that it can be named.
    if (failure_) return;
    if (!isOfDisc) ++opened_;
    atWork_ = path;
    if (progress_) progress_->setItem(opened_, path);
}

void SourceFiles::fail(Failure failure) {
    std::scoped_lock lock(changing_);
    if (!failure_) failure_ = std::move(failure);
}

void SourceFiles::noteChange(const std::string& path) {
    std::scoped_lock lock(changing_);
    if (progress_)
        progress_->addChangedFile(path);
    else
        untold_.push_back(path);
}

void SourceFiles::noteBroken(const std::string& path, const FileIdentity& file) {
    {
        const std::scoped_lock lock(changing_);
        broken_.insert(file);
    }
    noteChange(path);
}

bool SourceFiles::hasBroken() const {
    const std::scoped_lock lock(changing_);
    return !broken_.empty();
}

bool SourceFiles::isBroken(iso_stream* file) const {
    const std::scoped_lock lock(changing_);
    const Stream& source = of(file);
    return source.kind == &kind && broken_.contains(source.file());
}

void SourceFiles::throwIfFailed() const {
    std::scoped_lock lock(changing_);
    if (failure_) throw *failure_;
}

/// By this and the size the library knows a file that it has recorded already. Disks that are
/// joined into one, and snapshots, have several files with the same number.
std::uint64_t identityOf(const FileFacts& file) {
    constexpr std::uint64_t kGoldenRatio = 0x9E3779B97F4A7C15;
    return file.number ^ (static_cast<std::uint64_t>(file.modified) * kGoldenRatio);
}

std::optional<FileFacts> factsOf(int folder, const std::string& path) {
    struct stat facts {};
    if (::fstatat(folder, path.c_str(), &facts, 0) != 0 || !S_ISREG(facts.st_mode) ||
        ::faccessat(folder, path.c_str(), R_OK, 0) != 0)
        return std::nullopt;
    const auto [size, modified] = versionOf(facts);
    return FileFacts{size, modified, (facts.st_mode & S_IXUSR) != 0, facts.st_dev, facts.st_ino};
}

SourceFile lookAt(const std::string& path) {
    const auto facts = factsOf(AT_FDCWD, path);
    if (!facts) throw Failure::whileReading(Result::fileMissing, path);
    return {*facts, path};
}

iso_stream* newFileStream(const SourceFile& file, SourceFiles& files) {
    const std::size_t nameAt = file.path.rfind('/') + 1;
    const SourceFolder& folder =
        files.folder(std::string_view(file.path).substr(0, nameAt), file.device);
    const std::size_t nameSize = file.path.size() - nameAt + 1;
    void* const memory = std::malloc(sizeof(Stream) + nameSize);
    if (!memory) throw std::bad_alloc();
    auto* const stream =
        new (memory) Stream{&kind, 1, nullptr, &folder, file.size, identityOf(file), file.isOfDisc};
    std::memcpy(stream->name(), file.path.c_str() + nameAt, nameSize);
    return reinterpret_cast<iso_stream*>(stream);
}

}  // namespace tovan::recorder
