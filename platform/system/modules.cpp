/*
 * Keeps the list of loaded libraries and answers questions about it by path, by address or by
 * handle. LoadLibrary turns a name into one canonical path, which decides whether a library is
 * already there and only counted, or is loaded, listed and told of it. FreeLibrary goes the other
 * way and acts on the last count. Both hold `loading` throughout, also while they call into the
 * library. Failures come back as null, false or an empty text, with the reason in the last error.
 */
#include "platform/system/modules.h"

#include <algorithm>
#include <atomic>
#include <mutex>

#include "platform/base/last_error.h"
#include "platform/system/host_folders.h"
#include "platform/system/module_data.h"
#include "platform/system/paths.h"

namespace tovan {
namespace {

namespace fs = std::filesystem;

/// One thread at a time loads or unloads. What a library does on these occasions may load others.
std::recursive_mutex loading;
std::vector<std::shared_ptr<ModuleData>> loaded;
// Atomic because it is set and read without `loading`. Nothing here resets it.
std::atomic<bool> codeStays = false;

fs::path fileOf(std::u16string_view name) {
    std::u16string path(name);
    // "C:\x.dll" has its colon at index 1 and "\\server\x.dll" starts with a backslash; "x.dll"
    // and "sub\x.dll" go below the program's folder.
    const bool isComplete = name.starts_with(u'\\') || name.find(u':') == 1;
    if (!isComplete) {
        path = fromHostPath(programFolder().native()) + u'\\' + path;
    }
    std::error_code missing;
    // Links are resolved, so two ways to one file give equal paths. A missing file gives an empty
    // path, which no loaded module has.
    return fs::canonical(findHostPath(path), missing);
}

template <class Test>
std::shared_ptr<ModuleData> findLoaded(Test test) {
    // LoadLibrary calls this with the lock already held, which only a recursive mutex allows.
    std::scoped_lock lock(loading);
    const auto found =
        std::ranges::find_if(loaded, [&](const auto& module) { return test(*module); });
    return found == loaded.end() ? nullptr : *found;
}

std::shared_ptr<ModuleData> findLoaded(const fs::path& file) {
    return findLoaded([&](const ModuleData& module) { return module.file == file; });
}

void notify(HMODULE module, const char* notice) {
    // For a library without the notice, the lookup sets the last error, though nothing has failed.
    if (auto* const notified = entry<void(HMODULE)>(module, notice)) notified(module);
}

}  // namespace

HMODULE LoadLibrary(std::u16string_view name) {
    std::scoped_lock lock(loading);
    const fs::path file = fileOf(name);
    if (!fs::is_regular_file(file)) {
        SetLastError(ERROR_MOD_NOT_FOUND);
        return {};
    }
    if (const auto known = findLoaded(file)) {
        ++known->uses;
        return known->handle();
    }
    const auto module = std::make_shared<ModuleData>(file);
    if (!module->usable()) {
        SetLastError(ERROR_BAD_EXE_FORMAT);
        return {};
    }
    // Listed before it is notified, so that moduleAttached can already find its own module, and
    // loading it again there only counts.
    loaded.push_back(module);
    notify(module->handle(), "moduleAttached");
    return module->handle();
}

bool FreeLibrary(HMODULE handle) {
    std::scoped_lock lock(loading);
    const auto module = ModuleData::find(handle);
    if (!module) {
        SetLastError(ERROR_INVALID_HANDLE);
        return false;
    }
    if (--module->uses > 0) return true;
    // Still listed at this point, so moduleDetached can use the handle as before.
    notify(handle, "moduleDetached");
    // `module` still holds a reference here. It is declared after the lock and so goes before it:
    // if it is the last one, the destructor runs under the lock.
    std::erase(loaded, module);
    return true;
}

void keepCodeLoaded() {
    codeStays = true;
}

bool isCodeKept() {
    return codeStays;
}

HMODULE GetModuleHandle(std::u16string_view name) {
    const auto module = findLoaded(fileOf(name));
    if (!module) SetLastError(ERROR_MOD_NOT_FOUND);
    return module ? module->handle() : HMODULE();
}

HMODULE moduleOf(const void* address) {
    const auto module =
        findLoaded([&](const ModuleData& module) { return module.contains(address); });
    return module ? module->handle() : HMODULE();
}

std::u16string GetModuleFileName(HMODULE handle) {
    if (!handle) return fromHostPath(fs::read_symlink("/proc/self/exe").native());
    const auto module = ModuleData::find(handle);
    if (!module) SetLastError(ERROR_INVALID_HANDLE);
    return module ? fromHostPath(module->file.native()) : std::u16string();
}

void* GetProcAddress(HMODULE handle, const char* name) {
    const auto module = ModuleData::find(handle);
    void* const found = module ? module->entry(name) : nullptr;
    // Without a module the handle is to blame, otherwise the name.
    if (!found) SetLastError(module ? ERROR_PROC_NOT_FOUND : ERROR_INVALID_HANDLE);
    return found;
}

void* GetProcAddress(HMODULE module, int ordinal) {
    // Number 3010 is looked up as "ordinal3010".
    return GetProcAddress(module, ("ordinal" + std::to_string(ordinal)).c_str());
}

}  // namespace tovan
