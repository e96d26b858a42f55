#include "platform/system/silent_disks.h"

#include <sys/stat.h>

#include <algorithm>
#include <atomic>
#include <memory>
#include <mutex>
#include <optional>
#include <thread>

#include "platform/system/disk_places.h"
#include "platform/system/pending_answer.h"
#include "platform/system/tree_walk.h"

namespace tovan {
namespace {

using Clock = std::chrono::steady_clock;
using std::chrono::milliseconds;

constexpr milliseconds kPollInterval{10};

std::atomic<std::shared_ptr<const DiskPatience>>& patienceInUse() {
    static std::atomic patience(std::make_shared<const DiskPatience>());
    return patience;
}

/// One look at each of these, in their order. A disk may keep its thread for ever.
struct Looks {
    const std::vector<std::string> paths;
    /// Disks of which it is known.
    const std::vector<std::string> silent;
    /// Which of those has a path, for the paths before `next`.
    std::vector<std::string> disks = std::vector<std::string>(paths.size());
    std::atomic<std::size_t> next = 0;
    std::atomic<bool> isWanted = true;

    void run() {
        std::optional<MountedDisks> mounts;
        if (!silent.empty()) mounts.emplace();
        for (; next < paths.size() && isWanted; ++next) {
            const std::string& path = paths[next];
            if (mounts) disks[next] = knownFor(path, *mounts);
            struct stat ignored {};
            if (disks[next].empty()) stat(path.c_str(), &ignored);
        }
    }

  private:
    std::string knownFor(const std::string& path, const MountedDisks& mounts) const {
        const std::string disk = diskAround(path);
        // To follow its links is a look as well.
        return disk.empty() ? diskAround(mounts.diskOf(path)) : disk;
    }
    std::string diskAround(const std::string& place) const {
        const auto disk = std::ranges::find_if(
            silent, [&](const std::string& each) { return isWithin(place, each); });
        return disk == silent.end() ? std::string() : *disk;
    }
};

/// It lasts as long as a look takes.
struct Silence {
    std::string disk;
    Clock::time_point begun;
    std::shared_ptr<const Looks> looks;
    std::size_t look = 0;

    bool isOver() const { return looks->next != look; }
};

class Silences {
  public:
    /// Never destroyed, since threads that wait for a disk may outlast the program's statics.
    static Silences& instance() {
        static auto* const all = new Silences;
        return *all;
    }

    void add(Silence silence) {
        const std::scoped_lock lock(changing_);
        present_.push_back(std::move(silence));
    }
    std::vector<std::string> disks() {
        const std::scoped_lock lock(changing_);
        std::erase_if(present_, &Silence::isOver);
        std::vector<std::string> disks;
        for (const Silence& each : present_) disks.push_back(each.disk);
        return disks;
    }
    bool mayEnd(const std::set<std::string>& disks, milliseconds longest) {
        const std::scoped_lock lock(changing_);
        return std::ranges::any_of(present_, [&](const Silence& each) {
            return disks.contains(each.disk) && !each.isOver() &&
                   Clock::now() - each.begun < longest;
        });
    }

  private:
    std::mutex changing_;
    std::vector<Silence> present_;
};

/// How many have been answered when the next one takes longer than that.
std::size_t follow(const std::shared_ptr<Looks>& looks, milliseconds patience) {
    const PendingAnswer<void> end([looks] { looks->run(); }, milliseconds(0));
    std::size_t answered = 0;
    for (auto last = Clock::now(); !end.await(kPollInterval);) {
        if (const std::size_t next = looks->next; next != answered) {
            answered = next;
            last = Clock::now();
        } else if (Clock::now() - last >= patience) {
            looks->isWanted = false;
            return answered;
        }
    }
    return looks->next;
}

/// What keeps silent together with that path. On the system's own disk, that is nothing else.
std::string silentAround(const std::string& path) {
    const auto disk = askAwakeDisk([path] {
        const MountedDisks mounts;
        const std::string mountPoint = mounts.diskOf(path);
        return mounts.isAwake(mountPoint) ? path : mountPoint;
    });
    return disk.value_or(path);
}

}  // namespace

DiskPatience DiskPatience::current() {
    return *patienceInUse().load();
}

DiskPatience DiskPatience::exchange(DiskPatience next) {
    return *patienceInUse().exchange(std::make_shared<const DiskPatience>(next));
}

std::vector<std::string> silentDisksOf(const std::vector<std::string>& paths) {
    // What a damaged disk does not give, lies among others of that kind.
    constexpr milliseconds kForNeighbours{50};
    milliseconds patience = DiskPatience::current().usual;
    std::vector<std::string> disks;
    while (disks.size() < paths.size()) {
        const std::vector<std::string> rest(paths.begin() + std::ssize(disks), paths.end());
        const auto looks = std::make_shared<Looks>(rest, Silences::instance().disks());
        const std::size_t answered = follow(looks, patience);
        disks.insert(disks.end(), looks->disks.begin(), looks->disks.begin() + answered);
        if (answered == rest.size()) break;
        const std::string& path = rest[answered];
        const std::string disk = silentAround(path);
        Silences::instance().add({disk, Clock::now() - patience, looks, answered});
        disks.push_back(disk);
        if (disk == path) patience = std::min(patience, kForNeighbours);
    }
    return disks;
}

std::string silentDiskOf(const std::string& path) {
    return silentDisksOf({path}).front();
}

void awaitSilentDisks(const std::set<std::string>& disks) {
    const milliseconds longest = DiskPatience::current().longest;
    while (Silences::instance().mayEnd(disks, longest)) std::this_thread::sleep_for(kPollInterval);
}

}  // namespace tovan
