#pragma once

#include <vector>

#include "platform/com/class_factory.h"

namespace tovan {

/// A class that a library offers to others.
struct ServerClass {
    GUID id;
    /// "EngineQv" of the server "Ostrel" is also found as "Ostrel.EngineQv".
    std::u16string_view name;
    /// Null for a class that is registered although there are no objects of it.
    CreateObject create = nullptr;
    /// Empty for a class whose objects live in the program's first apartment.
    std::u16string_view threadingModel = u"Apartment";
    bool hasAppId = true;
};

struct Server {
    std::u16string_view name;
    GUID appId;
    const TypeLibrary& library;
    std::vector<ServerClass> classes;
};

/// Enters all classes into the registry, and the type library; `path` is the server's own file.
HRESULT registerServer(const Server& server, std::u16string_view path);
HRESULT unregisterServer(const Server& server);

}  // namespace tovan
