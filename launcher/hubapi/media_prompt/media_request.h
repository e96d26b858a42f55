#pragma once

#include <string>
#include <string_view>

#include "engine/interfaces/engine_types.h"

/// How the launcher asks for a disc, as functions of what is needed and what is in the drive.
namespace tovan::launcher {

/// All false where there is no disc.
struct InsertedDisc {
    bool valid = false;
    bool rwCompatible = false;
    bool blank = false;
    bool erasable = false;
    /// For what is to be recorded, even once it is erased.
    bool tooSmall = false;
    bool cd = false;
    bool dvd = false;
    bool doubleLayer = false;
    bool bluRay = false;
    bool hdDvdR = false;
    MediaLogicalType logicalType = MLT_NoMedia;
    MediaPhysicalType physicalType = MPT_None;
};

struct MediaSituation {
    NeedMediaType needed{};
    /// How much the disc must hold; 0 where any size will do.
    LONG neededKB = 0;
    /// In the place of the request for a blank disc.
    std::u16string pluginText;

    std::u16string driveDescription;
    MediaPhysicalType recordableMedia = MPT_None;
    bool recordsBluRay = false;
    bool recordsHdDvd = false;

    /// Whether the drive has answered about its disc.
    bool discExamined = false;
    InsertedDisc disc;
};

/// A blank disc is needed, and the one in the drive would be that after an erase.
bool erasingWouldDo(const MediaSituation& situation);
/// The text of the box that asks for another disc.
std::u16string mediaRequest(const MediaSituation& situation);
/// "This drive records: CD-R, CD-RW"
std::u16string SupportedMediaText(MediaPhysicalType media);

}  // namespace tovan::launcher
