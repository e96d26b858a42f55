/*
 * Puts into words what a drive, a disc or an image holds, and measures it for the launcher's
 * gauge. summarize() for a drive first deals with one that is missing, forbidden or in use, and
 * hands the disc to the other summarize(), which gathers a DiscContent and has the describe
 * functions turn it into text. Sizes are kept in kilobytes, even for sound, and become seconds
 * only when shown. The gauge style travels beside the size in SpaceNeeded and later decides what
 * the size is compared with.
 */
#include "plugins/copy/common/disc_summary.h"

#include <algorithm>

#include "engine/interfaces/disc_reading.h"
#include "launcher/hubapi/interfaces/added_properties.h"
#include "launcher/hubapi/interfaces/forbidden_drive.h"
#include "platform/base/text.h"
#include "platform/system/shown_path.h"
#include "plugins/copy/common/drives.h"
#include "plugins/copy/common/original.h"
#include "plugins/copy/common/titles.h"
#include "plugins/copy/plugin.h"
#include "plugins/copy/resource_ids.h"
#include "plugins/framework/controls.h"
#include "plugins/framework/disc_time.h"
#include "plugins/framework/simulated_recorder.h"

namespace tovan::caddeck {
namespace {

using DiscQv = Ostrel::DiscQv;

/// The first that holds.
const std::pair<HRESULT (DiscQv::*)(VARIANT_BOOL*), std::u16string_view> kMediumWords[] = {
    {&DiscQv::get_DVD, u"DVD"},   {&DiscQv::get_BDRE, u"BD-RE"},   {&DiscQv::get_BDR, u"BD-R"},
    {&DiscQv::get_BD, u"BD-ROM"}, {&DiscQv::get_HDR, u"HD DVD-R"}, {&DiscQv::get_HD, u"HD DVD-ROM"},
};

// An unknown medium gets no word here, and describeType() then puts a general one in its place.
std::u16string_view mediumWord(const Disc& disc) {
    if (isMediumUnknown(disc.get())) return {};
    // The order of the table counts: get_BD comes after get_BDRE and get_BDR, and get_HD after
    // get_HDR, so the general word is used only where the narrower ones do not hold. A disc that
    // matches none is called a CD.
    for (const auto& [is, word] : kMediumWords) {
        if (isSet(disc.query<DiscQv>(), is)) return word;
    }
    return u"CD";
}

std::u16string describeBlank(const plugin::PluginHost& host, const Disc& disc) {
    BSTR kind;
    disc->GetDescription(host.language(), &kind);
    return kind.str() + u' ' + host.formatKB(valueOf(disc, &Ostrel::IDiscQv::get_FreeKB));
}

LONG usualSize(DefaultMediaSizeType kind) {
    // Stays 0 if the engine fills in nothing, which percentFilled() takes for an unknown room.
    LONG size = 0;
    Plugin::instance().GetEngine()->GetDefaultMediaSize(kind, &size);
    return size;
}

LONG percentFilled(const Disc& disc, bool isAudio) {
    // Makes the product 64 bits wide. In a 32-bit LONG, used * 100 would overflow above some 21
    // million kilobytes, which a full Blu-ray disc exceeds.
    constexpr std::int64_t kFull = 100;
    const auto facts = disc.query<DiscQv>();
    // Chooses the unit as well as the size: seconds for sound, kilobytes for the rest, and used
    // below has to be in the same one. DVD9 is asked before DVD so that the larger size wins where
    // both hold.
    const DefaultMediaSizeType kind = isAudio                           ? DMST_CD_Time
                                      : isSet(facts, &DiscQv::get_DVD9) ? DMST_DVD9_KB
                                      : isSet(facts, &DiscQv::get_DVD)  ? DMST_DVD_KB
                                      : isSet(facts, &DiscQv::get_BD)   ? DMST_BD_KB
                                      : isSet(facts, &DiscQv::get_HD)   ? DMST_HD_KB
                                                                        : DMST_CD_KB;
    const LONG room = usualSize(kind);
    // With a room of 4000, a use of 1000 gives 25, 10 gives 0 and is raised to 1, and 5000 gives
    // 125 and is cut to 100. A room of 0 gives 0 instead of a division by zero.
    const LONG used =
        valueOf(disc, isAudio ? &Ostrel::IDiscQv::get_UsedSeconds : &Ostrel::IDiscQv::get_UsedKB);
    // However little there is, the gauge shows that there is something.
    return room > 0 ? static_cast<LONG>(std::clamp<std::int64_t>(used * kFull / room, 1, kFull))
                    : 0;
}

LONG gaugeStyle(const Disc& disc, MediaLogicalType content) {
    const auto facts = disc.query<DiscQv>();
    // Returned without the flag of any medium, because largestDisc() and tooLargeForImage()
    // compare the whole style with BBST_RecordTime.
    if (isMostlySound(content)) return BBST_RecordTime;
    // HD has no flag here and gets BBST_RecordByte alone. It must not fall through to BBST_CD, or
    // largestDisc() would measure it against a CD.
    return BBST_RecordByte | (isSet(facts, &DiscQv::get_DVD9)  ? BBST_DVD9
                              : isSet(facts, &DiscQv::get_DVD) ? BBST_DVD
                              : isSet(facts, &DiscQv::get_BD)  ? BBST_BD
                              : isSet(facts, &DiscQv::get_HD)  ? 0
                                                               : BBST_CD);
}

/// What a disc that is measured in such a style can hold. What is taken for a DVD fits one.
LONG largestDisc(LONG style) {
    // Sound is compared in kilobytes too, since SpaceNeeded counts those whatever the style.
    if (style == BBST_RecordTime || style & BBST_CD) return usualSize(DMST_CD_KB);
    // The engine tells no size for two layers. They hold twice as much as one.
    return 2 * usualSize(DMST_BD_KB);
}

/// "Data DVD"; empty for a blank disc.
std::u16string describeType(const plugin::PluginHost& host, const DiscContent& content) {
    // Asked before the type, so an incomplete disc is called that whatever else it seems to hold.
    if (content.incomplete) return host.hubText(hub_text::kIncompleteDisc);
    switch (content.type) {
        case MLT_NoMedia:
            return host.hubText(hub_text::kNoDisc);
        case MLT_Blank:
            return {};
        case MLT_Data:
        case MLT_DataAppendable:
        case MLT_Backup:
            return host.hubText(hub_text::kDataDisc, content.medium.empty()
                                                         ? host.hubText(hub_text::kMediumOther)
                                                         : std::u16string(content.medium));
        case MLT_Audio:
        case MLT_CDExtra:
            return host.hubText(hub_text::kAudioDisc);
        case MLT_MixedMode:
            return host.hubText(hub_text::kMixedModeDisc);
        case MLT_VideoCD:
            return host.hubText(hub_text::kVideoDisc, u"CD");
        case MLT_DVDVideo:
            return host.hubText(hub_text::kVideoDisc, u"DVD");
        case MLT_Packet:
        case MLT_ZelWritable:
            return host.hubText(hub_text::kPacketDisc);
        default:
            return host.hubText(hub_text::kOtherDisc);
    }
}

/// "12 tracks", where that says how much is on it.
std::u16string describeTracks(const plugin::PluginHost& host, const DiscContent& content) {
    // An audio disc with 12 tracks is given its count. One with a single track is not, nor is a
    // mixed-mode disc with any number.
    const bool isTold = content.type == MLT_Audio && content.tracks > 1;
    return isTold ? host.ownText(text::kTrackCount, content.tracks) : u"";
}

/// Why nobody can tell what the drive holds.
std::optional<DiscSummary> summarizeUnreadable(const TaskHost& host, const Drive& drive) {
    // A ban on the drive is told before its use, and another task of the launcher before any other
    // holder. With none of these the result is empty, and summarize() goes on to the disc.
    const std::u16string task = plugin::otherUserOf(host, drive.get());
    if (isDriveForbidden(pathOf(drive))) {
        const std::u16string title = host.hubText(hub_text::kDriveForbidden);
        return DiscSummary{.title = title,
                           .line = title + u". " + host.hubText(hub_text::kDriveForbiddenAdvice)};
    }
    const auto holder = task.empty() ? holderOf(drive) : task;
    if (!holder) return std::nullopt;
    const std::u16string held = host.hubText(hub_text::kDriveHeldBy, *holder);
    return DiscSummary{.text = held, .line = held};
}

}  // namespace

void showInGauge(const TaskHost& host, const Drive& recorder, const SpaceNeeded& space) {
    const bool makesImage = plugin::isSimulated(recorder.get());
    // For a real recorder the empty text also removes what a simulated one has left there.
    host.set(kOverfullStatus, makesImage ? host.ownText(text::kTooLargeForImage) : u"");
    host.set(TPLT_UsedKB, space.kilobytes);
    host.set(TPLT_UsedTime, secondsOfSound(space.kilobytes));
    host.set(TPLT_BitbudgetStyle, space.style);
}

std::optional<Failure> tooLargeForImage(const plugin::PluginHost& host, const Drive& recorder,
                                        const SpaceNeeded& space) {
    // Judges simulated recorders only, so an empty result for a real one does not say that its
    // disc is large enough. A size equal to the limit still passes.
    if (!plugin::isSimulated(recorder.get()) || space.kilobytes <= largestDisc(space.style))
        return std::nullopt;
    // Told in the unit that the gauge shows, time for sound and bytes for the rest.
    const std::u16string size = space.style == BBST_RecordTime
                                    ? host.formatTime(secondsOfSound(space.kilobytes))
                                    : host.formatKB(space.kilobytes);
    return Failure{host.about(DiscForm::image).ownText(text::kDiscTooSmallFor, size)};
}

std::u16string DiscSummary::lineWithImage() const {
    return line.empty() ? title : joined({line, shownPath(image)}, u", ");
}

LONG secondsOfSound(LONG kilobytes) {
    constexpr LONG kPerBlock = 2;
    // At the 75 blocks a second of an audio CD, 9000 kilobytes are 4500 blocks and so 60 seconds.
    // A block of sound really holds 2352 bytes, so these kilobytes stand for a count of blocks,
    // not for bytes. An odd kilobyte is dropped.
    return plugin::BlocksToSeconds(kilobytes / kPerBlock);
}

std::u16string describeSize(const plugin::PluginHost& host, MediaLogicalType content,
                            LONG kilobytes) {
    // Of a disc that was never closed, nothing tells how much is on it.
    if (kilobytes <= 0) return {};
    return isMostlySound(content) ? host.formatTime(secondsOfSound(kilobytes))
                                  : host.formatKB(kilobytes);
}

std::u16string describeContent(const plugin::PluginHost& host, const DiscContent& content) {
    return joined({describeType(host, content), content.name, describeTracks(host, content),
                   describeSize(host, content.type, content.kilobytes)},
                  u", ");
}

DiscSummary summarize(const TaskHost& host, const Drive& drive) {
    // Has to come first, because all that follows asks something of the drive.
    if (!drive) {
        const std::u16string title = host.hubText(hub_text::kDriveUnplugged);
        return {.title = title,
                .line = title + u". " + host.hubText(hub_text::kDriveUnpluggedAdvice)};
    }
    // Settled before discIn(), so a drive that is forbidden or in use is not asked for its disc.
    if (const auto reason = summarizeUnreadable(host, drive)) return *reason;
    return summarize(host, discIn(drive));
}

DiscSummary summarize(const plugin::PluginHost& host, const Disc& disc) {
    using Facts = Ostrel::IDiscQv;
    DiscContent content{.type = contentOf(disc),
                        .incomplete = isIncomplete(disc.get()),
                        .medium = mediumWord(disc)};
    // Made before the disc is known to be readable, so that the early returns below have something
    // to say.
    const std::u16string title =
        content.type == MLT_Blank ? describeBlank(host, disc) : describeType(host, content);
    if (content.type == MLT_NoMedia || content.type == MLT_Blank)
        return {.title = title, .line = title};
    // The drive could not read it.
    if (!isSet(disc, &Facts::get_Valid)) return {.title = title, .line = title};

    // An audio CD has no file system and so no volume label; its name comes from its titles.
    content.name = isMostlySound(content.type) ? titlesOf(disc).title
                                               : valueOf(disc, &Facts::get_VolumeLabel).str();
    // Kept apart from content, because the gauge gets this number even for an incomplete disc,
    // whose texts go without it.
    const LONG usedKB = valueOf(disc, &Facts::get_UsedKB);
    // What it lists may not be there.
    if (!content.incomplete) {
        content.tracks = valueOf(disc, &Facts::get_TrackCount);
        content.kilobytes = usedKB;
    }
    const std::u16string size = describeSize(host, content.type, content.kilobytes);
    // An unknown size must not reach the sentence about used space, which would then name no
    // amount.
    const std::u16string used = size.empty() ? size : host.hubText(hub_text::kSpaceUsed, size);
    // A disc called "Live" with 12 tracks gives "Live: 12 tracks", and the used space goes on the
    // next line.
    const std::u16string name = joined({content.name, describeTracks(host, content)}, u": ");
    // Sound and Video CDs do not fit an ISO file, which holds plain data sectors of 2048 bytes,
    // while those discs use other kinds of sector.
    return {.title = title,
            .text = joined({name, used}, u"\n"),
            .line = describeContent(host, content),
            .hasContent = true,
            .fitsIso = !hasAudio(content.type) && content.type != MLT_VideoCD,
            .percent = percentFilled(disc, content.type == MLT_Audio),
            .space = {usedKB, gaugeStyle(disc, content.type)}};
}

// A problem displaces the content: if there is one, the content's control gets an empty text and
// is hidden. With both empty, neither shows.
void showContent(const TaskHost& host, std::u16string_view contentId, std::u16string_view problemId,
                 const std::u16string& content, const std::u16string& problem) {
    // The ground of an empty one would cover the other.
    for (const auto& [id, text] :
         {std::pair(contentId, problem.empty() ? content : u""), std::pair(problemId, problem)}) {
        // Set even when it is empty, so that a hidden control keeps nothing from the last call.
        SetWindowText(host.control(id), text);
        plugin::setVisible(host.control(id), !text.empty());
    }
}

std::u16string describeNewImage(const plugin::PluginHost& host) {
    return host.ownText(text::kNewImage, plugin::shownImageFolder());
}

std::u16string describeTarget(const TaskHost& host, const Drive& recorder) {
    // Naming the image that happens to be in would make it seem at risk.
    if (plugin::isSimulated(recorder.get())) return describeNewImage(host);
    // For a drive that is missing or in use, and for a blank or unreadable disc, the line is the
    // whole answer.
    const DiscSummary present = summarize(host, recorder);
    if (!present.hasContent) return present.line;
    // Asked only once there is content, since it decides between a disc that can be erased for
    // this and one that is used up.
    const bool isReusable = isSet(discIn(recorder), &Ostrel::IDiscQv::get_Erasable);
    return present.line + u". " +
           host.hubText(isReusable ? hub_text::kDiscReusable : hub_text::kDiscUsed);
}

}  // namespace tovan::caddeck
