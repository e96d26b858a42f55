#pragma once

#include "engine/interfaces/member_groups.h"

namespace tovan {

/// A file or folder that shall be on a disc.
template <class Engine>
struct FileInfoMembers : IDispatch {
    virtual HRESULT get_Name(BSTR* name) = 0;
    /// On the computer; empty for a folder that was made for the disc, and for what an earlier
    /// session recorded.
    virtual HRESULT get_SourcePath(BSTR* path) = 0;
    /// On the disc: "\Music\a.flac".
    virtual HRESULT get_MediaPath(BSTR* path) = 0;
    virtual HRESULT get_FileSizeHi(LONG* size) = 0;
    virtual HRESULT get_FileSizeLo(LONG* size) = 0;
    /// Rounded up.
    virtual HRESULT get_FileSizeKB(LONG* kilobytes) = 0;
    /// A FILETIME, UTC.
    virtual HRESULT get_WriteTimeHi(LONG* time) = 0;
    virtual HRESULT get_WriteTimeLo(LONG* time) = 0;
    virtual HRESULT get_Attributes(FileAttributeType* attributes) = 0;

    static constexpr auto table() {
        return members(Engine::library, property<&FileInfoMembers::get_Name>(1, u"Name"),
                       property<&FileInfoMembers::get_SourcePath>(2, u"SourcePath"),
                       property<&FileInfoMembers::get_MediaPath>(3, u"MediaPath"),
                       property<&FileInfoMembers::get_FileSizeHi>(4, u"FileSizeHi"),
                       property<&FileInfoMembers::get_FileSizeLo>(5, u"FileSizeLo"),
                       property<&FileInfoMembers::get_FileSizeKB>(6, u"FileSizeKB"),
                       property<&FileInfoMembers::get_WriteTimeHi>(7, u"WriteTimeHi"),
                       property<&FileInfoMembers::get_WriteTimeLo>(8, u"WriteTimeLo"),
                       property<&FileInfoMembers::get_Attributes>(9, u"Attributes"));
    }
};

/// What shall be on a disc, as a tree of files and folders. Paths begin with a backslash.
template <class Engine>
struct FileContainerMembers : IDispatch {
    using File = typename Engine::IFileInfoQv;

    virtual HRESULT AddFile(std::u16string_view source, std::u16string_view mediaPath) = 0;
    /// Files, and folders with all that they hold. For each name that exists OnReplace asks.
    virtual HRESULT AddFiles(std::u16string_view mediaFolder, const SAFEARRAY& sources) = 0;
    /// Makes a folder. The attributes are those of a file system, the time is a FILETIME, UTC.
    virtual HRESULT AddFolder(std::u16string_view mediaPath, LONG attributes, LONG timeLo,
                              LONG timeHi) = 0;
    virtual HRESULT RenameFile(std::u16string_view mediaPath, std::u16string_view newName) = 0;
    /// A folder goes with all that it holds.
    virtual HRESULT RemoveFile(std::u16string_view mediaPath) = 0;
    virtual HRESULT RemoveAllFiles() = 0;
    /// Fails with the handle -1 when the folder is unknown or empty.
    virtual HRESULT FindFirstFile(std::u16string_view mediaFolder, ComPtr<File>* file,
                                  LONG* handle) = 0;
    virtual HRESULT FindNextFile(LONG handle, ComPtr<File>* file) = 0;
    virtual HRESULT FindClose(LONG handle) = 0;
    virtual HRESULT GetFileInfo(std::u16string_view mediaPath, ComPtr<File>* file) = 0;
    /// Without the root; the size is at least 1 when there is a file.
    virtual HRESULT GetCounts(LONG* files, LONG* folders, LONG* kilobytes) = 0;

    static constexpr auto table() {
        return members(Engine::library, method<&FileContainerMembers::AddFile>(1, u"AddFile"),
                       method<&FileContainerMembers::AddFiles>(2, u"AddFiles"),
                       method<&FileContainerMembers::AddFolder>(3, u"AddFolder"),
                       method<&FileContainerMembers::RenameFile>(4, u"RenameFile"),
                       method<&FileContainerMembers::RemoveFile>(5, u"RemoveFile"),
                       method<&FileContainerMembers::RemoveAllFiles>(6, u"RemoveAllFiles"),
                       method<&FileContainerMembers::FindFirstFile>(7, u"FindFirstFile"),
                       method<&FileContainerMembers::FindNextFile>(8, u"FindNextFile"),
                       method<&FileContainerMembers::FindClose>(9, u"FindClose"),
                       method<&FileContainerMembers::GetFileInfo>(10, u"GetFileInfo"),
                       method<&FileContainerMembers::GetCounts>(11, u"GetCounts"));
    }
};

template <class Engine>
struct FileContainerEvents : EventInterface<FileContainerEvents<Engine>> {
    template <class... Types>
    using Event = tovan::Event<FileContainerEvents, Types...>;

    /// A name exists: the file that has it, the one that wants it, whether more may follow, and a
    /// place for the ReplaceResultType.
    static constexpr Event<typename Engine::IFileInfoQv*, std::u16string_view, VARIANT_BOOL, LONG*>
        OnReplace{1};
};

}  // namespace tovan
