#pragma once

#include <cstdint>
#include <optional>
#include <set>
#include <string>
#include <string_view>

#include "platform/base/time.h"

namespace tovan::brantor {

/// What a song is, whatever its file is called: a sample from the middle of its sound. Each copy
/// has the same, and so has a file with other tags, another cover or another end. So has another
/// version of the song, from which somebody has cut a cough: which one is meant, a sample does not
/// tell.
struct SongMark {
    /// Of its whole file.
    std::uint64_t bytes = 0;
    std::uint64_t sampleEnd = 0;
    /// Its hash; 0 where nobody has looked at the song yet.
    std::uint64_t sample = 0;
    /// The very file, under any name: a hash of its inode and its birth. A copy has another one. 0
    /// on a disk that keeps none, and for a file with several names.
    std::uint64_t file = 0;
    /// When it was written last, which file managers keep in a copy; 0 where no project has told
    /// it.
    FILETIME lastWrite = 0;
    /// The very folder that it was in. With its name, that is the place of a song or a folder,
    /// wherever that goes, and whatever has the same path: most sticks have one name. 0 where
    /// nothing tells it.
    std::uint64_t folder = 0;
    /// The very file is elsewhere, so whatever has its name by now is another one.
    bool isElsewhere = false;
    /// What has its path is the song of another row: that has come there since, or both are from
    /// sticks of one name.
    bool isAway = false;
    /// What projects of earlier versions have for `folder`, if that is another number.
    std::uint64_t formerFolder = 0;

    explicit operator bool() const { return sample != 0; }
    /// One of a folder has no bytes. Its hash is that of its inode and its birth, which it keeps
    /// under any name, or else of its disk and its path there.
    bool isOfFolder() const { return sample != 0 && bytes == 0; }
    friend auto operator<=>(const SongMark&, const SongMark&) = default;
};

/// By what a folder is known, wherever it goes.
struct FolderNumber {
    std::uint64_t value = 0;
    /// As earlier versions have known a disk's own folder: by what it may have in common with that
    /// of another one, if both were formatted at once.
    std::uint64_t former = 0;

    explicit operator bool() const { return value != 0; }
    bool is(std::uint64_t known) const { return known != 0 && (known == value || known == former); }
};

// All of this looks at the disk.

/// Empty when the file cannot be read.
SongMark markOf(std::u16string_view path);
/// 0 on a disk whose folders have nothing that lasts.
FolderNumber numberOfFolder(std::u16string_view path);
/// Empty there. If that is the `known` folder, it stays so, by whatever number.
SongMark markOfFolder(std::u16string_view path, const SongMark& known = {});
/// Whether `other` is of the very file, or of a copy beyond doubt: that has its size and its time.
bool isSameFile(const SongMark& mark, const SongMark& other);
/// Whether this is the file as it was, or such a copy of it.
bool isFileOf(const SongMark& mark, std::u16string_view path);
/// The same where programs give a copy the time at which it was made. None is older then.
bool isCopyOf(const SongMark& mark, std::u16string_view path);
/// Whether both have the same size and the same sample, whatever their times, which other tags
/// change. That is enough only where its place already tells that the other one is meant.
bool isAlike(const SongMark& mark, const SongMark& other);
/// The same of a file.
bool isFileLike(const SongMark& mark, std::u16string_view path);
/// Whether it has the song, whatever tags that has got elsewhere. It reads next to nothing, so it
/// may miss one that an editor has written anew, which stillHas() finds.
bool hasSoundOf(const SongMark& mark, std::u16string_view path);
/// What tells the very file, as a mark has it. Only on disks with tellsFiles().
std::uint64_t identityOfFile(const std::string& hostPath);
/// FAT numbers its files and folders anew each time that it is mounted.
bool tellsFiles(const std::string& hostPath);
/// Whether a project has to be saved for what is known of its song now: it would else look for a
/// file or a folder that is no more.
bool isOutdated(const SongMark& saved, const SongMark& now);
/// Whether this is the very file, whatever it holds by now.
bool isVeryFile(const SongMark& mark, std::u16string_view path);
/// The same of a folder.
bool isVeryFolder(const SongMark& mark, std::u16string_view path);
/// Whether this is in the very folder in which the song was.
bool isInVeryFolder(const SongMark& mark, std::u16string_view path);
/// Whether this is another file, and in another one for certain: on another stick of the same name,
/// or in a copy that was put in the place of the folder.
bool isInOtherFolder(const SongMark& mark, std::u16string_view path);
/// Whether the file has the song still, whose mark then follows what else has changed in it. One
/// that was made anew while the very file lies beside it may be another version. Nothing when it
/// cannot be read.
std::optional<bool> stillHas(std::u16string_view path, SongMark& mark);
/// Whether it has the sound of that song, even as another version of it.
bool holdsSong(std::u16string_view path, SongMark mark);
/// Songs by the samples of their marks.
using Samples = std::set<std::uint64_t>;
/// The same of many songs, for which the file is read once: those that it has.
Samples songsIn(std::u16string_view path, const Samples& songs);

}  // namespace tovan::brantor
