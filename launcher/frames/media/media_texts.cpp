#include "launcher/frames/media/media_texts.h"

#include <algorithm>

#include "launcher/foundation/texts.h"
#include "launcher/frames/frame_strings.h"
#include "launcher/hubapi/interfaces/task_types.h"
#include "launcher/suite_skin/string_ids.h"
#include "outside/recorder/disc.h"
#include "platform/base/format.h"
#include "platform/base/text.h"

namespace tovan::launcher {

namespace {

constexpr int kFull = 100;
constexpr int kMostPercent = 1000;

std::u16string say(int id, std::u16string_view insert) {
    return FormatMessage(LoadResString(id), {insert});
}

std::u16string lines(const std::vector<std::u16string>& all) {
    return joined(all, u"\n");
}

std::u16string asSize(std::int64_t kilobytes) {
    return FormatByteSize(kilobytes);
}

std::u16string asPlayingTime(std::int64_t kilobytes) {
    return FormatDuration(static_cast<int>(kilobytes / kKilobytesPerSecond));
}

/// How people count what goes onto a disc.
struct Unit {
    std::u16string (*text)(std::int64_t kilobytes);
    /// The least that its text can tell.
    int kilobytes;
};
constexpr Unit kSize{asSize, 1};
constexpr Unit kPlayingTime{asPlayingTime, kKilobytesPerSecond};

/// Above 100 for what does not fit, however little is missing, and 0 only for nothing.
int percentOf(std::int64_t part, std::int64_t total) {
    if (part <= 0) return 0;
    if (total <= 0) return kMostPercent;
    const std::int64_t percent = part * kFull / total;
    return static_cast<int>(
        std::clamp<std::int64_t>(percent, part > total ? kFull + 1 : 1, kMostPercent));
}

/// What the project takes and leaves of the room, or by how much it is too large.
Capacity fit(std::int64_t need, std::int64_t room, const Unit& unit = kSize) {
    std::u16string line;
    if (need > room) {
        // Without the last part of a second it would still be too much.
        line = say(text::kSpaceExceeded, unit.text(need - room + unit.kilobytes - 1));
    } else {
        if (need > 0) line = say(text::kSpaceUsed, unit.text(need)) + u", ";
        line += say(text::kSpaceFree, unit.text(room - need));
    }
    return {line, percentOf(need, room), line};
}

/// With more to say about the disc.
Capacity with(const std::u16string& above, Capacity space, const std::u16string& below = {}) {
    space.text = lines({above, space.text, below});
    return space;
}

Capacity noDisc() {
    const std::u16string request = LoadResString(text::kInsertDisc);
    return {request, 0, request};
}

bool isOneOf(MediaLogicalType type, std::initializer_list<MediaLogicalType> types) {
    return std::ranges::find(types, type) != types.end();
}

bool isBlankCd(const DiscFacts& disc) {
    return disc.type == MLT_Blank &&
           (disc.physicalType == MPT_CDR || disc.physicalType == MPT_CDRW);
}

/// Nothing tells how much its recordings take.
bool isUnfinished(const DiscFacts& disc) {
    return disc.incomplete || (disc.valid && disc.type != MLT_Blank && disc.usedKB == 0);
}

/// Holds something that will not go away.
bool isUsedForGood(const DiscFacts& disc) {
    return disc.valid && !disc.erasable && !isUnfinished(disc) && disc.usedKB > 0;
}

std::u16string usedLine(const DiscFacts& disc) {
    return say(text::kSpaceUsed, asSize(disc.usedKB));
}

std::u16string titleOf(const DiscFacts& disc, bool isOverfull) {
    if (disc.type == MLT_DataAppendable && disc.freeKB != 0 && !isOverfull) {
        const std::u16string& label = disc.volumeLabel;
        return lines({label.empty() ? u"" : label + u":", LoadResString(text::kDiscAppendable)});
    }
    return disc.type == MLT_Blank ? u"" : disc.volumeLabel;
}

/// Whether tasks that take only a blank disc offer to erase this one.
bool isReusable(const DiscFacts& disc) {
    return disc.valid && disc.erasable && disc.type != MLT_Blank;
}

std::u16string reuseLine(const DiscFacts& disc) {
    return isReusable(disc) ? LoadResString(hub_text::kDiscReusable) : u"";
}

/// The same with what the disc holds, for tasks that record on it next.
std::u16string reuseLines(const DiscFacts& disc) {
    const bool isMusic = isOneOf(disc.type, {MLT_Audio, MLT_CDExtra});
    const std::u16string& name = isMusic ? disc.title : disc.volumeLabel;
    if (isUnfinished(disc))
        return lines({name, LoadResString(hub_text::kDiscUnfinished), reuseLine(disc)});
    return isReusable(disc) ? lines({name, reuseLine(disc)}) : u"";
}

Capacity roomOnDisc(const ProjectSize& project, const DiscFacts& disc) {
    const Capacity fitted = fit(project.kilobytes, disc.freeKB);
    Capacity space = with(titleOf(disc, fitted.isOverfull()), fitted);
    if (space.isOverfull()) return space;

    const std::int64_t total = disc.usedKB + disc.freeKB;
    if (project.style & BBST_UsedOverTotal) {
        space.percent = percentOf(disc.usedKB + project.kilobytes, total);
    } else if (project.kilobytes == 0) {
        space.percent = percentOf(disc.usedKB, total);
    }
    return space;
}

/// For tasks that do not say what they do with a disc. Only a data task adds to one.
Capacity mediaText(const ProjectSize& project, const DiscFacts& disc) {
    if (isOneOf(disc.type, {MLT_Blank, MLT_Packet, MLT_ZelWritable})) {
        return roomOnDisc(project, disc);
    }
    if (disc.incomplete) return {reuseLines(disc)};
    if (isOneOf(disc.type,
                {MLT_Data, MLT_DataAppendable, MLT_MixedMode, MLT_VideoCD, MLT_DVDVideo})) {
        return {lines({disc.volumeLabel, usedLine(disc), reuseLine(disc)})};
    }
    if (isOneOf(disc.type, {MLT_Audio, MLT_CDExtra})) {
        return {lines({disc.title, say(text::kSpaceUsed, FormatDuration(disc.usedSeconds)),
                       reuseLine(disc)})};
    }
    return {};
}

std::int64_t usualRoom(const DiscFacts& disc, const UsualSizes& usual) {
    switch (disc.family) {
        case DiscFamily::cd:
            return usual.cd;
        case DiscFamily::dvd:
            return disc.doubleLayer ? usual.dvd9 : usual.dvd;
        case DiscFamily::hdR:
        case DiscFamily::hdRom:
            return usual.hd;
        default:
            return usual.bd;
    }
}

std::int64_t estimatedRoom(LONG style, const DiscFacts& disc, const UsualSizes& usual) {
    // All of it, once it is erased. Only one that takes more tells how much that is.
    if (disc.valid && disc.erasable)
        return disc.freeKB != 0 ? disc.usedKB + disc.freeKB
                                : std::max(disc.usedKB, usualRoom(disc, usual));
    if (disc.valid && disc.freeKB != 0) return disc.freeKB;
    // A disc with two layers is a DVD too.
    const bool singleLayerDvd = disc.family == DiscFamily::dvd && !disc.doubleLayer;
    if (style & BBST_DVD || singleLayerDvd) return usual.dvd;
    if (style & BBST_DVD9 || disc.doubleLayer) return usual.dvd9;
    if (style & BBST_BD) return usual.bd;
    return style & BBST_HD ? usual.hd : usual.cd;
}

/// Free room would make a disc look empty that may be full of recordings.
Capacity withoutGuess(const DiscFacts& disc, const Capacity& space) {
    return isUnfinished(disc) && !space.isOverfull() ? Capacity{.percent = space.percent} : space;
}

/// For tasks that never add to a disc, so that one with room is as good as closed.
Capacity estimateText(const ProjectSize& project, const DiscFacts& disc, const UsualSizes& usual) {
    if (disc.type == MLT_NoMedia) return noDisc();
    const Capacity space =
        withoutGuess(disc, fit(project.kilobytes, estimatedRoom(project.style, disc, usual)));
    if (!isUsedForGood(disc)) return with(reuseLines(disc), space);
    const std::u16string used = say(text::kUsedForGood, asSize(disc.usedKB));
    return {lines({disc.volumeLabel, used, space.isOverfull() ? space.room : u""}), space.percent,
            used};
}

Capacity timeText(const ProjectSize& project, const DiscFacts& disc, const UsualSizes& usual) {
    if (disc.type == MLT_NoMedia) return noDisc();
    if (isBlankCd(disc)) return fit(project.kilobytes, disc.freeKB, kPlayingTime);
    const Capacity space = withoutGuess(disc, fit(project.kilobytes, usual.cd, kPlayingTime));
    if (disc.physicalType == MPT_CDRW) return with(reuseLines(disc), space);
    return with({}, space, LoadResString(text::kNeedsBlankCd));
}

Capacity spanningText(const ByDiscKind<LONG>& discs, const ByDiscKind<bool>& records) {
    const auto line = [](bool recorded, int id, LONG count) {
        return recorded ? say(id, FormatNumberForLocale(static_cast<std::uint32_t>(count))) : u"";
    };
    return {lines({LoadResString(text::kSpaceHeading), line(records.cd, text::kCdsNeeded, discs.cd),
                   line(records.dvd, text::kDvdsNeeded, discs.dvd),
                   line(records.dvd9, text::kDoubleLayerDvdsNeeded, discs.dvd9),
                   line(records.bd, text::kBdsNeeded, discs.bd),
                   line(records.hd, text::kHdDvdsNeeded, discs.hd)})};
}

Capacity dataTaskText(const ProjectSize& project, const DiscFacts& disc, const UsualSizes& usual) {
    const bool appends = (project.style & BBST_ModeMask) != BBST_DataNoAppend;
    const bool takesMore = isOneOf(disc.type, {MLT_DataAppendable, MLT_ZelWritable});
    if (disc.type == MLT_Blank || (takesMore && appends)) {
        return roomOnDisc(project, disc);
    }
    if (disc.type == MLT_Data && !isReusable(disc))
        return {lines({disc.volumeLabel, LoadResString(text::kDiscClosed)})};
    return estimateText(project, disc, usual);
}

std::u16string dataDiscText(const DiscFacts& disc) {
    if (disc.familyUnknown) return say(text::kDataDisc, LoadResString(hub_text::kMediumOther));
    constexpr std::pair<DiscFamily, std::u16string_view> kNames[] = {
        {DiscFamily::cd, u"CD"},           {DiscFamily::dvd, u"DVD"},
        {DiscFamily::bdRe, u"BD-RE"},      {DiscFamily::bdR, u"BD-R"},
        {DiscFamily::bdRom, u"BD-ROM"},    {DiscFamily::hdR, u"HD DVD-R"},
        {DiscFamily::hdRom, u"HD DVD-ROM"}};
    for (const auto& [each, name] : kNames) {
        if (each == disc.family) return say(text::kDataDisc, name);
    }
    return {};
}

struct DiscKind {
    recorder::Family family;
    std::u16string_view name;
    /// Of a project that can be recorded on it. Most name no kind, and take any.
    LONG styles;
};
constexpr DiscKind kDiscKinds[] = {{recorder::Family::cd, u"CD", BBST_CD},
                                   {recorder::Family::dvd, u"DVD", BBST_DVD | BBST_DVD9},
                                   {recorder::Family::bluRay, u"BD", BBST_BD},
                                   {recorder::Family::hdDvd, u"HD DVD", BBST_HD}};
constexpr LONG kNamedKinds = BBST_CD | BBST_DVD | BBST_DVD9 | BBST_BD | BBST_HD;

const DiscKind& kindOf(recorder::Medium medium) {
    return *std::ranges::find(kDiscKinds, recorder::traits(medium).family, &DiscKind::family);
}

std::vector<recorder::Medium> mediaFor(LONG style) {
    const LONG kinds = (style & BBST_ModeMask) == BBST_RecordTime ? BBST_CD : style & kNamedKinds;
    std::vector<recorder::Medium> media;
    for (const recorder::MediumTraits& each : recorder::kMediumTraits) {
        if (each.writable && (kinds == 0 || kindOf(each.medium).styles & kinds))
            media.push_back(each.medium);
    }
    return media;
}

/// Whether the project is added to the disc that is in. Only a data disc can be continued: what the
/// other tasks find there is an image that somebody reads.
bool continues(const ProjectSize& project, const DiscFacts& disc) {
    if ((project.style & BBST_ModeMask) != BBST_DataTask) return false;
    // None can take the place of a disc that is being continued.
    if (project.style & BBST_UsedOverTotal) return !isOneOf(disc.type, {MLT_NoMedia, MLT_Blank});
    return project.kilobytes <= disc.freeKB &&
           isOneOf(disc.type, {MLT_DataAppendable, MLT_ZelWritable});
}

/// As before a backup, which finds its files when it runs, or while nothing is chosen yet.
bool isUnmeasured(const ProjectSize& project) {
    return project.kilobytes == 0 && !(project.style & kNamedKinds) &&
           (project.style & BBST_ModeMask) != BBST_RecordTime;
}

}  // namespace

std::optional<DiscFacts> newDiscFor(const ProjectSize& project, const DriveFacts& drive,
                                    const UsualSizes& usual) {
    if (!drive.simulated || continues(project, drive.disc)) return std::nullopt;
    if (isUnmeasured(project))
        return DiscFacts{.type = MLT_Blank, .description = LoadResString(text::kNewImageOfAnyKind)};
    const recorder::BlankMedium blank = recorder::blankFor(
        mediaFor(project.style), static_cast<std::uint32_t>((project.kilobytes + 1) / 2));
    const DiscKind& kind = kindOf(blank.medium);
    return DiscFacts{
        .type = MLT_Blank,
        .physicalType = MPT_CDR,
        .valid = true,
        .description = say(text::kNewImage, kind.name),
        // A CD may be overburned.
        .freeKB = kind.family == recorder::Family::cd ? usual.cd : 2 * std::int64_t{blank.blocks}};
}

std::u16string GetMediaTypeText(const DiscFacts& disc) {
    if (disc.incomplete) return LoadResString(hub_text::kIncompleteDisc);
    switch (disc.type) {
        case MLT_NoMedia:
            return LoadResString(text::kNoDisc);
        case MLT_Blank:
            return disc.description + u" ";
        case MLT_Data:
        case MLT_DataAppendable:
        case MLT_Backup:
            return dataDiscText(disc);
        case MLT_Audio:
        case MLT_CDExtra:
            return LoadResString(text::kAudioDisc);
        case MLT_MixedMode:
            return LoadResString(text::kMixedModeDisc);
        case MLT_VideoCD:
            return say(text::kVideoDisc, u"CD");
        case MLT_DVDVideo:
            return say(text::kVideoDisc, u"DVD");
        case MLT_Packet:
        case MLT_ZelWritable:
            return LoadResString(text::kPacketDisc);
        default:
            return LoadResString(text::kOtherDisc);
    }
}

Capacity capacityFor(const ProjectSize& project, const DriveFacts& drive, const UsualSizes& usual) {
    const std::optional<DiscFacts> newDisc = newDiscFor(project, drive, usual);
    if (newDisc && isUnmeasured(project)) return {LoadResString(text::kAsLargeAsNeeded)};
    const DiscFacts disc = newDisc.value_or(drive.disc);
    switch (project.style & BBST_ModeMask) {
        case BBST_Spanning:
            return spanningText(project.discs, drive.records);
        case BBST_RecordTime:
            return timeText(project, disc, usual);
        case BBST_DataTask:
        case BBST_DataNoAppend:
            return dataTaskText(project, disc, usual);
        case BBST_RecordByte:
            return disc.type == MLT_Blank ? mediaText(project, disc)
                                          : estimateText(project, disc, usual);
        case BBST_AlwaysEstimate:
            return estimateText(project, disc, usual);
        default:
            return mediaText(project, disc);
    }
}

std::u16string hardDiskText(const DiskSpace& space) {
    return lines({say(text::kSpaceFree, formatBytes(space.available)),
                  say(text::kSpaceTotal, formatBytes(space.total))});
}

}  // namespace tovan::launcher
