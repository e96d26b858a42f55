#pragma once

#include "engine/interfaces/member_groups.h"

namespace tovan {

/// The engine itself: one object for all of a process. Make it, set it up, Start() it, and
/// Shutdown() before the last reference goes.
template <class Engine>
struct EngineMembers : IDispatch {
    /// Finds the drives anew; refused while a task runs. OnRescannedForDrives follows.
    virtual HRESULT ScanForDrives() = 0;
    /// The name under which others see who uses a drive.
    virtual HRESULT get_AppName(BSTR* name) = 0;
    virtual HRESULT put_AppName(std::u16string_view name) = 0;
    /// Letters of drives that a scan leaves out.
    virtual HRESULT get_DriveExclude(BSTR* letters) = 0;
    virtual HRESULT put_DriveExclude(std::u16string_view letters) = 0;
    virtual HRESULT get_DriveCount(LONG* count) = 0;
    /// By number, from 0, or by path: "D:\". Always the same object for a drive. E_INVALIDARG when
    /// there is none.
    virtual HRESULT get_Drive(const VARIANT& index, ComPtr<typename Engine::IDriveQv>* drive) = 0;
    virtual HRESULT reserved6() = 0;
    /// Titles of discs from the media player. There is none on this system.
    virtual HRESULT EnableWMP(VARIANT_BOOL enable, VARIANT_BOOL* hasRights, BSTR* version,
                              VARIANT_BOOL* enabled) = 0;
    /// Whether events tell of discs that come and go.
    virtual HRESULT get_EnableMediaMonitor(VARIANT_BOOL* enabled) = 0;
    virtual HRESULT put_EnableMediaMonitor(VARIANT_BOOL enabled) = 0;
    virtual HRESULT get_RecorderCount(LONG* count) = 0;
    virtual HRESULT get_TaskBusy(VARIANT_BOOL* busy) = 0;
    virtual HRESULT put_TaskBusy(VARIANT_BOOL busy) = 0;
    virtual HRESULT put_CancelAutoPlayID(const GUID& id) = 0;
    virtual HRESULT get_EnableCancelAutoPlay(VARIANT_BOOL* enabled) = 0;
    virtual HRESULT put_EnableCancelAutoPlay(VARIANT_BOOL enabled) = 0;
    /// Blocks that may be written beyond the end of a CD.
    virtual HRESULT put_OverburnCD(LONG blocks) = 0;
    /// Succeeds also when the engine runs already.
    virtual HRESULT Start() = 0;
    virtual HRESULT EnableDualLayer(VARIANT_BOOL enable) = 0;
    virtual HRESULT put_DriveDescription(DriveDescriptionType style) = 0;

    static constexpr auto table() {
        return members(
            Engine::library, method<&EngineMembers::ScanForDrives>(1, u"ScanForDrives"),
            property<&EngineMembers::get_AppName, &EngineMembers::put_AppName>(2, u"AppName"),
            property<&EngineMembers::get_DriveExclude, &EngineMembers::put_DriveExclude>(
                3, u"DriveExclude"),
            property<&EngineMembers::get_DriveCount>(4, u"DriveCount"),
            property<&EngineMembers::get_Drive>(5, u"Drive"),
            method<&EngineMembers::reserved6>(6, u"reserved6"),
            method<&EngineMembers::EnableWMP>(7, u"EnableWMP"),
            property<&EngineMembers::get_EnableMediaMonitor,
                     &EngineMembers::put_EnableMediaMonitor>(8, u"EnableMediaMonitor"),
            property<&EngineMembers::get_RecorderCount>(9, u"RecorderCount"),
            property<&EngineMembers::get_TaskBusy, &EngineMembers::put_TaskBusy>(10, u"TaskBusy"),
            property<nullptr, &EngineMembers::put_CancelAutoPlayID>(11, u"CancelAutoPlayID"),
            property<&EngineMembers::get_EnableCancelAutoPlay,
                     &EngineMembers::put_EnableCancelAutoPlay>(12, u"EnableCancelAutoPlay"),
            property<nullptr, &EngineMembers::put_OverburnCD>(13, u"OverburnCD"),
            method<&EngineMembers::Start>(14, u"Start"),
            method<&EngineMembers::EnableDualLayer>(15, u"EnableDualLayer"),
            property<nullptr, &EngineMembers::put_DriveDescription>(16, u"DriveDescription"));
    }
};

template <class Base>
struct EngineMediaSizes : Base {
    using Older = Base;
    virtual HRESULT reserved17() = 0;
    virtual HRESULT get_WMPVersion(BSTR* version) = 0;
    /// Of a usual disc, in kilobytes or seconds.
    virtual HRESULT GetDefaultMediaSize(DefaultMediaSizeType type, LONG* total) = 0;
    /// While it is set, recordings only go through the motions and no disc is changed.
    virtual HRESULT put_FakeTaskOperation(VARIANT_BOOL fake) = 0;
    virtual HRESULT get_FakeTaskOperation(VARIANT_BOOL* fake) = 0;

    static constexpr auto table() {
        return members(
            membersOf<Base>, method<&EngineMediaSizes::reserved17>(17, u"reserved17"),
            property<&EngineMediaSizes::get_WMPVersion>(18, u"WMPVersion"),
            method<&EngineMediaSizes::GetDefaultMediaSize>(19, u"GetDefaultMediaSize"),
            property<&EngineMediaSizes::get_FakeTaskOperation,
                     &EngineMediaSizes::put_FakeTaskOperation>(20, u"FakeTaskOperation"));
    }
};

template <class Base>
struct EngineShutdown : Base {
    using Older = Base;
    /// Lets go of all drives. The engine can be started again.
    virtual HRESULT Shutdown() = 0;

    static constexpr auto table() {
        return members(membersOf<Base>, method<&EngineShutdown::Shutdown>(21, u"Shutdown"));
    }
};

template <class Base>
struct EngineSettings : Base {
    using Older = Base;
    /// Who looks titles up.
    virtual HRESULT put_UserID(std::u16string_view id) = 0;
    /// A folder for what the engine keeps while it works.
    virtual HRESULT put_WorkingDirectory(std::u16string_view folder) = 0;
    virtual HRESULT EnableInternetLookup(VARIANT_BOOL enable) = 0;
    virtual HRESULT EnableProxy(VARIANT_BOOL enable, std::u16string_view address,
                                std::u16string_view port) = 0;
    virtual HRESULT get_AudioCodecsInstalled(VARIANT_BOOL* installed) = 0;

    static constexpr auto table() {
        return members(
            membersOf<Base>, property<nullptr, &EngineSettings::put_UserID>(22, u"UserID"),
            property<nullptr, &EngineSettings::put_WorkingDirectory>(23, u"WorkingDirectory"),
            method<&EngineSettings::EnableInternetLookup>(24, u"EnableInternetLookup"),
            method<&EngineSettings::EnableProxy>(25, u"EnableProxy"),
            property<&EngineSettings::get_AudioCodecsInstalled>(26, u"AudioCodecsInstalled"));
    }
};

template <class Base>
struct EngineDriver : Base {
    using Older = Base;
    virtual HRESULT get_DriverType(QvDriverType* type) = 0;
    virtual HRESULT put_DriverType(QvDriverType type) = 0;

    static constexpr auto table() {
        return members(membersOf<Base>,
                       property<&EngineDriver::get_DriverType, &EngineDriver::put_DriverType>(
                           27, u"DriverType"));
    }
};

template <class Base>
struct EngineLookup : Base {
    using Older = Base;
    /// Whether titles of discs can be looked up on the network.
    virtual HRESULT get_LookupAvailable(VARIANT_BOOL* available) = 0;

    static constexpr auto table() {
        return members(membersOf<Base>,
                       property<&EngineLookup::get_LookupAvailable>(28, u"LookupAvailable"));
    }
};

/// Several discs of the network's list fit the one in the drive.
template <class Engine>
struct MatchedDiscs : IDispatch {
    virtual HRESULT get_Count(LONG* count) = 0;
    /// From 1, like the others.
    virtual HRESULT GetDiscTitle(LONG index, BSTR* title) = 0;
    virtual HRESULT GetDiscArtist(LONG index, BSTR* artist) = 0;
    virtual HRESULT SelectDisc(LONG index) = 0;

    static constexpr auto table() {
        return members(Engine::library, property<&MatchedDiscs::get_Count>(1, u"Count"),
                       method<&MatchedDiscs::GetDiscTitle>(2, u"GetDiscTitle"),
                       method<&MatchedDiscs::GetDiscArtist>(3, u"GetDiscArtist"),
                       method<&MatchedDiscs::SelectDisc>(4, u"SelectDisc"));
    }
};

/// Takes the titles of a disc that the network's list does not have.
template <class Engine>
struct SubmittedDisc : IDispatch {
    virtual HRESULT SetDiscTitle(std::u16string_view title) = 0;
    virtual HRESULT SetDiscArtist(std::u16string_view artist) = 0;
    virtual HRESULT SetDiscGenre(std::u16string_view id) = 0;
    /// Tracks and genres count from 1.
    virtual HRESULT SetTrackTitle(LONG track, std::u16string_view title) = 0;
    virtual HRESULT SetTrackArtist(LONG track, std::u16string_view artist) = 0;
    virtual HRESULT GetGenreCount(LONG* count) = 0;
    virtual HRESULT GetGenre(LONG index, BSTR* name, BSTR* id) = 0;
    virtual HRESULT GetTrackCount(LONG* count) = 0;
    virtual HRESULT Submit() = 0;

    static constexpr auto table() {
        return members(Engine::library, method<&SubmittedDisc::SetDiscTitle>(1, u"SetDiscTitle"),
                       method<&SubmittedDisc::SetDiscArtist>(2, u"SetDiscArtist"),
                       method<&SubmittedDisc::SetDiscGenre>(3, u"SetDiscGenre"),
                       method<&SubmittedDisc::SetTrackTitle>(4, u"SetTrackTitle"),
                       method<&SubmittedDisc::SetTrackArtist>(5, u"SetTrackArtist"),
                       method<&SubmittedDisc::GetGenreCount>(6, u"GetGenreCount"),
                       method<&SubmittedDisc::GetGenre>(7, u"GetGenre"),
                       method<&SubmittedDisc::GetTrackCount>(8, u"GetTrackCount"),
                       method<&SubmittedDisc::Submit>(9, u"Submit"));
    }
};

/// Of the engine. All events arrive on the user-interface thread.
template <class Engine>
struct EngineEvents : EventInterface<EngineEvents<Engine>> {
    template <class... Types>
    using Event = tovan::Event<EngineEvents, Types...>;
    using Drive = typename Engine::IDriveQv;

    static constexpr Event<Drive*> OnNewMedia{1};
    static constexpr Event<Drive*> OnNoMedia{2};
    /// Another program, whose name comes with it, uses the drive.
    static constexpr Event<Drive*, std::u16string_view> OnDriveNotAvailable{3};
    /// A drive was plugged in or unplugged; bit 0 stands for "A:".
    static constexpr Event<VARIANT_BOOL, LONG> OnDeviceChange{4};
    static constexpr Event<> OnRescannedForDrives{5};
    /// A scan would find other drives than the last one.
    static constexpr Event<> OnRescanNeeded{6};

    // Only Ostrel tells these.
    static constexpr Event<Drive*> OnReading{7};
    static constexpr Event<Drive*> OnCDInfoRetrieved{8};
    static constexpr Event<MatchedDiscs<Engine>*> OnMatchedMultipleDiscs{9};
    static constexpr Event<SubmittedDisc<Engine>*> OnNoMatchedDiscFound{10};
};

}  // namespace tovan
