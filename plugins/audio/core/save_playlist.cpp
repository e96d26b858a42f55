/*
 * Completes the entries of a playlist and writes them as M3U in the background while the window
 * stays usable. save locks the busy state and starts the work together with a watch that calls
 * showProgress, and finish undoes both and tells the user about a failure. The work and its end
 * share one failure code, which begins as cancelled and changes as the writing proceeds, so it is
 * right at whatever point the work stops.
 */
#include "plugins/audio/core/save_playlist.h"

#include <algorithm>
#include <atomic>

#include "codec/audio.h"
#include "launcher/hubapi/interfaces/pane_flags.h"
#include "platform/base/last_error.h"
#include "platform/base/text.h"
#include "platform/system/share_out.h"
#include "platform/system/shown_path.h"
#include "plugins/audio/core/adding/file_dialogs.h"
#include "plugins/audio/core/tracks/silent_songs.h"
#include "plugins/framework/disc_time.h"

namespace tovan::brantor {
namespace {

using namespace std::chrono_literals;

// An entry that has a length is left alone, even if it has no texts. A file that cannot be read
// keeps its negative length.
void completeFromTags(const AudioCodecs& codecs, PlaylistEntry& entry) {
    if (entry.seconds >= 0) return;
    plugin::lookAt(entry.path);
    AudioReader reader(codecs, entry.path, AudioReader::For::information);
    if (!reader) return;
    // Half a second of blocks is added so that a conversion which drops the remainder gives the
    // nearest second.
    const LONG frames = static_cast<LONG>(reader.cdFrames()) + plugin::kBlocksPerSecond / 2;
    entry.seconds = plugin::BlocksToSeconds(frames);
    // The user's own stay, also for a song that was missing until now.
    if (!entry.title.empty() || !entry.artist.empty()) return;
    const AudioTags tags = reader.tags();
    entry.title = tags.title;
    entry.artist = tags.artist;
}

void completeFromTags(std::span<PlaylistEntry> entries,
                      const std::function<bool(int percent)>& goesOn) {
    constexpr std::size_t kSongsInAJob = 16;
    std::vector<std::u16string> songs;
    for (const PlaylistEntry& entry : entries) songs.push_back(entry.path);
    // Looked up once for the whole list, before the jobs start, and then just read by them.
    const SilentSongs silent(songs);
    // Rounded up, so that the last songs get a job too: 33 entries make (33 + 15) / 16 = 3 jobs,
    // of 16, 16 and 1. The jobs write to separate parts of the span and need no lock among
    // themselves.
    const std::size_t jobs = (entries.size() + kSongsInAJob - 1) / kSongsInAJob;
    const auto complete = [&](std::size_t job) {
        const AudioCodecs codecs;
        const auto rest = entries.subspan(job * kSongsInAJob);
        for (PlaylistEntry& entry : rest.first(std::min(rest.size(), kSongsInAJob))) {
            if (!silent.has(entry.path)) completeFromTags(codecs, entry);
        }
    };
    // With three jobs, one begun is 33 percent and two are 66.
    shareOut(jobs, 1, complete,
             [&](std::size_t begun) { return goesOn(static_cast<int>(begun * 100 / jobs)); });
}

}  // namespace

void PlaylistSaving::save(const std::u16string& path, std::vector<PlaylistEntry> entries,
                          std::function<void(bool isSaved)> ended) {
    busy_.lock(true);
    begun_ = Clock::now();
    percent_ = 0;
    song_ = std::make_shared<plugin::LookedAt>();
    // The work may outlast its Cancel.
    const auto failure = std::make_shared<std::atomic<DWORD>>(ERROR_CANCELLED);
    work_.emplace(
        [this, path, entries = std::move(entries), failure,
         song = song_](BackgroundWork::Owner& owner) mutable {
            song->during([&] {
                completeFromTags(entries, [&](int percent) {
                    owner.progress([this, percent] { percent_ = percent; });
                    return !owner.cancelled();
                });
            });
            // From a yes on, a Cancel comes too late, and only the disk tells whether it is saved.
            const auto isWanted = [&] {
                // No answer counts like a no, hence the comparison with true. After a yes the code
                // says timeout until the writing has returned, and finish then reports a file that
                // may be saved.
                if (owner.ask([this] { return !isCancelled(); }) != true) return false;
                *failure = ERROR_TIMEOUT;
                return true;
            };
            if (!owner.cancelled())
                *failure = writeM3u(path, entries, isWanted) ? ERROR_SUCCESS : GetLastError();
        },
        [=, this, ended = std::move(ended)](const BackgroundWork::Outcome& outcome) {
            // The lock and the work are gone before the caller hears of it, so isRunning is false
            // by then and another save can begin.
            const bool isSaved = finish(path, *failure);
            ended(isSaved);
            // Throws what the work has thrown.
            outcome.completed();
        });
    watch_.emplace(*work_, [this] { return showProgress(); });
}

bool PlaylistSaving::showProgress() {
    constexpr auto kUnnoticed = 300ms;
    // Until the pane is shown isCancelled is false as well, because an abort of the panes could
    // belong to something else.
    if (Clock::now() - begun_ < kUnnoticed) return true;
    const std::u16string song = song_->path();
    host_.panes().showProgress({host_.skinText(u"audioTask.progress.savingPlaylist.estr"),
                                song.empty() ? u"" : shownPath(song)},
                               percent_);
    // The stop rule is set once, when the pane first appears.
    if (!std::exchange(isShown_, true)) host_.panes().setStopRule(PSFT_HasNotBegun);
    return !isCancelled();
}

bool PlaylistSaving::finish(const std::u16string& path, DWORD failure) {
    // The watch refers to the work and has to go before it.
    watch_.reset();
    work_.reset();
    if (std::exchange(isShown_, false)) host_.panes().hide();
    // Unlocked before the message box below, so the task is not held busy while the user reads.
    busy_.lock(false);
    if (failure == ERROR_SUCCESS) rememberPlaylistFolder(host_, path);
    // A cancelled save ends without a message, since its user knows.
    if (failure == ERROR_SUCCESS || failure == ERROR_CANCELLED) return failure == ERROR_SUCCESS;
    // Its disk has fallen silent at the very moment at which the file takes its place.
    const std::u16string why = failure == ERROR_TIMEOUT
                                   ? host_.hubText(hub_text::kMayBeSaved, shownPath(path))
                                   : host_.skinText(u"audioTask.saveasplaylist.failed.estr",
                                                    shownPath(path), trim(systemMessage(failure)));
    host_.messageBox(why, MB_OK | MB_ICONERROR);
    return false;
}

}  // namespace tovan::brantor
