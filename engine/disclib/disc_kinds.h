#pragma once

#include <optional>
#include "engine/builds.h"
#include "outside/recorder/disc.h"

/// What the engine's clients call the discs that the recorder describes.
namespace tovan::engine {

MediaPhysicalType physicalType(const recorder::Disc& disc);
MediaLogicalType logicalType(const recorder::Disc& disc);

/// Whether it can be made blank again.
bool IsErasable(const recorder::Disc& disc);
/// Whether something can be added to it.
bool isAppendable(const recorder::Disc& disc);
bool IsBD(const recorder::Disc& disc);
inline bool hasTwoLayers(const recorder::Disc& disc) {
    return disc.layers > 1;
}

/// A CD that can still be written has that many more free blocks.
inline std::optional<recorder::Disc> withOverburn(std::optional<recorder::Disc> disc,
                                                  std::uint32_t blocks) {
    if (disc && disc->family() == recorder::Family::cd && disc->free > 0) disc->free += blocks;
    return disc;
}

/// What such a disc will be once it is erased.
inline recorder::Disc onceErased(const recorder::Disc& disc, std::uint32_t overburn) {
    return *withOverburn(recorder::onceErased(disc), overburn);
}

/// "DVD+R DL".
std::u16string GetMediaTypeName(const recorder::Disc& disc);

/// Whether a disc is all that a mask asks for; no disc is what an empty mask asks for.
bool isMedia(const recorder::Disc* disc, NeedMediaType need);

/// The WriteAbility bits of which a drive needs one to write this disc.
std::uint32_t abilitiesFor(const recorder::Disc& disc);

}  // namespace tovan::engine
