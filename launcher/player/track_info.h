/*
 * Carries the texts of one track; fields left out of an initialiser stay empty.
 */
#pragma once

#include <string>

namespace tovan::launcher {

struct TrackInfo {
    std::u16string title;
    std::u16string album;
    std::u16string artist;
};

}  // namespace tovan::launcher
