/*
 * Answers the player's questions about media and playlists from plain fields. Media reads its url,
 * info and outcome; Playlist works on its vector of Media and refuses objects of other classes.
 * Errors go out as small objects that hold one code.
 */
#include "outside/player/media.h"

#include <algorithm>

#include "platform/base/path_text.h"
#include "platform/system/shown_path.h"

namespace tovan::player {
namespace {

class ErrorItem final : public ComObject<IWMPErrorItem> {
  public:
    explicit ErrorItem(HRESULT code) : code_(code) {}
    HRESULT get_errorCode(HRESULT* code) override { return give(code, code_); }

  private:
    const HRESULT code_;
};

}  // namespace

// Any success code gives null, S_FALSE as well as S_OK.
ComPtr<IWMPErrorItem> errorItem(HRESULT result) {
    return FAILED(result) ? makeObject<ErrorItem>(result) : nullptr;
}

HRESULT Media::get_name(BSTR* name) {
    return give(name, shownName(withExtension(url, u"")));
}

HRESULT Media::get_duration(double* seconds) {
    // Converted before dividing, so half a second of samples gives 0.5 and not 0.
    return give(seconds, double(info.samples) / kSamplesPerSecond);
}

HRESULT Media::getItemInfo(std::u16string_view attribute, BSTR* value) {
    if (attribute == u"Title") return give(value, info.title);
    if (attribute == u"Author") return give(value, info.artist);
    if (attribute == u"WM/AlbumTitle") return give(value, info.album);
    // An unknown attribute is no error: it gives an empty string.
    return give(value, BSTR());
}

HRESULT Media::get_error(ComPtr<IWMPErrorItem>* error) {
    return give(error, errorItem(outcome));
}

HRESULT Playlist::get_item(LONG index, ComPtr<IWMPMedia>* media) {
    return index >= 0 && index < std::ssize(items) ? give(media, items[index]) : E_INVALIDARG;
}

HRESULT Playlist::appendItem(IWMPMedia* media) {
    // The cast gives null for a foreign object and for null itself, so neither gets into the list.
    // The same media may be added twice.
    auto* const own = dynamic_cast<Media*>(media);
    return own ? resultOf([&] { items.emplace_back(own); }) : E_INVALIDARG;
}

HRESULT Playlist::removeItem(IWMPMedia* media) {
    // Removes every occurrence. A foreign object becomes null, which matches nothing that
    // appendItem has added.
    return std::erase(items, ComPtr(dynamic_cast<Media*>(media))) ? S_OK : E_INVALIDARG;
}

HRESULT Playlist::clear() {
    items.clear();
    return S_OK;
}

HRESULT Playlist::Item(const VARIANT& number, ComPtr<IWMPMedia>* track) {
    const LONG* const given = number.get<LONG>();
    // Track 1 is index 0. Only a variant that holds a LONG is accepted.
    return given && *given > 0 ? get_item(*given - 1, track) : E_INVALIDARG;
}

Media* Playlist::beside(const Media* media, int places) const {
    const auto found = std::ranges::find(items, media, &ComPtr<Media>::get);
    const std::ptrdiff_t index = found - items.begin() + places;
    // The test for the end is needed besides the range: with three items, an unlisted media and -1
    // place, the index would be 2, a valid one.
    const bool exists = found != items.end() && index >= 0 && index < std::ssize(items);
    return exists ? items[index].get() : nullptr;
}

}  // namespace tovan::player
