/*
 * Notices songs that have gone, come back or moved, and brings the track list in line with them.
 * lookNow does so on request, with the busy state locked until the answer comes; watch and look do
 * it unnoticed by the clock. Both work on a copy of the list's rows and hand the news to take,
 * which lets the list follow it and tells the owner. The list's revision shows an unnoticed look
 * whether its answer still fits.
 */
#include "plugins/audio/core/adding/song_watch.h"

#include <algorithm>
#include <ranges>

#include "launcher/hubapi/interfaces/added_properties.h"
#include "platform/base/path_text.h"
#include "platform/window/window_list.h"
#include "plugins/framework/files.h"

namespace tovan::brantor {
namespace {

using namespace std::chrono_literals;

constexpr DWORD kLookInterval = 2000;
/// After a look that has taken its time, as parts of that.
constexpr int kPause = 50;
constexpr auto kLongestPause = 10s;

bool isGone(const Track::Content& file) {
    return file.state == SongState::gone;
}

/// By the news.
bool mayHaveMoved(const SongNews& news) {
    // Something that has come back is a reason to search as well, not just songs and folder files
    // that are lost.
    const auto isLost = [](const Track& song) { return mayBeElsewhere(song.state); };
    return !news.back.empty() || std::ranges::any_of(news.songs | std::views::values, isLost) ||
           std::ranges::any_of(news.folders | std::views::values, [](const FolderNews& folder) {
               return std::ranges::any_of(folder.gone, isGone);
           });
}

// Goes by the rows and not by the news, so it also finds what was missing before this look.
bool lacksFiles(const Compilation::Rows& rows) {
    return std::ranges::any_of(rows | std::views::values, [](const Track& track) {
        return mayBeElsewhere(track.state) || track.stateOfAll() == SongState::emptied ||
               std::ranges::any_of(track.missing, isGone);
    });
}

/// The user may be working with another program beside it.
bool isProgramOnScreen() {
    return std::ranges::any_of(topLevelWindows(), [](HWND window) {
        return IsWindowVisible(window) && !IsIconic(window);
    });
}

/// A disk that has failed may be whole again, by another cable.
Compilation::Rows withAnotherChance(Compilation::Rows rows) {
    // The rows are a copy, so the list keeps its own stamps. Only lookNow gives this chance; an
    // unnoticed look works with the stamps as they are.
    const auto forget = [](SongState state, FileStamp& stamp) {
        if (state == SongState::unreadable) stamp = {};
    };
    for (auto& [row, track] : rows) {
        forget(track.state, track.file.stamp);
        for (Track::Content& file : track.missing) forget(file.state, file.stamp);
    }
    return rows;
}

}  // namespace

SongPlaces songPlaces(const plugin::TaskHost& host) {
    return {parentFolder(host.get(kProjectFile)), plugin::GetSpecialFolderPath(CSIDL_PROFILE),
            plugin::GetSpecialFolderPath(CSIDL_MYMUSIC)};
}

SongWatch::SongWatch(const plugin::TaskHost& host, Compilation& disc, TrackList& list,
                     BusyState& busy, Owner owner)
    : host_(host),
      readsTags_(disc.kind().readsTags()),
      list_(list),
      busy_(busy),
      owner_(std::move(owner)),
      disks_(host) {
    // From here on, watch keeps itself going.
    watch();
}

void SongWatch::lookNow(std::function<void(bool waited)> done) {
    isRunning_ = true;
    // A recording adds to folders what they hold by then.
    watched_.reset();
    busy_.lock(true);
    // The question has its own copy of the rows and refers to nothing in this object. Silent songs
    // are left out last, after the search for moved files.
    const auto question = [now = watched()] {
        const Compilation::Rows rows = withAnotherChance(now.rows);
        awaitDisksOf(rows);
        SongNews news = newsOf(rows, now.readsTags);
        if (lacksFiles(rows) || mayHaveMoved(news) || hasLostItsPlace(news, rows))
            followMovedFiles(news, rows, now.readsTags, now.places);
        leaveOutSilent(news, rows);
        return news;
    };
    // Without an answer the list stays as it is and done is given false. The lock is released
    // before the list changes, and done runs last, so it finds the list up to date.
    disks_.ask(question, [this, done = std::move(done)](const std::optional<SongNews>& news) {
        isRunning_ = false;
        busy_.lock(false);
        if (news) take(*news);
        done(news.has_value());
    });
}

void SongWatch::take(const SongNews& news) {
    if (!news.empty()) owner_.changed(list_.follow(news));
}

SongWatch::Watched SongWatch::watched() const {
    return {list_.rowsWithFiles(), readsTags_, songPlaces(host_)};
}

// Unnoticed

void SongWatch::watch() {
    // Set again first, so that the clock goes on whatever comes of this turn.
    clock_.later(kLookInterval, [this] { watch(); });
    // A disk that does not answer is asked once.
    const bool isDue = !look_ && Clock::now() >= next_;
    // look_ stays set while a look is under way, so no second one begins beside it.
    if (isSeen_ && isDue && isProgramOnScreen() && owner_.mayChange()) look();
}

void SongWatch::look() {
    // An unchanged list is looked at with the copy from last time. It also counts as changed after
    // lookNow or a dropped look, since both clear that copy.
    const bool isChanged = !watched_ || revision_ != list_.revision();
    if (isChanged) {
        watched_ = std::make_shared<const Watched>(watched());
        revision_ = list_.revision();
    }
    struct Found {
        SongNews news;
        std::optional<SearchGround> ground;
        Clock::duration time{};
    };
    // Shared by the work, which fills it, and the completion, which reads it.
    const auto found = std::make_shared<Found>();
    look_.emplace(
        [=, now = watched_, searches = searches_,
         before = ground_](const BackgroundWork::Owner& owner) {
            const auto begun = Clock::now();
            found->news = newsOf(now->rows, now->readsTags);
            if (lacksFiles(now->rows)) found->ground = searchGroundOf(now->rows);
            // Taken before the search, so a long search does not lengthen the pause that follows.
            found->time = Clock::now() - begun;
            // Files that stay missing are not searched for at each look. It takes signs of a move,
            // searches_ still being set, other ground than last time, or a changed list in which
            // something has lost its place.
            const bool isOtherGround = found->ground && found->ground != before;
            if (mayHaveMoved(found->news) || (searches && found->ground) || isOtherGround ||
                (isChanged && hasLostItsPlace(found->news, now->rows))) {
                followMovedFiles(found->news, now->rows, now->readsTags, now->places,
                                 kLongestSearch, owner.stopToken());
            }
        },
        [this, found](const BackgroundWork::Outcome& outcome) {
            // A look of 20 ms is followed by a pause of 1 s; one of 300 ms would give 15 s and is
            // held at 10 s.
            next_ = Clock::now() + std::min<Clock::duration>(kPause * found->time, kLongestPause);
            // Nobody has asked, so nobody hears of a failure.
            resultOf([&] {
                // The news fits only the rows it was read from. If the list has changed since, or
                // may not change now, the news is dropped and the next look starts from new rows.
                const bool isLate = revision_ != list_.revision() || !owner_.mayChange();
                // Nor is what it has searched for settled.
                if (!outcome.completed() || isLate) return watched_.reset();
                searches_ = false;
                ground_ = found->ground;
                take(found->news);
            });
            // Lets the clock begin another look once the pause is over.
            look_.reset();
        });
}

}  // namespace tovan::brantor
