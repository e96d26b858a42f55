#include "platform/shell/copy_tree.h"

#include <fcntl.h>
#include <sys/statvfs.h>
#include <sys/sysmacros.h>
#include <unistd.h>

#include <algorithm>
#include <filesystem>
#include <optional>
#include <ranges>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "platform/base/last_error.h"
#include "platform/base/path_text.h"
#include "platform/base/text.h"
#include "platform/shell/earlier_copies.h"
#include "platform/shell/exact_copy.h"
#include "platform/system/descriptor.h"
#include "platform/system/disk_look.h"
#include "platform/system/free_names.h"
#include "platform/system/host_error.h"
#include "platform/system/host_files.h"
#include "platform/system/paths.h"
#include "platform/system/unfinished_copies.h"

namespace tovan {
namespace {

namespace fs = std::filesystem;
using Status = std::optional<struct stat>;

Status statusOf(const std::string& path, decltype(stat) look = stat) {
    struct stat status {};
    return look(path.c_str(), &status) == 0 ? Status(status) : std::nullopt;
}

/// The same of what is copied.
Status lookAtSource(const std::string& path, decltype(stat) look = stat) {
    const DiskLook source(path);
    return statusOf(path, look);
}

/// A folder that is being filled, and the names that this copy has given away in it.
class TargetFolder {
  public:
    /// Without a path it could not be made, and gives no places.
    explicit TargetFolder(std::string path) : path_(std::move(path)) {}

    std::string place(std::u16string_view wanted) {
        if (path_.empty()) return {};
        for (FreeNames numbers;;) {
            const std::u16string next = numbers.take(wanted);
            const std::string name = toHostName(next);
            std::vector<std::string>& alike = given_[nameKey(next)];
            const bool isTaken = std::ranges::any_of(alike, [&](const std::string& other) {
                return other == name || isOneName(path_, name, other);
            });
            if (!isTaken) return path_ + '/' + alike.emplace_back(name);
        }
    }

  private:
    std::string path_;
    std::unordered_map<std::u16string, std::vector<std::string>> given_;
};

/// The host's paths for a list of places. No last name is matched to another spelling.
class HostPlaces {
  public:
    std::string source(const CopyPlace& place) {
        if (place.source.empty()) return {};
        const DiskLook look(toHostPath(place.source));
        const auto [folder, isNew] = sources_.try_emplace(parentFolder(place.source));
        if (folder->first.empty()) return findHostPath(place.source);
        if (isNew) folder->second = findHostPath(folder->first);
        if (folder->second.empty()) return {};
        const char* const slash = folder->second.ends_with('/') ? "" : "/";
        return folder->second + slash + toHostName(fileName(place.source));
    }
    std::string target(const CopyPlace& place) {
        const std::u16string parent = parentFolder(place.target);
        auto folder = targets_.find(parent);
        if (folder == targets_.end()) folder = targets_.emplace(parent, findHostPath(parent)).first;
        return folder->second.place(fileName(place.target));
    }
    void setFolder(const CopyPlace& place, std::string path) {
        targets_.insert_or_assign(place.target, TargetFolder(std::move(path)));
    }

  private:
    std::unordered_map<std::u16string, std::string> sources_;
    std::unordered_map<std::u16string, TargetFolder> targets_;
};

/// Removes what earlier copies have left unfinished in the folders that are being filled.
class Tidier {
  public:
    void tidyFor(const std::string& source, const std::string& target) {
        const fs::path folder = fs::path(target).parent_path();
        if (!target.empty() && tidied_.insert(folder).second)
            removeUnfinishedCopies(folder, fs::path(source).parent_path());
    }

  private:
    std::unordered_set<std::string> tidied_;
};

/// The file systems that a copy writes to. Each tells of the write errors since it was opened here.
class TargetDisks {
  public:
    void willWrite(const std::string& target) {
        const std::string folder = fs::path(target).parent_path();
        if (folder == std::exchange(last_, folder)) return;
        const Status status = statusOf(folder);
        if (!status || disks_.contains(status->st_dev)) return;
        if (Descriptor opened{open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC)})
            disks_[status->st_dev] = {folder, std::move(opened)};
    }
    /// Many small files must not wait in memory for the end, just as a long one does not.
    void hasWritten(std::uint64_t size) {
        constexpr std::uint64_t kMostOfOne = 16 << 20;
        constexpr std::uint64_t kMostWaiting = 64 << 20;
        waiting_ += std::min(size, kMostOfOne);
        if (waiting_ >= kMostWaiting) write();
    }

    /// Waits until they have all of it.
    bool flush(const CopyDecisions& decisions) {
        write();
        for (const Disk& disk : disks_ | std::views::values) {
            if (!disk.error) continue;
            if (decisions.notKept)
                decisions.notKept(fromHostPath(disk.folder), disk.error);
            else
                decisions.failed(fromHostPath(disk.folder), disk.error);
            return false;
        }
        return true;
    }

  private:
    struct Disk {
        std::string folder;
        Descriptor opened;
        DWORD error = 0;
    };

    void write() {
        waiting_ = 0;
        for (Disk& disk : disks_ | std::views::values) {
            // It tells of a failure only once.
            if (syncfs(disk.opened.get()) == 0 || disk.error) continue;
            hostFailure();
            disk.error = GetLastError();
        }
    }

    std::string last_;
    std::unordered_map<dev_t, Disk> disks_;
    std::uint64_t waiting_ = 0;
};

/// The least that a file takes there. Only a disk tells that; a network share has the size of its
/// transfers in the same place.
std::uint64_t blockSizeOf(const std::string& folder) {
    constexpr std::uint64_t kUsual = 4096;
    struct statvfs disk {};
    const Status status = statusOf(folder);
    if (!status || statvfs(folder.c_str(), &disk) != 0 || disk.f_frsize == 0) return kUsual;
    const bool isDisk = major(status->st_dev) != 0;
    return isDisk ? disk.f_frsize : std::min<std::uint64_t>(disk.f_frsize, kUsual);
}

/// What the disk gets back once the file there is replaced.
std::uint64_t freedWith(const std::string& target) {
    const Status old = statusOf(target, lstat);
    const bool isFreed = old && S_ISREG(old->st_mode) && old->st_nlink == 1;
    return isFreed ? static_cast<std::uint64_t>(old->st_blocks) * S_BLKSIZE : 0;
}

/// Only asks the host: opening each of many files would take longer.
bool isReadable(const std::string& path, const Status& file) {
    const DiskLook source(path);
    if (!file) return hostFailure(path);
    if (!S_ISREG(file->st_mode)) return failWith(ERROR_NOT_SUPPORTED);
    return access(path.c_str(), R_OK) == 0 || hostFailure(path);
}

/// Copies one thing after the other, and asks when something is in the way or fails.
class Copier {
  public:
    Copier(const CopyDecisions& decisions, EarlierCopies* earlier)
        : decisions_(decisions), earlier_(earlier) {}

    bool isCancelled() const { return cancelled_; }

    /// What is copied: `shown` is the source as the user knows it.
    struct Step {
        std::u16string shown;
        std::string source;
        std::string target;
    };

    void copyFile(const Step& step) {
        bool replaces = false;
        attempt(step.shown, [&] {
            Status original = lookAtSource(step.source);
            if (!original) return hostFailure(step.source);
            if (step.target.empty()) return failWith(ERROR_PATH_NOT_FOUND);
            Status old = statusOf(step.target, lstat);
            if (old && !replaces) {
                if (S_ISDIR(old->st_mode)) return failWith(ERROR_ALREADY_EXISTS);
                if (isSameFile(*old, *original)) return failWith(ERROR_SHARING_VIOLATION);
                if (takesOnlyItsTime(step, *original, *old)) return true;
                replaces = !cancelled_ && mayReplace(step, *original, *old);
                if (!replaces) return true;
                // Both may have changed while somebody thought about it.
                original = lookAtSource(step.source);
                if (!original) return hostFailure(step.source);
                old = statusOf(step.target, lstat);
            }
            disks_.willWrite(step.target);
            if (earlier_) earlier_->note(step.source, *original, step.target, old);
            tidier_.tidyFor(step.source, step.target);
            const bool isCopied =
                copyFileExactly(step.source, step.target, replaces, progressOf(step));
            if (isCopied) disks_.hasWritten(static_cast<std::uint64_t>(original->st_size));
            return isCopied;
        });
    }

    void copyLink(const Step& step) {
        attempt(step.shown, [&] {
            std::error_code failed;
            const Status original = lookAtSource(step.source, lstat);
            if (!original) return hostFailure(step.source);
            const std::string text = fs::read_symlink(step.source, failed);
            if (failed) return hostFailure(step.source, failed.value());
            const Status old = statusOf(step.target, lstat);
            if (old) {
                // It may be the last copy of what the link once led to.
                if (!S_ISLNK(old->st_mode)) return failWith(ERROR_ALREADY_EXISTS);
                if (fs::read_symlink(step.target, failed).native() == text) return true;
                if (!mayReplace(step, *original, *old)) return true;
                unlink(step.target.c_str());
            }
            disks_.willWrite(step.target);
            if (earlier_) earlier_->note(step.source, *original, step.target, old);
            return makeLink(text, step.target, *original);
        });
    }

    /// Also a folder that is there already gets the source's mode and time. False when it is left
    /// out, with all that is in it.
    bool makeFolder(const Step& step) {
        const Status original = lookAtSource(step.source);
        bool isWanted = true;
        const bool isDone = attempt(step.shown, [&] {
            Status old = statusOf(step.target, lstat);
            // What goes into the folder must not end up where an earlier copy's link leads.
            if (old && !S_ISDIR(old->st_mode)) {
                // It is no newer version of a file, whose last copy this may be.
                const bool isOwnLink = original && S_ISLNK(old->st_mode);
                isWanted = isOwnLink ? mayReplace(step, *original, *old) : asksToReplace(step);
                if (!isWanted) return true;
                if (unlink(step.target.c_str()) != 0) return hostFailure(step.target);
                old.reset();
            }
            if (!old) disks_.willWrite(step.target);
            if (!old && mkdir(step.target.c_str(), original ? S_IRWXU : ACCESSPERMS) != 0) {
                return failToName(step.target);
            }
            if (!original) return true;
            if (old) chmod(step.target.c_str(), (old->st_mode & ALLPERMS) | S_IRWXU);
            folders_.emplace_back(step.target, *original);
            return true;
        });
        return isDone && isWanted;
    }

    static void keepMode(const std::string& source, const std::string& target) {
        const Status original = lookAtSource(source);
        if (original) chmod(target.c_str(), original->st_mode & ACCESSPERMS);
    }

    /// Folders get their mode and time last: filling one changes its time, and needs the right to.
    bool finish() {
        for (const auto& [path, original] : folders_ | std::views::reverse) {
            setModeAndTime(path, original);
        }
        return !cancelled_ && disks_.flush(decisions_) && complete_;
    }

  private:
    bool mayReplace(const Step& step, const struct stat& original, const struct stat& old) {
        return (earlier_ && earlier_->mayReplace(step.source, original, step.target, old)) ||
               asksToReplace(step);
    }
    bool asksToReplace(const Step& step) {
        const auto decision = decisions_.existing(fromHostPath(step.target));
        cancelled_ |= decision == CopyDecisions::Existing::cancel;
        return decision == CopyDecisions::Existing::replace;
    }

    /// With the same content there is nothing to replace, nor to ask: programs for photos set times
    /// back, and a disk may move them by the hour of summer time.
    bool takesOnlyItsTime(const Step& step, const struct stat& original, const struct stat& old) {
        const bool mayBeSame = earlier_ && S_ISREG(old.st_mode) && original.st_size == old.st_size;
        if (!mayBeSame || !hasSameContent(step.source, step.target, progressOf(step))) return false;
        earlier_->note(step.source, original, step.target, old);
        keepMode(step.source, step.target);
        setTime(step.target, original);
        return true;
    }

    CopyProgress progressOf(const Step& step) {
        return [&](std::uint64_t copied) {
            cancelled_ |= decisions_.progress && !decisions_.progress(step.shown, copied);
            return !cancelled_;
        };
    }

    /// Tells of a failure; true when it shall be tried again.
    bool retries(const std::u16string& shown, DWORD error) {
        using enum CopyDecisions::Failure;
        const auto decision = cancelled_ ? cancel : decisions_.failed(shown, error);
        cancelled_ |= decision == cancel;
        complete_ &= decision == retry;
        return decision == retry;
    }

    /// Repeats something until it succeeds or is given up.
    template <class Try>
    bool attempt(const std::u16string& shown, Try succeeds) {
        while (!succeeds()) {
            if (!retries(shown, GetLastError())) return false;
        }
        return true;
    }

    const CopyDecisions& decisions_;
    EarlierCopies* const earlier_;
    std::vector<std::pair<std::string, struct stat>> folders_;
    TargetDisks disks_;
    Tidier tidier_;
    bool complete_ = true;
    bool cancelled_ = false;
};

}  // namespace

bool copyTo(std::span<const CopyPlace> places, const CopyDecisions& decisions,
            EarlierCopies* earlier) {
    Copier copier(decisions, earlier);
    HostPlaces host;
    std::unordered_set<std::u16string> withoutFolder;
    for (const CopyPlace& place : places) {
        if (copier.isCancelled()) break;
        // A question about the folder was one about all that is in it.
        if (!withoutFolder.empty() && withoutFolder.contains(parentFolder(place.target))) {
            if (place.kind == CopyPlace::Kind::folder) withoutFolder.insert(place.target);
            continue;
        }
        std::string target = host.target(place);
        if (place.hasOldMode) Copier::keepMode(host.source(place), target);
        if (place.isSkipped) continue;
        const Copier::Step step{place.source.empty() ? place.target : place.source,
                                host.source(place), std::move(target)};
        switch (place.kind) {
            case CopyPlace::Kind::file:
                copier.copyFile(step);
                break;
            case CopyPlace::Kind::link:
                copier.copyLink(step);
                break;
            case CopyPlace::Kind::folder:
                host.setFolder(place, step.target);
                if (!copier.makeFolder(step)) withoutFolder.insert(place.target);
                break;
        }
    }
    return copier.finish();
}

CopyPlan planCopy(std::span<CopyPlace> places, EarlierCopies* earlier) {
    HostPlaces host;
    Tidier tidier;
    CopyPlan plan;
    std::uint64_t taken = 0;
    const std::string top = places.empty() ? "" : findHostPath(parentFolder(places.front().target));
    const bool leavesHoles = !places.empty() && keepsHoles(top);
    const std::uint64_t block = blockSizeOf(top);
    const auto take = [&](std::uint64_t bytes, std::uint64_t freed) {
        const std::uint64_t onDisk = (bytes + block - 1) / block * block;
        plan.room = std::max(plan.room, taken + onDisk);
        taken += onDisk - std::min(onDisk, freed);
    };
    for (CopyPlace& place : places) {
        const std::string target = host.target(place);
        if (place.kind == CopyPlace::Kind::folder) {
            // What lies behind a link will not be there once a folder has taken its place.
            const Status old = statusOf(target, lstat);
            host.setFolder(place, old && S_ISDIR(old->st_mode) ? target : "");
            if (!old) take(1, 0);
        }
        if (place.kind != CopyPlace::Kind::file) continue;
        const std::string path = host.source(place);
        // That would count as taken.
        tidier.tidyFor(path, target);
        const Status source = lookAtSource(path);
        const Status copy =
            source && earlier ? earlier->unchanged(path, *source, target) : Status();
        place.hasOldMode = copy && (copy->st_mode ^ source->st_mode) & ACCESSPERMS;
        place.isSkipped = copy || !isReadable(path, source);
        if (place.isSkipped && !copy) plan.unreadable.push_back({place.source, GetLastError()});
        if (place.isSkipped) continue;
        const std::uint64_t bytes = leavesHoles ? bytesWithoutHoles(path, *source)
                                                : static_cast<std::uint64_t>(source->st_size);
        ++plan.files;
        plan.bytes += bytes;
        take(bytes, freedWith(target));
    }
    if (earlier) earlier->takeOver();
    return plan;
}

}  // namespace tovan
