/*
 * Collects the lines that tell the user what would be lost with some rows. Each entry of kOfTracks
 * pairs a text with a test, and ownWorkIn() puts the number of rows that pass into the text. The
 * numbers in `rows` index list.tracks() directly, so they must fit the list as it is now.
 */
#include "plugins/audio/core/tracks/own_work.h"

#include <algorithm>

namespace tovan::brantor {
namespace {

struct Work {
    std::u16string_view textId;
    bool (*isIn)(const Track&, int row);
};
// Where `typed` has no value, all texts count as typed, so the row is mentioned rather than passed
// over.
constexpr Work kOfTracks[] = {
    {u"audioTask.ownWork.texts.estr",
     [](const Track& track, int) { return track.typed.value_or(kAllTexts) != 0; }},
    // The first track's is always the same, whatever it brings along.
    {u"audioTask.ownWork.gaps.estr",
     [](const Track& track, int row) { return row > 0 && track.pregap != Track().pregap; }},
    {u"audioTask.ownWork.codes.estr", [](const Track& track, int) { return !track.isrc.empty(); }}};

}  // namespace

std::vector<std::u16string> ownWorkIn(const plugin::TaskHost& host, const Compilation& disc,
                                      const TrackList& list, const std::vector<int>& rows) {
    std::vector<std::u16string> lines;
    const auto count = [&](auto isIn) {
        return std::ranges::count_if(rows, [&](int row) { return isIn(list.tracks()[row], row); });
    };
    for (const Work& work : kOfTracks) {
        const auto tracks = disc.kind().editsRows() ? count(work.isIn) : 0;
        if (tracks > 0) lines.push_back(host.skinText(work.textId, host.formatNumber(tracks)));
    }
    // One song has no order.
    if (rows.size() > 1 && count([](const Track& track, int) { return track.isMoved; }) > 0)
        lines.push_back(host.skinText(u"audioTask.ownWork.order.estr"));
    // Compares only the counts, so `rows` must not name a row twice.
    if (std::ssize(rows) == list.count() && disc.hasOwnTexts())
        lines.push_back(host.skinText(u"audioTask.ownWork.album.estr"));
    return lines;
}

}  // namespace tovan::brantor
