#pragma once

#include "codec/component.h"

/// Finds the library of a codec class, loads it and has it make the object. Every module that links
/// this has a loader of its own, and shuts it down before it is unloaded.
namespace tovan {

CodecResult ZmCreateInstance(const GUID& classId, const GUID& interfaceId, void** object);

template <class Interface>
CodecResult ZmCreateInstance(const GUID& classId, ComPtr<Interface>* object) {
    return receiveCodec(object, idOf<Interface>, [&](const GUID& id, void** made) {
        return ZmCreateInstance(classId, id, made);
    });
}

/// Unloads the libraries. Nothing that came from them may be used any more.
void ComponentLoaderShutdown();

}  // namespace tovan
