#include "plugins/audio/core/damaged_songs.h"

#include "codec/audio.h"
#include "platform/system/share_out.h"

namespace tovan::brantor {
namespace {

constexpr std::size_t kSongsInAJob = 16;

/// Its last second is played, which a broken download lacks.
bool isDamaged(const AudioCodecs& codecs, std::u16string_view path) {
    AudioReader song(codecs, path, AudioReader::For::information);
    const std::uint64_t samples = song.properties().samples;
    std::vector<StereoSample> last(kSamplesPerSecond);
    if (song && samples > last.size() && song.seek(samples - last.size())) song.read(last);
    return !song && GetLastError() == ERROR_INVALID_DATA;
}

}  // namespace

std::vector<std::u16string> damagedAmong(const std::vector<std::u16string>& songs,
                                         const std::function<bool(int percent)>& goesOn) {
    const std::size_t jobs = (songs.size() + kSongsInAJob - 1) / kSongsInAJob;
    std::vector<std::vector<std::u16string>> found(jobs);
    const auto look = [&](std::size_t job) {
        const AudioCodecs codecs;
        const std::size_t end = std::min((job + 1) * kSongsInAJob, songs.size());
        for (std::size_t song = job * kSongsInAJob; song < end; ++song) {
            if (isDamaged(codecs, songs[song])) found[job].push_back(songs[song]);
        }
    };
    shareOut(jobs, 1, look, [&](std::size_t begun) {
        return goesOn(static_cast<int>(100 * std::min(begun, jobs) / jobs));
    });
    std::vector<std::u16string> damaged;
    for (const auto& part : found) damaged.insert(damaged.end(), part.begin(), part.end());
    return damaged;
}

}  // namespace tovan::brantor
