#pragma once

#include <filesystem>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "platform/shell/earlier_copies.h"

namespace tovan::ferrow {

/// What a source and the copies that one has left before have in common, by samples of both.
struct Likeness {
    struct Sample {
        /// The file is as it was copied.
        int same = 0;
        int changed = 0;
        /// A copy whose original is gone, or a file that has no copy.
        int alone = 0;
    };
    Sample copies;
    Sample files;
    /// Else that source may have left others, among too many to look at.
    bool hasAllCopies = true;
    /// The photos, videos and sound recordings among both. One that only got another time is the
    /// same.
    Sample copiedRecordings;
    Sample recordings;
};

/// Where a source is that may be an earlier one.
enum class SourcePlace {
    another,
    /// At the same path, on a disk that nothing tells from others.
    same,
    /// The very folder from which the copies came.
    itself,
};

/// Whether those copies are the source's own. Of any other, they may be all that is left.
///
/// The very folder goes on from them, however much was edited there, unless it was emptied and
/// filled again: none of at least three recordings is left, and others have taken their names.
bool isSameSource(const Likeness& seen, SourcePlace place);

/// Whose the copies in a destination are, by the record that backups keep there. For background
/// work.
class CopyOwners {
  public:
    /// `folders` are those of backups there, by their names, and `others` the sources of other
    /// backups.
    CopyOwners(std::u16string_view destination, const std::vector<std::u16string>& folders,
               std::vector<std::u16string> others);

    /// A file of another backup.
    struct Original {
        std::u16string path;
        /// The folder that was backed up with it.
        std::u16string source;
    };
    /// That of which this is the copy, if there is one.
    std::optional<Original> originalOf(std::u16string_view copy) const;
    /// Whether any copy of that source is there, or may be among more files than it looks at.
    bool mayHoldCopiesOf(std::u16string_view source) const;
    /// The same for copies that those of other sources may meet. Under their whole paths, none do.
    bool mayShareFoldersWith(std::u16string_view source) const;
    /// Whether the source `now` is the earlier one, which may have been moved or renamed.
    bool isSameSource(std::u16string_view earlier, std::u16string_view now,
                      SourcePlace place = SourcePlace::another) const;

  private:
    using Paths = std::vector<std::filesystem::path>;
    struct Copy {
        std::filesystem::path path;
        std::filesystem::path inside;
        EarlierCopies::Left left;
    };
    struct Copies {
        std::vector<Copy> found;
        bool isAll = true;
    };

    /// Where copies of that source may stand.
    Paths placesOf(const std::filesystem::path& source) const;
    /// Looks first into those folders of the source.
    Copies copiesOf(std::u16string_view source, const Paths& places,
                    const std::set<std::filesystem::path>& first = {}) const;
    bool mayBeIn(const Paths& places, std::u16string_view source) const;
    /// All of them, and the recordings alone.
    struct Samples {
        void count(const std::filesystem::path& file, int Likeness::Sample::*fate);

        Likeness::Sample all;
        Likeness::Sample recordings;
    };
    Likeness compare(std::u16string_view earlier, std::u16string_view now) const;
    static Samples sampleCopies(const std::vector<Copy>& copies,
                                const std::filesystem::path& source);
    /// Of files in the source `now`, by what `before` has left of them.
    Samples sampleFiles(const Paths& files, const std::filesystem::path& before,
                        const std::filesystem::path& now) const;

    const std::u16string destination_;
    const EarlierCopies copies_;
    const std::vector<std::u16string> others_;
    /// Which the folders of sources may stand for.
    Paths tops_;
};

}  // namespace tovan::ferrow
