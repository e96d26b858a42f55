#pragma once

#include "platform/com/dual_interface.h"
#include "platform/com/event.h"

/// The door of the audio-player control, "AudioPlayer.dll". It belongs to the thread that made it,
/// where its events arrive too. Play() only begins: whether something is heard, the events tell.
namespace tovan {

inline constexpr TypeLibrary kAudioPlayerLib{"{EE6F8D29-5E4A-4D59-8726-B62761EA5F57}"_guid,
                                             u"AudioPlayerLib"};
inline constexpr GUID kAudioPlayerClass = "{81DC69B2-C686-4CDA-868F-A9DEDE186154}"_guid;

enum class PlayState : LONG {
    undefined = 0,
    stopped = 1,
    paused = 2,
    playing = 3,
    mediaEnded = 8,
    /// Asked to play, but nothing has been heard yet.
    transitioning = 9,
    ready = 10,
};

namespace play_error {

inline constexpr HRESULT kNoSoundDevice = makeResult(0xC00D11BA);
inline constexpr HRESULT kUnreadable = makeResult(0xC00D1199);
inline constexpr HRESULT kMissing = makeResult(0x80070002);
/// Copy-protected files.
inline constexpr HRESULT kProtected[] = {makeResult(0xC00D11C5), makeResult(0xC00D0BBE),
                                         makeResult(0xC00D274B), makeResult(0xC00D2767)};

}  // namespace play_error

struct IWMPErrorItem : IUnknown {
    virtual HRESULT get_errorCode(HRESULT* code) = 0;
};
template <>
inline constexpr GUID idOf<IWMPErrorItem> = "{CC019C0D-1B55-40FA-A59A-C42870A58195}"_guid;

/// What has gone wrong with the player itself since it was last asked to play.
struct IWMPError : IUnknown {
    virtual HRESULT get_errorCount(LONG* count) = 0;
    virtual HRESULT get_item(LONG index, ComPtr<IWMPErrorItem>* item) = 0;
};
template <>
inline constexpr GUID idOf<IWMPError> = "{F0D010ED-9D93-4170-B6E6-0A8F4F6F8D42}"_guid;

/// A file, or a track of an audio CD ("wmpcd://D/5"). Its length and tags are known once it has
/// been opened for playing.
struct IWMPMedia : IDispatch {
    virtual HRESULT get_sourceURL(BSTR* url) = 0;
    virtual HRESULT get_name(BSTR* name) = 0;
    virtual HRESULT get_duration(double* seconds) = 0;
    /// "Title", "Author" or "WM/AlbumTitle".
    virtual HRESULT getItemInfo(std::u16string_view attribute, BSTR* value) = 0;
};
template <>
inline constexpr GUID idOf<IWMPMedia> = "{69FFB47E-6B04-4729-A3A2-AF04FAED10B8}"_guid;
template <>
inline constexpr auto membersOf<IWMPMedia> = members(
    kAudioPlayerLib, property<&IWMPMedia::get_sourceURL>(1, u"sourceURL"),
    property<&IWMPMedia::get_name>(2, u"name"), method<&IWMPMedia::getItemInfo>(3, u"getItemInfo"));

struct IWMPMedia2 : IWMPMedia {
    using Older = IWMPMedia;
    /// None unless playing it has failed.
    virtual HRESULT get_error(ComPtr<IWMPErrorItem>* error) = 0;
};
template <>
inline constexpr GUID idOf<IWMPMedia2> = "{AB7C88BB-143E-4EA4-ACC3-E4350B2106C3}"_guid;

/// Takes only the player's own media.
struct IWMPPlaylist : IUnknown {
    virtual HRESULT get_name(BSTR* name) = 0;
    virtual HRESULT get_count(LONG* count) = 0;
    /// From 0.
    virtual HRESULT get_item(LONG index, ComPtr<IWMPMedia>* media) = 0;
    virtual HRESULT appendItem(IWMPMedia* media) = 0;
    virtual HRESULT removeItem(IWMPMedia* media) = 0;
    virtual HRESULT clear() = 0;
};
template <>
inline constexpr GUID idOf<IWMPPlaylist> = "{F24A00F3-7023-4940-86EA-6F9CB5BBAD93}"_guid;

struct IWMPSettings : IUnknown {
    /// Whether what becomes current plays by itself, as it does at first.
    virtual HRESULT put_autoStart(VARIANT_BOOL start) = 0;
    virtual HRESULT put_mute(VARIANT_BOOL mute) = 0;
};
template <>
inline constexpr GUID idOf<IWMPSettings> = "{113895DA-29BF-4F85-B394-32E1E0B16F2B}"_guid;

struct IWMPControls : IUnknown {
    virtual HRESULT get_currentPosition(double* seconds) = 0;
    virtual HRESULT put_currentPosition(double seconds) = 0;
    /// "play", "next" or "previous".
    virtual HRESULT get_isAvailable(std::u16string_view control, VARIANT_BOOL* available) = 0;
};
template <>
inline constexpr GUID idOf<IWMPControls> = "{19CE79AF-8DF7-4DA2-A245-C55A16E8F981}"_guid;

struct IWMPCore3 : IUnknown {
    /// With a URL it holds what that M3U, WPL or ASX file names.
    virtual HRESULT newPlaylist(std::u16string_view name, std::u16string_view url,
                                ComPtr<IWMPPlaylist>* list) = 0;
    virtual HRESULT newMedia(std::u16string_view url, ComPtr<IWMPMedia>* media) = 0;
    virtual HRESULT get_settings(ComPtr<IWMPSettings>* settings) = 0;
    virtual HRESULT get_controls(ComPtr<IWMPControls>* controls) = 0;
    virtual HRESULT get_error(ComPtr<IWMPError>* error) = 0;
    virtual HRESULT get_currentMedia(ComPtr<IWMPMedia>* media) = 0;
    virtual HRESULT get_currentPlaylist(ComPtr<IWMPPlaylist>* list) = 0;
    virtual HRESULT put_currentPlaylist(IWMPPlaylist* list) = 0;
    virtual HRESULT get_playState(PlayState* state) = 0;
    virtual HRESULT get_versionInfo(BSTR* version) = 0;
};
template <>
inline constexpr GUID idOf<IWMPCore3> = "{0D277048-7AE4-47F7-B493-930E205F04F1}"_guid;

/// By their numbers on the disc, so a data track is among them; it cannot be played.
struct ICdTracks : IUnknown {
    /// From 1.
    virtual HRESULT Item(const VARIANT& number, ComPtr<IWMPMedia>* track) = 0;
    virtual HRESULT Count(LONG* count) = 0;
};
template <>
inline constexpr GUID idOf<ICdTracks> = "{CB0F7805-883A-4E6B-90F5-88EBD9253DB7}"_guid;

struct IAudioPlayerControl : IDispatch {
    virtual HRESULT GetPlayer(ComPtr<IWMPCore3>* core) = 0;
    /// Fails when there is nothing to play.
    virtual HRESULT Play() = 0;
    virtual HRESULT Pause() = 0;
    virtual HRESULT Next() = 0;
    virtual HRESULT Previous() = 0;
    /// The drive or the file is free when this returns, unless its disc is damaged or sleeps.
    virtual HRESULT Stop() = 0;
    /// Of the disc that was opened last.
    virtual HRESULT GetCdTracks(ComPtr<ICdTracks>* tracks) = 0;
    virtual HRESULT SetCurrentItem(IWMPMedia* item) = 0;
    virtual HRESULT OpenUrl(std::u16string_view path) = 0;
    /// 0 to 100.
    virtual HRESULT GetVolume(LONG* volume) = 0;
    virtual HRESULT SetVolume(LONG volume) = 0;
    /// "D:\"
    virtual HRESULT OpenCd(std::u16string_view root) = 0;
};
template <>
inline constexpr GUID idOf<IAudioPlayerControl> = "{CEF56A8B-95B2-496E-B431-E8EE66CA3605}"_guid;
template <>
inline constexpr auto membersOf<IAudioPlayerControl> =
    members(kAudioPlayerLib, method<&IAudioPlayerControl::GetPlayer>(1, u"GetPlayer"),
            method<&IAudioPlayerControl::Play>(2, u"Play"),
            method<&IAudioPlayerControl::Pause>(3, u"Pause"),
            method<&IAudioPlayerControl::Next>(4, u"Next"),
            method<&IAudioPlayerControl::Previous>(5, u"Previous"),
            method<&IAudioPlayerControl::Stop>(6, u"Stop"),
            method<&IAudioPlayerControl::GetCdTracks>(11, u"GetCdTracks"),
            method<&IAudioPlayerControl::SetCurrentItem>(12, u"SetCurrentItem"),
            method<&IAudioPlayerControl::OpenUrl>(14, u"OpenUrl"),
            method<&IAudioPlayerControl::GetVolume>(20, u"GetVolume"),
            method<&IAudioPlayerControl::SetVolume>(21, u"SetVolume"),
            method<&IAudioPlayerControl::OpenCd>(26, u"OpenCd"));

struct ITovanAudioPlayerEvents : EventInterface<ITovanAudioPlayerEvents> {
    static constexpr Event<PlayState> PlayStateChange{5101};
    static constexpr Event<IWMPMedia*> CurrentItemChange{5806};
    /// Nothing can be played; see IWMPError.
    static constexpr Event<> Error{5501};
    /// This one cannot. Unless it is stopped now, the player goes on with the next.
    static constexpr Event<IWMPMedia*> MediaError{5821};
};
template <>
inline constexpr GUID idOf<ITovanAudioPlayerEvents> = "{AB82BC31-0ABE-44AB-8780-67CA98948B0B}"_guid;

}  // namespace tovan
