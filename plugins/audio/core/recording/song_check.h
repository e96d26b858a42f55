#pragma once

#include "platform/system/disk_look.h"
#include "plugins/audio/core/recording/left_out_songs.h"
#include "plugins/audio/core/recording/work_watch.h"
#include "plugins/audio/core/tracks/compilation.h"

namespace tovan::brantor {

/// What was found out about a file or folder. It holds as long as that has this stamp.
struct SongFinding {
    FileStamp stamp{};
    /// Else only the stamp is known.
    bool wasRead = false;
    SongState state = SongState::there;
    bool isDamaged = false;
};
/// By path: about all that goes on a disc.
using SongFindings = std::map<std::u16string, SongFinding>;

/// Whether any of that holds no longer. Looks at the disks.
bool areOutdated(const SongFindings& findings);

/// Looks, in the background, after the files of a disc. What the engine decodes, it checks by
/// itself, so of that only the stamps are noted. The files of a data disc it records without
/// looking into them. So first the disc gets what was put into its folders after they had been
/// added. Then each file is read to its end, whatever it is: a single bad sector would end the
/// recording, and spoil the disc. When there are songs that nothing can play, the user decides
/// whether to record them all the same: they are empty or truncated, or hold no sound. What no
/// codec here knows, and what is protected, another player may still play.
class SongCheck {
  public:
    using Unreadable = std::map<std::u16string, SongState>;
    using GoesOn = std::function<bool(int percent, std::u16string_view awaited)>;

    /// `findings` are those of the last check for the same recording: only what has changed since
    /// is read again. What cannot be read is in `unreadable` at the end. `goesOn` hears how many
    /// percent are done and which file keeps it waiting, and can end it. `done` hears whether to
    /// record: a failure says why not.
    SongCheck(const plugin::TaskHost& host, Compilation& disc, const std::vector<Track>& tracks,
              LeftOutSongs& leftOut, SongFindings& findings, Unreadable& unreadable, GoesOn goesOn,
              std::function<void(HRESULT)> done);

  private:
    /// It may outlast the object, so that only its callbacks use the members.
    void look(BackgroundWork::Owner& owner, const std::vector<Track>& tracks,
              const SongFindings& known, const DiskLooks& looks);
    void take(const std::vector<Track::Content>& files, const SongFindings& found);
    /// Adds to the disc what it lacks of the folder, which are its contents. The user hears of all
    /// that cannot be, with the problems that are known by now, and is asked about what they have
    /// not been told before.
    void complete(const Track& folder, Problems problems);
    void finish(const BackgroundWork::Outcome& outcome);

    const plugin::TaskHost& host_;
    Compilation& disc_;
    const std::vector<Track>& tracks_;
    LeftOutSongs& leftOut_;
    SongFindings& findings_;
    Unreadable& unreadable_;
    const GoesOn goesOn_;
    const std::function<void(HRESULT)> done_;
    int percent_ = 0;
    std::vector<std::u16string> damaged_;
    const DiskLooks looks_;
    BackgroundWork work_;
    WorkWatch watch_{work_, [this] { return goesOn_(percent_, looks_.slowest()); }};
};

}  // namespace tovan::brantor
