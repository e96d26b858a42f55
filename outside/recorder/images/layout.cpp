/*
 * Checks the codes of a CD and works out where new tracks go on a disc. placeTracks walks a
 * recording in order and carries the end of the last track forward. Where a later track opens
 * another session it asks nextSessionAfter, and mustStay tells it which tracks may not shift. A
 * placed track joins the disc at once, because the next session is reckoned from it.
 */
#include "outside/recorder/images/layout.h"

#include <algorithm>
#include <cctype>

#include "outside/recorder/base/failure.h"

namespace tovan::recorder {

namespace {

constexpr std::string_view kDigits = "0123456789";
constexpr std::size_t kMostCdTracks = 99;

// Between the sessions of a CD lie the end of one and the beginning of the next.
constexpr std::uint32_t kFirstCdGap = 11'400;
constexpr std::uint32_t kFurtherCdGap = 6'900;
/// Others begin a session where a group of blocks begins.
constexpr std::uint32_t kGroup = 32;

}  // namespace

bool isUpc(std::string_view code) {
    return code.size() == 13 && code.find_first_not_of(kDigits) == code.npos;
}

// The digit search starts at index 5, so it covers the last seven characters. The bound of 0x80
// keeps accented letters of a locale out.
bool isIsrc(std::string_view code) {
    const auto isAlphanumeric = [](unsigned char c) { return c < 0x80 && std::isalnum(c); };
    return code.size() == 12 && std::ranges::all_of(code, isAlphanumeric) &&
           code.find_first_not_of(kDigits, 5) == code.npos;
}

bool mustStay(const Track& track) {
    return !track.audio && track.start != 0;
}

std::uint32_t nextSessionAfter(const Disc& disc) {
    if (disc.tracks.empty()) return 0;
    if (disc.family() == Family::cd)
        return disc.used() + (disc.sessions() == 1 ? kFirstCdGap : kFurtherCdGap);
    // Rounds up to a whole group: 64 used blocks give 64, and 65 give 96.
    return (disc.used() + kGroup - 1) / kGroup * kGroup;
}

std::size_t placeTracks(Disc& disc, const Recording& recording) {
    const std::size_t before = disc.tracks.size();
    const int sessions = disc.sessions();
    // Kept in 64 bits, so that a track that is too long fails the capacity check instead of
    // wrapping round.
    std::uint64_t end = disc.nextWritable;
    for (const NewTrack& each : recording.tracks) {
        Track track = each.track;
        track.session += sessions;
        if (disc.tracks.size() > before && track.session != disc.sessions())
            end = nextSessionAfter(disc);
        const std::uint64_t start = end + track.pregap;
        end = start + track.length;
        if (end > disc.capacity) throw Failure(Result::doesNotFit);
        if (mustStay(track) && start != track.start)
            throw Failure(Result::notPossible, "a track of data would move");
        track.start = static_cast<std::uint32_t>(start);
        disc.tracks.push_back(std::move(track));
    }
    if (disc.family() == Family::cd && disc.tracks.size() > kMostCdTracks)
        throw Failure(Result::doesNotFit, "more than 99 tracks");
    return before;
}

}  // namespace tovan::recorder
