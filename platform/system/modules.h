#pragma once

#include <string>
#include <string_view>

#include "platform/base/handle.h"

/// Libraries that are loaded while the program runs: code, and texts and dialogs in the user's
/// language. A missing library or entry is an ordinary case.
///
/// A library may have the entries moduleAttached(HMODULE), called once it is loaded, and
/// moduleDetached(HMODULE), called before it is unloaded.
namespace tovan {

/// Begins the definition of a function that other modules find by its name.
#define MODULE_ENTRY extern "C" __attribute__((visibility("default")))

class ModuleData;
using HMODULE = Handle<ModuleData>;

/// Loads a library by its path, or by its bare name from the program's folder. A second call gives
/// the same module and counts. None, with the reason in GetLastError(), when that fails.
HMODULE LoadLibrary(std::u16string_view name);
/// Unloads the library with its last count.
bool FreeLibrary(HMODULE module);
/// From now on the code of all libraries stays, though they end as usual. For a thread that is left
/// to itself, since nobody knows when it will need theirs for the last time.
void keepCodeLoaded();
/// Whether somebody has asked for that. Then the process ends without destroying its statics, which
/// such a thread may use as well.
bool isCodeKept();
/// A loaded library, without counting; none when it is not loaded.
HMODULE GetModuleHandle(std::u16string_view name);
/// The module that holds the code or data at an address.
HMODULE moduleOf(const void* address);
/// The full path; that of the program for no module.
std::u16string GetModuleFileName(HMODULE module = {});

void* GetProcAddress(HMODULE module, const char* name);
/// Entries that have a number instead of a name are exported as "ordinal<number>".
void* GetProcAddress(HMODULE module, int ordinal);

/// An entry as a function that can be called; null when it is missing.
template <class Function, class Name>
Function* entry(HMODULE module, Name name) {
    return reinterpret_cast<Function*>(GetProcAddress(module, name));
}

}  // namespace tovan
