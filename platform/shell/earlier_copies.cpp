/*
 * Keeps a record in the target folder of what copies have left there, to tell which files can be
 * skipped, replaced or must be asked about. An entry ties a hash of the source and target paths to
 * two marks, each made of a size and a time. The constructor loads the record, unchanged() then
 * collects files without a usable entry, and takeOver() adopts those that look like copies. After
 * that, mayReplace() judges what is in the way, and note() records a copy before it takes its
 * place. Look-ups use the map in memory; the file gets additions at its end.
 */
#include "platform/shell/earlier_copies.h"

#include <fcntl.h>
#include <unistd.h>

#include <algorithm>
#include <filesystem>
#include <initializer_list>
#include <vector>

#include "platform/shell/exact_copy.h"
#include "platform/system/file_stamp.h"
#include "platform/system/unfinished_copies.h"

namespace tovan {
namespace {

using std::chrono::nanoseconds;
using std::chrono::seconds;

constexpr char kFirstBytes[] = {'c', 'o', 'p', 'i', 'e', 's', '1', '\n'};
/// The steps of the times on FAT.
constexpr seconds kStep{2};

nanoseconds timeOf(const timespec& time) {
    return seconds(time.tv_sec) + nanoseconds(time.tv_nsec);
}

/// Disks that round times leave the two-second step as it is.
std::uint32_t markAt(const struct stat& file, seconds moved) {
    constexpr std::uint64_t kPrime = 0x9E3779B97F4A7C15;
    const auto size = static_cast<std::uint64_t>(file.st_size);
    // Seconds 100 and 101 both give step 50, and 102 gives 51. The move is taken off first, which
    // brings back the time that the file had when it was marked.
    const auto step = static_cast<std::uint64_t>((file.st_mtim.tv_sec - moved.count()) / 2);
    return static_cast<std::uint32_t>((((size * kPrime) >> 32 ^ size) + step) * kPrime >> 32);
}

/// By how much its disk has moved the time of a file since it got that mark.
std::optional<seconds> movedSince(std::uint32_t mark, const struct stat& file) {
    for (const seconds moved : kTimeMoves) {
        if (markAt(file, moved) == mark) return moved;
    }
    return {};
}

/// A copy gets its time after it was written, and who edits one makes it newer. It is no more than
/// a sign, and disks that do not tell give none.
bool isLikelyCopy(const struct stat& original, const struct stat& there) {
    return timeOf(there.st_ctim) - timeOf(there.st_mtim) > kStep &&
           timeOf(there.st_mtim) < timeOf(original.st_mtim);
}

// A short write counts as failed and is not continued. Callers then give up the descriptor, and
// tidy() cuts off a half entry at the next load for copying.
bool writeAll(int file, const void* data, std::size_t size) {
    return write(file, data, size) == static_cast<ssize_t>(size);
}

/// None where there is one already.
Descriptor newRecord(const std::string& path) {
    Descriptor record(
        open(path.c_str(), O_RDWR | O_CREAT | O_EXCL | O_APPEND | O_CLOEXEC, S_IRUSR | S_IWUSR));
    // The file may stay behind with part of its first bytes; load() accepts such a beginning and
    // writes it anew.
    if (record && !writeAll(record.get(), kFirstBytes, sizeof kFirstBytes)) record.close();
    return record;
}

}  // namespace

EarlierCopies::Mark EarlierCopies::markOf(const struct stat& file) {
    return markAt(file, seconds(0));
}

bool EarlierCopies::isLeftBy(const Left& copy, const struct stat& there) {
    // What counts is that a move was found, not its length: an unmoved file gives zero seconds,
    // which is a match too.
    return movedSince(copy.last, there) || movedSince(copy.before, there);
}

EarlierCopies::Standing EarlierCopies::standingOf(const struct stat& original,
                                                  const struct stat& copy, const Left* left,
                                                  nanoseconds granularity) {
    const auto apart = std::chrono::abs(timeOf(original.st_mtim) - timeOf(copy.st_mtim));
    // With steps of 2 s, a source of second 101 and a copy of second 100 are the same, but not 101
    // and 99. Equal times are tested apart, since nothing is less than a granularity of zero.
    if (copy.st_size == original.st_size && (apart.count() == 0 || apart < granularity))
        return Standing::current;
    if (!left || !isLeftBy(*left, copy)) return Standing::foreign;
    const auto moved = movedSince(left->last, copy);
    // The disk has shifted the copy's time as a whole, and the source is still what was copied.
    // Without a shift, equal marks are not enough: seconds 100 and 101 share one, and on a disk
    // with finer times the file is copied again.
    const bool isOnlyMoved = moved && moved->count() != 0 && left->last == markOf(original);
    return isOnlyMoved ? Standing::current : Standing::own;
}

EarlierCopies::EarlierCopies(const std::string& folder, Use use, MovedFolder source)
    : folder_(folder.ends_with('/') ? folder : folder + '/'), source_(std::move(source)) {
    load(use);
}

// The record: entries that only grow in number, of which the last about a file holds.

void EarlierCopies::load(Use use) {
    const std::string path = folder_ + std::string(kRecordName);
    const int access = use == Use::copying ? O_RDWR | O_APPEND : O_RDONLY;
    // A link in the record's place is not followed, and a pipe there cannot block the opening; the
    // check for a regular file then turns it away.
    Descriptor record(open(path.c_str(), access | O_NOFOLLOW | O_NONBLOCK | O_CLOEXEC));
    struct stat status {};
    if (!record || fstat(record.get(), &status) != 0 || !S_ISREG(status.st_mode)) return;
    char first[sizeof kFirstBytes]{};
    const ssize_t begun = pread(record.get(), first, sizeof first, 0);
    // Compares as many bytes as there are, so an empty or half-begun record passes. A file with
    // other contents is left alone: without record_, add() tries to create one, which fails
    // because the name is taken.
    if (!std::equal(first, first + std::max<ssize_t>(begun, 0), kFirstBytes)) return;
    std::vector<Entry> all;
    if (begun == sizeof first) {
        // An entry has 16 bytes. Of 48 bytes in the file, 8 are the beginning and 40 remain: two
        // entries and a half one, which the division drops.
        all.resize((status.st_size - sizeof first) / sizeof(Entry));
        const ssize_t size =
            pread(record.get(), all.data(), all.size() * sizeof(Entry), sizeof first);
        all.resize(std::max<ssize_t>(size, 0) / sizeof(Entry));
    }
    for (const Entry& entry : all) entries_[entry.file] = entry.left;
    // Who only looks something up keeps nobody from ejecting the disk.
    if (use == Use::lookingUp) return;
    const bool isBegun =
        begun == sizeof first || (ftruncate(record.get(), 0) == 0 &&
                                  writeAll(record.get(), kFirstBytes, sizeof kFirstBytes));
    if (!isBegun) return;
    // Has to come before tidy(), which works on record_.
    record_ = std::move(record);
    tidy(all.size());
}

/// Leaves no half entry behind which the next one would be misread, nor many that no longer hold.
void EarlierCopies::tidy(std::size_t entries) {
    constexpr std::size_t kFew = 4096;
    const auto end = static_cast<off_t>(sizeof kFirstBytes + entries * sizeof(Entry));
    // If the cut fails, nothing may be appended behind the remains, but the rewriting below can
    // still provide a new record.
    if (ftruncate(record_.get(), end) != 0) record_.close();
    // With 1000 files known, the record is rewritten from 6096 entries on, so its length stays in
    // proportion to the files.
    if (entries < 2 * entries_.size() + kFew) return;

    const std::string path = folder_ + std::string(kRecordName);
    UnfinishedCopy unfinished(folder_);
    Descriptor next = newRecord(unfinished.path());
    std::vector<Entry> all;
    for (const auto& [file, left] : entries_) all.push_back({file, left});
    // The contents reach the disk before the new file takes the old one's name. If a step fails,
    // the old record stays in use, which is longer but says the same.
    const bool isWhole = next && writeAll(next.get(), all.data(), all.size() * sizeof(Entry)) &&
                         fsync(next.get()) == 0 && unfinished.moveTo(path, true);
    if (isWhole) record_ = std::move(next);
}

void EarlierCopies::add(const std::vector<Entry>& entries) {
    // Memory comes first, so that this run knows its copies even when the record cannot be
    // written.
    for (const Entry& entry : entries) entries_[entry.file] = entry.left;
    // A folder that has got no copy gets no record.
    if (!record_) record_ = newRecord(folder_ + std::string(kRecordName));
    // Without room for more, the next copy asks.
    if (record_ && !writeAll(record_.get(), entries.data(), entries.size() * sizeof(Entry)))
        record_.close();
}

/// The same on whatever mount points the disks appear.
std::uint64_t EarlierCopies::idOf(const std::string& source, const std::string& target) const {
    // FNV-1a
    std::uint64_t id = 0xCBF29CE484222325;
    const auto take = [&](std::string_view text) {
        for (const char byte : text) id = (id ^ static_cast<unsigned char>(byte)) * 0x100000001B3;
    };
    take(source_.pathBefore(source));
    // The byte between the paths keeps "ab" with "c" apart from "a" with "bc".
    take({"", 1});
    // Just the part below the folder counts. The limit keeps substr from throwing for a target
    // shorter than the folder's path.
    take(std::string_view(target).substr(std::min(folder_.size(), target.size())));
    return id;
}

const EarlierCopies::Left* EarlierCopies::find(const std::string& source,
                                               const std::string& target) const {
    const auto known = entries_.find(idOf(source, target));
    return known == entries_.end() ? nullptr : &known->second;
}

// The files

EarlierCopies::Status EarlierCopies::unchanged(const std::string& source,
                                               const struct stat& original,
                                               const std::string& target) {
    struct stat copy {};
    // A link is looked at itself, not what it leads to; like a missing file, it is no copy and is
    // not collected either.
    if (lstat(target.c_str(), &copy) != 0 || !S_ISREG(copy.st_mode)) return {};
    const Left* const known = find(source, target);
    const bool isUnchanged =
        standingOf(original, copy, known, granularityAt(target, copy.st_dev)) == Standing::current;
    // Besides unknown files, this collects those that are current but recorded with another mark,
    // as when the source's time has crossed a two-second step within the disk's granularity.
    if (!known || (isUnchanged && known->last != markOf(original))) {
        // For a file that differs, the mark describes what is there now, so that it is recognized
        // as a copy if takeOver() adopts it.
        const Mark mark = markOf(isUnchanged ? original : copy);
        strangers_.push_back(
            {{idOf(source, target), {mark, mark}}, isUnchanged, isLikelyCopy(original, copy)});
    }
    return isUnchanged ? Status(copy) : std::nullopt;
}

void EarlierCopies::takeOver() {
    const auto unchanged = std::ranges::count(strangers_, true, &Stranger::isUnchanged);
    // Of 10 collected files, 5 unchanged ones are enough to adopt also the changed ones that look
    // like copies. With 4, just those 4 are adopted. Where the record has entries, changed files
    // are not adopted.
    const bool isBackup = entries_.empty() && unchanged * 2 >= std::ssize(strangers_);
    std::vector<Entry> own;
    // The list is emptied in passing, so a second call adds nothing twice.
    for (const auto& [entry, isUnchanged, isLikelyOwn] : std::exchange(strangers_, {})) {
        if (isUnchanged || (isBackup && isLikelyOwn)) own.push_back(entry);
    }
    if (!own.empty()) add(own);
}

nanoseconds EarlierCopies::granularityAt(const std::string& target, dev_t disk) {
    // Measured once for each disk, at the first file that is asked about there.
    const auto [known, isFirst] = granularities_.try_emplace(disk);
    if (isFirst) known->second = timeGranularity(std::filesystem::path(target).parent_path());
    return known->second;
}

bool EarlierCopies::mayReplace(const std::string& source, const struct stat& original,
                               const std::string& target, const struct stat& there) {
    const Left* const known = find(source, target);
    // Without an entry the answer is no, even if the file equals the source.
    return known && standingOf(original, there, known, granularityAt(target, there.st_dev)) !=
                        Standing::foreign;
}

void EarlierCopies::note(const std::string& source, const struct stat& original,
                         const std::string& target, const Status& copy) {
    const Mark mark = markOf(original);
    const Left* const known = find(source, target);
    const bool isLastThere = known && copy && movedSince(known->last, *copy);
    // Keeps the mark of what is really there until the new copy has its name. Say A was copied and
    // the source is now B: the entry becomes A, B. If that copy is interrupted and the source
    // changes to C, the file there still matches A and not B, so the entry becomes A, C and the
    // old copy is still known.
    const Mark before = !known ? mark : isLastThere ? known->last : known->before;
    add({{idOf(source, target), {before, mark}}});
}

}  // namespace tovan
