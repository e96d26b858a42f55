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
#include "platform/system/moved_folder.h"

namespace tovan {

/// What copies have left in a folder, so that the next one can go on from there: it tells their
/// files, by size and time, from those that people have put or changed there.
///
/// The record stands in that folder and so goes with its disk. A file is noted before it gets its
/// name, so that also an interrupted copy knows its own. Paths are the host's.
class EarlierCopies {
  public:
    using Status = std::optional<struct stat>;
    /// Of a size and a time.
    using Mark = std::uint32_t;
    /// What the last copy of a file has left.
    struct Left {
        /// What stays there if that copy has never got its name.
        Mark before = 0;
        Mark last = 0;
    };
    /// What stands in the place of a copy.
    enum class Standing {
        /// The source as it still is.
        current,
        /// What an earlier copy has left there. It gives way to whatever the source is now, also to
        /// an older version that somebody has gone back to.
        own,
        /// What somebody has put or changed there. It may be all that is left of their work.
        foreign,
    };
    /// Nobody needs a copy of that.
    static constexpr std::string_view kRecordName = ".backup-record";

    enum class Use {
        copying,
        /// Only to know whose copies there are, also while somebody is copying.
        lookingUp,
    };
    /// Copies of what lies in `source` are known by the path that it had before.
    explicit EarlierCopies(const std::string& folder, Use use = Use::copying,
                           MovedFolder source = {});

    static Mark markOf(const struct stat& file);
    /// Whether that is still the file that a copy has left.
    static bool isLeftBy(const Left& copy, const struct stat& there);
    /// `left` is null when no copy is known. The disk rounds times to its `granularity`.
    static Standing standingOf(const struct stat& original, const struct stat& copy,
                               const Left* left, std::chrono::nanoseconds granularity);

    /// What copies of the source have left at the target; null when none is known.
    const Left* find(const std::string& source, const std::string& target) const;
    /// The copy at the target, if it need not be made again.
    Status unchanged(const std::string& source, const struct stat& original,
                     const std::string& target);
    /// To be called once all files have been asked about, and before the first is copied. In a
    /// folder without a record, copies are known by their neighbours: most of them are as their
    /// sources still are.
    void takeOver();
    /// Whether a copy of the source may take the place of what is there without a question.
    bool mayReplace(const std::string& source, const struct stat& original,
                    const std::string& target, const struct stat& there);
    /// A copy of the source is about to take the target, where `copy` may be so far.
    void note(const std::string& source, const struct stat& original, const std::string& target,
              const Status& copy);

  private:
    struct Entry {
        std::uint64_t file = 0;
        Left left;
    };
    /// A file that was asked about, and of which nothing is known.
    struct Stranger {
        Entry entry;
        bool isUnchanged = false;
        bool isLikelyOwn = false;
    };

    std::uint64_t idOf(const std::string& source, const std::string& target) const;
    void add(const std::vector<Entry>& entries);
    void load(Use use);
    void tidy(std::size_t entries);
    std::chrono::nanoseconds granularityAt(const std::string& target, dev_t disk);

    const std::string folder_;
    const MovedFolder source_;
    std::unordered_map<std::uint64_t, Left> entries_;
    std::unordered_map<dev_t, std::chrono::nanoseconds> granularities_;
    std::vector<Stranger> strangers_;
    /// Open only for who copies.
    Descriptor record_;
};

}  // namespace tovan
