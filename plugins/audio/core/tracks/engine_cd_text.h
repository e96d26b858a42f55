#pragma once

#include "platform/com/bstr.h"
#include "plugins/audio/core/tracks/track.h"

/// CD-Text as the engine's objects have it.
namespace tovan::brantor {

/// Of a disc or a track.
template <class Object>
CdTexts readCdTexts(Object& object) {
    BSTR western[3];
    BSTR japanese[3];
    object.GetCDText(&western[0], &western[1], &western[2]);
    object.GetCDTextJPN(&japanese[0], &japanese[1], &japanese[2]);
    return {{western[0].str(), western[1].str(), western[2].str()},
            {japanese[0].str(), japanese[1].str(), japanese[2].str()}};
}

/// Of an audio task or a track.
template <class Object>
void writeCdTexts(Object& object, const CdTexts& texts) {
    const auto& [western, japanese] = texts;
    object.SetCDText(western.title, western.performer, western.composer);
    object.SetCDTextJPN(japanese.title, japanese.performer, japanese.composer);
}

}  // namespace tovan::brantor
