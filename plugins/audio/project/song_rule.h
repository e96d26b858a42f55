#pragma once

/// Whether the song of a row is a file elsewhere by now. This alone decides it, whether a project
/// is opened, looked at again or recorded. It looks at no disk.
namespace tovan::brantor {

/// What the disks have of a song, and a file elsewhere that sounds the same.
struct SongFacts {
    /// There is a file at the song's own path, whatever that holds by now.
    bool isThere = false;
    /// The one elsewhere is the very file that was added, not a copy.
    bool isItself = false;
    /// Somebody has kept that as it was before they edited the song.
    bool isOldVersion = false;
};

/// The file at a song's own path is that song, changed or not, and only its user knows whether the
/// change is meant. It is another one only if the very file lies elsewhere, since that was moved
/// and its name taken. A copy is as good only where nothing is at the path any more.
constexpr bool hasMoved(const SongFacts& song) {
    return !song.isThere || (song.isItself && !song.isOldVersion);
}

}  // namespace tovan::brantor
