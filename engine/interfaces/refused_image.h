#pragma once

#include <string>

#include "platform/com/com_ptr.h"

namespace tovan {

/// Why a file of a disc image cannot be used.
enum class FileTrouble {
    none,
    missing,
    /// This user may not read it.
    forbidden,
    /// Its disk does not give all of it.
    unreadable,
    /// It ends too early, as while it is downloaded.
    incomplete,
    /// Nothing here knows its content.
    unknownKind,
    damaged,
    /// Somebody has written to it since.
    changed,
};

/// The file for whose sake an image cannot be used: its own, or one that it needs.
struct UnusableFile {
    std::u16string path;
    FileTrouble why = FileTrouble::none;
};

/// What a task of either engine knows of an image that it could not read or record.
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
