#pragma once

#include <map>
#include <set>
#include <vector>

#include "launcher/finder/music/music_info.h"
#include "launcher/finder/music/save_order.h"

namespace tovan::launcher {

struct Playlist {
    MusicPtr file;
    /// In its order, also what is missing: its disk may come back.
    std::vector<MusicPtr> items;
};

/// What keeps the place of a playlist's song that is not there.
MusicPtr missingSong(std::u16string_view path);

/// All the music that is known, by path. It belongs to the user-interface thread: workers get a
/// snapshot() and hand back what they find.
class MusicCache {
  public:
    /// The keys lie in the values.
    using Files = std::map<std::u16string_view, MusicPtr>;
    using Playlists = std::map<std::u16string, Playlist>;

    /// The one of all lists; it ends with the last of them.
    static std::shared_ptr<MusicCache> shared();

    /// Each takes the place of what was known under that path.
    void AddKnownFile(MusicPtr file);
    void AddPlaylist(Playlist playlist);
    void remove(std::u16string_view path);
    /// Also takes them for missing in the playlists that name them.
    void forgetSongs(const std::set<std::u16string>& paths);

    /// Null for what is not known.
    MusicPtr find(std::u16string_view path) const;
    const Playlist* findPlaylist(std::u16string_view path) const;
    bool empty() const { return files_.empty(); }
    /// Those of playlists too.
    const Files& files() const { return files_; }
    /// By their paths in lower case first.
    const Playlists& playlists() const { return playlists_; }
    /// In the order of files().
    std::vector<MusicPtr> snapshot() const;
    /// Another one after every change of what is saved.
    std::uint64_t revision() const { return revision_; }
    /// For the threads that write snapshots.
    SaveOrder& saveOrder() { return saveOrder_; }

  private:
    Files files_;
    Playlists playlists_;
    /// Who has read a playlist meanwhile may still take them for there.
    std::set<MusicPtr> forgotten_;
    std::uint64_t revision_ = 0;
    SaveOrder saveOrder_;
};

}  // namespace tovan::launcher
