/*
 * Offers an audio player as one COM object that is at once the control, its core, its buttons, its
 * settings and its error list. Calls from outside go to a Transport, which holds the list, the
 * chosen item and the playback. The Transport answers through the private Listener overrides, and
 * these fire the events of ITovanAudioPlayerEvents. Paths become Media in `mediaAt`, which turns
 * the name of a CD track into the URL that the sound code opens.
 */
#include "outside/player/transport.h"
#include "platform/base/path_text.h"
#include "platform/base/text.h"
#include "platform/com/event_source.h"
#include "platform/com/server.h"
#include "platform/formats/playlist.h"

namespace tovan::player {
namespace {

constexpr std::u16string_view kVersion = u"9.0";

/// "D:\Track01.cda" is only a name.
ComPtr<Media> mediaAt(std::u16string_view path) {
    // Compared from the second character on, so that the drive letter may be any. substr(1) would
    // throw on an empty path; the test for the extension comes first and keeps it out.
    constexpr std::u16string_view kTrackName = u":\\Track";
    const bool isTrack =
        hasExtension(path, u"cda") && startsWithIgnoringCase(path.substr(1), kTrackName);
    if (!isTrack) return makeObject<Media>(path);
    // For "d:\Track01.cda" the letter becomes D and the number is read from position 1 + 7 = 8, at
    // "01.cda". It ends at the dot, so the URL is that of track 1 in drive D.
    return makeObject<Media>(
        trackUrl(toUpper(path).front(), wcstol(path.substr(1 + kTrackName.size()))));
}

// The Transport plays lists, so a single item gets one of its own.
ComPtr<Playlist> listOf(ComPtr<Media> media) {
    const auto list = makeObject<Playlist>();
    list->items.push_back(std::move(media));
    return list;
}

/// The control and all faces of its core are one object.
class PlayerControl final
    : public ComObject<IAudioPlayerControl, IWMPCore3, IWMPControls, IWMPSettings, IWMPError,
                       EventSource<ITovanAudioPlayerEvents>>,
      private Transport::Listener {
  public:
    // IAudioPlayerControl
    HRESULT GetPlayer(ComPtr<IWMPCore3>* core) override { return give(core, this); }
    // E_FAIL means that there is no current item, as with an empty list.
    HRESULT Play() override {
        return resultOf([&] { return transport_.play() ? S_OK : E_FAIL; });
    }
    HRESULT Pause() override {
        return resultOf([&] { transport_.pause(); });
    }
    HRESULT Next() override { return skip(1); }
    HRESULT Previous() override { return skip(-1); }
    HRESULT Stop() override {
        return resultOf([&] { transport_.stop(); });
    }
    HRESULT GetCdTracks(ComPtr<ICdTracks>* tracks) override { return give(tracks, cdTracks_); }
    // An item of the present list is chosen within it, so that next and previous go on working
    // around it. Another one replaces the list with one that holds it alone. A null item ends in
    // E_INVALIDARG, since the cast of null gives null.
    HRESULT SetCurrentItem(IWMPMedia* item) override {
        auto* const media = dynamic_cast<Media*>(item);
        if (!media) return E_INVALIDARG;
        return resultOf([&] {
            Playlist& list = transport_.list();
            transport_.load(list.beside(media, 0) ? &list : listOf(media), media);
        });
    }
    HRESULT OpenUrl(std::u16string_view path) override {
        return resultOf([&] { transport_.load(listOf(mediaAt(path))); });
    }
    HRESULT GetVolume(LONG* volume) override { return give(volume, transport_.volume()); }
    HRESULT SetVolume(LONG volume) override {
        return resultOf([&] { transport_.setVolume(volume); });
    }
    // Makes a new list rather than empty the old one, so whoever still holds the old one from
    // GetCdTracks keeps its items. A disc with three tracks gives the numbers 1 to 3. The new list
    // is in place before the disc is read: when that throws, the list stays empty.
    HRESULT OpenCd(std::u16string_view root) override {
        return resultOf([&] {
            cdTracks_ = makeObject<Playlist>();
            const char16_t drive = toUpper(root).at(0);
            for (int number = 1, count = countTracks(drive); number <= count; ++number) {
                cdTracks_->items.push_back(makeObject<Media>(trackUrl(drive, number)));
            }
        });
    }

    // IWMPCore3
    HRESULT newPlaylist(std::u16string_view name, std::u16string_view url,
                        ComPtr<IWMPPlaylist>* made) override {
        // The list is only made here and does not touch what is playing; put_currentPlaylist loads
        // it. Without a URL it is empty and has just its name.
        return resultOf([&] {
            const auto list = makeObject<Playlist>(name);
            if (url.empty()) return give(made, list);
            const auto paths = readPlaylist(url);
            if (!paths) return play_error::kUnreadable;
            for (const std::u16string& path : *paths) list->items.push_back(mediaAt(path));
            return give(made, list);
        });
    }
    HRESULT newMedia(std::u16string_view url, ComPtr<IWMPMedia>* media) override {
        return resultOf([&] { return give(media, mediaAt(url)); });
    }
    HRESULT get_settings(ComPtr<IWMPSettings>* settings) override { return give(settings, this); }
    HRESULT get_controls(ComPtr<IWMPControls>* controls) override { return give(controls, this); }
    HRESULT get_error(ComPtr<IWMPError>* error) override { return give(error, this); }
    HRESULT get_currentMedia(ComPtr<IWMPMedia>* media) override {
        return give(media, transport_.current());
    }
    HRESULT get_currentPlaylist(ComPtr<IWMPPlaylist>* list) override {
        return give(list, &transport_.list());
    }
    // No first item is named, so the list's own first becomes the current one.
    HRESULT put_currentPlaylist(IWMPPlaylist* list) override {
        auto* const own = dynamic_cast<Playlist*>(list);
        return own ? resultOf([&] { transport_.load(own); }) : E_INVALIDARG;
    }
    HRESULT get_playState(PlayState* state) override { return give(state, transport_.state()); }
    HRESULT get_versionInfo(BSTR* version) override { return give(version, kVersion); }

    // IWMPControls
    HRESULT get_currentPosition(double* seconds) override {
        return give(seconds, transport_.position());
    }
    HRESULT put_currentPosition(double seconds) override {
        return resultOf([&] { transport_.seek(seconds); });
    }
    // A button is available when the Transport has an item for it: the current one to play, or a
    // neighbour to skip to. Names other than these three give false.
    HRESULT get_isAvailable(std::u16string_view control, VARIANT_BOOL* available) override {
        const Media* const target = control == u"play"       ? transport_.current()
                                    : control == u"next"     ? transport_.neighbour(1)
                                    : control == u"previous" ? transport_.neighbour(-1)
                                                             : nullptr;
        return give(available, target != nullptr);
    }

    // IWMPSettings
    HRESULT put_autoStart(VARIANT_BOOL start) override {
        return give(&transport_.autoStart, start);
    }
    HRESULT put_mute(VARIANT_BOOL mute) override {
        return resultOf([&] { transport_.setMuted(mute); });
    }

    // IWMPError
    HRESULT get_errorCount(LONG* count) override {
        return give(count, FAILED(transport_.deviceError()) ? 1 : 0);
    }
    // Indexes count from 0, so 0 is the one that can succeed.
    HRESULT get_item(LONG index, ComPtr<IWMPErrorItem>* item) override {
        const auto error = errorItem(transport_.deviceError());
        return error && index == 0 ? give(item, error) : E_INVALIDARG;
    }

  private:
    using Events = ITovanAudioPlayerEvents;

    // S_FALSE tells the caller that the list ends there; what was playing then goes on.
    HRESULT skip(int places) {
        return resultOf([&] { return transport_.skip(places) ? S_OK : S_FALSE; });
    }

    void stateChanged(PlayState state) override { fire(Events::PlayStateChange, state); }
    void itemChanged(Media& media) override { fire(Events::CurrentItemChange, &media); }
    void deviceFailed() override { fire(Events::Error); }
    void mediaFailed(Media& media) override { fire(Events::MediaError, &media); }

    ComPtr<Playlist> cdTracks_ = makeObject<Playlist>();
    // Its constructor just keeps the reference, so no event is fired while this object is still
    // being built.
    Transport transport_{*this};
};

}  // namespace
}  // namespace tovan::player

const tovan::Server tovan::thisServer{
    .name = u"AudioPlayer",
    .appId = "{EBC48625-335A-46B6-88BC-1667102E257A}"_guid,
    .library = kAudioPlayerLib,
    .classes = {{kAudioPlayerClass, u"AudioPlayerControl", createObject<player::PlayerControl>}},
};
