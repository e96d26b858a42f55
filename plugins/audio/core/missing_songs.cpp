/*
 * Checks the list's incomplete rows again on the disks and gives those that are back to the list.
 * The check works on copies of the rows, and the list is touched when the answer has come.
 */
#include "plugins/audio/core/missing_songs.h"

#include "codec/audio.h"
#include "plugins/audio/core/folder_contents.h"
#include "plugins/audio/core/track_adder.h"

namespace tovan::brantor {
namespace {

/// Leaves of a folder's missing files only those that are back.
bool isBack(const AudioCodecs& codecs, Track& track, bool readsTags) {
    plugin::lookAt(track.path);
    if (track.isMissing) {
        return readsTags ? SUCCEEDED(readTags(codecs, track)) : isReadable(track.path);
    }
    // Missing folders stay in without a check, so one of them is enough to call the row back.
    std::erase_if(track.missing, [](const Track::Content& entry) {
        return !entry.isFolder && !isReadable(entry.source);
    });
    return !track.missing.empty();
}

}  // namespace

void MissingSongs::lookAgain(std::function<void(bool waited)> done) {
    isRunning_ = true;
    busy_.lock(true);
    const auto question = [rows = list_.incompleteRows(), readsTags = kind_.isAudioCD] {
        const AudioCodecs codecs;
        Disc::Rows found;
        for (auto [row, track] : rows) {
            if (isBack(codecs, track, readsTags)) found.emplace(row, std::move(track));
        }
        return found;
    };
    disks_.ask(question, [this, done = std::move(done)](const std::optional<Disc::Rows>& found) {
        // Without an answer the list stays as it was, but the lock goes before `done` runs.
        if (found) list_.takeBack(*found);
        isRunning_ = false;
        busy_.lock(false);
        done(found.has_value());
    });
}

}  // namespace tovan::brantor
