#include "outside/recorder/drives/burn_media.h"

#include <libburn/libburn.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdlib>
#include <memory>
#include <set>
#include <thread>

#include "outside/recorder/base/failure.h"
#include "outside/recorder/data/disc_identity.h"
#include "outside/recorder/data/file_systems.h"
#include "outside/recorder/data/used_places.h"
#include "outside/recorder/data/volume_head.h"
#include "outside/recorder/drives/device.h"
#include "outside/recorder/images/layout.h"
#include "outside/recorder/images/text_packs.h"
#include "platform/base/owned.h"
#include "platform/base/text.h"

namespace tovan::recorder {

using namespace burn;

namespace {

constexpr MediaProfile kProfiles[] = {
    {0x08, Medium::cdRom},
    {0x09, Medium::cdR, 1, kWritesCdR},
    {0x0a, Medium::cdRw, 1, kWritesCdRw},
    {0x10, Medium::dvdRom},
    {0x11, Medium::dvdMinusR, 1, kWritesDvdMinusR},
    {0x12, Medium::dvdRam, 1, kWritesDvdRam},
    {0x13, Medium::dvdMinusRw, 1, kWritesDvdMinusRw},
    {0x14, Medium::dvdMinusRw, 1, kWritesDvdMinusRw},
    {0x15, Medium::dvdMinusR, 2, kWritesDvdMinusRTwoLayers},
    {0x16, Medium::dvdMinusR, 2, kWritesDvdMinusRTwoLayers},
    {0x1a, Medium::dvdPlusRw, 1, kWritesDvdPlusRw},
    {0x1b, Medium::dvdPlusR, 1, kWritesDvdPlusR},
    {0x2b, Medium::dvdPlusR, 2, kWritesDvdPlusRTwoLayers},
    {0x40, Medium::bdRom, 1, kReadsBdRom},
    {0x41, Medium::bdR, 1, kWritesBdR},
    {0x43, Medium::bdRe, 1, kWritesBdRe},
    {0x50, Medium::hdDvdRom},
    {0x51, Medium::hdDvdR, 1, kWritesHdDvdR},
    // A file that is used like a disc.
    {0xffff, Medium::bdRe, 1, kWritesBdRe},
};

constexpr int kOverwrittenDvdRw = 0x13;
constexpr int kDataTrack = 4;
constexpr int kPreEmphasis = 1;
constexpr int kCopyPermitted = 2;

void readTracks(burn_drive* drive, Disc& disc) {
    const Owned<burn_disc, burn_disc_free> contents(burn_drive_get_disc(drive));
    if (!contents) return;
    int sessionCount = 0;
    burn_session** const sessions = burn_disc_get_sessions(contents.get(), &sessionCount);
    for (int session = 0; session < sessionCount; ++session) {
        int trackCount = 0;
        burn_track** const tracks = burn_session_get_tracks(sessions[session], &trackCount);
        for (int i = 0; i < trackCount; ++i) {
            burn_toc_entry entry{};
            burn_track_get_entry(tracks[i], &entry);
            Track track;
            track.session = session + 1;
            track.audio = !(entry.control & kDataTrack);
            track.copyPermitted = entry.control & kCopyPermitted;
            track.preEmphasis = track.audio && (entry.control & kPreEmphasis);
            track.start = static_cast<std::uint32_t>(std::max(entry.start_lba, 0));
            track.length = static_cast<std::uint32_t>(std::max(entry.track_blocks, 0));
            disc.tracks.push_back(std::move(track));
        }
    }
}

/// Some units give no size for a track: it reaches to the next, or as far as can be read.
void findMissingLengths(burn_drive* drive, Disc& disc) {
    int readable = 0;
    if (burn_get_read_capacity(drive, &readable, 0) != 1) readable = 0;
    auto end = static_cast<std::uint32_t>(readable);
    for (auto track = disc.tracks.rbegin(); track != disc.tracks.rend(); ++track) {
        if (track->length == 0 && end > track->start) track->length = end - track->start;
        end = track->start;
    }
    std::erase_if(disc.tracks, [](const Track& track) { return track.length == 0; });
}

/// Whether there is nothing to read, as far as the unit can tell.
bool isUnreadable(DiscReader& reader, std::uint32_t block) try {
    std::array<std::byte, kAudioBlock> raw{};
    reader.readRaw(block, raw);
    return false;
} catch (const Failure& failure) {
    constexpr int kMediumError = 3, kHardwareError = 4, kBlankCheck = 8;
    const int key = failure.sense.key;
    return key == kMediumError || key == kHardwareError || key == kBlankCheck;
}

/// The table of contents of a CD that was recorded session-at-once came first, and lists all tracks
/// even if few of their blocks have followed. A good disc costs one read.
bool lacksEnd(DiscReader& reader, const Disc& disc) {
    // In blocks from the end. Track-at-once leaves two there that cannot be read. A scratch takes
    // only a part of each turn, and a turn has up to 22.
    constexpr std::uint32_t kPlaces[] = {3, 14, 75};
    if (disc.family() != Family::cd || !traits(disc.medium).writable || disc.tracks.empty() ||
        disc.tracks.back().length < std::ranges::max(kPlaces))
        return false;
    // Where the unit reads nothing at all, that is not for want of an end.
    return std::ranges::all_of(kPlaces,
                               [&](std::uint32_t fromEnd) {
                                   return isUnreadable(reader, disc.used() - fromEnd);
                               }) &&
           !isUnreadable(reader, disc.tracks.front().start);
}

/// Whether the last recording on a disc that is not blank was broken off, or still waits for its
/// end. How that shows depends on what a recording of its kind writes last.
bool isIncomplete(Device& device, DiscReader& reader, const Disc& disc) {
    if (disc.overwritable) return disc.state == DiscState::closed && isUnfinished(reader);
    return device.recorder().hasOpenSession() || isCutOff(reader, disc) || lacksEnd(reader, disc);
}

/// Media that are written anywhere know no tracks: what lies on them is as long as it says itself.
/// FAT, ext2 or a damaged volume may fill all of the disc, and must be erased before it is used.
/// One that was never finished lists nothing, like a CD whose session was never closed.
void findImage(Device& device, DiscReader& reader, Disc& disc, bool isFormatted) {
    // A unit may take seconds to refuse each read of an unformatted one.
    constexpr std::uint32_t kBeginning = 64;
    const std::uint32_t readable =
        isFormatted ? disc.capacity : std::min(disc.capacity, kBeginning);
    Track track{.length = disc.capacity};
    disc.files = findFileSystems(reader, track);
    if (disc.files.iso)
        track.length = static_cast<std::uint32_t>(
            std::min<std::uint64_t>(volumeBlocks(reader, track), track.length));
    disc.state = disc.files.iso || disc.files.udf          ? DiscState::appendable
                 : usedPlaces(reader, readable, 1).empty() ? DiscState::blank
                                                           : DiscState::closed;
    disc.incomplete = isIncomplete(device, reader, disc);
    if (!disc.blank() && !disc.incomplete) disc.tracks.push_back(track);
}

void readMaker(burn_drive* drive, int profile, Disc& disc) {
    char* texts[4] = {};
    if (burn_disc_get_media_id(drive, &texts[0], &texts[1], &texts[2], &texts[3], 0) == 1) {
        char* const maker = burn_guess_manufacturer(profile, texts[1], texts[2], 0);
        disc.manufacturer = fromUtf8(maker ? maker : texts[0] ? texts[0] : "");
        std::free(maker);
    }
    for (char* text : texts) std::free(text);
}

void readTexts(burn_drive* drive, Disc& disc) {
    unsigned char* packs = nullptr;
    int count = 0;
    if (burn_disc_get_leadin_text(drive, &packs, &count, 0) == 1)
        readTextPacks({reinterpret_cast<char*>(packs), static_cast<std::size_t>(count) * 18}, disc);
    std::free(packs);
}

/// In blocks; the smallest, where several are offered.
std::optional<std::uint32_t> sizeOfDefaultFormat(burn_drive* drive) {
    constexpr int kDefaultFormat = 0;
    int status = 0;
    off_t size = 0;
    unsigned spare = 0;
    int formats = 0;
    std::optional<off_t> smallest;
    if (burn_disc_get_formats(drive, &status, &size, &spare, &formats) <= 0) return std::nullopt;
    for (int i = 0; i < formats; ++i) {
        int type = 0;
        if (burn_disc_get_format_descr(drive, i, &type, &size, &spare) == 1 &&
            type == kDefaultFormat && size > 0)
            smallest = std::min(smallest.value_or(size), size);
    }
    if (!smallest) return std::nullopt;
    return static_cast<std::uint32_t>(*smallest / off_t{kDataBlock});
}

/// What a CD-RW or DVD-RW says that it holds, for they come in several sizes; 0 for all others.
std::uint32_t toldSize(burn_drive* drive, const Disc& disc) {
    int first = 0;
    int end = 0;
    if (disc.medium == Medium::cdRw) {
        const bool isTold = burn_disc_read_atip(drive) == 1 &&
                            burn_drive_get_start_end_lba(drive, &first, &end, 0) == 1;
        return isTold ? static_cast<std::uint32_t>(std::max(end, 0)) : 0;
    }
    return disc.medium == Medium::dvdMinusRw ? sizeOfDefaultFormat(drive).value_or(0) : 0;
}

/// Of a medium that is not blank, whatever is on it.
std::uint32_t sizeOfMedium(burn_drive* drive, const Disc& disc) {
    if (const std::uint32_t told = toldSize(drive, disc)) return told;
    const MediumTraits& usual = traits(disc.medium);
    return disc.layers > 1 ? usual.blocksOfTwoLayers : usual.blocks;
}

/// In kB/s.
double singleSpeed(Family family) {
    switch (family) {
        case Family::dvd:
            return 1385;
        case Family::bluRay:
            return 4495.625;
        case Family::hdDvd:
            return 4568;
        default:
            return 176.4;
    }
}

burn_disc_status waitForStatus(burn_drive* drive) {
    constexpr int kTries = 100;
    burn_disc_status status = burn_disc_get_status(drive);
    for (int i = 0; i < kTries && status == BURN_DISC_UNREADY; ++i) {
        std::this_thread::sleep_for(std::chrono::milliseconds(100));
        status = burn_disc_get_status(drive);
    }
    return status;
}

}  // namespace

const MediaProfile& mediaProfile(int number) {
    static constexpr MediaProfile kUnknown;
    const auto found = std::ranges::find(kProfiles, number, &MediaProfile::number);
    return found == std::end(kProfiles) ? kUnknown : *found;
}

const MediaProfile& profileOf(burn_drive* drive) {
    int profile = 0;
    char name[80];
    burn_disc_get_profile(drive, &profile, name);
    return mediaProfile(profile);
}

int kilobytesPerSecond(std::int32_t speed, Family family) {
    // Units take the next step below what is asked for, and each rounds its steps in its own way.
    constexpr int kMargin = 40;
    return speed <= 0 ? 0 : static_cast<int>(speed * singleSpeed(family) / 100) + kMargin;
}

std::vector<int> speedsInHundredths(const std::vector<int>& kilobytes, Family family) {
    std::set<int, std::greater<>> speeds;
    // The finest step there is, is that of 2.4.
    for (const int each : kilobytes)
        speeds.insert(static_cast<int>(std::lround(each * 10 / singleSpeed(family))) * 10);
    speeds.erase(0);
    return {speeds.begin(), speeds.end()};
}

std::vector<int> speedsOfDisc(burn_drive* drive) {
    burn_speed_descriptor* list = nullptr;
    if (burn_drive_get_speedlist(drive, &list) <= 0) return {};
    std::vector<int> kilobytes;
    for (const burn_speed_descriptor* each = list; each; each = each->next)
        kilobytes.push_back(std::max(each->write_speed, 0));
    burn_drive_free_speedlist(&list);
    return speedsInHundredths(kilobytes, traits(profileOf(drive).medium).family);
}

std::uint32_t freeBlocks(burn_drive* drive) {
    return static_cast<std::uint32_t>(burn_disc_available_space(drive, nullptr) /
                                      off_t{kDataBlock});
}

std::optional<std::uint32_t> sizeOnceFormatted(burn_drive* drive) {
    int status = 0;
    off_t size = 0;
    unsigned spare = 0;
    int formats = 0;
    if (burn_disc_get_formats(drive, &status, &size, &spare, &formats) <= 0 ||
        status != BURN_FORMAT_IS_UNFORMATTED)
        return std::nullopt;
    // A DVD-RAM can do without spare blocks, but then nothing takes the place of a bad one.
    if (const auto usual = sizeOfDefaultFormat(drive)) return usual;
    return size > 0 ? static_cast<std::uint32_t>(size / off_t{kDataBlock}) : freeBlocks(drive);
}

DiscTraits traitsOfDisc(burn_drive* drive) {
    burn_multi_caps* caps = nullptr;
    DiscTraits found;
    if (burn_disc_get_multi_caps(drive, BURN_WRITE_NONE, &caps, 0) == 1)
        found = {caps->might_simulate == 1, caps->multi_session == 1};
    burn_disc_free_multi_caps(&caps);
    return found;
}

Disc describeDisc(burn_drive* drive, Device& device, DiscReader& reader) {
    const burn_disc_status status = waitForStatus(drive);
    const MediaProfile& known = profileOf(drive);
    if (known.medium == Medium::none || status == BURN_DISC_EMPTY || status == BURN_DISC_UNREADY)
        throw Failure(Result::notReady);

    Disc disc;
    disc.medium = known.medium;
    disc.layers = known.layers;
    readMaker(drive, known.number, disc);
    disc.overwritable = traits(disc.medium).overwritable || known.number == kOverwrittenDvdRw;
    if (disc.overwritable) {
        const auto unformatted = sizeOnceFormatted(drive);
        disc.capacity = unformatted.value_or(freeBlocks(drive));
        findImage(device, reader, disc, !unformatted);
        if (disc.state != DiscState::closed) {
            disc.nextWritable = nextSessionAfter(disc);
            disc.free = disc.capacity - std::min(disc.capacity, disc.nextWritable);
        }
        disc.fingerprint = fingerprintOf(reader, disc);
        return disc;
    }

    readTracks(drive, disc);
    findMissingLengths(drive, disc);
    // Pressed DVDs have one profile, however many layers they have.
    if (disc.medium == Medium::dvdRom && disc.used() > traits(Medium::dvdMinusR).blocks)
        disc.layers = 2;
    disc.state = status == BURN_DISC_BLANK        ? DiscState::blank
                 : status == BURN_DISC_APPENDABLE ? DiscState::appendable
                                                  : DiscState::closed;
    if (disc.state != DiscState::closed) {
        int start = 0;
        int next = 0;
        disc.free = freeBlocks(drive);
        if (burn_disc_track_lba_nwa(drive, nullptr, 0, &start, &next) == 1 && next > 0)
            disc.nextWritable = static_cast<std::uint32_t>(next);
    }
    disc.capacity =
        disc.state == DiscState::blank
            ? disc.free
            : std::max({sizeOfMedium(drive, disc), disc.used(), disc.nextWritable + disc.free});
    if (disc.hasAudio()) readTexts(drive, disc);
    disc.files = findFileSystems(reader, disc);
    disc.fingerprint = fingerprintOf(reader, disc);
    disc.incomplete = isIncomplete(device, reader, disc);
    return disc;
}

}  // namespace tovan::recorder
