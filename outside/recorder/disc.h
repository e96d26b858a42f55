#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <span>
#include <string>
#include <utility>
#include <vector>

#include "outside/recorder/cd_time.h"

/// What a disc is and holds. Sizes and places are blocks: 2048 bytes of data, or 2352 of sound.
namespace tovan::recorder {

inline constexpr std::size_t kDataBlock = 2048;
inline constexpr std::size_t kAudioBlock = 2352;

constexpr std::size_t blockSize(bool audio) {
    return audio ? kAudioBlock : kDataBlock;
}

/// The kinds of media, by the numbers that the library's callers know them by.
enum class Medium : int {
    none = 0,
    cdRom = 4,
    cdR = 5,
    cdRw = 6,
    dvdRom = 7,
    dvdMinusR = 8,
    dvdMinusRw = 9,
    dvdRam = 10,
    dvdPlusR = 77,
    dvdPlusRw = 79,
    bdRe = 93,
    bdR = 94,
    bdRom = 95,
    hdDvdR = 96,
    hdDvdRom = 98,
};

enum class Family { none, cd, dvd, bluRay, hdDvd };

/// What all media of a kind have in common.
struct MediumTraits {
    Medium medium = Medium::none;
    Family family = Family::none;
    const char16_t* name = u"";
    bool writable = false;
    bool rewritable = false;
    /// Any block can be written again, so sessions exist only by agreement. A DVD-RW can be made
    /// so.
    bool overwritable = false;
    /// Blocks of a usual medium with one layer, and with two; 0 where there is none.
    std::uint32_t blocks = 0;
    std::uint32_t blocksOfTwoLayers = 0;
};

inline constexpr MediumTraits kMediumTraits[] = {
    {Medium::none},
    {Medium::cdRom, Family::cd, u"CD-ROM", false, false, false, 359'849},
    {Medium::cdR, Family::cd, u"CD-R", true, false, false, 359'849},
    {Medium::cdRw, Family::cd, u"CD-RW", true, true, false, 359'849},
    {Medium::dvdRom, Family::dvd, u"DVD-ROM", false, false, false, 2'295'104, 4'171'712},
    {Medium::dvdMinusR, Family::dvd, u"DVD-R", true, false, false, 2'298'496, 4'171'712},
    {Medium::dvdMinusRw, Family::dvd, u"DVD-RW", true, true, false, 2'298'496},
    {Medium::dvdRam, Family::dvd, u"DVD-RAM", true, true, true, 2'236'704},
    {Medium::dvdPlusR, Family::dvd, u"DVD+R", true, false, false, 2'295'104, 4'173'824},
    {Medium::dvdPlusRw, Family::dvd, u"DVD+RW", true, true, true, 2'295'104},
    {Medium::bdRom, Family::bluRay, u"BD-ROM", false, false, false, 12'219'392, 24'438'784},
    {Medium::bdRe, Family::bluRay, u"BD-RE", true, true, true, 11'826'176, 23'652'352},
    {Medium::bdR, Family::bluRay, u"BD-R", true, false, false, 12'219'392, 24'438'784},
    {Medium::hdDvdR, Family::hdDvd, u"HD DVD-R", true, false, false, 7'308'800},
    {Medium::hdDvdRom, Family::hdDvd, u"HD DVD-ROM", false, false, false, 7'308'800, 14'617'600},
};

constexpr const MediumTraits& traits(Medium medium) {
    for (const MediumTraits& each : kMediumTraits)
        if (each.medium == medium) return each;
    return kMediumTraits[0];
}

struct BlankMedium {
    Medium medium = Medium::none;
    int layers = 1;
    std::uint32_t blocks = 0;
};

/// The one of these media that the simulated recorder takes for so many blocks: the first that is
/// large enough, else the largest, for the caller to see how much is too much. People expect a DVD
/// for whatever a DVD holds. Nobody erases an image to use it again, and not all clients verify
/// what can be.
constexpr BlankMedium blankFor(std::span<const Medium> media, std::uint32_t blocks) {
    BlankMedium best;
    for (const bool rewritable : {false, true}) {
        for (const Medium medium : media) {
            const MediumTraits& kind = traits(medium);
            if (kind.rewritable != rewritable) continue;
            for (const int layers : {1, 2}) {
                const std::uint32_t room = layers == 1 ? kind.blocks : kind.blocksOfTwoLayers;
                if (best.blocks < std::max(blocks, 1u) && room > best.blocks)
                    best = {medium, layers, room};
            }
        }
    }
    return best;
}

/// Blocks that pass in a second at single speed.
constexpr int blocksPerSecond(Family family) {
    switch (family) {
        case Family::dvd:
            return 638;
        case Family::bluRay:
            return 2105;
        case Family::hdDvd:
            return 2284;
        default:
            return kCdFramesPerSecond;
    }
}

/// Texts that players show, of a disc or of a track.
struct CdText {
    std::u16string title;
    std::u16string performer;
    std::u16string composer;

    bool empty() const { return title.empty() && performer.empty() && composer.empty(); }
    friend bool operator==(const CdText&, const CdText&) = default;
};

/// Of the texts that a disc's CD-Text cannot keep as they are, the first of each kind.
struct ChangedTexts {
    /// Left out, or with a "?" in it.
    std::u16string unwritable;
    std::u16string shortened;
    /// Spelled with other letters, and how.
    std::u16string respelled;
    std::u16string spelling;
};

struct Track {
    int session = 1;
    bool audio = false;
    /// Where the track proper begins; its pause lies before.
    std::uint32_t start = 0;
    std::uint32_t length = 0;
    std::uint32_t pregap = 0;
    /// Whether more than silence lies there, as on a live album.
    bool soundInPause = false;
    bool preEmphasis = false;
    bool copyPermitted = false;
    /// Twelve characters, or none.
    std::string isrc;
    CdText text;
    /// The same for players that show Japanese.
    CdText japanese;

    std::uint32_t end() const { return start + length; }
    friend bool operator==(const Track&, const Track&) = default;
};

enum class DiscState { blank, appendable, closed };

/// What a computer finds on a data disc.
struct FileSystems {
    bool iso = false;
    bool joliet = false;
    bool udf = false;
    /// A film for players: such a disc takes no further session.
    bool video = false;
    /// It has the kTakesFilesMark.
    bool takesFiles = false;
    std::u16string label;

    friend bool operator==(const FileSystems&, const FileSystems&) = default;
};

/// Tells a disc from those that look alike.
struct Fingerprint {
    /// Where its tracks lie.
    std::uint64_t layout = 0;
    /// Of the runs of blocks with which its sessions begin; 0 for one that could not be read.
    std::vector<std::uint64_t> runs;
    /// When its volume was created, in Unix time; 0 where it does not tell. It stays the same
    /// whatever is added or removed.
    std::int64_t created = 0;

    friend bool operator==(const Fingerprint&, const Fingerprint&) = default;
};

struct Disc {
    Medium medium = Medium::none;
    int layers = 1;
    /// Only the content is known, as that of an ISO image is: this medium is the smallest that will
    /// do.
    bool mediumUnknown = false;
    /// Any block can be written again.
    bool overwritable = false;
    /// The unit gives out a film's blocks only with a key.
    bool copyProtected = false;
    DiscState state = DiscState::blank;
    /// Its last recording was stopped, or still waits for its end: something may be missing.
    bool incomplete = false;
    /// It was verified, and does not hold what it should. Only images tell.
    bool damaged = false;
    /// It was made of sound that is more than a CD holds. Only images tell.
    bool fromFinerSound = false;
    /// All that the medium can hold.
    std::uint32_t capacity = 0;
    /// What a next recording can use, its own lead-in taken off.
    std::uint32_t free = 0;
    /// Where a next recording begins.
    std::uint32_t nextWritable = 0;
    std::vector<Track> tracks;
    /// Thirteen digits, or none.
    std::string upc;
    CdText text;
    CdText japanese;
    FileSystems files;
    /// Who made the medium, and how it names itself; empty when it does not tell.
    std::u16string manufacturer;
    /// Of the disc in a unit.
    Fingerprint fingerprint;

    bool blank() const { return state == DiscState::blank; }
    Family family() const { return traits(medium).family; }
    /// The first block behind everything that was recorded.
    std::uint32_t used() const { return tracks.empty() ? 0 : tracks.back().end(); }
    /// What those blocks hold.
    std::uint64_t usedBytes() const {
        std::uint64_t bytes = 0;
        std::uint32_t end = 0;
        for (const Track& track : tracks) {
            bytes += std::uint64_t{track.end() - end} * blockSize(track.audio);
            end = track.end();
        }
        return bytes;
    }
    int sessions() const { return tracks.empty() ? 0 : tracks.back().session; }
    bool hasAudio() const {
        for (const Track& track : tracks)
            if (track.audio) return true;
        return false;
    }
    bool hasData() const {
        for (const Track& track : tracks)
            if (!track.audio) return true;
        return false;
    }
    /// Whether files are added to it one by one, as to a folder.
    bool takesFiles() const { return overwritable && files.takesFiles; }
    friend bool operator==(const Disc&, const Disc&) = default;
};

/// Whether the content can be used from any medium that has room for it. What was on a known one
/// stays on its kind, and players look for a film only on a DVD.
inline bool fitsAnyMedium(const Disc& disc) {
    return disc.mediumUnknown && !disc.files.video;
}

/// Whether both are readings of one disc to which nobody has written in between. Blocks that could
/// not be read are no difference, but something must agree: two damaged discs may look alike.
inline bool isSameDisc(const Disc& one, const Disc& other) {
    const auto& [layout, runs, created] = one.fingerprint;
    const auto& [otherLayout, otherRuns, otherCreated] = other.fingerprint;
    if (one.medium != other.medium || layout != otherLayout || runs.size() != otherRuns.size())
        return false;
    int agreeing = 0;
    for (std::size_t i = 0; i < runs.size(); ++i) {
        if (runs[i] == 0 || otherRuns[i] == 0) continue;
        if (runs[i] != otherRuns[i]) return false;
        ++agreeing;
    }
    return agreeing > 0 || runs == otherRuns;
}

/// Whether both are readings of one data disc, whatever was recorded there in between. Not every
/// disc tells, nor does it after every program.
inline bool isSameVolume(const Disc& one, const Disc& other) {
    const std::int64_t created = one.fingerprint.created;
    return created != 0 && created == other.fingerprint.created;
}

/// What such a disc will be once it is erased.
inline Disc onceErased(const Disc& disc) {
    return {.medium = disc.medium,
            .layers = disc.layers,
            .overwritable = disc.overwritable,
            .capacity = disc.capacity,
            .free = disc.capacity,
            .manufacturer = disc.manufacturer};
}

/// A track as it is listed, played and saved. Sound in a pause goes with the track before it; that
/// before the first track goes with the first.
inline Track heardTrack(const Disc& disc, std::size_t index) {
    Track track = disc.tracks.at(index);
    if (!track.audio) return track;
    if (index == 0 && track.soundInPause) {
        track.start -= track.pregap;
        track.length += std::exchange(track.pregap, 0);
    }
    if (index + 1 == disc.tracks.size()) return track;
    const Track& next = disc.tracks[index + 1];
    if (next.soundInPause && next.start - next.pregap == track.end()) track.length += next.pregap;
    return track;
}

/// Where only one of its texts is shown: that in the language that gives a disc or a track a title.
const CdText& shownText(const auto& of) {
    return of.text.title.empty() && !of.japanese.title.empty() ? of.japanese : of.text;
}

/// The smallest usual disc that holds so many blocks of data, blank, and from which they can be
/// used. Where none has the room, the largest is stretched.
inline Disc smallestDiscFor(std::uint32_t blocks, const FileSystems& files = {}) {
    constexpr std::pair<Medium, int> kChoices[] = {{Medium::cdR, 1},
                                                   {Medium::dvdMinusR, 1},
                                                   {Medium::dvdPlusR, 2},
                                                   {Medium::bdR, 1},
                                                   {Medium::bdR, 2}};
    Disc disc{.mediumUnknown = true, .files = files};
    for (const auto& [medium, layers] : kChoices) {
        if (files.video && traits(medium).family == Family::cd) continue;
        disc.medium = medium;
        disc.layers = layers;
        disc.capacity = layers == 1 ? traits(medium).blocks : traits(medium).blocksOfTwoLayers;
        if (blocks <= disc.capacity) return disc;
    }
    disc.capacity = blocks;
    return disc;
}

}  // namespace tovan::recorder
