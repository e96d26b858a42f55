#include "plugins/copy/common/disc_summary.h"

#include <algorithm>

#include "launcher/hubapi/interfaces/forbidden_drive.h"
#include "plugins/copy/plugin.h"
#include "plugins/copy/resource_ids.h"
#include "plugins/framework/disc_time.h"
#include "plugins/framework/joined_text.h"
#include "plugins/framework/places.h"
#include "plugins/framework/simulated_recorder.h"

namespace tovan::caddeck {
namespace {

using DiscQv = Ostrel::DiscQv;
using plugin::joined;

/// The first that holds.
const std::pair<HRESULT (DiscQv::*)(VARIANT_BOOL*), std::u16string_view> kMediumWords[] = {
    {&DiscQv::get_DVD, u"DVD"},   {&DiscQv::get_BDRE, u"BD-RE"},   {&DiscQv::get_BDR, u"BD-R"},
    {&DiscQv::get_BD, u"BD-ROM"}, {&DiscQv::get_HDR, u"HD DVD-R"}, {&DiscQv::get_HD, u"HD DVD-ROM"},
};

std::u16string_view mediumWord(const Disc& disc) {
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

LONG percentFilled(const Disc& disc, bool isAudio) {
    constexpr std::int64_t kFull = 100;
    const auto facts = disc.query<DiscQv>();
    const DefaultMediaSizeType kind = isAudio                           ? DMST_CD_Time
                                      : isSet(facts, &DiscQv::get_DVD9) ? DMST_DVD9_KB
                                      : isSet(facts, &DiscQv::get_DVD)  ? DMST_DVD_KB
                                      : isSet(facts, &DiscQv::get_BD)   ? DMST_BD_KB
                                      : isSet(facts, &DiscQv::get_HD)   ? DMST_HD_KB
                                                                        : DMST_CD_KB;
    LONG room = 0;
    Plugin::instance().GetEngine()->GetDefaultMediaSize(kind, &room);
    const LONG used =
        valueOf(disc, isAudio ? &Ostrel::IDiscQv::get_UsedSeconds : &Ostrel::IDiscQv::get_UsedKB);
    // However little there is, the gauge shows that there is something.
    return room > 0 ? static_cast<LONG>(std::clamp<std::int64_t>(used * kFull / room, 1, kFull))
                    : 0;
}

/// Its tray is out of reach, so an empty one and a blank disc mean nothing to the user.
bool isUsableSimulator(const Drive& drive) {
    return plugin::isSimulated(drive.get()) && !holderOf(drive);
}

bool lacksImage(const Drive& drive) {
    if (!isUsableSimulator(drive)) return false;
    const MediaLogicalType content = contentOf(discIn(drive));
    return content == MLT_NoMedia || content == MLT_Blank;
}

template <class Object, class Known>
Titles firstTitles(Object& object, const Known& known) {
    BSTR title, performer, composer;
    object.GetCDText(&title, &performer, &composer);
    Titles titles{title.str(), performer.str()};
    const auto fallBackOn = [&](Titles other) {
        if (!titles.title.empty()) return;
        titles.title = std::move(other.title);
        if (!other.performer.empty()) titles.performer = std::move(other.performer);
    };
    fallBackOn(known);
    object.GetCDTextJPN(&title, &performer, &composer);
    fallBackOn({title.str(), performer.str()});
    return titles;
}

}  // namespace

Titles titlesOf(const Disc& disc) {
    if (!disc) return {};
    return firstTitles(*disc, Titles{valueOf(disc, &Ostrel::IDiscQv::get_WMPTitle).str()});
}

Titles titlesOf(const ComPtr<Ostrel::ITrackQv>& track) {
    return firstTitles(*track, Titles{valueOf(track, &Ostrel::ITrackQv::get_title).str(),
                                      valueOf(track, &Ostrel::ITrackQv::get_artist).str()});
}

std::u16string describeContent(const plugin::PluginHost& host, MediaLogicalType content,
                               std::u16string_view medium) {
    switch (content) {
        case MLT_NoMedia:
            return host.hubText(hub_text::kNoDisc);
        case MLT_Blank:
            return {};
        case MLT_Data:
        case MLT_DataAppendable:
        case MLT_Backup:
            return host.hubText(hub_text::kDataDisc, medium);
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

LONG secondsOfSound(LONG kilobytes) {
    constexpr LONG kPerBlock = 2;
    return plugin::BlocksToSeconds(kilobytes / kPerBlock);
}

std::u16string describeSize(const plugin::PluginHost& host, MediaLogicalType content,
                            LONG kilobytes) {
    return isMostlySound(content) ? host.formatTime(secondsOfSound(kilobytes))
                                  : host.formatKB(kilobytes);
}

DiscSummary summarize(const plugin::PluginHost& host, const Drive& drive) {
    using Facts = Ostrel::IDiscQv;
    if (!drive) return {};
    if (isDriveForbidden(pathOf(drive))) {
        const std::u16string title = host.hubText(hub_text::kDriveForbidden);
        return {.title = title,
                .line = title + u". " + host.hubText(hub_text::kDriveForbiddenAdvice)};
    }
    if (const auto holder = holderOf(drive)) {
        const std::u16string held = host.hubText(hub_text::kDriveHeldBy, *holder);
        return {.text = held, .line = held};
    }
    if (lacksImage(drive)) {
        const std::u16string title = host.ownText(text::kNoOriginalChosen);
        return {.title = title, .line = title};
    }
    const Disc disc = discIn(drive);
    const MediaLogicalType content = contentOf(disc);
    const std::u16string title = content == MLT_Blank
                                     ? describeBlank(host, disc)
                                     : describeContent(host, content, mediumWord(disc));
    if (content == MLT_NoMedia || content == MLT_Blank) return {.title = title, .line = title};

    std::u16string name, more;
    if (isMostlySound(content)) {
        const LONG tracks = valueOf(disc, &Facts::get_TrackCount);
        name = titlesOf(disc).title;
        if (tracks > 1 && content == MLT_Audio) more = host.ownText(text::kTrackCount, tracks);
    } else {
        name = valueOf(disc, &Facts::get_VolumeLabel).str();
        if (content == MLT_DataAppendable && valueOf(disc, &Facts::get_Free) != 0) {
            more = host.hubText(hub_text::kDiscAppendable);
        }
    }
    const std::u16string used = host.hubText(
        hub_text::kSpaceUsed, describeSize(host, content, valueOf(disc, &Facts::get_UsedKB)));
    return {.title = title,
            .text = joined({joined({name, more}, u": "), used}, u"\n"),
            .line = joined({title, name, more, used}, u", "),
            .hasContent = true,
            .percent = percentFilled(disc, content == MLT_Audio)};
}

std::u16string remarkOnCopyOf(const plugin::PluginHost& host, const Disc& disc) {
    LONG sessions = 0;
    for (LONG number = 1; number <= valueOf(disc, &Ostrel::IDiscQv::get_TrackCount); ++number) {
        ComPtr<Ostrel::ITrackQv> track;
        disc->get_Track(number, &track);
        // The engine keeps the sessions of a disc with sound, and those in mode 2, which it does
        // not tell from mode 1.
        if (valueOf(track, &Ostrel::ITrackQv::get_TrackType) == TT_Audio) return {};
        sessions = valueOf(track, &Ostrel::ITrackQv::get_Session);
    }
    return sessions > 1 ? host.ownText(text::kSessionsJoined) : u"";
}

std::u16string describeTarget(const plugin::PluginHost& host, const Drive& recorder) {
    // Naming the image that happens to be in would make it seem at risk.
    return isUsableSimulator(recorder) ? host.ownText(text::kBecomesNewImage)
                                       : summarize(host, recorder).line;
}

std::u16string askForOriginal(const plugin::PluginHost& host, const Drive& drive) {
    if (drive && isDriveForbidden(pathOf(drive))) return host.hubText(hub_text::kDriveForbidden);
    return host.ownText(plugin::isSimulated(drive.get()) ? text::kChooseOriginal
                                                         : text::kInsertOriginal);
}

bool obtainOriginal(const TaskHost& host, const Drive& drive) {
    // The start tells of a drive that another task has.
    if (!lacksImage(drive) || plugin::claimPath(host, pathOf(drive))) return true;
    plugin::chooseDiscImage(host, drive.get());
    host.ui().UnusePaths();
    return !lacksImage(drive);
}

}  // namespace tovan::caddeck
