#pragma once

#include <string>

#include "platform/com/com_ptr.h"

namespace tovan {

/// Why a file that is read, such as one of a disc image, or a folder for new files cannot be used.
enum class FileTrouble {
    none,
    /// It was unplugged, and the file with it.
    diskGone,
    missing,
    /// This user may not read it.
    forbidden,
    /// Its disk does not give all of it.
    unreadable,
    /// It ends too early, as while it is downloaded.
    incomplete,
    /// Shorter than the cue sheet says that names it, though nothing seems to be missing.
    unlikeSheet,
    /// Nothing here knows its content, whatever its name says: it may be damaged.
    unknownKind,
    /// Intact, as far as anybody can tell, but of a kind that cannot be used.
    unsupported,
    damaged,
    /// Somebody has written to it since.
    changed,

    /// With its disk, maybe. It was there when the run began.
    folderGone,
    folderForbidden,
    /// Its disk has failed to take a file.
    folderFailed,
};

constexpr bool isOfFolder(FileTrouble why) {
    return why >= FileTrouble::folderGone;
}

/// What a run has failed for: a file of an image, one that the image needs, or the folder for what
/// the run makes.
struct UnusableFile {
    std::u16string path;
    FileTrouble why = FileTrouble::none;
};

/// What a task of either engine knows of a file or folder that it could not use.
struct IRefusedImageQv : IUnknown {
    /// Of the last run, or of the image that was looked at since; without a path when no file is to
    /// blame. No disk is asked once more.
    virtual HRESULT GetUnusableFile(UnusableFile* file) = 0;
};
template <>
inline constexpr GUID idOf<IRefusedImageQv> = "{F25179BA-C986-41D0-BD15-513CA38500B0}"_guid;

inline UnusableFile unusableFileOf(IUnknown* task) {
    UnusableFile file;
    if (const auto known = ComPtr(task).query<IRefusedImageQv>()) known->GetUnusableFile(&file);
    return file;
}

}  // namespace tovan
