#pragma once

#include <cstdint>
#include <string>
#include <utility>

namespace tovan::recorder {

/// What the library's calls answer. Failures are negative; `done` is the one success of calls that
/// have nothing else to tell.
enum class Result : int {
    done = 1001,
    /// A job is still at work.
    running = 2,
    /// The answer is being worked out: ask again.
    later = 1008,
    /// Ended because its user wanted it to.
    cancelled = 81,

    invalid = -5,
    /// Somebody else is using the unit, or this job is still at work.
    busy = -9,
    /// The disc is mounted, and the system does not let go of it.
    mounted = -10,
    /// This user may not write to the unit's device file.
    noPermission = -11,
    notReady = -13,
    /// No tracks, no files: there is nothing to record.
    nothingToWrite = -14,
    noImage = -15,
    /// Damaged, or no image at all, whatever its name says.
    damagedImage = -17,
    /// Larger than what is left of the disc.
    doesNotFit = -19,
    /// Neither the unit nor its disc can do this.
    notPossible = -20,
    /// The disk that should take a file is full.
    diskFull = -22,
    /// The unit could not write.
    writeFailed = -25,
    /// What should be written could not be read.
    readFailed = -26,
    /// The disc does not hold what was written.
    different = -27,
    /// A file could not be written.
    fileFailed = -28,
    /// The disc left the unit while it was in use.
    discGone = -34,
    notBlank = -35,
    notFound = -40,
    exists = -41,
    nameTooLong = -42,
    nameInvalid = -43,
    /// The files of an earlier session could not be read.
    importFailed = -1017,

    /// An image or a song was written to while it was read: a copy would be a mixture.
    imageChanged = -1020,
    /// A file of an image ends too early, as while it is downloaded.
    imageCut = -1021,
    /// A cue sheet has marks behind the end of a song of which nothing seems to be missing.
    sheetMismatch = -1028,
    /// This user may not read a file, such as one of an image.
    fileForbidden = -1022,
    /// Neither its name nor its content is that of an image which can be read.
    unsupportedImage = -1026,

    // Why a folder takes no file. It was there when the job began.
    folderGone = -1023,
    folderForbidden = -1024,
    folderFailed = -1025,

    /// A file could not be read, since its disk was unplugged.
    diskGone = -1027,

    // Files that should become tracks.
    fileMissing = -2002,
    fileProtected = -2010,
    fileNotAudio = -2011,
    /// Its disk has given all of it, but not as it was once written. Also one of an image.
    fileDamaged = -2012,
};

/// Whether an image is gone, be it with its disk.
constexpr bool isImageGone(Result result) {
    return result == Result::noImage || result == Result::diskGone;
}

/// In a few words, for logs.
inline const char* describe(Result result) {
    using enum Result;
    static constexpr std::pair<Result, const char*> kWords[] = {
        {cancelled, "cancelled"},
        {invalid, "there is no such unit, job or list"},
        {busy, "the unit or the job is in use"},
        {mounted, "the disc is mounted"},
        {noPermission, "no permission for the unit's device file"},
        {notReady, "the unit is not ready"},
        {nothingToWrite, "there is nothing to record"},
        {noImage, "the image is not there"},
        {damagedImage, "the image is damaged"},
        {unsupportedImage, "the image is of an unknown kind"},
        {doesNotFit, "it does not fit on the disc"},
        {notPossible, "the unit or the disc cannot do this"},
        {diskFull, "the disk is full"},
        {writeFailed, "the unit could not write"},
        {readFailed, "reading failed"},
        {different, "the disc does not hold what was written"},
        {fileFailed, "a file could not be written"},
        {discGone, "the disc was taken out or changed"},
        {notBlank, "the disc is not blank"},
        {notFound, "not found"},
        {importFailed, "the earlier sessions could not be read"},
        {imageChanged, "the image was changed meanwhile"},
        {imageCut, "the image is cut off"},
        {sheetMismatch, "the cue sheet does not fit the file"},
        {fileForbidden, "no permission to read the file"},
        {diskGone, "the disk of the file is gone"},
        {folderGone, "the folder for the new file is gone"},
        {folderForbidden, "no permission to write to the folder"},
        {folderFailed, "no file can be written to the folder"},
        {exists, "it exists already"},
        {nameTooLong, "a name is too long"},
        {nameInvalid, "a name is not allowed"},
        {fileMissing, "a file is missing"},
        {fileProtected, "an audio file is protected"},
        {fileNotAudio, "a file holds no sound"},
        {fileDamaged, "a file is damaged"},
    };
    for (const auto& [known, words] : kWords) {
        if (known == result) return words;
    }
    return "";
}

/// Calls that start or stop the library as a whole succeed below 0x10000.
enum class ToolkitResult : int { done = 0, notStarted = 0x20001, failed = 0x20002 };

/// What a unit said when a command failed; zeros when it was not the unit.
struct Sense {
    std::uint8_t command = 0;
    std::uint8_t key = 0;
    std::uint8_t asc = 0;
    std::uint8_t ascq = 0;

    friend bool operator==(const Sense&, const Sense&) = default;
};

}  // namespace tovan::recorder
