#pragma once

#include "engine/interfaces/member_groups.h"

namespace tovan {

// --- Drives ---

template <class Engine>
struct DriveMembers : IDispatch {
    /// Opens the tray, or closes it; waiting for that or not. A disc that is being recorded stays.
    virtual HRESULT Eject(VARIANT_BOOL wait) = 0;
    virtual HRESULT Close(VARIANT_BOOL wait) = 0;
    /// "D:\".
    virtual HRESULT get_Path(BSTR* path) = 0;
    /// Its number in the engine's list.
    virtual HRESULT get_Index(LONG* index) = 0;
    /// The disc that is in, as far as `level` asks for.
    virtual HRESULT get_Disc(DiscInfoType level, ComPtr<typename Engine::IDiscQv>* disc) = 0;
    /// In the style that the engine was told.
    virtual HRESULT get_Description(BSTR* text) = 0;
    /// With what it writes.
    virtual HRESULT get_FullDescription(BSTR* text) = 0;
    /// Stays the same from start to start: for settings that belong to this drive.
    virtual HRESULT get_StringID(BSTR* id) = 0;
    virtual HRESULT get_Recorder(VARIANT_BOOL* records) = 0;
    virtual HRESULT get_CDRecorder(VARIANT_BOOL* records) = 0;
    virtual HRESULT get_DVDRecorder(VARIANT_BOOL* records) = 0;
    /// DVDs with two layers.
    virtual HRESULT get_DVD9Recorder(VARIANT_BOOL* records) = 0;
    /// What it writes.
    virtual HRESULT get_SupportedMedia(MediaPhysicalType* media) = 0;
    /// For the disc that is in, or for any of the kind, from the fastest on: CD speeds in whole
    /// multiples, the others in hundredths.
    virtual HRESULT get_MediaSpeeds(DisplayMediaSpeedsType type, SAFEARRAY* speeds) = 0;
    virtual HRESULT get_TrayState(TrayStateType* state) = 0;
    /// Keeps other programs off the drive, until it is set back. Tasks do so by themselves.
    virtual HRESULT get_Lock(VARIANT_BOOL* locked) = 0;
    virtual HRESULT put_Lock(VARIANT_BOOL locked) = 0;
    /// Keeps the disc in when somebody presses the drive's button.
    virtual HRESULT get_LockTray(VARIANT_BOOL* locked) = 0;
    virtual HRESULT put_LockTray(VARIANT_BOOL locked) = 0;
    virtual HRESULT unused18() = 0;
    /// Whether no other program uses the drive, and else which one.
    virtual HRESULT IsAvailable(BSTR* busyApp, VARIANT_BOOL* available) = 0;

    static constexpr auto table() {
        return members(
            Engine::library, method<&DriveMembers::Eject>(1, u"Eject"),
            method<&DriveMembers::Close>(2, u"Close"),
            property<&DriveMembers::get_Path>(3, u"Path"),
            property<&DriveMembers::get_Index>(4, u"Index"),
            property<&DriveMembers::get_Disc>(5, u"Disc"),
            property<&DriveMembers::get_Description>(6, u"Description"),
            property<&DriveMembers::get_FullDescription>(7, u"FullDescription"),
            property<&DriveMembers::get_StringID>(8, u"StringID"),
            property<&DriveMembers::get_Recorder>(9, u"Recorder"),
            property<&DriveMembers::get_CDRecorder>(10, u"CDRecorder"),
            property<&DriveMembers::get_DVDRecorder>(11, u"DVDRecorder"),
            property<&DriveMembers::get_DVD9Recorder>(12, u"DVD9Recorder"),
            property<&DriveMembers::get_SupportedMedia>(13, u"SupportedMedia"),
            property<&DriveMembers::get_MediaSpeeds>(14, u"MediaSpeeds"),
            property<&DriveMembers::get_TrayState>(15, u"TrayState"),
            property<&DriveMembers::get_Lock, &DriveMembers::put_Lock>(16, u"Lock"),
            property<&DriveMembers::get_LockTray, &DriveMembers::put_LockTray>(17, u"LockTray"),
            method<&DriveMembers::unused18>(18, u"unused18"),
            method<&DriveMembers::IsAvailable>(19, u"IsAvailable"));
    }
};

template <class Base>
struct DriveSpeeds : Base {
    using Older = Base;
    /// Media speeds rounded to those that people know, each once.
    virtual HRESULT get_DisplayMediaSpeeds(DisplayMediaSpeedsType type, SAFEARRAY* speeds) = 0;

    static constexpr auto table() {
        return members(membersOf<Base>,
                       property<&DriveSpeeds::get_DisplayMediaSpeeds>(20, u"DisplayMediaSpeeds"));
    }
};

template <class Base>
struct DriveDescription : Base {
    using Older = Base;
    virtual HRESULT get_DVDMinus9Recorder(VARIANT_BOOL* records) = 0;
    virtual HRESULT get_DVDPlus9Recorder(VARIANT_BOOL* records) = 0;
    /// The name of the drive in a language: "ENU".
    virtual HRESULT GetDescription(std::u16string_view language, BSTR* text) = 0;

    static constexpr auto table() {
        return members(membersOf<Base>,
                       property<&DriveDescription::get_DVDMinus9Recorder>(21, u"DVDMinus9Recorder"),
                       property<&DriveDescription::get_DVDPlus9Recorder>(22, u"DVDPlus9Recorder"),
                       method<&DriveDescription::GetDescription>(23, u"GetDescription"));
    }
};

template <class Base>
struct BluRayRecorder : Base {
    using Older = Base;
    virtual HRESULT get_BDRecorder(VARIANT_BOOL* records) = 0;

    static constexpr auto table() {
        return members(membersOf<Base>,
                       property<&BluRayRecorder::get_BDRecorder>(24, u"BDRecorder"));
    }
};

template <class Base>
struct OpenTwoLayerRecorder : Base {
    using Older = Base;
    /// Whether it can leave a DVD-R with two layers open for more.
    virtual HRESULT get_DVDMinus9Fmt4Recorder(VARIANT_BOOL* records) = 0;

    static constexpr auto table() {
        return members(membersOf<Base>, property<&OpenTwoLayerRecorder::get_DVDMinus9Fmt4Recorder>(
                                            25, u"DVDMinus9Fmt4Recorder"));
    }
};

template <class Base>
struct HdDvdRecorder : Base {
    using Older = Base;
    virtual HRESULT get_HDRecorder(VARIANT_BOOL* records) = 0;

    static constexpr auto table() {
        return members(membersOf<Base>,
                       property<&HdDvdRecorder::get_HDRecorder>(26, u"HDRecorder"));
    }
};

template <class Base>
struct MediaTester : Base {
    using Older = Base;
    /// Whether it can try a disc without changing it.
    virtual HRESULT get_CanMediaTest(VARIANT_BOOL* can) = 0;

    static constexpr auto table() {
        return members(membersOf<Base>,
                       property<&MediaTester::get_CanMediaTest>(27, u"CanMediaTest"));
    }
};

// --- Discs ---

/// A disc, as it was when it was read. Blocks are those of CDs: 75 are a second of sound, or 150 KB
/// of data.
template <class Engine>
struct DiscMembers : IDispatch {
    /// In blocks.
    virtual HRESULT get_Used(LONG* blocks) = 0;
    virtual HRESULT get_Free(LONG* blocks) = 0;
    virtual HRESULT get_UsedKB(LONG* kilobytes) = 0;
    virtual HRESULT get_FreeKB(LONG* kilobytes) = 0;
    virtual HRESULT get_UsedSeconds(LONG* seconds) = 0;
    virtual HRESULT get_FreeSeconds(LONG* seconds) = 0;
    virtual HRESULT get_TrackCount(LONG* count) = 0;
    /// From 1. E_INVALIDARG and no track when there is none.
    virtual HRESULT get_Track(LONG number, ComPtr<typename Engine::ITrackQv>* track) = 0;
    /// Whether there is a disc that could be read.
    virtual HRESULT get_Valid(VARIANT_BOOL* valid) = 0;
    virtual HRESULT get_Blank(VARIANT_BOOL* blank) = 0;
    virtual HRESULT get_Erasable(VARIANT_BOOL* erasable) = 0;
    virtual HRESULT get_Audio(VARIANT_BOOL* audio) = 0;
    virtual HRESULT get_CD(VARIANT_BOOL* cd) = 0;
    virtual HRESULT get_DVD(VARIANT_BOOL* dvd) = 0;
    virtual HRESULT get_ISO(VARIANT_BOOL* iso) = 0;
    virtual HRESULT get_UDF(VARIANT_BOOL* udf) = 0;
    virtual HRESULT get_LogicalType(MediaLogicalType* type) = 0;
    virtual HRESULT get_PhysicalType(MediaPhysicalType* type) = 0;
    virtual HRESULT get_VolumeLabel(BSTR* label) = 0;
    virtual HRESULT GetCDText(BSTR* title, BSTR* performer, BSTR* composer) = 0;
    virtual HRESULT GetCDTextJPN(BSTR* title, BSTR* performer, BSTR* composer) = 0;
    /// The fastest for this disc, in hundredths; 0 when the drive does not tell.
    virtual HRESULT get_MediumSpeed(LONG* speed) = 0;
    virtual HRESULT IsMedia(NeedMediaType media, VARIANT_BOOL* is) = 0;
    virtual HRESULT get_WMPTitle(BSTR* title) = 0;
    virtual HRESULT unused25() = 0;
    virtual HRESULT unused26() = 0;
    /// With two layers.
    virtual HRESULT get_DVD9(VARIANT_BOOL* dvd9) = 0;

    static constexpr auto table() {
        return members(Engine::library, property<&DiscMembers::get_Used>(1, u"Used"),
                       property<&DiscMembers::get_Free>(2, u"Free"),
                       property<&DiscMembers::get_UsedKB>(3, u"UsedKB"),
                       property<&DiscMembers::get_FreeKB>(4, u"FreeKB"),
                       property<&DiscMembers::get_UsedSeconds>(5, u"UsedSeconds"),
                       property<&DiscMembers::get_FreeSeconds>(6, u"FreeSeconds"),
                       property<&DiscMembers::get_TrackCount>(7, u"TrackCount"),
                       property<&DiscMembers::get_Track>(8, u"Track"),
                       property<&DiscMembers::get_Valid>(9, u"Valid"),
                       property<&DiscMembers::get_Blank>(10, u"Blank"),
                       property<&DiscMembers::get_Erasable>(11, u"Erasable"),
                       property<&DiscMembers::get_Audio>(12, u"Audio"),
                       property<&DiscMembers::get_CD>(13, u"CD"),
                       property<&DiscMembers::get_DVD>(14, u"DVD"),
                       property<&DiscMembers::get_ISO>(15, u"ISO"),
                       property<&DiscMembers::get_UDF>(16, u"UDF"),
                       property<&DiscMembers::get_LogicalType>(17, u"LogicalType"),
                       property<&DiscMembers::get_PhysicalType>(18, u"PhysicalType"),
                       property<&DiscMembers::get_VolumeLabel>(19, u"VolumeLabel"),
                       method<&DiscMembers::GetCDText>(20, u"GetCDText"),
                       method<&DiscMembers::GetCDTextJPN>(21, u"GetCDTextJPN"),
                       property<&DiscMembers::get_MediumSpeed>(22, u"MediumSpeed"),
                       method<&DiscMembers::IsMedia>(23, u"IsMedia"),
                       property<&DiscMembers::get_WMPTitle>(24, u"WMPTitle"),
                       method<&DiscMembers::unused25>(25, u"unused25"),
                       method<&DiscMembers::unused26>(26, u"unused26"),
                       property<&DiscMembers::get_DVD9>(34, u"DVD9"));
    }
};

template <class Base>
struct DiscWriting : Base {
    using Older = Base;
    /// In hundredths, from the fastest on.
    virtual HRESULT get_WriteSpeeds(SAFEARRAY* speeds) = 0;
    /// Whether the drive can write this disc, or need not: false only for a rewritable disc of a
    /// kind that the drive reads but does not write.
    virtual HRESULT get_RWCompatible(VARIANT_BOOL* compatible) = 0;

    static constexpr auto table() {
        return members(membersOf<Base>, property<&DiscWriting::get_WriteSpeeds>(35, u"WriteSpeeds"),
                       property<&DiscWriting::get_RWCompatible>(36, u"RWCompatible"));
    }
};

template <class Base>
struct DiscDescription : Base {
    using Older = Base;
    /// The name of its kind in a language: "ENU".
    virtual HRESULT GetDescription(std::u16string_view language, BSTR* text) = 0;

    static constexpr auto table() {
        return members(membersOf<Base>,
                       method<&DiscDescription::GetDescription>(37, u"GetDescription"));
    }
};

template <class Base>
struct BluRayDisc : Base {
    using Older = Base;
    virtual HRESULT get_BDRE(VARIANT_BOOL* bdRe) = 0;
    virtual HRESULT get_BD(VARIANT_BOOL* bd) = 0;

    static constexpr auto table() {
        return members(membersOf<Base>, property<&BluRayDisc::get_BDRE>(38, u"BDRE"),
                       property<&BluRayDisc::get_BD>(39, u"BD"));
    }
};

template <class Base>
struct HdDvdDisc : Base {
    using Older = Base;
    virtual HRESULT get_HD(VARIANT_BOOL* hd) = 0;
    virtual HRESULT get_HDR(VARIANT_BOOL* hdR) = 0;
    virtual HRESULT get_HDROM(VARIANT_BOOL* hdRom) = 0;

    static constexpr auto table() {
        return members(membersOf<Base>, property<&HdDvdDisc::get_HD>(40, u"HD"),
                       property<&HdDvdDisc::get_HDR>(41, u"HDR"),
                       property<&HdDvdDisc::get_HDROM>(42, u"HDROM"));
    }
};

/// Texts from the network's list of discs; empty when it has none.
template <class Base>
struct DiscTitles : Base {
    using Older = Base;
    virtual HRESULT get_title(BSTR* title) = 0;
    virtual HRESULT get_artist(BSTR* artist) = 0;

    static constexpr auto table() {
        return members(membersOf<Base>, property<&DiscTitles::get_title>(50, u"title"),
                       property<&DiscTitles::get_artist>(51, u"artist"));
    }
};

template <class Base>
struct BluRayKinds : Base {
    using Older = Base;
    virtual HRESULT get_BDR(VARIANT_BOOL* bdR) = 0;
    virtual HRESULT get_BDROM(VARIANT_BOOL* bdRom) = 0;

    static constexpr auto table() {
        return members(membersOf<Base>, property<&BluRayKinds::get_BDR>(52, u"BDR"),
                       property<&BluRayKinds::get_BDROM>(53, u"BDROM"));
    }
};

template <class Base>
struct DiscManufacturer : Base {
    using Older = Base;
    /// Empty when the disc does not tell.
    virtual HRESULT get_Manufacturer(BSTR* name) = 0;

    static constexpr auto table() {
        return members(membersOf<Base>,
                       property<&DiscManufacturer::get_Manufacturer>(54, u"Manufacturer"));
    }
};

// --- Tracks ---

/// A track of a disc, or one to be: make a track and give it a file. Places and lengths are in
/// frames, 75 a second.
template <class Engine>
struct TrackMembers : IDispatch {
    virtual HRESULT get_TrackType(TrackType* type) = 0;
    virtual HRESULT get_Pregap(LONG* frames) = 0;
    virtual HRESULT put_Pregap(LONG frames) = 0;
    virtual HRESULT get_Start(LONG* frame) = 0;
    virtual HRESULT get_Length(LONG* frames) = 0;
    virtual HRESULT get_ISRC(BSTR* isrc) = 0;
    virtual HRESULT put_ISRC(std::u16string_view isrc) = 0;
    virtual HRESULT get_FilePath(BSTR* path) = 0;
    virtual HRESULT put_FilePath(std::u16string_view path) = 0;
    virtual HRESULT GetWMPInfo(BSTR* title, BSTR* artist, BSTR* album, BSTR* genre, LONG* year) = 0;
    /// The texts that players show; those that were set are recorded.
    virtual HRESULT GetCDText(BSTR* title, BSTR* performer, BSTR* composer) = 0;
    virtual HRESULT SetCDText(std::u16string_view title, std::u16string_view performer,
                              std::u16string_view composer) = 0;
    virtual HRESULT GetCDTextJPN(BSTR* title, BSTR* performer, BSTR* composer) = 0;
    virtual HRESULT SetCDTextJPN(std::u16string_view title, std::u16string_view performer,
                                 std::u16string_view composer) = 0;
    virtual HRESULT get_Session(LONG* session) = 0;

    static constexpr auto table() {
        return members(
            Engine::library, property<&TrackMembers::get_TrackType>(9, u"TrackType"),
            property<&TrackMembers::get_Pregap, &TrackMembers::put_Pregap>(10, u"Pregap"),
            property<&TrackMembers::get_Start>(11, u"Start"),
            property<&TrackMembers::get_Length>(12, u"Length"),
            property<&TrackMembers::get_ISRC, &TrackMembers::put_ISRC>(13, u"ISRC"),
            property<&TrackMembers::get_FilePath, &TrackMembers::put_FilePath>(14, u"FilePath"),
            method<&TrackMembers::GetWMPInfo>(15, u"GetWMPInfo"),
            method<&TrackMembers::GetCDText>(16, u"GetCDText"),
            method<&TrackMembers::SetCDText>(17, u"SetCDText"),
            method<&TrackMembers::GetCDTextJPN>(18, u"GetCDTextJPN"),
            method<&TrackMembers::SetCDTextJPN>(19, u"SetCDTextJPN"),
            property<&TrackMembers::get_Session>(20, u"Session"));
    }
};

/// Texts from the network's list of discs; empty when it has none.
template <class Base>
struct TrackTitles : Base {
    using Older = Base;
    virtual HRESULT get_title(BSTR* title) = 0;
    virtual HRESULT get_artist(BSTR* artist) = 0;
    virtual HRESULT GetLookupInfo(BSTR* title, BSTR* artist, BSTR* genre, BSTR* year) = 0;

    static constexpr auto table() {
        return members(membersOf<Base>, property<&TrackTitles::get_title>(1, u"title"),
                       property<&TrackTitles::get_artist>(2, u"artist"),
                       method<&TrackTitles::GetLookupInfo>(3, u"GetLookupInfo"));
    }
};

}  // namespace tovan
