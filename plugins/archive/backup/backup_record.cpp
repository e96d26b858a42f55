/*
 * Turns a backup's selection into a block of 560 bytes and back, and keeps two such blocks in
 * files below the application data folder: that of the last run and that of the one begun last. A
 * file holds a four-byte version and then the block; one that is too short or has another version
 * reads as nothing. Paths are stored in the narrow code page, so a writer has to reckon with some
 * that cannot be stored.
 */
#include "plugins/archive/backup/backup_record.h"

#include <bit>
#include <cstring>
#include <filesystem>

#include "platform/base/code_page.h"
#include "platform/base/path_text.h"
#include "platform/shell/own_files.h"
#include "platform/shell/special_folders.h"
#include "platform/system/files.h"
#include "platform/system/folders.h"
#include "platform/system/paths.h"

namespace tovan::ferrow {
namespace {

using StoredPath = std::array<char, 260>;

// The layout is the stored form: 4 + 4 + 16 + 16 + 260 + 260 = 560 bytes. std::bit_cast compiles
// only while that equals kSize, but fields of equal size that change places would go unnoticed.
struct Stored {
    std::int32_t valid = 1;
    std::uint32_t types = 0;
    SYSTEMTIME savedAt;
    SYSTEMTIME changedSince;
    StoredPath source{};
    StoredPath destination{};
};
using StoredBytes = std::array<std::byte, BackupRecord::kSize>;
static_assert(std::endian::native == std::endian::little);

constexpr std::array<std::byte, 4> kLastRunVersion{std::byte{1}};

StoredPath stored(std::u16string_view path) {
    if (!BackupRecord::holds(path)) throw _com_error(E_INVALIDARG);
    StoredPath bytes{};
    std::ranges::copy(toAnsi(path), bytes.begin());
    return bytes;
}

// Looks at 259 bytes at most, so a path without a closing zero still ends inside its field.
std::u16string pathIn(const StoredPath& bytes) {
    return fromAnsi({bytes.data(), strnlen(bytes.data(), bytes.size() - 1)});
}

std::u16string runFile(std::u16string_view name) {
    return joinPath(SHGetFolderPath(CSIDL_APPDATA), name);
}

// Needs 4 + 560 = 564 bytes and ignores what follows them.
std::optional<BackupRecord> readRun(std::u16string_view name) {
    const auto bytes = readFile(runFile(name));
    if (!bytes || bytes->size() < kLastRunVersion.size() + BackupRecord::kSize) return {};
    const std::span all(*bytes);
    if (!std::ranges::equal(all.first(kLastRunVersion.size()), kLastRunVersion)) return {};
    return BackupRecord::fromBytes(all.subspan(kLastRunVersion.size(), BackupRecord::kSize));
}

// The record is converted before the disk is touched, so a path that throws leaves the old file as
// it was.
void writeRun(std::u16string_view name, const BackupRecord& record) {
    std::vector<std::byte> bytes = record.toBytes();
    bytes.insert(bytes.begin(), kLastRunVersion.begin(), kLastRunVersion.end());
    std::error_code ignored;
    std::filesystem::create_directories(toHostPath(parentFolder(runFile(name))), ignored);
    // Without it the window begins with its defaults, which is no harm.
    (void)replaceFile(runFile(name), bytes);
}

}  // namespace

std::optional<BackupRecord> BackupRecord::fromBytes(std::span<const std::byte> bytes) {
    if (bytes.size() != kSize) return {};
    StoredBytes all;
    std::ranges::copy(bytes, all.begin());
    const auto record = std::bit_cast<Stored>(all);
    // A date counts only with its filter, so a senseless one is no reason to refuse a record
    // without it.
    if ((record.types & kChangedSince) && !SystemTimeToFileTime(record.changedSince)) return {};
    return BackupRecord{FileTypes{record.types}, record.savedAt, record.changedSince,
                        pathIn(record.source), pathIn(record.destination)};
}

std::vector<std::byte> BackupRecord::toBytes() const {
    const auto bytes = std::bit_cast<StoredBytes>(Stored{.types = types,
                                                         .savedAt = savedAt,
                                                         .changedSince = changedSince,
                                                         .source = stored(source),
                                                         .destination = stored(destination)});
    return {bytes.begin(), bytes.end()};
}

bool BackupRecord::holds(std::u16string_view path) {
    // Up to 259 narrow bytes fit, which leaves room for the closing zero. The way back shows
    // whether the code page has lost a character.
    const std::string narrow = toAnsi(path);
    return narrow.size() < StoredPath().size() && fromAnsi(narrow) == path;
}

bool BackupRecord::isLike(const BackupRecord& other) const {
    // With regard to case: "Photos" and "photos" may both exist.
    return types == other.types && source == other.source && destination == other.destination;
}

bool BackupRecord::hasFutureDate() const {
    // A date that does not exist gives an empty optional, which compares less than the present,
    // and so is not in the future.
    return (types & kChangedSince) &&
           SystemTimeToFileTime(changedSince) > SystemTimeToFileTime(GetLocalTime());
}

std::optional<BackupRecord> readLastRun() {
    return readRun(kLastBackupName);
}

void writeLastRun(const BackupRecord& record) {
    writeRun(kLastBackupName, record);
}

std::optional<BackupRecord> readBegunRun() {
    return readRun(kBegunBackupName);
}

void writeBegunRun(const BackupRecord& record) {
    const auto known = readBegunRun();
    if (known && known->isLike(record) && known->changedSince == record.changedSince) return;
    // Should the writing fail, an earlier backup must not be taken for this one.
    DeleteFile(runFile(kBegunBackupName));
    // Without this check toBytes() would throw. A backup with such a path leaves no file, and
    // readBegunRun() then gives nothing.
    if (BackupRecord::holds(record.source) && BackupRecord::holds(record.destination))
        writeRun(kBegunBackupName, record);
}

}  // namespace tovan::ferrow
