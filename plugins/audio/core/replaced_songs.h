#pragma once

#include "plugins/audio/core/adding/track_adding.h"

namespace tovan::brantor {

/// Songs whose files have other sound by now than when they were added. A disc could have them all
/// the same, but only their user knows whether that is meant: somebody has edited the song, or
/// another one has its name. So they are asked about, and never called unusable.
class ReplacedSongs {
  public:
    using Songs = std::vector<std::u16string>;

    /// `changed` hears when files have been chosen anew, which a project keeps.
    ReplacedSongs(const plugin::TaskHost& host, TrackList& list, TrackAdding& adding,
                  std::function<void()> changed)
        : host_(host), list_(list), adding_(adding), changed_(std::move(changed)) {}

    /// Takes them as they are now, in all rows. The titles stay.
    void use(const Songs& songs);
    /// For a project that was opened. Returns at once.
    void offer();
    /// Before a recording, with a look at all files. `record` hears which songs the disc does
    /// without; it is not called when the user would rather not record.
    void settle(std::function<void(const Songs& leftOut)> record);

  private:
    /// The same for whole folders: a disc has the one that is where its user has chosen it, but
    /// that may be another one by now.
    bool mayTakeOtherFolders();
    void choose(const Songs& songs);
    /// For the next question. Its user may put it off and open another project, which it is not
    /// about.
    void askWhile(const std::function<bool()>& isTrue) const;
    /// IDYES to use them, and with the last button, which is that of Enter, all stays as it is.
    int ask(const Songs& songs, LONG buttons, const std::u16string& second) const;

    const plugin::TaskHost& host_;
    TrackList& list_;
    TrackAdding& adding_;
    const std::function<void()> changed_;
};

}  // namespace tovan::brantor
