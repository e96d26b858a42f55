/*
 * Keeps the pictures of the track and volume sliders with their places, turns shares from 0 to 1
 * into pixels and back, and paints them. place() has to come before measuring or painting, since
 * the constructor only fetches the pictures. The backs are painted apart from the fills and the
 * thumb, so they need to be painted first.
 */
#include "launcher/player/player_sliders.h"

#include <algorithm>

#include "launcher/foundation/errors.h"
#include "launcher/skin/bitmap_element.h"
#include "launcher/skin/xml_skin.h"

namespace tovan::launcher {
namespace {

/// The fill ends under the thumb.
constexpr LONG kFillBeyond = 2;

ref_ptr<BitmapElement> requirePicture(XMLSkin& skin, std::u16string_view name) {
    if (auto picture = skin.findBitmap(name)) return picture;
    throw XMLElementNotFoundException(name, u"bitmaps");
}

LONG partOf(const RECT& slider, double share) {
    // The fraction is cut off: a width of 242 and a share of 0.51 give 123.
    return static_cast<LONG>(slider.width() * share);
}

}  // namespace

PlayerSliders::PlayerSliders(XMLSkin& skin)
    : volume_{requirePicture(skin, u"miniAudioVolumeSliderFill.ebmp")},
      volumeBack_{requirePicture(skin, u"miniAudioVolumeSliderBack.ebmp")},
      track_{requirePicture(skin, u"miniAudioTrackSliderFill.ebmp")},
      trackBack_{requirePicture(skin, u"miniAudioTrackSliderBack.ebmp")},
      thumb_{requirePicture(skin, u"miniAudioTrackSliderThumb.ebmp")} {}

void PlayerSliders::Piece::moveTo(POINT corner) {
    // Starts from the picture's own rectangle each time, so placing again does not add up.
    place = picture->GetRect().movedBy(corner);
}

void PlayerSliders::Piece::paintUpTo(DC& dc, LONG right) const {
    // The fill is cut off at the right edge by clipping, not squeezed. The saved state brings the
    // former clipping back at the end of the scope.
    const auto saved = dc.save();
    dc.IntersectClipRect({place.left, place.top, right, place.bottom});
    picture->Draw(dc, place);
}

void PlayerSliders::place(const Places& places) {
    volume_.moveTo(places.volume);
    volumeBack_.moveTo(places.volumeBack);
    thumb_.moveTo({places.track.x + places.thumb.x, places.track.y + places.thumb.y});
    for (Piece* const piece : {&track_, &trackBack_}) {
        piece->moveTo(places.track);
        piece->place.right = places.trackRight.value_or(piece->place.right);
    }
}

RECT PlayerSliders::trackArea() const {
    // The thumb may stick out of the track, so both of its end positions are included.
    return thumbAt(0).united(thumbAt(1)).united(track_.place);
}

RECT PlayerSliders::thumbAt(double share) const {
    return thumb_.place.movedBy(partOf(track_.place, share), 0);
}

double PlayerSliders::shareAt(const RECT& slider, LONG x) {
    // At least 1 as the divisor keeps a slider without width from dividing by zero. With left 10
    // and width 200, x = 60 gives 0.25, and x = 300 is held at 1.
    return std::clamp(double(x - slider.left) / std::max<LONG>(slider.width(), 1), 0.0, 1.0);
}

void PlayerSliders::paintBacks(DC& dc) const {
    trackBack_.picture->Draw(dc, trackBack_.place);
    volumeBack_.picture->Draw(dc, volumeBack_.place);
}

void PlayerSliders::paint(DC& dc, std::optional<double> position, double volume) const {
    volume_.paintUpTo(dc, volume_.place.left + partOf(volume_.place, volume));
    if (position) {
        // The fill goes before the thumb, which then covers its end.
        track_.paintUpTo(dc, track_.place.left + partOf(track_.place, *position) + kFillBeyond);
    }
    thumb_.picture->Draw(dc, thumbAt(position.value_or(0)));
}

}  // namespace tovan::launcher
