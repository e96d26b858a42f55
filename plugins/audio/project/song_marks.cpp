#include "plugins/audio/project/song_marks.h"

#include <fcntl.h>
#include <linux/magic.h>
#include <sys/stat.h>
#include <sys/vfs.h>

#include <algorithm>
#include <bitset>
#include <cstring>
#include <filesystem>
#include <map>
#include <ranges>
#include <span>
#include <vector>

#include "platform/base/path_text.h"
#include "platform/system/disk_places.h"
#include "platform/system/file_stamp.h"
#include "platform/system/files.h"
#include "platform/system/known_file.h"
#include "platform/system/paths.h"

namespace tovan::brantor {
namespace {

/// More than the padding in a frame of MP3, and mostly within one page of Ogg, since the headers of
/// those change with the tags.
constexpr std::size_t kSampleLength = 1024;
/// A song may have a pause in its middle, as all others have somewhere.
constexpr std::uint64_t kLongestPause = 1 << 20;
/// Tags and covers seldom move the sound farther than that.
constexpr std::uint64_t kUsualMove = 4 << 20;

File openSong(std::u16string_view path) {
    return {path, Access::read, Share::readWrite, Disposition::openExisting};
}

/// The rolling hash of Rabin and Karp. Zeros at the beginning do not count.
class RollingHash {
  public:
    void add(std::byte entering, std::byte leaving = {}) {
        value_ = value_ * kBase + std::to_integer<std::uint64_t>(entering) -
                 std::to_integer<std::uint64_t>(leaving) * kWeightOfLeaving;
    }
    std::uint64_t value() const { return value_; }

  private:
    static constexpr std::uint64_t kBase = 0x9E3779B97F4A7C15;
    static constexpr std::uint64_t kWeightOfLeaving = [] {
        std::uint64_t weight = 1;
        for (std::size_t place = 0; place < kSampleLength; ++place) weight *= kBase;
        return weight;
    }();

    std::uint64_t value_ = 0;
};

using Sample = std::vector<std::byte>;

/// Nothing when it cannot be read.
std::optional<Sample> sampleBefore(File& file, std::uint64_t end) {
    Sample sample(std::min<std::uint64_t>(end, kSampleLength));
    if (!file.seek(static_cast<std::int64_t>(end - sample.size()))) return std::nullopt;
    const auto count = file.read(sample);
    if (!count) return std::nullopt;
    sample.resize(*count);
    return sample;
}

std::uint64_t hashOf(std::span<const std::byte> bytes) {
    RollingHash hash;
    for (const std::byte each : bytes) hash.add(each);
    return hash.value();
}

/// In all formats, its bytes are much the same.
bool isSilence(const Sample& sample) {
    std::bitset<256> values;
    for (const std::byte each : sample) values.set(std::to_integer<std::size_t>(each));
    return values.count() < 32;
}

/// Where each of these samples ends that the file has from `start` on.
std::optional<std::map<std::uint64_t, std::uint64_t>> findSamples(File& file, Samples samples,
                                                                  std::uint64_t start) {
    if (!file.seek(static_cast<std::int64_t>(start))) return std::nullopt;
    // The first bits of a hash rule out nearly all places.
    constexpr int kFirstBits = 16;
    const auto beginning = [](std::uint64_t hash) { return hash >> (64 - kFirstBits); };
    std::vector<bool> beginnings(1 << kFirstBits);
    for (const std::uint64_t sample : samples) beginnings[beginning(sample)] = true;
    // Behind the last bytes of those before.
    std::vector<std::byte> bytes(kSampleLength + (1 << 18));
    const auto read = std::span(bytes).subspan(kSampleLength);
    std::map<std::uint64_t, std::uint64_t> ends;
    RollingHash hash;
    for (std::uint64_t position = start; !samples.empty();) {
        const auto count = file.read(read);
        if (!count) return std::nullopt;
        if (*count == 0) break;
        for (std::size_t next = 0; next < *count; ++next) {
            hash.add(read[next], bytes[next]);
            if (!beginnings[beginning(hash.value())] || samples.erase(hash.value()) == 0) continue;
            ends[hash.value()] = position + next + 1;
            if (samples.empty()) break;
        }
        position += *count;
        std::memmove(bytes.data(), bytes.data() + *count, kSampleLength);
    }
    return ends;
}

/// Where it ends; 0 when the file has it nowhere from `start` on.
std::optional<std::uint64_t> findSample(File& file, std::uint64_t sample, std::uint64_t start) {
    const auto ends = findSamples(file, {sample}, start);
    if (!ends) return std::nullopt;
    return ends->empty() ? 0 : ends->begin()->second;
}

/// What a file or a folder has under any name; 0 for nothing. It lasts if tellsFiles().
std::uint64_t numberOf(const std::string& place, mode_t kind) {
    const FileIdentity itself = identityOf(place, kind);
    return itself ? hashOf(std::as_bytes(std::span(&itself, 1))) : 0;
}

std::uint64_t fileAt(std::u16string_view path) {
    const std::string place = findHostPath(path);
    return tellsFiles(place) ? numberOf(place, S_IFREG) : 0;
}

DiskPlace placeOnDisk(const std::string& folder) {
    std::error_code failure;
    return diskPlaceOf(std::filesystem::canonical(folder, failure).native());
}

/// 0 for a disk that nobody tells from others.
std::uint64_t numberOf(const DiskPlace& folder) {
    if (folder.disk.empty()) return 0;
    // Projects have the disk itself without a slash.
    const std::string place = folder.disk + (folder.path == "/" ? "" : folder.path);
    return hashOf(std::as_bytes(std::span(place)));
}

bool isMounted(const std::string& place) {
    struct statx entry {};
    return statx(AT_FDCWD, place.c_str(), 0, 0, &entry) == 0 &&
           entry.stx_attributes & STATX_ATTR_MOUNT_ROOT;
}

/// On a disk that numbers its folders anew, each is known by its path there. So is its own folder
/// on any disk: that has the same inode on all of them, and a birth in whole seconds.
FolderNumber folderAt(const std::string& place) {
    const std::uint64_t number = tellsFiles(place) ? numberOf(place, S_IFDIR) : 0;
    if (number != 0 && !isMounted(place)) return {number};
    const DiskPlace onDisk = placeOnDisk(place);
    const bool isKnownByPath = number == 0 || onDisk.path == "/";
    return isKnownByPath ? FolderNumber{numberOf(onDisk), number} : FolderNumber{number};
}

/// That around a file or a folder. A disk that was chosen as a whole is its own place.
FolderNumber folderOf(std::u16string_view path) {
    const std::string place = findHostPath(path);
    return folderAt(isMounted(place) ? place : findHostPath(parentFolder(path)));
}

void putInto(const FolderNumber& folder, SongMark& mark) {
    mark.folder = folder.value;
    mark.formerFolder = folder.former;
}

bool hasStampOf(const SongMark& mark, const FileStamp& stamp) {
    return isStampOfCopy(stamp, {mark.bytes, mark.lastWrite});
}

/// Whether the very file is in that folder, under another name. Two versions of a song may sound
/// the same for long, and have changed places.
bool liesBeside(const SongMark& mark, std::u16string_view path) {
    const std::filesystem::path song = findHostPath(path);
    std::error_code failure;
    for (std::filesystem::directory_iterator file(song.parent_path(), failure), end;
         mark.file != 0 && !failure && file != end; file.increment(failure)) {
        if (file->path().extension() == song.extension() &&
            identityOfFile(file->path().native()) == mark.file)
            return true;
    }
    return false;
}

}  // namespace

SongMark markOf(std::u16string_view path) {
    const FileStamp stamp = stampOf(path).value_or(FileStamp());
    File file = openSong(path);
    const std::uint64_t bytes = file ? file.size().value_or(0) : 0;
    std::uint64_t end = std::min(bytes, (bytes + kSampleLength) / 2);
    const std::uint64_t last = std::min(bytes, end + kLongestPause);
    auto sample = file ? sampleBefore(file, end) : std::nullopt;
    while (sample && isSilence(*sample) && end + kSampleLength <= last) {
        end += kSampleLength;
        sample = sampleBefore(file, end);
    }
    const std::uint64_t hash = sample ? hashOf(*sample) : 0;
    if (hash == 0) return {};
    SongMark mark{bytes, end, hash, fileAt(path), stamp.lastWrite};
    putInto(folderOf(path), mark);
    return mark;
}

FolderNumber numberOfFolder(std::u16string_view path) {
    return folderAt(findHostPath(path));
}

SongMark markOfFolder(std::u16string_view path, const SongMark& known) {
    const FolderNumber itself = numberOfFolder(path);
    if (!itself) return {};
    SongMark mark{.sample = itself.is(known.sample) ? known.sample : itself.value};
    putInto(folderOf(path), mark);
    return mark;
}

bool tellsFiles(const std::string& hostPath) {
    constexpr std::uint32_t kExfat = 0x2011BAB0;
    struct statfs disk {};
    if (statfs(hostPath.c_str(), &disk) != 0) return false;
    const auto type = static_cast<std::uint32_t>(disk.f_type);
    return type != MSDOS_SUPER_MAGIC && type != kExfat;
}

std::uint64_t identityOfFile(const std::string& hostPath) {
    return numberOf(hostPath, S_IFREG);
}

bool isVeryFile(const SongMark& mark, std::u16string_view path) {
    return mark.file != 0 && fileAt(path) == mark.file;
}

bool isVeryFolder(const SongMark& mark, std::u16string_view path) {
    return numberOfFolder(path).is(mark.sample);
}

bool isInVeryFolder(const SongMark& mark, std::u16string_view path) {
    return mark.folder != 0 && folderOf(path).is(mark.folder);
}

bool isInOtherFolder(const SongMark& mark, std::u16string_view path) {
    const FolderNumber folder = mark.folder == 0 ? FolderNumber() : folderOf(path);
    return folder && !folder.is(mark.folder) && !isVeryFile(mark, path);
}

bool isOutdated(const SongMark& saved, const SongMark& now) {
    return (saved.file != 0 && saved.file != now.file) ||
           (saved.folder != 0 && saved.folder != now.folder && saved.folder != now.formerFolder);
}

bool isSameFile(const SongMark& mark, const SongMark& other) {
    if (!mark || mark.sample != other.sample) return false;
    return (mark.file != 0 && mark.file == other.file) ||
           hasStampOf(mark, {other.bytes, other.lastWrite});
}

bool isFileOf(const SongMark& mark, std::u16string_view path) {
    const auto stamp = mark ? stampOf(path) : std::nullopt;
    return stamp && hasStampOf(mark, *stamp) && isFileLike(mark, path);
}

bool isCopyOf(const SongMark& mark, std::u16string_view path) {
    const auto stamp = mark ? stampOf(path) : std::nullopt;
    const bool mayBe = stamp && (hasStampOf(mark, *stamp) || stamp->lastWrite > mark.lastWrite);
    return mayBe && isFileLike(mark, path);
}

bool isAlike(const SongMark& mark, const SongMark& other) {
    return mark && mark.sample == other.sample && mark.bytes == other.bytes;
}

bool isFileLike(const SongMark& mark, std::u16string_view path) {
    const auto stamp = mark ? stampOf(path) : std::nullopt;
    if (!stamp || stamp->bytes != mark.bytes) return false;
    File file = openSong(path);
    if (!file) return false;
    const auto sample = sampleBefore(file, mark.sampleEnd);
    return sample && hashOf(*sample) == mark.sample;
}

bool hasSoundOf(const SongMark& mark, std::u16string_view path) {
    /// Of an ID3v1 tag, which stands at the end.
    constexpr std::uint64_t kLastTag = 128;
    File file = mark ? openSong(path) : File();
    const auto bytes = file ? file.size() : std::nullopt;
    if (!bytes) return false;
    // Tags in front of the sound move it by all that the file is longer now, or shorter.
    const std::uint64_t longer = *bytes - mark.bytes;
    const std::uint64_t moves[] = {0, longer, longer - kLastTag, longer + kLastTag};
    return std::ranges::any_of(moves, [&](std::uint64_t move) {
        const std::uint64_t end = mark.sampleEnd + move;
        const auto sample = end <= *bytes ? sampleBefore(file, end) : std::nullopt;
        return sample && hashOf(*sample) == mark.sample;
    });
}

std::optional<bool> stillHas(std::u16string_view path, SongMark& mark) {
    const FileStamp stamp = stampOf(path).value_or(FileStamp());
    File file = openSong(path);
    const auto bytes = file ? file.size() : std::nullopt;
    if (!bytes) return std::nullopt;
    const auto sample = sampleBefore(file, mark.sampleEnd);
    if (!sample) return std::nullopt;
    auto end = std::optional(mark.sampleEnd);
    if (hashOf(*sample) != mark.sample) {
        const std::uint64_t near = mark.sampleEnd - std::min(mark.sampleEnd, kUsualMove);
        end = findSample(file, mark.sample, near);
        if (end == 0u && near > 0) end = findSample(file, mark.sample, 0);
    }
    if (!end) return std::nullopt;
    const std::uint64_t itself = fileAt(path);
    const bool isRewritten = itself != mark.file && !hasStampOf(mark, {*bytes, stamp.lastWrite});
    if (*end == 0 || (isRewritten && liesBeside(mark, path))) return false;
    mark.bytes = *bytes;
    mark.sampleEnd = *end;
    mark.file = itself;
    mark.lastWrite = stamp.lastWrite;
    putInto(folderOf(path), mark);
    return true;
}

Samples songsIn(std::u16string_view path, const Samples& songs) {
    File file = openSong(path);
    const auto ends = file ? findSamples(file, songs, 0) : std::nullopt;
    Samples held;
    if (ends) std::ranges::copy(*ends | std::views::keys, std::inserter(held, held.end()));
    return held;
}

bool holdsSong(std::u16string_view path, SongMark mark) {
    mark.file = 0;
    return stillHas(path, mark).value_or(false);
}

}  // namespace tovan::brantor
