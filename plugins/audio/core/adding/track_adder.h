#pragma once

#include <chrono>

#include "plugins/audio/core/recording/work_watch.h"
#include "plugins/audio/core/tracks/track_list.h"
#include "plugins/framework/looked_at.h"

namespace tovan::brantor {

/// Brings files into the list. Folders are searched and tags are read in the background; when that
/// takes a while, the progress pane shows it and lets the user stop.
class TrackAdder {
  public:
    /// Runs in the background.
    using Source = std::function<Gathered(BackgroundWork::Owner&)>;
    struct Result {
        int added = 0;
        /// By the user or by a failure, which is among the problems.
        bool cancelled = false;
        /// By the user.
        bool isGivenUp = false;
        Problems problems;
        std::vector<std::u16string> cdTracks;
    };
    using Done = std::function<void(Result)>;

    /// Rows go to `position`; to the end for one that the list doesn't have. After a Cancel there
    /// are none.
    TrackAdder(const plugin::TaskHost& host, TrackList& list, bool readsTags, TrackList::From from,
               Source source, int position, Done done);

  private:
    using Clock = std::chrono::steady_clock;

    // These may outlast the object, so that only their callbacks use its members.
    void work(BackgroundWork::Owner& owner, Gathered found, bool readsTags);
    /// `share`: the percent of the whole work that one row is.
    void addFolder(BackgroundWork::Owner& owner, Track folder, double share);
    bool insert(std::vector<Track> tracks, Problems problems, double share);
    bool insert(Track track);
    int lastRow() const { return position_ + result_.added - 1; }
    ProgressScreenFlagType stopRule() const;
    /// Once the work takes long. False when the user has cancelled it.
    bool showProgress();
    void finish(const BackgroundWork::Outcome& outcome);

    const plugin::TaskHost& host_;
    TrackList& list_;
    const TrackList::From from_;
    const int position_;
    const Done done_;
    const Clock::time_point begun_ = Clock::now();
    bool showsProgress_ = false;
    double percent_ = 0;
    /// What the work looks at. Its disk may sleep.
    const std::shared_ptr<plugin::LookedAt> place_ = std::make_shared<plugin::LookedAt>();
    Result result_;
    BackgroundWork work_;
    WorkWatch watch_{work_, [this] { return showProgress(); }};
};

}  // namespace tovan::brantor
