#pragma once

#include <map>
#include <ranges>
#include <span>

#include "plugins/audio/core/tracks/track.h"

/// A list goes on without what lies on disks that keep silent: nothing new is known of it, and it
/// has the rest of the list wait for nobody. All of this asks the disks (silent_disks.h), so it is
/// for the background.
namespace tovan::brantor {

/// Which of these files and folders lie there.
class SilentSongs {
  public:
    explicit SilentSongs(const std::vector<std::u16string>& paths);
    /// Of these rows, and of what is in them.
    template <std::ranges::input_range Rows>
    requires std::same_as<std::ranges::range_value_t<Rows>, Track>
    explicit SilentSongs(Rows&& rows) : SilentSongs(pathsOf(rows)) {}

    bool empty() const { return disks_.empty(); }
    /// The mount point of its disk; empty for one that answers.
    std::u16string diskOf(const std::u16string& path) const;
    bool has(const std::u16string& path) const { return disks_.contains(path); }
    /// Whether nobody can tell where the row is by now.
    bool hasPlaceOf(const Track& row) const;

    /// The row, or what is in it, is `gone` as long as its disk keeps silent. False when nothing
    /// else is known by that.
    bool note(Track& row) const;

    /// Waits until the disks are awake, as somebody does who wants all of it. One that is out of
    /// reach is given up after a while.
    void awaitDisks() const;

  private:
    static void addPaths(const Track& row, std::vector<std::u16string>& paths);
    static std::vector<std::u16string> pathsOf(auto&& rows) {
        std::vector<std::u16string> paths;
        for (const Track& row : rows) addPaths(row, paths);
        return paths;
    }

    std::map<std::u16string, std::u16string> disks_;
};

/// What a search for the music of a list may look at. All else comes back, as it was, when that
/// ends.
class AnsweringRows {
  public:
    explicit AnsweringRows(std::span<Track> all);
    AnsweringRows(const AnsweringRows&) = delete;
    ~AnsweringRows();

    std::span<Track> rows() { return rows_; }
    /// Of a row, in the whole list.
    std::size_t numberOf(std::size_t row) const { return numbers_[row]; }

  private:
    const std::span<Track> all_;
    std::vector<Track> rows_;
    std::vector<std::size_t> numbers_;
    /// From folders that answer themselves.
    std::map<std::size_t, std::vector<Track::Content>> silent_;
};

/// For somebody who wants all that `look` can find: calls it once more when the disks are awake
/// that were asleep by its `problems`.
template <class Look>
auto lookOnceAwake(Look look) {
    auto found = look();
    std::vector<std::u16string> silent;
    for (const Problem& each : found.problems) {
        if (!each.silentDisk.empty()) silent.push_back(each.path);
    }
    if (silent.empty()) return found;
    SilentSongs(silent).awaitDisks();
    return look();
}

}  // namespace tovan::brantor
