/*
 * Turns the path of a library into the form that the registry gets, and has a library register
 * itself by loading it just for that call.
 */
#include "platform/system/installed_files.h"

#include "platform/base/hresult.h"
#include "platform/base/path_text.h"
#include "platform/system/host_folders.h"
#include "platform/system/modules.h"
#include "platform/system/paths.h"

namespace tovan {

std::u16string registeredPath(std::u16string_view path) {
    const std::u16string installed = joinPath(fromHostPath(programFolder().native()), u"");
    if (path.starts_with(installed)) path.remove_prefix(installed.size());
    return std::u16string(path);
}

bool registerLibrary(std::u16string_view name) {
    const HMODULE module = LoadLibrary(name);
    if (!module) return false;
    auto* const registerServer = entry<HRESULT()>(module, "DllRegisterServer");
    const bool registered = registerServer && SUCCEEDED(registerServer());
    // Only after the call, since the function's code lies in the module. A library without that
    // entry point is freed as well.
    FreeLibrary(module);
    return registered;
}

}  // namespace tovan
