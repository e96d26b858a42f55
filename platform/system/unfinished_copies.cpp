/*
 * Gives each file in progress a name made of the computer with its process namespace, the process
 * id, a hash of boot and start time, a counter and the extension. OwnCopies holds the names that
 * this process has in use: an UnfinishedCopy enters its name there before the file exists and
 * takes it out after the file was renamed or unlinked. Cleaning up goes by the name alone, so
 * isOrphan() must be able to read back what begin() has put together. A change to the format has
 * to be made in both.
 */
#include "platform/system/unfinished_copies.h"

#include <fcntl.h>
#include <signal.h>
#include <unistd.h>

#include <charconv>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <functional>
#include <iterator>
#include <mutex>
#include <sstream>
#include <unordered_set>
#include <utility>

#include "platform/system/held_file.h"
#include "platform/system/host_files.h"
#include "platform/system/paths.h"
#include "platform/system/tree_walk.h"

namespace tovan {
namespace {

/// What tells the writer's computer and its process follow.
constexpr std::string_view kUnfinished = ".unfinished-copy-";

// The low 32 bits as eight digits, which fit into the 16 bytes with the final zero.
std::string hashOf(const std::string& text) {
    char hash[16];
    std::snprintf(hash, sizeof hash, "%08x", static_cast<unsigned>(std::hash<std::string>()(text)));
    return hash;
}

/// How the names begin whose process ids mean something here. Other computers write into the same
/// shares, and a sandbox counts its processes for itself.
const std::string& beginningHere() {
    static const std::string beginning = [] {
        std::error_code unknown;
        const std::string processes = std::filesystem::read_symlink("/proc/self/ns/pid", unknown);
        return std::string(kUnfinished) + hashOf(machineId() + processes) + '-';
    }();
    return beginning;
}

/// In ticks since the computer was started; empty for a process that is gone or hidden.
std::string startOf(pid_t process) {
    std::ifstream file("/proc/" + std::to_string(process) + "/stat");
    const std::string all(std::istreambuf_iterator<char>(file), {});
    // The name of its program comes before, and may have blanks.
    std::istringstream fields(all.substr(all.rfind(')') + 1));
    // The first field after the bracket is number 3, and the start time is number 22, so 20 fields
    // are read and the last one stays. If the file could not be opened, the first read fails
    // already and the result is empty.
    constexpr int kFirst = 3, kStart = 22;
    std::string field;
    for (int number = kFirst; number <= kStart; ++number) fields >> field;
    return fields ? field : std::string();
}

/// Tells it from all others that have had its id, also before the computer was started anew.
std::string writerIn(pid_t process, const std::string& start) {
    std::string boot;
    std::ifstream("/proc/sys/kernel/random/boot_id") >> boot;
    return std::to_string(process) + '-' + hashOf(boot + start) + '-';
}

/// The names of those that this process is writing. Not their paths, since a disk may come back
/// elsewhere.
class OwnCopies {
  public:
    /// One that no file has ever had.
    std::string begin(std::string_view extension) {
        const std::lock_guard lock(mutex_);
        // After a fork the child has another id than the one stored here, so it builds a beginning
        // of its own instead of writing under its parent's.
        if (const pid_t self = getpid(); std::exchange(process_, self) != self)
            beginning_ = beginningHere() + writerIn(self, startOf(self));
        return *names_.insert(beginning_ + std::to_string(++last_) + std::string(extension)).first;
    }
    void end(const std::string& name) {
        const std::lock_guard lock(mutex_);
        names_.erase(name);
    }
    bool contains(const std::string& name) const {
        const std::lock_guard lock(mutex_);
        return names_.contains(name);
    }

  private:
    mutable std::mutex mutex_;
    pid_t process_ = 0;
    std::string beginning_;
    unsigned last_ = 0;
    std::unordered_set<std::string> names_;
};

OwnCopies& ownCopies() {
    static OwnCopies all;
    return all;
}

// For a name that goes on with "1234-89abcdef-7" after the beginning, 1234 is the process to ask
// for. It is an orphan if that process is gone, if the id now belongs to one with another hash, or
// if it is this process and the name is no longer in use.
bool isOrphan(const std::string& name) {
    if (!name.starts_with(beginningHere())) return false;
    const std::string_view writer = std::string_view(name).substr(beginningHere().size());
    pid_t process = 0;
    std::from_chars(writer.data(), writer.data() + writer.size(), process);
    if (process <= 0) return false;
    // Signal 0 is not delivered, it only asks whether the process exists. Any error but ESRCH,
    // such as EPERM for another user's process, means that it does.
    if (kill(process, 0) != 0 && errno == ESRCH) return true;
    const std::string start = startOf(process);
    // Without a start time nothing shows that the id has changed hands, so the file is left alone.
    if (!start.empty() && !writer.starts_with(writerIn(process, start))) return true;
    return process == getpid() && !ownCopies().contains(name);
}

void removeUnfinishedCopiesBelow(const std::string& top) {
    struct : TreeVisitor {
        bool enter(const TreeEntry&) override { return true; }
        void leave() override {}
        void meet(const TreeEntry& entry) override {
            if (entry.kind == TreeEntry::Kind::file && isOrphan(std::string(entry.name())))
                unlink(entry.path.c_str());
        }
        // Keeps the walk from looking at files with other names. With reading ahead allowed, this
        // runs on several threads at once, so it must not touch anything that changes.
        bool wantsFile(const TreeEntry&, std::string_view name) const override {
            return isUnfinishedCopy(name);
        }
        bool mayReadAhead(const TreeEntry&) const override { return true; }
    } remover;
    walkDisk(top, remover);
}

}  // namespace

UnfinishedCopy::UnfinishedCopy(const std::string& folder, std::string_view extension)
    : path_(folder + '/' + ownCopies().begin(extension)) {}

UnfinishedCopy::UnfinishedCopy(UnfinishedCopy&& other) noexcept
    : path_(std::exchange(other.path_, {})) {}

// What this one held goes to `other`, which removes that file when it is destroyed.
UnfinishedCopy& UnfinishedCopy::operator=(UnfinishedCopy&& other) noexcept {
    std::swap(path_, other.path_);
    return *this;
}

UnfinishedCopy::~UnfinishedCopy() {
    if (path_.empty()) return;
    unlink(path_.c_str());
    forget();
}

void UnfinishedCopy::forget() {
    // OwnCopies knows bare names, so the folder is cut off. This has to come before path_ is
    // cleared.
    ownCopies().end(path_.substr(path_.rfind('/') + 1));
    path_.clear();
}

Descriptor UnfinishedCopy::make(mode_t mode) const {
    return Descriptor(open(path_.c_str(), O_RDWR | O_CREAT | O_EXCL | O_CLOEXEC, mode));
}

bool UnfinishedCopy::moveTo(const std::string& path, bool replaces) {
    // A failed move leaves path_ as it is: the caller may try again, and otherwise the destructor
    // removes the file.
    const bool isMoved =
        replaces ? rename(path_.c_str(), path.c_str()) == 0 : renameToNew(path_, path);
    if (isMoved) forget();
    return isMoved;
}

bool isUnfinishedCopy(std::string_view name) {
    return name.starts_with(kUnfinished);
}

void removeUnfinishedCopies(const std::string& folder, const std::string& sourceFolder) {
    std::error_code failed;
    for (std::filesystem::directory_iterator each(folder, failed), end; each != end;
         each.increment(failed)) {
        const std::string name = each->path().filename();
        if (!isUnfinishedCopy(name)) continue;
        // The source has a file of the same name, so this one may be a finished copy of it and not
        // a leftover.
        const bool isCopied =
            !sourceFolder.empty() && access((sourceFolder + '/' + name).c_str(), F_OK) == 0;
        if (!isCopied && isOrphan(name)) unlink(each->path().c_str());
    }
}

std::optional<DiskSpace> spaceForNewFiles(std::u16string_view folder, std::uint64_t wanted) {
    const std::string host = findHostPath(folder);
    if (!host.empty()) removeUnfinishedCopies(host);
    const auto space = GetDiskFreeSpaceEx(folder);
    // The search below the folder is worth its time only if the space is known and too small.
    if (host.empty() || !space || space->available >= wanted) return space;
    // Looking everywhere takes its time.
    removeUnfinishedCopiesBelow(host);
    return GetDiskFreeSpaceEx(folder);
}

}  // namespace tovan
