#pragma once

#include "engine/interfaces/member_groups.h"

/// What all tasks of the engine have in common.
namespace tovan {

/// Anything that a task does with a disc. Start() returns at once; the rest is told by events, in
/// this order: OnStart, OnProgress..., OnPreEnd, then the drive is free again, then one of
/// OnComplete, OnError and OnCancelled, and OnEnd. In any of them the next task may be started, on
/// the same drive, or the same one again. What was set stays set for the next run.
template <class Engine>
struct DiscTaskMembers : IDispatch {
    virtual HRESULT get_Drive(ComPtr<typename Engine::IDriveQv>* drive) = 0;
    virtual HRESULT put_Drive(typename Engine::IDriveQv* drive) = 0;
    /// What the disc must be.
    virtual HRESULT put_MediaType(NeedMediaType media) = 0;
    /// A failure means that nothing was started, and no event follows. OnCheckMedia and
    /// OnInsertMedia come before this returns.
    virtual HRESULT Start(StartDiscTaskType what) = 0;
    /// OnCancelled follows, unless the task ends by itself before.
    virtual HRESULT Cancel() = 0;
    virtual HRESULT get_CurrentPhase(StartDiscTaskType* phase) = 0;
    /// What happens to the tray in the end; may still be changed in OnPreEnd.
    virtual HRESULT put_EjectWhenDone(VARIANT_BOOL eject) = 0;
    virtual HRESULT put_UnlockWhenDone(VARIANT_BOOL unlock) = 0;

    static constexpr auto table() {
        return members(
            Engine::library,
            property<&DiscTaskMembers::get_Drive, &DiscTaskMembers::put_Drive>(1, u"Drive"),
            property<nullptr, &DiscTaskMembers::put_MediaType>(2, u"MediaType"),
            method<&DiscTaskMembers::Start>(3, u"Start"),
            method<&DiscTaskMembers::Cancel>(4, u"Cancel"),
            property<&DiscTaskMembers::get_CurrentPhase>(5, u"CurrentPhase"),
            property<nullptr, &DiscTaskMembers::put_EjectWhenDone>(6, u"EjectWhenDone"),
            property<nullptr, &DiscTaskMembers::put_UnlockWhenDone>(7, u"UnlockWhenDone"));
    }
};

/// Of several interfaces, to the same effect.
template <class Base>
struct BluRayVerify : Base {
    using Older = Base;
    /// Whether a BD-RE is verified, which takes as long as writing it.
    virtual HRESULT put_AllowBDREVerify(VARIANT_BOOL allow) = 0;

    static constexpr auto table() {
        return members(membersOf<Base>, property<nullptr, &BluRayVerify::put_AllowBDREVerify>(
                                            30, u"AllowBDREVerify"));
    }
};

template <class Engine>
struct DiscTaskEvents : EventInterface<DiscTaskEvents<Engine>> {
    template <class... Types>
    using Event = tovan::Event<DiscTaskEvents, Types...>;
    using Drive = typename Engine::IDriveQv;

    /// The disc does not fit, or there is none. Once the answer is given, the task looks again.
    static constexpr Event<Drive*, NeedMediaType, VARIANT_BOOL*> OnInsertMedia{1};
    static constexpr Event<> OnStart{2};
    static constexpr Event<> OnComplete{3};
    static constexpr Event<typename Engine::ITaskErrorQv*> OnError{4};
    static constexpr Event<typename Engine::ITaskProgressQv*> OnProgress{5};
    static constexpr Event<> OnEnd{6};
    static constexpr Event<> OnCancelled{7};
    /// The disc fits, as far as the engine knows; somebody may have reasons against it.
    static constexpr Event<Drive*, VARIANT_BOOL*> OnCheckMedia{8};
};

template <class Engine>
struct DiscTaskEvents2 : EventInterface<DiscTaskEvents2<Engine>> {
    template <class... Types>
    using Event = tovan::Event<DiscTaskEvents2, Types...>;

    /// The result, before the drive is let go.
    static constexpr Event<LONG> OnPreEnd{1};
};

/// How far a task is.
template <class Engine>
struct ProgressMembers : IDispatch {
    virtual HRESULT get_total(LONG* total) = 0;
    virtual HRESULT get_Current(LONG* current) = 0;
    /// 0 to 100.
    virtual HRESULT get_Percent(LONG* percent) = 0;
    /// In seconds.
    virtual HRESULT get_Duration(LONG* seconds) = 0;
    virtual HRESULT get_TimeLeft(LONG* seconds) = 0;
    /// Of a recording: 5 begins, 6 writes, 7 ends the disc. 11 erases, 12 waits
    /// for another drive.
    virtual HRESULT get_Phase(LONG* phase) = 0;
    virtual HRESULT get_SectorsPerSec(LONG* sectors) = 0;

    static constexpr auto table() {
        return members(Engine::library, property<&ProgressMembers::get_total>(1, u"total"),
                       property<&ProgressMembers::get_Current>(2, u"Current"),
                       property<&ProgressMembers::get_Percent>(3, u"Percent"),
                       property<&ProgressMembers::get_Duration>(4, u"Duration"),
                       property<&ProgressMembers::get_TimeLeft>(5, u"TimeLeft"),
                       property<&ProgressMembers::get_Phase>(6, u"Phase"),
                       property<&ProgressMembers::get_SectorsPerSec>(7, u"SectorsPerSec"));
    }
};

template <class Base>
struct ProgressDetails : Base {
    using Older = Base;
    virtual HRESULT get_CurrentFilePath(BSTR* path) = 0;
    /// From 1.
    virtual HRESULT get_CurrentFile(LONG* number) = 0;
    /// In hundredths of the medium's single speed; 0 when unknown.
    virtual HRESULT get_CurrentSpeed(LONG* speed) = 0;
    virtual HRESULT get_TargetSpeed(LONG* speed) = 0;
    virtual HRESULT get_CurrentKB(LONG* kilobytes) = 0;
    virtual HRESULT get_TotalKB(LONG* kilobytes) = 0;
    virtual HRESULT get_CurrentSeconds(LONG* seconds) = 0;
    virtual HRESULT get_TotalSeconds(LONG* seconds) = 0;

    static constexpr auto table() {
        return members(membersOf<Base>,
                       property<&ProgressDetails::get_CurrentFilePath>(8, u"CurrentFilePath"),
                       property<&ProgressDetails::get_CurrentFile>(9, u"CurrentFile"),
                       property<&ProgressDetails::get_CurrentSpeed>(10, u"CurrentSpeed"),
                       property<&ProgressDetails::get_TargetSpeed>(11, u"TargetSpeed"),
                       property<&ProgressDetails::get_CurrentKB>(12, u"CurrentKB"),
                       property<&ProgressDetails::get_TotalKB>(13, u"TotalKB"),
                       property<&ProgressDetails::get_CurrentSeconds>(14, u"CurrentSeconds"),
                       property<&ProgressDetails::get_TotalSeconds>(15, u"TotalSeconds"));
    }
};

/// Why a task failed. What the drive itself said is 0 when it was not the drive.
template <class Engine>
struct ErrorMembers : IDispatch {
    virtual HRESULT get_Error(LONG* result) = 0;
    virtual HRESULT get_Sense(BYTE* sense) = 0;
    virtual HRESULT get_ASC(BYTE* asc) = 0;
    virtual HRESULT get_ASCQ(BYTE* ascq) = 0;
    virtual HRESULT get_Command(BYTE* command) = 0;

    static constexpr auto table() {
        return members(Engine::library, property<&ErrorMembers::get_Error>(1, u"Error"),
                       property<&ErrorMembers::get_Sense>(2, u"Sense"),
                       property<&ErrorMembers::get_ASC>(3, u"ASC"),
                       property<&ErrorMembers::get_ASCQ>(4, u"ASCQ"),
                       property<&ErrorMembers::get_Command>(5, u"Command"));
    }
};

/// How tasks write. Speeds of CDs are whole multiples, the others hundredths of the medium's single
/// speed; 0 and 0x80000000 leave the speed to the drive.
template <class Engine>
struct RecordSettings : IDispatch {
    virtual HRESULT put_SpeedCD(LONG speed) = 0;
    virtual HRESULT get_SpeedCD(LONG* speed) = 0;
    virtual HRESULT put_SpeedDVD(LONG speed) = 0;
    virtual HRESULT get_SpeedDVD(LONG* speed) = 0;
    /// Whether the drive waits when data comes too slowly, instead of spoiling the disc.
    virtual HRESULT put_Burnproof(VARIANT_BOOL enable) = 0;
    virtual HRESULT put_CacheSize(LONG size) = 0;

    static constexpr auto table() {
        return members(
            Engine::library,
            property<&RecordSettings::get_SpeedCD, &RecordSettings::put_SpeedCD>(1, u"SpeedCD"),
            property<&RecordSettings::get_SpeedDVD, &RecordSettings::put_SpeedDVD>(2, u"SpeedDVD"),
            property<nullptr, &RecordSettings::put_Burnproof>(3, u"Burnproof"),
            property<nullptr, &RecordSettings::put_CacheSize>(4, u"CacheSize"));
    }
};

template <class Base>
struct BluRaySpeed : Base {
    using Older = Base;
    virtual HRESULT put_SpeedBD(LONG speed) = 0;
    virtual HRESULT get_SpeedBD(LONG* speed) = 0;

    static constexpr auto table() {
        return members(
            membersOf<Base>,
            property<&BluRaySpeed::get_SpeedBD, &BluRaySpeed::put_SpeedBD>(8, u"SpeedBD"));
    }
};

template <class Base>
struct HdDvdSpeed : Base {
    using Older = Base;
    virtual HRESULT put_SpeedHD(LONG speed) = 0;
    virtual HRESULT get_SpeedHD(LONG* speed) = 0;

    static constexpr auto table() {
        return members(membersOf<Base>,
                       property<&HdDvdSpeed::get_SpeedHD, &HdDvdSpeed::put_SpeedHD>(9, u"SpeedHD"));
    }
};

/// Of several interfaces, to the same effect.
template <class Base>
struct BluRayFastWrite : Base {
    using Older = Base;
    /// Whether a Blu-ray disc is written without the drive checking each block as it goes.
    virtual HRESULT put_EnableBDFastWrite(VARIANT_BOOL enable) = 0;

    static constexpr auto table() {
        return members(membersOf<Base>, property<nullptr, &BluRayFastWrite::put_EnableBDFastWrite>(
                                            38, u"EnableBDFastWrite"));
    }
};

}  // namespace tovan
