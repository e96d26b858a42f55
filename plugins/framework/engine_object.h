#pragma once

#include "platform/base/com_error.h"
#include "platform/com/activation.h"

namespace tovan::plugin {

/// Throws when the engine is not installed, or has no such class.
template <class Interface>
ComPtr<Interface> createEngineObject(const GUID& classId) {
    ComPtr<Interface> object;
    CheckError(CoCreateInstance(classId, &object));
    return object;
}

}  // namespace tovan::plugin
