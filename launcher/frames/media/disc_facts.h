#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "engine/interfaces/engine_types.h"

/// What the engine knows of a drive and its disc, as values.
namespace tovan::launcher {

enum class DiscFamily { cd, dvd, bdRe, bdR, bdRom, otherBd, hdR, hdRom };

/// As it is made, it stands for an empty drive.
struct DiscFacts {
    MediaLogicalType type = MLT_NoMedia;
    MediaPhysicalType physicalType = MPT_None;
    /// Of an image that does not name one, the smallest with room for it.
    DiscFamily family = DiscFamily::cd;
    bool familyUnknown = false;
    bool valid = false;
    /// Its last recording was broken off, or left open.
    bool incomplete = false;
    bool erasable = false;
    bool doubleLayer = false;
    /// "Blank CD-R", in the user's language.
    std::u16string description;
    std::u16string volumeLabel;
    std::u16string title;
    std::int64_t usedKB = 0;
    std::int64_t freeKB = 0;
    int usedSeconds = 0;
};

/// The kinds of discs that a drive records, or how many of each a project fills.
template <class Value>
struct ByDiscKind {
    Value cd{};
    Value dvd{};
    Value dvd9{};
    Value bd{};
    Value hd{};
};

/// What usual discs hold, in kilobytes.
using UsualSizes = ByDiscKind<std::int64_t>;

struct DriveFacts {
    DiscFacts disc;
    ByDiscKind<bool> records;
    /// The simulated recorder, which takes a blank disc by itself when it needs one.
    bool simulated = false;
};

}  // namespace tovan::launcher
