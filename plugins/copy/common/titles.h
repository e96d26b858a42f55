#pragma once

#include "plugins/copy/common/engine_objects.h"

namespace tovan::caddeck {

/// From its CD-Text, or else from what is known of it; may be empty.
struct Titles {
    std::u16string title;
    std::u16string performer;
};
Titles titlesOf(const Disc& disc);
Titles titlesOf(const ComPtr<Ostrel::ITrackQv>& track);

}  // namespace tovan::caddeck
