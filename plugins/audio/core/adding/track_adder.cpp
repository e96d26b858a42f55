#include "plugins/audio/core/adding/track_adder.h"

#include <algorithm>

#include "codec/audio.h"
#include "engine/interfaces/task_errors.h"
#include "launcher/hubapi/interfaces/pane_flags.h"
#include "platform/system/share_out.h"
#include "platform/system/shown_path.h"
#include "plugins/audio/core/tracks/folder_contents.h"
#include "plugins/audio/core/tracks/silent_songs.h"
#include "plugins/audio/project/song_search.h"

namespace tovan::brantor {
namespace {

using namespace std::chrono_literals;

/// The window gets its turn after that many files, or after so long a reading of tags.
constexpr std::size_t kMostAtOnce = 100;
constexpr auto kLongestTurn = 20ms;
constexpr auto kTimeWithoutProgress = 1s;
constexpr std::size_t kFewestToThread = 64;

/// A folder with all that it holds.
struct Listing {
    Track folder;
    Problems problems{};
    bool hasMusic = true;
};

Listing listingOf(const Track& folder, const std::stop_token& stop) {
    Listing found{folder};
    // What has the place of a missing one is not its own.
    found.hasMusic = folder.isMissing() || listContents(found.folder, found.problems, stop);
    return found;
}

}  // namespace

TrackAdder::TrackAdder(const plugin::TaskHost& host, TrackList& list, bool readsTags,
                       TrackList::From from, Source source, int position, Done done)
    : host_(host),
      list_(list),
      from_(from),
      position_(list.has(position) ? position : list.count()),
      done_(std::move(done)),
      work_(
          [this, readsTags, place = place_,
           source = std::move(source)](BackgroundWork::Owner& owner) {
              place->during([&] { work(owner, source(owner), readsTags); });
          },
          [this](const BackgroundWork::Outcome& outcome) { finish(outcome); }) {
    // The launcher has to know it before there is a pane.
    host_.panes().progress().put_Flags(stopRule());
}

// In the background

void TrackAdder::work(BackgroundWork::Owner& owner, Gathered found, bool readsTags) {
    owner.tell([this, problems = std::move(found.problems), cd = std::move(found.cdTracks)] {
        result_.problems = problems;
        result_.cdTracks = cd;
    });

    const AudioCodecs codecs;
    std::vector<Track>& tracks = found.tracks;
    const double share = 100.0 / std::max<std::size_t>(tracks.size(), 1);
    for (auto next = tracks.begin(); next != tracks.end() && !owner.cancelled();) {
        if (next->isFolder) {
            addFolder(owner, std::move(*next++), share);
            continue;
        }
        std::vector<Track> turn;
        Problems problems;
        const auto end = Clock::now() + kLongestTurn;
        do {
            plugin::lookAt(next->path);
            Track track = std::move(*next++);
            if (track.state == SongState::merged || !track.silentDisk.empty()) {
                // Who has looked for the files of a project knows that.
            } else if (readsTags) {
                lookAtSong(codecs, track);
            } else {
                track.state = stateOf(track.path, track.file.mark);
                findForDisc(track);
            }
            // Whether its copy is meant, its user is asked.
            if (track.isMissing() && !track.hasCopy())
                problems.push_back({track.path, problemOf(track.state)});
            turn.push_back(std::move(track));
        } while (next != tracks.end() && !next->isFolder && turn.size() < kMostAtOnce &&
                 Clock::now() < end);
        if (owner.ask([=, this] { return insert(turn, problems, share); }) != true) return;
    }
}

void TrackAdder::addFolder(BackgroundWork::Owner& owner, Track folder, double share) {
    plugin::lookAt(folder.path);
    const bool isOfUser = from_ == TrackList::From::user;
    const auto list = [&] { return listingOf(folder, owner.stopToken()); };
    Listing found = isOfUser ? lookOnceAwake(list) : list();
    folder = std::move(found.folder);
    Problems& problems = found.problems;
    // Of a project, it stays a row, which says that it is empty.
    const bool isEmptyRow = !found.hasMusic && !isOfUser;
    if (isEmptyRow) problems.pop_back();
    // Of a folder on a disk that keeps silent, nobody has to name each song.
    const bool isSilent = folder.state == SongState::gone;
    if (isSilent) problems.push_back({folder.path, problemOf(folder.state)});
    owner.tell(
        [this, problems] { std::ranges::copy(problems, std::back_inserter(result_.problems)); });
    if (!found.hasMusic && !isEmptyRow) return;

    // Who has looked for the folders of a project knows which those are.
    if (isOfUser) folder.file.mark = markOfFolder(folder.path);
    for (const Problem& each : problems) folder.refused.insert(each.path);
    noteDisksOf(folder.contents);
    auto contents = std::exchange(folder.contents, {});
    shareOut(
        contents.size(), kFewestToThread,
        [&](std::size_t file) {
            Track::Content& entry = contents[file];
            // Who has looked for the files of a project knows what the others have become.
            if (!entry.isFolder && entry.state == SongState::there)
                entry.state = stateOf(entry.source, entry.mark);
            findForDisc(entry);
        },
        [&](std::size_t) { return !owner.cancelled(); });
    // Whether its copy is meant, its user is asked.
    const bool isTold = isSilent || folder.hasCopy();
    if (owner.ask([=, this] { return insert(folder); }) != true) return;
    for (std::span rest(contents); !rest.empty() && !owner.cancelled();) {
        const auto part = rest.first(std::min(rest.size(), kMostAtOnce));
        rest = rest.subspan(part.size());
        owner.ask([this, isTold, turn = std::vector(part.begin(), part.end()),
                   done = share * part.size() / contents.size()] {
            Problems known;
            list_.fill(lastRow(), turn, from_, isTold ? known : result_.problems);
            percent_ += done;
            return true;
        });
    }
    owner.tell([this] { list_.leaveOutWithoutSongs(lastRow()); });
}

// In the window's thread

bool TrackAdder::insert(Track track) {
    const bool inserted = list_.insert(lastRow() + 1, std::move(track), from_, result_.problems);
    result_.added += inserted;
    return inserted;
}

/// False when the disc is full.
bool TrackAdder::insert(std::vector<Track> tracks, Problems problems, double share) {
    std::ranges::move(problems, std::back_inserter(result_.problems));
    for (Track& track : tracks) {
        const bool isFull =
            !insert(std::move(track)) && result_.problems.back().code == task_error::tooManyTracks;
        if (isFull) return false;
        percent_ += share;
    }
    return true;
}

ProgressScreenFlagType TrackAdder::stopRule() const {
    return from_ == TrackList::From::user ? PSFT_FillsProject : PSFT_ComesBack;
}

bool TrackAdder::showProgress() {
    if (Clock::now() - begun_ < kTimeWithoutProgress) return true;
    showsProgress_ = true;
    host_.panes().setStopRule(stopRule());
    const std::u16string place = place_->path();
    host_.panes().showProgress(
        {host_.skinText(u"audioTask.progress.adding.estr"), place.empty() ? u"" : shownPath(place)},
        static_cast<LONG>(percent_));
    return !host_.panes().isAborted();
}

void TrackAdder::finish(const BackgroundWork::Outcome& outcome) {
    // A Cancel may come with the last row, or in place of the last answer.
    const bool isStopped = showsProgress_ && host_.panes().isAborted();
    showsProgress_ ? host_.panes().hide() : void(host_.panes().progress().put_Flags(PSFT_Default));
    bool isWhole = false;
    const HRESULT failure = resultOf([&] { isWhole = outcome.completed() && !isStopped; });
    if (FAILED(failure)) result_.problems.push_back({{}, failure});
    // Nobody could see which part of them is there, nor that a folder lacks some of its files.
    for (; !isWhole && result_.added > 0; --result_.added) list_.erase(lastRow());
    result_.cancelled = !isWhole;
    result_.isGivenUp = !isWhole && SUCCEEDED(failure);
    // The owner may end this object.
    const Done done = done_;
    done(std::move(result_));
}

}  // namespace tovan::brantor
