#pragma once

#include "engine/interfaces/member_groups.h"

/// Tasks that record files.
namespace tovan {

/// Records files on one disc or a set, or copies them to a folder. Sizes are in kilobytes.
template <class Engine>
struct DataDiscMembers : IDispatch {
    virtual HRESULT AddFilesAndStart(StartDiscTaskType what, const SAFEARRAY& files) = 0;
    virtual HRESULT put_VolumeLabel(std::u16string_view label) = 0;
    virtual HRESULT put_Publisher(std::u16string_view publisher) = 0;
    virtual HRESULT put_DataPreparer(std::u16string_view preparer) = 0;
    virtual HRESULT put_ApplicationID(std::u16string_view application) = 0;
    /// Every file gets the time of recording instead of its own.
    virtual HRESULT put_UseMasteringDate(VARIANT_BOOL use) = 0;
    /// A page that lists the files, recorded with them; none for an empty name.
    virtual HRESULT put_ReportFileName(std::u16string_view name) = 0;
    virtual HRESULT put_ReportDiscTitle(std::u16string_view title) = 0;
    /// Whether files that do not fit on one disc go to several.
    virtual HRESULT put_EnableSpreading(VARIANT_BOOL enable) = 0;
    virtual HRESULT put_FileSystemCD(FileSystemTypeQv systems) = 0;
    virtual HRESULT put_FileSystemDVD(FileSystemTypeQv systems) = 0;
    virtual HRESULT get_RecordModeCD(RecordModeType* mode) = 0;
    virtual HRESULT put_RecordModeCD(RecordModeType mode) = 0;
    virtual HRESULT get_RecordModeDVD(RecordModeType* mode) = 0;
    virtual HRESULT put_RecordModeDVD(RecordModeType mode) = 0;
    virtual HRESULT put_BootablePath(std::u16string_view path) = 0;
    virtual HRESULT put_BootableType(BootImageType type) = 0;
    virtual HRESULT put_EnableVideoTS(VARIANT_BOOL enable) = 0;
    virtual HRESULT get_FileContainer(ComPtr<typename Engine::IFileContainerQv>* files) = 0;
    /// Takes up what the disc in the drive holds, to add to it.
    virtual HRESULT LoadDisc() = 0;
    virtual HRESULT UnloadDisc() = 0;
    virtual HRESULT get_DiscLoaded(VARIANT_BOOL* loaded) = 0;
    virtual HRESULT get_TaskKBSize(LONG* size) = 0;
    /// How many discs of a size are needed.
    virtual HRESULT EstimateDiscCount(LONG mediaSize, LONG* count) = 0;
    virtual HRESULT ClearScanCategories() = 0;
    virtual HRESULT AddScanCategory(std::u16string_view name, const SAFEARRAY& extensions,
                                    const SAFEARRAY& includePaths,
                                    const SAFEARRAY& excludePaths) = 0;
    /// Finds the files of all categories in these folders that were written since a local time.
    /// Returns after OnScanEnd.
    virtual HRESULT Scan(ScanFlagType flags, const SAFEARRAY& paths, LONG timeLo, LONG timeHi) = 0;
    /// Decides which file goes to which disc of a set.
    virtual HRESULT SetupCatalog(LONG* mediaSize, LONG* discCount) = 0;
    virtual HRESULT UnsetupCatalog() = 0;
    virtual HRESULT unused28() = 0;
    /// A disc of the set, from 0.
    virtual HRESULT RecordDisc(StartDiscTaskType what, LONG disc) = 0;
    virtual HRESULT SaveToPath(std::u16string_view folder) = 0;

    static constexpr auto table() {
        return members(
            Engine::library, method<&DataDiscMembers::AddFilesAndStart>(1, u"AddFilesAndStart"),
            property<nullptr, &DataDiscMembers::put_VolumeLabel>(2, u"VolumeLabel"),
            property<nullptr, &DataDiscMembers::put_Publisher>(3, u"Publisher"),
            property<nullptr, &DataDiscMembers::put_DataPreparer>(4, u"DataPreparer"),
            property<nullptr, &DataDiscMembers::put_ApplicationID>(5, u"ApplicationID"),
            property<nullptr, &DataDiscMembers::put_UseMasteringDate>(6, u"UseMasteringDate"),
            property<nullptr, &DataDiscMembers::put_ReportFileName>(7, u"ReportFileName"),
            property<nullptr, &DataDiscMembers::put_ReportDiscTitle>(8, u"ReportDiscTitle"),
            property<nullptr, &DataDiscMembers::put_EnableSpreading>(9, u"EnableSpreading"),
            property<nullptr, &DataDiscMembers::put_FileSystemCD>(10, u"FileSystemCD"),
            property<nullptr, &DataDiscMembers::put_FileSystemDVD>(11, u"FileSystemDVD"),
            property<&DataDiscMembers::get_RecordModeCD, &DataDiscMembers::put_RecordModeCD>(
                12, u"RecordModeCD"),
            property<&DataDiscMembers::get_RecordModeDVD, &DataDiscMembers::put_RecordModeDVD>(
                13, u"RecordModeDVD"),
            property<nullptr, &DataDiscMembers::put_BootablePath>(14, u"BootablePath"),
            property<nullptr, &DataDiscMembers::put_BootableType>(15, u"BootableType"),
            property<nullptr, &DataDiscMembers::put_EnableVideoTS>(16, u"EnableVideoTS"),
            property<&DataDiscMembers::get_FileContainer>(17, u"FileContainer"),
            method<&DataDiscMembers::LoadDisc>(18, u"LoadDisc"),
            method<&DataDiscMembers::UnloadDisc>(19, u"UnloadDisc"),
            property<&DataDiscMembers::get_DiscLoaded>(20, u"DiscLoaded"),
            property<&DataDiscMembers::get_TaskKBSize>(21, u"TaskKBSize"),
            method<&DataDiscMembers::EstimateDiscCount>(22, u"EstimateDiscCount"),
            method<&DataDiscMembers::ClearScanCategories>(23, u"ClearScanCategories"),
            method<&DataDiscMembers::AddScanCategory>(24, u"AddScanCategory"),
            method<&DataDiscMembers::Scan>(25, u"Scan"),
            method<&DataDiscMembers::SetupCatalog>(26, u"SetupCatalog"),
            method<&DataDiscMembers::UnsetupCatalog>(27, u"UnsetupCatalog"),
            method<&DataDiscMembers::unused28>(28, u"unused28"),
            method<&DataDiscMembers::RecordDisc>(29, u"RecordDisc"),
            method<&DataDiscMembers::SaveToPath>(30, u"SaveToPath"));
    }
};

template <class Base>
struct DataDiscCategories : Base {
    using Older = Base;
    virtual HRESULT IsCategoryFileFound(std::u16string_view category, VARIANT_BOOL* found) = 0;

    static constexpr auto table() {
        return members(membersOf<Base>, method<&DataDiscCategories::IsCategoryFileFound>(
                                            31, u"IsCategoryFileFound"));
    }
};

template <class Base>
struct DataDiscTargets : Base {
    using Older = Base;
    virtual HRESULT SaveToImage(FileImageType type, std::u16string_view path) = 0;
    /// Whether SaveToPath() goes on from earlier ones: what they have left there stays while it is
    /// up to date, and is replaced unasked when it is older. It never deletes anything.
    virtual HRESULT put_SyncJob(VARIANT_BOOL sync) = 0;
    /// What was needed when the start failed for want of room. Of SaveToPath(), what is missing.
    virtual HRESULT get_TaskKBSizeFromTooFullError(LONG* size) = 0;

    static constexpr auto table() {
        return members(membersOf<Base>, method<&DataDiscTargets::SaveToImage>(32, u"SaveToImage"),
                       property<nullptr, &DataDiscTargets::put_SyncJob>(33, u"SyncJob"),
                       property<&DataDiscTargets::get_TaskKBSizeFromTooFullError>(
                           34, u"TaskKBSizeFromTooFullError"));
    }
};

template <class Base>
struct DataDiscBluRay : Base {
    using Older = Base;
    virtual HRESULT get_RecordModeBD(RecordModeType* mode) = 0;
    virtual HRESULT put_RecordModeBD(RecordModeType mode) = 0;
    virtual HRESULT put_FileSystemBD(FileSystemTypeQv systems) = 0;

    static constexpr auto table() {
        return members(
            membersOf<Base>,
            property<&DataDiscBluRay::get_RecordModeBD, &DataDiscBluRay::put_RecordModeBD>(
                35, u"RecordModeBD"),
            property<nullptr, &DataDiscBluRay::put_FileSystemBD>(36, u"FileSystemBD"));
    }
};

template <class Base>
struct DataDiscBoot : Base {
    using Older = Base;
    virtual HRESULT ClearBootable() = 0;

    static constexpr auto table() {
        return members(membersOf<Base>, method<&DataDiscBoot::ClearBootable>(37, u"ClearBootable"));
    }
};

template <class Base>
struct DataDiscHdDvd : Base {
    using Older = Base;
    virtual HRESULT get_RecordModeHD(RecordModeType* mode) = 0;
    virtual HRESULT put_RecordModeHD(RecordModeType mode) = 0;
    virtual HRESULT get_FileSystemHD(FileSystemTypeQv* systems) = 0;
    virtual HRESULT put_FileSystemHD(FileSystemTypeQv systems) = 0;

    static constexpr auto table() {
        return members(membersOf<Base>,
                       property<&DataDiscHdDvd::get_RecordModeHD, &DataDiscHdDvd::put_RecordModeHD>(
                           39, u"RecordModeHD"),
                       property<&DataDiscHdDvd::get_FileSystemHD, &DataDiscHdDvd::put_FileSystemHD>(
                           40, u"FileSystemHD"));
    }
};

/// An answer in a VARIANT_BOOL* called cancel ends what is going on.
template <class Engine>
struct DataDiscEvents : EventInterface<DataDiscEvents<Engine>> {
    template <class... Types>
    using Event = tovan::Event<DataDiscEvents, Types...>;
    using Drive = typename Engine::IDriveQv;
    using File = typename Engine::IFileInfoQv;

    // The files are checked before they are recorded. Progress is told in percent.
    static constexpr Event<FileErrorType, File*, VARIANT_BOOL*> OnFileError{1};
    static constexpr Event<LONG, VARIANT_BOOL*> OnFileCheckProgress{2};
    static constexpr Event<> OnFileCheckStart{3};
    static constexpr Event<VARIANT_BOOL*> OnFileCheckEnd{4};
    static constexpr Event<typename Engine::IFileContainerQv*> OnLoadDisc{5};
    /// Whether the progress will tell a percentage.
    static constexpr Event<VARIANT_BOOL> OnScanStart{6};
    /// Files and kilobytes found so far, percent, cancel.
    static constexpr Event<LONG, LONG, LONG, VARIANT_BOOL*> OnScanProgress{7};
    static constexpr Event<> OnScanEnd{8};
    /// How many discs of which size a set needs.
    static constexpr Event<LONG, LONG, VARIANT_BOOL*> OnDiscNeededCount{9};
    static constexpr Event<LONG, VARIANT_BOOL*> OnCatalogFileCheckProgress{10};
    static constexpr Event<FileErrorType, File*, VARIANT_BOOL*> OnCatalogFileError{11};
    static constexpr Event<Drive*, NeedMediaType, VARIANT_BOOL*> OnInsertNextMedia{12};
    static constexpr Event<> OnCatalogFileStart{13};
    static constexpr Event<VARIANT_BOOL*> OnCatalogFileEnd{14};
    static constexpr Event<> OnSaveToPathStart{15};
    static constexpr Event<VARIANT_BOOL> OnSaveToPathEnd{16};
    static constexpr Event<typename Engine::ITaskProgressQv*, VARIANT_BOOL*> OnSaveToPathProgress{
        17};
    /// Something of that path exists; a place for the ReplaceResultType.
    static constexpr Event<std::u16string_view, LONG*> OnSaveToPathReplace{18};
    /// Why the file at a path failed. The answer is that of a message box: 3 ends the copy, 4 tries
    /// this file again, 5 leaves it out; 2 and anything else ends the copy.
    static constexpr Event<LONG, std::u16string_view, LONG*> OnSaveToPathError{19};
};

/// Records audio files as files, with a playlist.
template <class Engine>
struct PlaylistMembers : IDispatch {
    virtual HRESULT ReorderItem(LONG from, LONG to) = 0;
    /// A file, or a folder with all that it holds.
    virtual HRESULT AddItem(std::u16string_view name, std::u16string_view source, LONG index) = 0;
    virtual HRESULT GetItem(LONG index, ComPtr<typename Engine::IFileInfoQv>* file) = 0;
    virtual HRESULT get_ItemCount(LONG* count) = 0;
    virtual HRESULT RemoveItem(LONG index) = 0;
    virtual HRESULT ClearItems() = 0;
    virtual HRESULT get_FileContainer(ComPtr<typename Engine::IFileContainerQv>* files) = 0;
    /// An extension that is accepted.
    virtual HRESULT AddFilter(std::u16string_view extension) = 0;
    /// Goes to the root of the disc, but not into the playlist.
    virtual HRESULT AddExtraFile(std::u16string_view name, std::u16string_view source) = 0;
    virtual HRESULT ClearExtraFiles() = 0;
    virtual HRESULT put_PlaylistName(std::u16string_view name) = 0;
    virtual HRESULT put_VolumeLabel(std::u16string_view label) = 0;
    virtual HRESULT put_Publisher(std::u16string_view publisher) = 0;
    virtual HRESULT put_DataPreparer(std::u16string_view preparer) = 0;
    virtual HRESULT put_ApplicationID(std::u16string_view application) = 0;
    virtual HRESULT put_UseMasteringDate(VARIANT_BOOL use) = 0;
    virtual HRESULT get_TaskKBSize(LONG* size) = 0;
    virtual HRESULT put_FileSystemCD(FileSystemTypeQv systems) = 0;
    virtual HRESULT put_RecordModeCD(RecordModeType mode) = 0;
    virtual HRESULT put_FileSystemDVD(FileSystemTypeQv systems) = 0;
    virtual HRESULT put_RecordModeDVD(RecordModeType mode) = 0;

    static constexpr auto table() {
        return members(
            Engine::library, method<&PlaylistMembers::ReorderItem>(1, u"ReorderItem"),
            method<&PlaylistMembers::AddItem>(2, u"AddItem"),
            method<&PlaylistMembers::GetItem>(3, u"GetItem"),
            property<&PlaylistMembers::get_ItemCount>(4, u"ItemCount"),
            method<&PlaylistMembers::RemoveItem>(5, u"RemoveItem"),
            method<&PlaylistMembers::ClearItems>(6, u"ClearItems"),
            property<&PlaylistMembers::get_FileContainer>(7, u"FileContainer"),
            method<&PlaylistMembers::AddFilter>(8, u"AddFilter"),
            method<&PlaylistMembers::AddExtraFile>(9, u"AddExtraFile"),
            method<&PlaylistMembers::ClearExtraFiles>(10, u"ClearExtraFiles"),
            property<nullptr, &PlaylistMembers::put_PlaylistName>(11, u"PlaylistName"),
            property<nullptr, &PlaylistMembers::put_VolumeLabel>(12, u"VolumeLabel"),
            property<nullptr, &PlaylistMembers::put_Publisher>(13, u"Publisher"),
            property<nullptr, &PlaylistMembers::put_DataPreparer>(14, u"DataPreparer"),
            property<nullptr, &PlaylistMembers::put_ApplicationID>(15, u"ApplicationID"),
            property<nullptr, &PlaylistMembers::put_UseMasteringDate>(16, u"UseMasteringDate"),
            property<&PlaylistMembers::get_TaskKBSize>(17, u"TaskKBSize"),
            property<nullptr, &PlaylistMembers::put_FileSystemCD>(19, u"FileSystemCD"),
            property<nullptr, &PlaylistMembers::put_RecordModeCD>(20, u"RecordModeCD"),
            property<nullptr, &PlaylistMembers::put_FileSystemDVD>(21, u"FileSystemDVD"),
            property<nullptr, &PlaylistMembers::put_RecordModeDVD>(22, u"RecordModeDVD"));
    }
};

template <class Base>
struct PlaylistRoom : Base {
    using Older = Base;
    /// What was needed when the start failed for want of room.
    virtual HRESULT get_TaskKBSizeFromTooFullError(LONG* size) = 0;

    static constexpr auto table() {
        return members(membersOf<Base>, property<&PlaylistRoom::get_TaskKBSizeFromTooFullError>(
                                            23, u"TaskKBSizeFromTooFullError"));
    }
};

template <class Base>
struct PlaylistBluRay : Base {
    using Older = Base;
    virtual HRESULT put_RecordModeBD(RecordModeType mode) = 0;
    virtual HRESULT put_FileSystemBD(FileSystemTypeQv systems) = 0;

    static constexpr auto table() {
        return members(membersOf<Base>,
                       property<nullptr, &PlaylistBluRay::put_RecordModeBD>(24, u"RecordModeBD"),
                       property<nullptr, &PlaylistBluRay::put_FileSystemBD>(25, u"FileSystemBD"));
    }
};

/// The same the other way round.
template <class Base>
struct PlaylistBluRaySwapped : Base {
    using Older = Base;
    virtual HRESULT put_FileSystemBD(FileSystemTypeQv systems) = 0;
    virtual HRESULT put_RecordModeBD(RecordModeType mode) = 0;

    static constexpr auto table() {
        return members(
            membersOf<Base>,
            property<nullptr, &PlaylistBluRaySwapped::put_FileSystemBD>(24, u"FileSystemBD"),
            property<nullptr, &PlaylistBluRaySwapped::put_RecordModeBD>(25, u"RecordModeBD"));
    }
};

template <class Base>
struct PlaylistHdDvd : Base {
    using Older = Base;
    virtual HRESULT put_FileSystemHD(FileSystemTypeQv systems) = 0;
    virtual HRESULT put_RecordModeHD(RecordModeType mode) = 0;

    static constexpr auto table() {
        return members(membersOf<Base>,
                       property<nullptr, &PlaylistHdDvd::put_FileSystemHD>(26, u"FileSystemHD"),
                       property<nullptr, &PlaylistHdDvd::put_RecordModeHD>(27, u"RecordModeHD"));
    }
};

template <class Engine>
struct PlaylistEvents : EventInterface<PlaylistEvents<Engine>> {
    template <class... Types>
    using Event = tovan::Event<PlaylistEvents, Types...>;

    static constexpr Event<FileErrorType, typename Engine::IFileInfoQv*, VARIANT_BOOL*> OnFileError{
        1};
    static constexpr Event<LONG, VARIANT_BOOL*> OnFileCheckProgress{2};
    static constexpr Event<> OnFileCheckStart{3};
    static constexpr Event<VARIANT_BOOL*> OnFileCheckEnd{4};
};

/// Uses a disc like any other drive, by its letter.
template <class Engine>
struct PacketDataMembers : IDispatch {
    virtual HRESULT LaunchFormat(std::u16string_view drivePath) = 0;
    virtual HRESULT LaunchMakeCompatible(std::u16string_view drivePath) = 0;
    /// Copies files to the disc, in front of a window that waits for it.
    virtual HRESULT LaunchFileOperation(LONG owner, const SAFEARRAY& files,
                                        std::u16string_view drivePath) = 0;

    static constexpr auto table() {
        return members(Engine::library,
                       method<&PacketDataMembers::LaunchFormat>(1, u"LaunchFormat"),
                       method<&PacketDataMembers::LaunchMakeCompatible>(2, u"LaunchMakeCompatible"),
                       method<&PacketDataMembers::LaunchFileOperation>(3, u"LaunchFileOperation"));
    }
};

}  // namespace tovan
