/*
 * Builds the description of an audio CD that a conversion works from, out of the engine's look-up
 * data and the disc's own CD text. readSourceDisc goes through the tracks in disc order and has
 * describe turn each audio one it can get into an entry, while firstOf settles between the sources
 * of a name. Length and folder come last, since they depend on which tracks were kept and on
 * whether an album title was found.
 */
#include "plugins/audio/convert/source_disc.h"

#include "engine/interfaces/disc_reading.h"
#include "engine/interfaces/engine_values.h"
#include "platform/base/text.h"
#include "plugins/audio/core/tracks/cd_text.h"
#include "plugins/audio/core/tracks/engine_cd_text.h"
#include "plugins/framework/disc_time.h"

namespace tovan::brantor {
namespace {

using DiscFacts = Ostrel::IDiscQv;
using TrackFacts = Ostrel::ITrackQv;

/// Of a disc or a track, in the form that the user reads.
template <class Source>
CdText cdTextOf(Source& source) {
    const CdTexts texts = readCdTexts(source);
    return texts.*blockForUser(texts);
}

// The order of the arguments is the order of preference. Blank ones are passed over, and the
// chosen one is returned trimmed.
std::u16string firstOf(std::initializer_list<std::u16string_view> texts) {
    for (const std::u16string_view text : texts) {
        if (!trim(text).empty()) return std::u16string(trim(text));
    }
    return {};
}

SourceTrack describe(const plugin::PluginHost& host, const ComPtr<DiscFacts>& disc,
                     const ComPtr<TrackFacts>& track, LONG number) {
    BSTR title, artist, genre, year;
    track->GetLookupInfo(&title, &artist, &genre, &year);
    const CdText own = cdTextOf(*track);
    const CdText album = cdTextOf(*disc);
    // The list and the file name prefer the looked-up title, the title tag below prefers the
    // disc's own. Without either, the text with the track's number makes the name, and the tag
    // takes the whole label.
    const std::u16string name =
        firstOf({title, own.title, host.hubText(hub_text::kTrackNumber, number)});
    const std::u16string label = format(u"%02d - %s", number, name);
    return {.number = number,
            .label = label,
            .seconds = plugin::BlocksToSeconds(valueOf(track, &TrackFacts::get_Length)),
            .tags = {{TTG_Title, firstOf({own.title, title, label})},
                     {TTG_Album, firstOf({album.title, valueOf(disc, &DiscFacts::get_title)})},
                     {TTG_Artist, firstOf({own.performer, artist, album.performer})},
                     {TTG_Genre, genre.str()},
                     {TTG_Year, year.str()}}};
}

}  // namespace

std::optional<SourceDisc> readSourceDisc(const plugin::PluginHost& host,
                                         const ComPtr<DiscFacts>& disc) {
    if (!hasAudio(disc)) return std::nullopt;
    const CdText text = cdTextOf(*disc);
    const LONG used = valueOf(disc, &DiscFacts::get_UsedSeconds);
    SourceDisc source{.artist = firstOf({valueOf(disc, &DiscFacts::get_artist), text.performer,
                                         host.skinText(u"audioTask.unknownArtist.estr")}),
                      .album = firstOf({valueOf(disc, &DiscFacts::get_title), text.title}),
                      .seconds = used,
                      .isFromFinerSound =
                          isSet(disc.query<IDiscReadingQv>(), &IDiscReadingQv::get_FromFinerSound)};
    const LONG count = valueOf(disc, &DiscFacts::get_TrackCount);
    for (LONG number = 1; number <= count; ++number) {
        ComPtr<TrackFacts> track;
        // A track left out does not shift the others: with data as track 1, the first entry has
        // number 2.
        if (FAILED(disc->get_Track(number, &track))) continue;
        if (valueOf(track, &TrackFacts::get_TrackType) != TT_Audio) continue;
        source.tracks.push_back(describe(host, disc, track, number));
    }
    // What data takes is no music, nor is the room between two sessions.
    if (std::ssize(source.tracks) < count) {
        // With 11 of 12 tracks kept, the length is the sum of those 11. With all kept, it stays
        // the disc's used time.
        source.seconds = 0;
        for (const SourceTrack& track : source.tracks) source.seconds += track.seconds;
    }
    source.folder = source.album;
    if (source.album.empty()) {
        source.album = host.skinText(u"convertTask.albumtitle.unknown.estr");
        // Needs the album's text from the line before. The time is that of the whole disc, even
        // where the length has been summed anew: 3725 seconds go in as 62 and 5.
        source.folder = host.skinText(u"convertTask.folder.unknown.estr", source.album,
                                      source.tracks.size(), used / 60, used % 60);
    }
    return source;
}

}  // namespace tovan::brantor
