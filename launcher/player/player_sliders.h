#pragma once

#include <optional>

#include "launcher/foundation/ref_ptr.h"
#include "platform/drawing/dc.h"

namespace tovan::launcher {

class BitmapElement;
class XMLSkin;

/// The pictures and places of the two sliders, which the player's windows paint themselves.
class PlayerSliders {
  public:
    struct Places {
        /// Of the track; without `trackRight` it is as wide as its picture.
        POINT track;
        std::optional<LONG> trackRight;
        /// From the track's corner to that of the thumb at position 0.
        POINT thumb;
        POINT volumeBack;
        POINT volume;
    };

    /// Throws when the skin lacks one of the pictures.
    explicit PlayerSliders(XMLSkin& skin);

    void place(const Places& places);
    const RECT& volumeBack() const { return volumeBack_.place; }
    /// All that changes with position and volume.
    RECT trackArea() const;
    RECT volumeArea() const { return volume_.place.united(volumeBack_.place); }

    // Shares go from 0 to 1.
    RECT thumbAt(double share) const;
    double trackShareAt(LONG x) const { return shareAt(track_.place, x); }
    double volumeShareAt(LONG x) const { return shareAt(volume_.place, x); }

    void paintBacks(DC& dc) const;
    /// Without a position there is nothing to play.
    void paint(DC& dc, std::optional<double> position, double volume) const;

  private:
    struct Piece {
        ref_ptr<BitmapElement> picture;
        RECT place;

        void moveTo(POINT corner);
        void paintUpTo(DC& dc, LONG right) const;
    };

    static double shareAt(const RECT& slider, LONG x);

    Piece volume_;
    Piece volumeBack_;
    Piece track_;
    Piece trackBack_;
    Piece thumb_;
};

}  // namespace tovan::launcher
