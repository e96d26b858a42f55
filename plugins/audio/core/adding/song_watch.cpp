#include "plugins/audio/core/adding/song_watch.h"

#include <algorithm>

namespace tovan::brantor {
namespace {

using namespace std::chrono_literals;

constexpr DWORD kLookInterval = 2000;
/// After a look that has taken its time, as parts of that.
constexpr int kPause = 50;
constexpr auto kLongestPause = 10s;

/// A disk that has failed may be whole again, by another cable.
Compilation::Rows withAnotherChance(Compilation::Rows rows) {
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

SongWatch::SongWatch(const plugin::TaskHost& host, Compilation& disc, TrackList& list,
                     BusyState& busy, Owner owner)
    : readsTags_(disc.kind().readsTags()),
      list_(list),
      busy_(busy),
      owner_(std::move(owner)),
      disks_(host) {
    watch();
}

void SongWatch::lookNow(std::function<void(bool waited)> done) {
    isRunning_ = true;
    // A recording adds to folders what they hold by then.
    rows_.reset();
    busy_.lock(true);
    const auto question = [rows = withAnotherChance(list_.rowsWithFiles()),
                           readsTags = readsTags_] { return newsOf(rows, readsTags); };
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

// Unnoticed

void SongWatch::watch() {
    clock_.later(kLookInterval, [this] { watch(); });
    // A disk that does not answer is asked once.
    const bool isWatched = GetForegroundWindow() && IsWindowVisible(list_.view().list());
    if (isWatched && !look_ && Clock::now() >= next_ && owner_.mayChange()) look();
}

void SongWatch::look() {
    if (!rows_ || revision_ != list_.revision()) {
        rows_ = std::make_shared<const Compilation::Rows>(list_.rowsWithFiles());
        revision_ = list_.revision();
    }
    struct Found {
        SongNews news;
        Clock::duration time{};
    };
    const auto found = std::make_shared<Found>();
    look_.emplace(
        [found, rows = rows_, readsTags = readsTags_](BackgroundWork::Owner&) {
            const auto begun = Clock::now();
            found->news = newsOf(*rows, readsTags);
            found->time = Clock::now() - begun;
        },
        [this, found](const BackgroundWork::Outcome& outcome) {
            next_ = Clock::now() + std::min<Clock::duration>(kPause * found->time, kLongestPause);
            // Nobody has asked, so nobody hears of a failure.
            resultOf([&] {
                const bool isLate = revision_ != list_.revision() || !owner_.mayChange();
                if (outcome.completed() && !isLate) take(found->news);
            });
            look_.reset();
        });
}

}  // namespace tovan::brantor
