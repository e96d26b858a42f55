#include "platform/system/folder_names.h"

#include <dirent.h>
#include <fcntl.h>
#include <linux/magic.h>
#include <sys/inotify.h>
#include <sys/statfs.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <deque>
#include <memory>
#include <mutex>
#include <optional>
#include <unordered_map>

#include "platform/base/code_page.h"
#include "platform/base/path_text.h"
#include "platform/base/text.h"
#include "platform/system/descriptor.h"
#include "platform/system/paths.h"

namespace tovan {
namespace {

/// Each look asks for them again. Without IN_MASK_ADD the host would first forget what was asked
/// for, and miss what another thread changes at that moment.
constexpr std::uint32_t kChanges =
    IN_CREATE | IN_DELETE | IN_MOVED_FROM | IN_MOVED_TO | IN_ONLYDIR | IN_MASK_ADD;
constexpr std::size_t kMostFolders = 8;

/// File systems on which nothing changes without this machine knowing it.
constexpr long kLocalFileSystems[] = {EXT4_SUPER_MAGIC,  BTRFS_SUPER_MAGIC, XFS_SUPER_MAGIC,
                                      F2FS_SUPER_MAGIC,  TMPFS_MAGIC,       OVERLAYFS_SUPER_MAGIC,
                                      MSDOS_SUPER_MAGIC, EXFAT_SUPER_MAGIC};

/// The names of a folder, by the form that they share with all their spellings.
class Names {
  public:
    explicit Names(const Descriptor& folder) {
        const std::unique_ptr<DIR, int (*)(DIR*)> entries(
            fdopendir(fcntl(folder.get(), F_DUPFD_CLOEXEC, 0)), closedir);
        if (!entries) return;
        while (const dirent* entry = readdir(entries.get())) {
            names_.emplace(keyOf(entry->d_name), entry->d_name);
        }
    }

    std::string find(std::u16string_view name) const {
        const auto [first, last] = names_.equal_range(nameKey(name));
        if (first == last) return {};
        return std::min_element(first, last,
                                [](const auto& a, const auto& b) { return a.second < b.second; })
            ->second;
    }

    void add(std::string name) {
        remove(name);
        names_.emplace(keyOf(name), std::move(name));
    }

    void remove(const std::string& name) {
        const auto [first, last] = names_.equal_range(keyOf(name));
        const auto known =
            std::find_if(first, last, [&](const auto& entry) { return entry.second == name; });
        if (known != last) names_.erase(known);
    }

  private:
    /// One from before UTF-8 is found by what it says.
    static std::u16string keyOf(const std::string& name) {
        return nameKey(isUtf8(name) ? fromHostName(name) : fromAnsi(name));
    }

    std::unordered_multimap<std::u16string, std::string> names_;
};

/// Remembers the names of the last few folders. A disk may take its time to answer, so it is never
/// asked under the lock, which all others need for theirs.
class WatchedFolders {
  public:
    std::string find(const std::string& path, std::u16string_view name) {
        const Descriptor folder(open(path.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC));
        if (!folder) return {};
        if (!isLocal(folder)) return Names(folder).find(name);
        int watch;
        {
            std::scoped_lock lock(changing_);
            watch = watchFor(folder);
            const Folder* const known = at(watch);
            if (known && known->names) return known->names->find(name);
        }
        Names names(folder);
        std::string found = names.find(name);
        std::scoped_lock lock(changing_);
        keep(watch, std::move(names));
        return found;
    }

  private:
    struct Folder {
        int watch;
        /// None as long as they are being read.
        std::optional<Names> names;
    };

    static bool isLocal(const Descriptor& folder) {
        struct statfs disk {};
        return fstatfs(folder.get(), &disk) == 0 &&
               std::ranges::find(kLocalFileSystems, disk.f_type) != std::end(kLocalFileSystems);
    }

    /// A folder that is being watched already keeps its number.
    int watchFor(const Descriptor& folder) {
        takeChanges();
        // The host goes by its open folder, and so needs no look at the disk.
        const std::string itself = "/proc/self/fd/" + std::to_string(folder.get());
        const int watch = inotify_add_watch(events_.get(), itself.c_str(), kChanges);
        if (watch >= 0 && !at(watch)) {
            folders_.push_front({watch, std::nullopt});
            if (folders_.size() > kMostFolders) forget(folders_.back().watch);
        }
        return watch;
    }

    void keep(int watch, Names names) {
        takeChanges();
        Folder* const folder = at(watch);
        if (folder && !folder->names) folder->names = std::move(names);
    }

    Folder* at(int watch) {
        const auto known = std::ranges::find(folders_, watch, &Folder::watch);
        return known == folders_.end() ? nullptr : &*known;
    }

    void forget(int watch) {
        inotify_rm_watch(events_.get(), watch);
        std::erase_if(folders_, [&](const Folder& folder) { return folder.watch == watch; });
    }

    void takeChanges() {
        alignas(inotify_event) std::array<char, 64 << 10> events;
        ssize_t size;
        while ((size = read(events_.get(), events.data(), events.size())) > 0) {
            for (const char* at = events.data(); at < events.data() + size;) {
                const auto* event = reinterpret_cast<const inotify_event*>(at);
                take(*event);
                at += sizeof *event + event->len;
            }
        }
    }

    void take(const inotify_event& event) {
        // After an overflow nobody knows what has changed.
        if (event.mask & IN_Q_OVERFLOW) {
            while (!folders_.empty()) forget(folders_.back().watch);
            return;
        }
        Folder* const folder = at(event.wd);
        if (!folder) return;
        // Who is still reading the names may or may not have come across this one.
        if (event.mask & IN_IGNORED || !folder->names)
            forget(event.wd);
        else if (event.mask & (IN_CREATE | IN_MOVED_TO))
            folder->names->add(event.name);
        else if (event.mask & (IN_DELETE | IN_MOVED_FROM))
            folder->names->remove(event.name);
    }

    std::mutex changing_;
    Descriptor events_{inotify_init1(IN_CLOEXEC | IN_NONBLOCK)};
    std::deque<Folder> folders_;
};

}  // namespace

std::string findHostName(const std::string& folder, std::u16string_view name) {
    static WatchedFolders folders;
    return folders.find(folder, name);
}

}  // namespace tovan
