#include "plugins/audio/core/adding/missing_songs.h"

#include "codec/audio.h"
#include "platform/base/last_error.h"
#include "platform/system/folders.h"
#include "plugins/audio/core/adding/track_adder.h"
#include "plugins/audio/core/tracks/folder_contents.h"

namespace tovan::brantor {
namespace {

constexpr DWORD kLookInterval = 2000;

/// Leaves of a folder's missing files only those that are back.
bool isBack(const AudioCodecs& codecs, Track& track, bool readsTags) {
    plugin::lookAt(track.path);
    if (track.isMissing) {
        return readsTags ? SUCCEEDED(readTags(codecs, track)) : isReadable(track.path);
    }
    std::erase_if(track.missing, [](const Track::Content& entry) {
        return !entry.isFolder && !isReadable(entry.source);
    });
    return !track.missing.empty();
}

Compilation::Rows rowsThatAreBack(const Compilation::Rows& incomplete, bool readsTags) {
    const AudioCodecs codecs;
    Compilation::Rows back;
    for (auto [row, track] : incomplete) {
        if (isBack(codecs, track, readsTags)) back.emplace(row, std::move(track));
    }
    return back;
}

/// What may not be read is there.
bool isGone(const std::u16string& path) {
    return !GetFileAttributes(path) && GetLastError() != ERROR_ACCESS_DENIED;
}

/// Where its disk was, an empty one may be left.
bool isGoneOrEmpty(const std::u16string& folder) {
    const auto entries = readFolder(folder);
    return entries ? entries->empty() : isGone(folder);
}

}  // namespace

MissingSongs::MissingSongs(const plugin::TaskHost& host, Compilation& disc, TrackList& list,
                           BusyState& busy, Owner owner)
    : disc_(disc), list_(list), busy_(busy), owner_(std::move(owner)), disks_(host) {
    watch();
}

void MissingSongs::lookAgain(std::function<void(bool waited)> done) {
    isRunning_ = true;
    busy_.lock(true);
    const auto question = [rows = list_.incompleteRows(), readsTags = disc_.kind().readsTags()] {
        return rowsThatAreBack(rows, readsTags);
    };
    disks_.ask(question,
               [this, done = std::move(done)](const std::optional<Compilation::Rows>& found) {
                   if (found) list_.takeBack(*found);
                   isRunning_ = false;
                   busy_.lock(false);
                   done(found.has_value());
               });
}

// Unnoticed

bool MissingSongs::isWatched() const {
    return GetForegroundWindow() && IsWindowVisible(list_.view().list());
}

void MissingSongs::watch() {
    clock_.later(kLookInterval, [this] { watch(); });
    const bool isWatched = this->isWatched();
    const bool hasCome = isWatched && !wasWatched_;
    // A disk that does not answer is asked once.
    if (look_ || !owner_.mayChange()) return;
    wasWatched_ = isWatched;
    if (hasCome || (isWatched && !list_.missingSongs().empty())) look();
}

void MissingSongs::look() {
    Compilation::Rows rows;
    for (int row = 0; const Track& track : list_.tracks()) rows.emplace(row++, track);
    const auto found = std::make_shared<Findings>();
    look_.emplace(
        [this, found, rows = std::move(rows), readsTags = disc_.kind().readsTags()](
            BackgroundWork::Owner& owner) { *found = findings(owner, rows, readsTags); },
        [this, found, revision = list_.revision()](const BackgroundWork::Outcome& outcome) {
            // Nobody has asked, so nobody hears of a failure.
            resultOf([&] {
                if (outcome.completed()) take(*found, revision);
            });
            look_.reset();
        });
}

MissingSongs::Findings MissingSongs::findings(BackgroundWork::Owner& owner, Compilation::Rows rows,
                                              bool readsTags) const {
    Findings found;
    for (auto& [row, track] : rows) {
        if (track.isMissing || track.staged || track.path.empty()) continue;
        if (!track.isFolder) {
            if (isGone(track.path)) found.gone.emplace(row, track);
        } else if (isGoneOrEmpty(track.path)) {
            // Some may be from elsewhere.
            Track lost = track;
            lost.missing = owner.ask([this, track] { return disc_.filesIn(track); })
                               .value_or(std::vector<Track::Content>());
            std::erase_if(lost.missing, [](const auto& file) { return !isGone(file.source); });
            if (!lost.missing.empty()) found.gone.emplace(row, std::move(lost));
        }
    }
    std::erase_if(rows, [&](const auto& each) {
        return found.gone.contains(each.first) ||
               (!each.second.isMissing && each.second.missing.empty());
    });
    found.back = rowsThatAreBack(rows, readsTags);
    return found;
}

void MissingSongs::take(const Findings& found, unsigned revision) {
    const bool isNews = !found.back.empty() || !found.gone.empty();
    if (!isNews || revision != list_.revision() || !owner_.mayChange()) return;
    list_.giveUp(found.gone);
    list_.takeBack(found.back);
    owner_.changed();
}

}  // namespace tovan::brantor
