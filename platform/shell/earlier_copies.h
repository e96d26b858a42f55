#pragma once

#include <sys/stat.h>

#include <chrono>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "platform/system/descriptor.h"

namespace tovan {

/// What copies have left in a folder, so that the next one can go on from there: it tells their
/// files, by size and time, from those that people have put or changed there.
///
/// The record stands in that folder and so goes with its disk. A file is noted before it gets its
/// name, so that also an interrupted copy knows its own. Paths are the host's.
class EarlierCopies {
  public:
    using Status = std::optional<struct stat>;
    /// Nobody needs a copy of that.
    static constexpr std::string_view kRecordName = ".backup-record";

    explicit EarlierCopies(const std::string& folder);

    /// The copy at the target, if it need not be made again.
    Status unchanged(const std::string& source, const struct stat& original,
                     const std::string& target);
    /// To be called once all files have been asked about, and before the first is copied. Copies
    /// that were made before there was a record are known by their neighbours: most of them are as
    /// their sources still are.
    void takeOver();
    /// Whether the copy there is theirs, and older than the source. A newer one may be the last
    /// that is left of somebody's work.
    bool mayReplace(const std::string& source, const struct stat& original,
                    const std::string& target, const struct stat& copy) const;
    /// A copy of the source is about to take the target, where `copy` may be so far.
    void note(const std::string& source, const struct stat& original, const std::string& target,
              const Status& copy);

  private:
    /// Of a size and a time.
    using Mark = std::uint32_t;
    struct Entry {
        std::uint64_t file = 0;
        /// What stays there if the last copy has never got its name.
        Mark before = 0;
        Mark last = 0;
    };
    /// A file that was asked about, and of which nothing is known.
    struct Stranger {
        Entry entry;
        bool isUnchanged = false;
        /// It got its time after it was written, as copies do. Some disks do not tell.
        bool isDated = false;
    };

    std::uint64_t idOf(const std::string& source, const std::string& target) const;
    const Entry* find(const std::string& source, const std::string& target) const;
    /// `known` is what was noted about them.
    bool isCopyOf(const struct stat& original, const struct stat& copy, const Entry* known,
                  const std::string& target);
    void add(const std::vector<Entry>& entries);
    void load();
    void tidy(std::size_t entries);
    std::chrono::nanoseconds granularityAt(const std::string& target, dev_t disk);

    const std::string folder_;
    std::unordered_map<std::uint64_t, Entry> entries_;
    std::unordered_map<dev_t, std::chrono::nanoseconds> granularities_;
    std::vector<Stranger> strangers_;
    bool isAnyKnown_ = false;
    Descriptor record_;
};

}  // namespace tovan
