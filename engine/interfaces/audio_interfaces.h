#pragma once

#include "engine/interfaces/member_groups.h"

/// Tasks that make audio CDs and save their tracks as files.
namespace tovan {

/// Records an audio CD from files. Tracks count from 0.
template <class Engine>
struct AudioTaskMembers : IDispatch {
    using Track = typename Engine::ITrackQv;

    virtual HRESULT get_TrackCount(LONG* count) = 0;
    virtual HRESULT GetTrack(LONG index, ComPtr<Track>* track) = 0;
    virtual HRESULT SetTrack(LONG index, Track* track) = 0;
    /// Keeps a copy, once the track's file has been found to be one.
    virtual HRESULT InsertTrack(LONG index, Track* track) = 0;
    virtual HRESULT DeleteTrack(LONG index) = 0;
    virtual HRESULT ClearTracks() = 0;
    /// In blocks.
    virtual HRESULT get_Used(LONG* blocks) = 0;
    virtual HRESULT put_EnableWriteCDText(VARIANT_BOOL enable) = 0;
    virtual HRESULT put_EnableNormalize(VARIANT_BOOL enable) = 0;
    virtual HRESULT put_NormalizeLevel(LONG percent) = 0;
    virtual HRESULT put_EnablePreEmphasis(VARIANT_BOOL enable) = 0;
    virtual HRESULT put_ExtendedAudioCheck(VARIANT_BOOL enable) = 0;
    virtual HRESULT put_UPC(std::u16string_view upc) = 0;
    /// Whether a file could become a track, and its length in blocks.
    virtual HRESULT GetAudioFileInfo(std::u16string_view path, LONG* length, AudioFileType* type,
                                     VARIANT_BOOL* ok) = 0;
    virtual HRESULT unused15() = 0;
    virtual HRESULT unused16() = 0;
    /// Of the disc.
    virtual HRESULT SetCDText(std::u16string_view title, std::u16string_view performer,
                              std::u16string_view composer) = 0;
    virtual HRESULT SetCDTextJPN(std::u16string_view title, std::u16string_view performer,
                                 std::u16string_view composer) = 0;

    static constexpr auto table() {
        return members(
            Engine::library, property<&AudioTaskMembers::get_TrackCount>(1, u"TrackCount"),
            method<&AudioTaskMembers::GetTrack>(2, u"GetTrack"),
            method<&AudioTaskMembers::SetTrack>(3, u"SetTrack"),
            method<&AudioTaskMembers::InsertTrack>(4, u"InsertTrack"),
            method<&AudioTaskMembers::DeleteTrack>(5, u"DeleteTrack"),
            method<&AudioTaskMembers::ClearTracks>(6, u"ClearTracks"),
            property<&AudioTaskMembers::get_Used>(7, u"Used"),
            property<nullptr, &AudioTaskMembers::put_EnableWriteCDText>(8, u"EnableWriteCDText"),
            property<nullptr, &AudioTaskMembers::put_EnableNormalize>(9, u"EnableNormalize"),
            property<nullptr, &AudioTaskMembers::put_NormalizeLevel>(10, u"NormalizeLevel"),
            property<nullptr, &AudioTaskMembers::put_EnablePreEmphasis>(11, u"EnablePreEmphasis"),
            property<nullptr, &AudioTaskMembers::put_ExtendedAudioCheck>(12, u"ExtendedAudioCheck"),
            property<nullptr, &AudioTaskMembers::put_UPC>(13, u"UPC"),
            method<&AudioTaskMembers::GetAudioFileInfo>(14, u"GetAudioFileInfo"),
            method<&AudioTaskMembers::unused15>(15, u"unused15"),
            method<&AudioTaskMembers::unused16>(16, u"unused16"),
            method<&AudioTaskMembers::SetCDText>(17, u"SetCDText"),
            method<&AudioTaskMembers::SetCDTextJPN>(18, u"SetCDTextJPN"));
    }
};

template <class Base>
struct AudioTrackChecks : Base {
    using Older = Base;
    virtual HRESULT get_ValidTrackCount(LONG* count) = 0;
    /// False also beyond the last track.
    virtual HRESULT IsTrackValid(LONG index, VARIANT_BOOL* valid) = 0;
    /// Whether M4A files can be recorded.
    virtual HRESULT IsProperVersionOfQuickTimeInstalled(VARIANT_BOOL* installed) = 0;
    /// What was needed when the start failed for want of room.
    virtual HRESULT get_TaskSectorSizeFromTooFullError(LONG* blocks) = 0;

    static constexpr auto table() {
        return members(membersOf<Base>,
                       property<&AudioTrackChecks::get_ValidTrackCount>(19, u"ValidTrackCount"),
                       method<&AudioTrackChecks::IsTrackValid>(20, u"IsTrackValid"),
                       method<&AudioTrackChecks::IsProperVersionOfQuickTimeInstalled>(
                           21, u"IsProperVersionOfQuickTimeInstalled"),
                       property<&AudioTrackChecks::get_TaskSectorSizeFromTooFullError>(
                           22, u"TaskSectorSizeFromTooFullError"));
    }
};

template <class Base>
struct AudioFormats : Base {
    using Older = Base;
    /// By the usual extension: "FLAC".
    virtual HRESULT CanBurn(std::u16string_view type, VARIANT_BOOL* can) = 0;

    static constexpr auto table() {
        return members(membersOf<Base>, method<&AudioFormats::CanBurn>(23, u"CanBurn"));
    }
};

template <class Base>
struct AudioTagReader : Base {
    using Older = Base;
    /// What a file says of itself; empty texts when it says nothing.
    virtual HRESULT GetTags(std::u16string_view path, BSTR* title, BSTR* album, BSTR* performer,
                            BSTR* composer) = 0;

    static constexpr auto table() {
        return members(membersOf<Base>, method<&AudioTagReader::GetTags>(24, u"GetTags"));
    }
};

/// An answer in a VARIANT_BOOL* ends the task.
template <class Engine>
struct AudioTaskEvents : EventInterface<AudioTaskEvents<Engine>> {
    template <class... Types>
    using Event = tovan::Event<AudioTaskEvents, Types...>;

    /// Path, and what is wrong with the file.
    static constexpr Event<std::u16string_view, FileErrorType, VARIANT_BOOL*> OnFileCheckInError{1};
    static constexpr Event<> OnFileCheckBegin{2};
    static constexpr Event<VARIANT_BOOL*> OnFileCheckEnd{3};
    /// Percent and seconds left, like the other progress.
    static constexpr Event<LONG, LONG, VARIANT_BOOL*> OnFileCheckProgress{4};
    static constexpr Event<> OnNormalizeBegin{5};
    static constexpr Event<VARIANT_BOOL*> OnNormalizeEnd{6};
    static constexpr Event<LONG, LONG, VARIANT_BOOL*> OnNormalizeProgress{7};
    static constexpr Event<> OnFileCheckCancelled{8};
    static constexpr Event<> OnNormalizeCancelled{9};
};

/// Saves tracks as files. Positions on the disc count from 0. A name without folder goes to the
/// output directory; none at all gives a temporary file.
template <class Engine>
struct ExtractTrackMembers : IDispatch {
    virtual HRESULT AddTrack(std::u16string_view fileName, LONG position, EncoderType encoder,
                             EncoderQuality quality) = 0;
    virtual HRESULT ClearTracks() = 0;
    virtual HRESULT GetTrack(LONG index, BSTR* path, LONG* position, EncoderType* encoder,
                             EncoderQuality* quality, LONG* kilobytes, VARIANT_BOOL* extracted) = 0;
    virtual HRESULT get_TrackCount(LONG* count) = 0;
    virtual HRESULT put_OutputDirectory(std::u16string_view folder) = 0;
    virtual HRESULT SetTrackTag(LONG position, TrackTagType tag, std::u16string_view text) = 0;

    static constexpr auto table() {
        return members(
            Engine::library, method<&ExtractTrackMembers::AddTrack>(1, u"AddTrack"),
            method<&ExtractTrackMembers::ClearTracks>(2, u"ClearTracks"),
            method<&ExtractTrackMembers::GetTrack>(3, u"GetTrack"),
            property<&ExtractTrackMembers::get_TrackCount>(4, u"TrackCount"),
            property<nullptr, &ExtractTrackMembers::put_OutputDirectory>(5, u"OutputDirectory"),
            method<&ExtractTrackMembers::SetTrackTag>(6, u"SetTrackTag"));
    }
};

template <class Base>
struct Encoders : Base {
    using Older = Base;
    virtual HRESULT IsEncoderAvailable(EncoderType encoder, VARIANT_BOOL* available) = 0;

    static constexpr auto table() {
        return members(membersOf<Base>,
                       method<&Encoders::IsEncoderAvailable>(7, u"IsEncoderAvailable"));
    }
};

/// The same with one choice of formats and without tags of the client's.
template <class Engine>
struct ExtractTrackByType : IDispatch {
    virtual HRESULT AddTrack(std::u16string_view fileName, LONG position, ExtractType type) = 0;
    virtual HRESULT ClearTracks() = 0;
    virtual HRESULT GetTrack(LONG index, BSTR* path, LONG* position, ExtractType* type,
                             LONG* kilobytes, VARIANT_BOOL* extracted) = 0;
    virtual HRESULT get_TrackCount(LONG* count) = 0;
    virtual HRESULT put_OutputDirectory(std::u16string_view folder) = 0;

    static constexpr auto table() {
        return members(
            Engine::library, method<&ExtractTrackByType::AddTrack>(1, u"AddTrack"),
            method<&ExtractTrackByType::ClearTracks>(2, u"ClearTracks"),
            method<&ExtractTrackByType::GetTrack>(3, u"GetTrack"),
            property<&ExtractTrackByType::get_TrackCount>(4, u"TrackCount"),
            property<nullptr, &ExtractTrackByType::put_OutputDirectory>(5, u"OutputDirectory"));
    }
};

template <class Engine>
struct ExtractTrackEvents : EventInterface<ExtractTrackEvents<Engine>> {
    template <class... Types>
    using Event = tovan::Event<ExtractTrackEvents, Types...>;

    /// A file exists: its path, how many there are, and a place for the ReplaceResultType.
    static constexpr Event<std::u16string_view, LONG, LONG*> OnFileReplace{1};
    /// The index of an entry.
    static constexpr Event<LONG> OnExtractTrackStart{2};
};

}  // namespace tovan
