#pragma once

#include <chrono>
#include <set>
#include <string>
#include <vector>

/// A disk that sleeps or is out of reach keeps whoever looks at a file there, for seconds or for
/// ever. Work that can do without such a file asks here first, in the background: which disks keep
/// silent is known to the whole program, and each is waited for only once.
namespace tovan {

/// How long that is.
struct DiskPatience {
    /// No disk that is awake takes as long.
    std::chrono::milliseconds usual{3'000};
    /// One that sleeps is awake by then.
    std::chrono::milliseconds longest{20'000};

    /// Any thread may ask.
    static DiskPatience current();
    /// For tests. Answers that before.
    static DiskPatience exchange(DiskPatience next);
};

/// For each file or folder of the host where its disk is mounted, if that keeps silent, and else
/// nothing. Links count by where they lead. Where no disk of its own is to blame, the file is named
/// itself.
std::vector<std::string> silentDisksOf(const std::vector<std::string>& paths);
/// The same for one.
std::string silentDiskOf(const std::string& path);

/// Waits until these answer, but for none longer than a disk takes to wake up.
void awaitSilentDisks(const std::set<std::string>& disks);

}  // namespace tovan
