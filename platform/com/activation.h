#pragma once

#include "platform/com/class_factory.h"

/// Objects of classes that are known by an id only. The registry says which library has a class;
/// it is loaded when needed.
///
///     ComPtr<IEngineQv> engine;
///     const HRESULT result = CoCreateInstance(kEngineClass, &engine);
namespace tovan {

/// REGDB_E_CLASSNOTREG for an unknown class; other failures tell what is wrong with its library, or
/// come from the object itself.
HRESULT CoCreateInstance(const GUID& classId, const GUID& id, void** object);

template <class Interface>
HRESULT CoCreateInstance(const GUID& classId, ComPtr<Interface>* object) {
    return receive(object,
                   [&](const GUID& id, void** to) { return CoCreateInstance(classId, id, to); });
}

/// The class that a name such as "Ostrel.EngineQv" stands for; CO_E_CLASSSTRING if none.
HRESULT CLSIDFromProgID(std::u16string_view progId, GUID* classId);

/// Makes a class known that the program has built in. It goes before what is registered.
void registerBuiltInClass(const GUID& classId, CreateObject create);

/// Unloads the libraries of which nothing is in use.
void CoFreeUnusedLibraries();

/// Every thread that uses components begins and ends so. Objects are called directly from any
/// thread; the last one that ends unloads what is not in use. S_FALSE when the thread has begun
/// before.
HRESULT CoInitialize();
void CoUninitialize();

}  // namespace tovan
