#pragma once

#include <filesystem>
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "platform/shell/earlier_copies.h"

namespace tovan::ferrow {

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
    /// Whether a source is an earlier one that was moved or renamed: most of what that has left is
    /// in there as it was.
    bool isSameSource(std::u16string_view earlier, std::u16string_view now) const;

  private:
    /// Has the first copies of that source visited, with their paths in it. False when there may be
    /// more.
    using Visit =
        std::function<void(const std::filesystem::path& inside, const EarlierCopies::Left& copy)>;
    bool visitCopiesOf(std::u16string_view source, const Visit& visit) const;

    const EarlierCopies copies_;
    const std::vector<std::u16string> others_;
    /// Which the folders of sources may stand for.
    std::vector<std::filesystem::path> tops_;
};

}  // namespace tovan::ferrow
