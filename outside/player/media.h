/*
 * Declares the objects behind the player's media and playlist interfaces, and the helper through
 * which they answer. A Playlist holds references to Media objects, whose public fields the
 * player's own code can reach without going through COM.
 */
#pragma once

#include <vector>

#include "outside/player/audio_player.h"
#include "outside/player/sound.h"
#include "platform/com/object.h"

namespace tovan::player {

/// Answers through an out-parameter.
template <class Place, class Value>
HRESULT give(Place* place, Value&& value) {
    // A null place is refused before the value is touched.
    if (!place) return E_POINTER;
    return resultOf([&] { *place = std::forward<Value>(value); });
}

/// None for a success.
ComPtr<IWMPErrorItem> errorItem(HRESULT result);

// One file or track. The url is copied and stays fixed; info and outcome are plain fields which
// the getters read at the time of each call.
class Media final : public ComObject<IWMPMedia2, IWMPMedia> {
  public:
    explicit Media(std::u16string_view url) : url(url) {}

    HRESULT get_sourceURL(BSTR* source) override { return give(source, url); }
    HRESULT get_name(BSTR* name) override;
    HRESULT get_duration(double* seconds) override;
    HRESULT getItemInfo(std::u16string_view attribute, BSTR* value) override;
    HRESULT get_error(ComPtr<IWMPErrorItem>* error) override;

    const std::u16string url;
    SoundInfo info;
    HRESULT outcome = S_OK;
};

// One list behind two interfaces: IWMPPlaylist counts from 0, ICdTracks from 1, and both see the
// same items.
class Playlist final : public ComObject<IWMPPlaylist, ICdTracks> {
  public:
    explicit Playlist(std::u16string_view name = {}) : name_(name) {}

    HRESULT get_name(BSTR* name) override { return give(name, name_); }
    HRESULT get_count(LONG* count) override { return give(count, LONG(items.size())); }
    HRESULT get_item(LONG index, ComPtr<IWMPMedia>* media) override;
    HRESULT appendItem(IWMPMedia* media) override;
    HRESULT removeItem(IWMPMedia* media) override;
    HRESULT clear() override;

    HRESULT Item(const VARIANT& number, ComPtr<IWMPMedia>* track) override;
    HRESULT Count(LONG* count) override { return get_count(count); }

    /// The one so many places from `media`; null beyond the ends, or when that is not in the list.
    Media* beside(const Media* media, int places) const;

    // Held as Media, not as interfaces, so appendItem has to check the class of what it is given.
    std::vector<ComPtr<Media>> items;

  private:
    const std::u16string name_;
};

}  // namespace tovan::player
