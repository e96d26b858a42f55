/*
 * Finds songs that cannot be played and asks the user whether to record them all the same. The
 * constructor starts `look` in the background, which shares the songs out in jobs and passes the
 * damaged ones back through the owner. `finish` then asks its question if need be and reports one
 * result to `done_`. A failure, a cancelled check and a refusal all reach the caller as a failed
 * HRESULT.
 */
#include "plugins/audio/core/damaged_songs.h"

#include "codec/audio.h"
#include "engine/interfaces/task_errors.h"
#include "platform/base/path_text.h"
#include "platform/system/share_out.h"
#include "plugins/framework/joined_text.h"

namespace tovan::brantor {
namespace {

constexpr std::size_t kSongsInAJob = 16;

/// Its last second is played, which a broken download lacks.
bool isDamaged(const AudioCodecs& codecs, std::u16string_view path) {
    AudioReader song(codecs, path, AudioReader::For::information);
    const std::uint64_t samples = song.properties().samples;
    std::vector<StereoSample> last(kSamplesPerSecond);
    // A song of one second or less is judged by its opening alone, as there is no earlier place to
    // seek to.
    if (song && samples > last.size() && song.seek(samples - last.size())) song.read(last);
    // Other errors, such as a missing codec, do not count as damage. The error code is read
    // directly after the test, before another call can change it.
    return !song && GetLastError() == ERROR_INVALID_DATA;
}

/// In their order.
std::vector<std::u16string> damagedAmong(const std::vector<std::u16string>& songs,
                                         const std::function<bool(int percent)>& goesOn) {
    // Rounded up: 17 songs make (17 + 15) / 16 = 2 jobs, the second with one song. No songs make
    // no jobs.
    const std::size_t jobs = (songs.size() + kSongsInAJob - 1) / kSongsInAJob;
    std::vector<std::vector<std::u16string>> found(jobs);
    const auto look = [&](std::size_t job) {
        const AudioCodecs codecs;
        const std::size_t end = std::min((job + 1) * kSongsInAJob, songs.size());
        for (std::size_t song = job * kSongsInAJob; song < end; ++song) {
            // Each job writes only to its own part of `found`, so no lock is needed, and joining
            // the parts by number keeps the order of the songs.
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

}  // namespace

// `work_` is the last member, so what its callbacks use is built before it and outlives it.
DamagedSongsCheck::DamagedSongsCheck(const plugin::TaskHost& host,
                                     std::vector<std::u16string> songs,
                                     std::function<bool(int percent)> goesOn,
                                     std::function<void(HRESULT)> done)
    : host_(host),
      goesOn_(std::move(goesOn)),
      done_(std::move(done)),
      work_([this, songs = std::move(songs)](BackgroundWork::Owner& owner) { look(owner, songs); },
            [this](const BackgroundWork::Outcome& outcome) { finish(outcome); }) {}

void DamagedSongsCheck::look(BackgroundWork::Owner& owner,
                             const std::vector<std::u16string>& songs) {
    const auto goesOn = [&](int percent) {
        // The answer of `goesOn_` does not come back to this call. A no cancels the work, which a
        // later call then sees in `cancelled`.
        owner.progress([this, percent] {
            if (!goesOn_(percent)) work_.cancel();
        });
        return !owner.cancelled();
    };
    // The search runs while the capture is made, thus in the background; only storing its result
    // is left to `tell`.
    owner.tell([this, damaged = damagedAmong(songs, goesOn)] { damaged_ = damaged; });
}

void DamagedSongsCheck::finish(const BackgroundWork::Outcome& outcome) {
    bool records = false;
    const HRESULT result = resultOf([&] { records = outcome.completed() && confirm(); });
    // The owner may end this object.
    const auto done = done_;
    // An error from the question is passed on as it is, consent gives success, and a no or a
    // cancelled check becomes `discRefused`.
    done(FAILED(result) || records ? result : task_error::discRefused);
}

bool DamagedSongsCheck::confirm() const {
    if (damaged_.empty()) return true;
    constexpr std::size_t kMostNamed = 8;
    std::vector<std::u16string> names;
    for (const std::u16string& song : damaged_) {
        // With ten damaged songs, eight are named, the ninth entry is the "…", and the loop ends
        // there.
        names.push_back(names.size() < kMostNamed ? fileName(song) : u"…");
        if (names.size() > kMostNamed) break;
    }
    return host_.messageBox(host_.skinText(u"jukeboxCDTask.message.damagedSongs.estr",
                                           plugin::joined(names, u"\n")),
                            MB_OKCANCEL | MB_ICONWARNING,
                            {host_.hubText(hub_text::kVerbRecord)}) == IDOK;
}

}  // namespace tovan::brantor
