#pragma once

#include <string>
#include <vector>

namespace tovan::ferrow {

/// What a backup knows of a search that has found nothing to save.
struct EmptySearch {
    enum class End {
        /// A success: only the date has kept files back.
        nothingNew,
        /// Its user may read how files are found.
        offersHelp,
        failure,
    };
    End end() const;
    /// Those that have no files at all, whatever their date.
    std::vector<std::u16string> absentKinds() const;

    std::vector<std::u16string> kinds;
    /// Those of them that have files from before the date.
    std::vector<std::u16string> olderKinds;
    bool isDateInFuture = false;
    /// Something could not be searched or read, and is told.
    bool hasLeftOut = false;
    bool isUnattended = false;
};

}  // namespace tovan::ferrow
