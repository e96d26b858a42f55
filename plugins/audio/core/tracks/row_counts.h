#pragma once

#include <span>

#include "plugins/audio/core/tracks/compilation.h"

namespace tovan::brantor {

/// What a disc gets of the rows of its list. Each counts once, whatever is wrong inside of it, so
/// that people find the numbers in the list again. What lies in the folder of another row counts
/// with that.
struct RowCounts {
    /// The disc has something to play of them.
    int ready = 0;
    /// Of those: folders of which it lacks something.
    int incomplete = 0;
    /// The disc has nothing of them.
    int unusable = 0;
    /// The skin's text for those.
    std::u16string trouble{};

    friend bool operator==(const RowCounts&, const RowCounts&) = default;
};

RowCounts countRows(std::span<const Track> rows);
/// In a sentence.
std::u16string readyText(const RowCounts& rows, const plugin::TaskHost& host, const DiscKind& kind);

}  // namespace tovan::brantor
