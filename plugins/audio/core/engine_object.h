#pragma once

#include "engine/interfaces/engine_values.h"
#include "platform/com/activation.h"
#include "plugins/audio/core/track.h"

namespace tovan::brantor {

/// Throws when the engine is not installed.
template <class Interface>
ComPtr<Interface> createEngineObject(const GUID& classId) {
    ComPtr<Interface> object;
    CheckError(CoCreateInstance(classId, &object));
    return object;
}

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
