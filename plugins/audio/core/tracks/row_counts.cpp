/*
 * Counts the rows that are ready, incomplete or unusable and puts that into one status text.
 * countRows() boils the troubles of all unusable rows down to a single text id, and readyText()
 * sets the sentence about the usable rows into that text. Each trouble text therefore has to take
 * a sentence and a number.
 */
#include "plugins/audio/core/tracks/row_counts.h"

#include "plugins/audio/settings/settings.h"

namespace tovan::brantor {
namespace {

constexpr std::u16string_view kSeveralTroubles = u"audioTask.status.mixed.estr";

/// What was not found on a disk that keeps silent may be there.
std::u16string troubleWith(const Track& row) {
    // A silent disk gets the mixed text even when it is the only trouble.
    const MissingSong missing = row.missingSong(row.path, row.stateOfAll());
    if (!missing.silentDisk.empty()) return std::u16string(kSeveralTroubles);
    return textId(u"status", isGone(missing.state) ? SongState::gone : missing.state);
}

std::u16string_view wholeText(int ready, bool hasOneLevel) {
    return ready == 1    ? u"status.one.estr"
           : hasOneLevel ? u"status.oneLevel.estr"
                         : u"status.many.estr";
}

}  // namespace

RowCounts countRows(std::span<const Track> rows) {
    RowCounts counts;
    for (const Track& row : rows) {
        if (row.isReady()) {
            ++counts.ready;
            // Incomplete rows are ready too, so this never exceeds `ready`.
            if (!row.missing.empty()) ++counts.incomplete;
        } else if (row.state != SongState::merged) {
            const std::u16string trouble = troubleWith(row);
            // The first unusable row sets the trouble. Two that are gone keep that text, a third
            // with another trouble makes it the mixed one, and no later row changes it back.
            const bool isSame = counts.unusable++ == 0 || counts.trouble == trouble;
            counts.trouble = isSame ? trouble : kSeveralTroubles;
        }
    }
    return counts;
}

std::u16string readyText(const RowCounts& rows, const plugin::TaskHost& host,
                         const DiscKind& kind) {
    const std::u16string ready = host.formatNumber(rows.ready);
    if (rows.incomplete == 0 && rows.unusable == 0) {
        const bool hasOneLevel = kind.isAudioCD && host.get(setting::kNormalizeTracks);
        return host.skinText(kind.id(wholeText(rows.ready, hasOneLevel)), ready);
    }
    // The test for 0 has to come first: with no ready row at all, incomplete == ready would hold
    // as well.
    const std::u16string usable =
        host.skinText(rows.incomplete == 0            ? u"audioTask.status.ready.estr"
                      : rows.incomplete == rows.ready ? u"audioTask.status.allIncomplete.estr"
                                                      : u"audioTask.status.someIncomplete.estr",
                      ready, host.formatNumber(rows.incomplete));
    return rows.unusable == 0
               ? usable
               : host.skinText(rows.trouble, usable, host.formatNumber(rows.unusable));
}

}  // namespace tovan::brantor
