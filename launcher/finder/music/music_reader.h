#pragma once

#include <map>
#include <set>
#include <span>
#include <utility>

#include "launcher/finder/music/music_cache.h"
#include "launcher/finder/music/snd_find_listener.h"
#include "platform/window/background_work.h"

namespace tovan::launcher {

/// How files come into the cache: it reads them, several at a time, and leaves all that touches
/// the cache or the listener to the user-interface thread.
class MusicReader {
  public:
    /// So many files are best given at once.
    static constexpr std::size_t kBatch = 512;

    /// `known` is the cache's snapshot. Without a `work` the reader runs on that thread itself.
    MusicReader(MusicCache& cache, SndFindListener& listener, FileJudge judge,
                std::span<const MusicPtr> known, BackgroundWork::Owner* work = nullptr);

    /// Adds the music and the playlists among these files, and returns how many that are. Music
    /// that is known is not read again.
    int add(std::span<const std::u16string> paths);
    /// The same for music that may have changed.
    void readAgain(std::span<const std::u16string> paths);
    /// Enters what was read earlier: as it is while its file is the same, else read anew. What has
    /// gone leaves the cache.
    void confirm(std::span<const MusicPtr> files);
    /// The same for a playlist, which keeps its items until it is opened.
    void confirm(const Playlist& playlist);
    /// Enters what was read earlier, unless the cache knows better, and asks no disk.
    void restore(std::vector<MusicPtr> files);
    /// With the songs that are known by now. False when its file is not.
    bool restore(const Playlist& playlist);

    /// Which of these lie on disks that keep silent. Nobody waits for them: they are postponed.
    std::set<std::u16string> postponeSilent(const std::vector<std::u16string>& paths) {
        return postponeSilent(paths, {});
    }
    /// What is to be read when a disk answers.
    struct Postponed {
        /// A file there, for which the disk keeps whoever looks waiting.
        std::u16string awaited;
        /// Songs, and playlists that name some: add() takes them.
        std::set<std::u16string> files;
    };
    /// By the mount points of the disks.
    using PostponedFiles = std::map<std::u16string, Postponed>;
    PostponedFiles takePostponed() { return std::exchange(postponed_, {}); }

    void report(const FindProgress& progress);
    bool cancelled() const { return work_ && work_->cancelled(); }

  private:
    /// The same for files that keep nobody waiting.
    void confirmAnswering(std::span<const MusicPtr> files);
    /// Null for what is no music.
    std::vector<MusicPtr> read(std::span<const std::u16string> paths);
    bool accept(CMusicInfo& file) const;
    bool readPlaylistFile(const std::u16string& path);
    /// With those of the items that are music or missing. What is silent stays as it was known.
    Playlist readItems(CMusicInfo file, std::vector<MusicPtr> items);
    /// The same for songs of a playlist, which is to be read again.
    std::set<std::u16string> postponeSilent(const std::vector<std::u16string>& paths,
                                            const std::u16string& playlist);
    void enter(std::vector<MusicPtr> files);
    void drop(const std::u16string& path);
    void tell(BackgroundWork::Callback news);

    MusicCache& cache_;
    SndFindListener& listener_;
    const FileJudge judge_;
    BackgroundWork::Owner* const work_;
    /// What the cache has, or will have when the news has arrived.
    MusicCache known_;
    PostponedFiles postponed_;
};

}  // namespace tovan::launcher
