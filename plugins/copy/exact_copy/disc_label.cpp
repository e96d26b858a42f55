#include "plugins/copy/exact_copy/disc_label.h"

#include <algorithm>

#include "plugins/copy/resource_ids.h"
#include "plugins/framework/disc_time.h"
#include "plugins/framework/time_stamps.h"

namespace tovan::caddeck {
namespace {

constexpr DWORD kKilobytesPerBlock = 2;

std::u16string orElse(std::u16string given, std::u16string fallback) {
    return given.empty() ? fallback : given;
}

/// Empty unless all tracks have the same.
std::u16string commonPerformer(const std::vector<DiscLabel::Track>& tracks) {
    const auto performer = [](const auto& track) { return track.titles.performer; };
    const bool differ =
        std::ranges::adjacent_find(tracks, std::not_equal_to(), performer) != tracks.end();
    return tracks.empty() || differ ? u"" : performer(tracks.front());
}

void launchAudio(const plugin::PluginHost& host, const DiscLabel& label, IHubDiscLabeler& labeler) {
    LONG number = 0;
    for (const auto& [titles, blocks] : label.tracks) {
        labeler.AddAudioTrackInfo(
            orElse(titles.title, host.hubText(hub_text::kTrackNumber, ++number)), {},
            plugin::BlocksToSeconds(blocks));
    }
    labeler.SetString(LF_DiscTitle,
                      orElse(label.titles.title, host.hubText(hub_text::kDefaultDiscTitle)));
    labeler.SetString(LF_Artist,
                      orElse(orElse(label.titles.performer, commonPerformer(label.tracks)),
                             host.hubText(hub_text::kUnknownArtist)));
    labeler.SetULong(LF_DiscDuration,
                     static_cast<DWORD>(plugin::BlocksToSeconds(label.usedBlocks)));
    labeler.LaunchAudio();
}

}  // namespace

DiscLabel DiscLabel::of(const Disc& disc) {
    using Facts = Ostrel::IDiscQv;
    DiscLabel label{.content = contentOf(disc),
                    .volumeLabel = valueOf(disc, &Facts::get_VolumeLabel).str(),
                    .usedBlocks = valueOf(disc, &Facts::get_Used)};
    if (!hasAudio(label.content)) return label;
    label.titles = titlesOf(disc);
    for (LONG number = 1; number <= valueOf(disc, &Facts::get_TrackCount); ++number) {
        ComPtr<Ostrel::ITrackQv> track;
        disc->get_Track(number, &track);
        if (!track || valueOf(track, &Ostrel::ITrackQv::get_TrackType) != TT_Audio) continue;
        label.tracks.push_back({titlesOf(track), valueOf(track, &Ostrel::ITrackQv::get_Length)});
    }
    return label;
}

void DiscLabel::launch(const plugin::PluginHost& host, IHubDiscLabeler& labeler) const {
    VARIANT_BOOL isInstalled = false;
    if (FAILED(labeler.IsInstalled(&isInstalled)) || !isInstalled) return;
    if (hasAudio(content)) return launchAudio(host, *this, labeler);
    if (content == MLT_VideoCD || content == MLT_DVDVideo) {
        labeler.SetString(LF_DiscTitle, orElse(volumeLabel, host.ownText(text::kVideoDiscTitle)));
    } else {
        labeler.SetString(LF_DiscTitle,
                          orElse(volumeLabel, host.hubText(hub_text::kDefaultVolumeLabel)));
        labeler.SetULong(LF_DiscSize, static_cast<DWORD>(usedBlocks) * kKilobytesPerBlock);
        labeler.SetString(LF_Description, plugin::GetShortDateString());
    }
    labeler.LaunchData();
}

}  // namespace tovan::caddeck
