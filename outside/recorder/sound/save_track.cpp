#include "outside/recorder/sound/save_track.h"

#include <algorithm>

#include "outside/recorder/base/failure.h"
#include "outside/recorder/sound/emphasis.h"
#include "platform/base/last_error.h"
#include "platform/base/text.h"

namespace tovan::recorder {

void saveTrack(const std::shared_ptr<Drive>& drive, int number, std::u16string_view path,
               EncoderChoice choice, const AudioTags& tags, Progress& progress) {
    OpenDisc source(drive);
    const Disc disc = source.disc();
    if (number < 1 || number > static_cast<int>(disc.tracks.size()))
        throw Failure(Result::notFound);
    const Track& track = disc.tracks[static_cast<std::size_t>(number - 1)];
    if (!track.audio) throw Failure(Result::notPossible, "a track of data");

    const AudioCodecs codecs;
    AudioWriter writer(codecs, path, choice, tags);
    const auto check = [&](bool worked) {
        if (!worked)
            throw Failure(GetLastError() == ERROR_DISK_FULL ? Result::diskFull : Result::fileFailed,
                          toUtf8(path));
    };
    check(static_cast<bool>(writer));
    progress.begin(Stage::reading, track.length);
    std::vector<StereoSample> samples(std::size_t{kChunk} * kSamplesPerCdFrame);
    // No file format tells players of pre-emphasis.
    Emphasis deEmphasis = Emphasis::undone();
    for (std::uint32_t block = track.start; block < track.end();) {
        const std::uint32_t count = std::min(kChunk, track.end() - block);
        const auto part = std::span(samples).first(std::size_t{count} * kSamplesPerCdFrame);
        source.read(track, block, std::as_writable_bytes(part));
        if (track.preEmphasis) std::ranges::transform(part, part.begin(), std::ref(deEmphasis));
        check(writer.write(part));
        block += count;
        progress.advance(count);
    }
    check(writer.finish());
}

}  // namespace tovan::recorder
