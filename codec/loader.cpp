/*
 * Makes codec objects by class id: looks up the library for the class, loads it and asks its
 * DllZmGetClassObject for the object. A loaded library stays, with one count held in a shared
 * list, until ComponentLoaderShutdown() lets them all go.
 */
#include "codec/loader.h"

#include <mutex>
#include <vector>

#include "codec/registration.h"
#include "platform/system/modules.h"

namespace tovan {
namespace {

using Initialize = void(int);
using GetClassObject = CodecResult(const GUID&, const GUID&, void**);
using CleanUp = void();

/// The platform calls into a library under its own lock when it lets go of it, so FreeLibrary is
/// never called under ours.
class LoadedModules {
  public:
    /// Takes over a count of the module.
    void add(HMODULE module) {
        auto* const initialize = entry<Initialize>(module, "DllZmInitialize");
        std::unique_lock locked(mutex_);
        if (std::ranges::find(modules_, module) != modules_.end()) {
            // The list already holds a count of this module, so the second one can go back and the
            // library stays loaded.
            locked.unlock();
            FreeLibrary(module);
            return;
        }
        modules_.push_back(module);
        // Still under the lock: a second thread with the same library waits in add(), and can't
        // ask for objects before this has returned.
        if (initialize) initialize(0);
    }

    void unloadAll() {
        // The list is emptied first, so the libraries are called without the lock, and a second
        // call finds nothing to free.
        for (const HMODULE module : takeAll()) {
            if (auto* cleanUp = entry<CleanUp>(module, "DllZmCleanUpBeforeUnload")) cleanUp();
            FreeLibrary(module);
        }
    }

  private:
    std::vector<HMODULE> takeAll() {
        const std::lock_guard locked(mutex_);
        return std::exchange(modules_, {});
    }

    std::mutex mutex_;
    std::vector<HMODULE> modules_;
};

LoadedModules& loadedModules() {
    static LoadedModules modules;
    return modules;
}

}  // namespace

CodecResult ZmCreateInstance(const GUID& classId, const GUID& interfaceId, void** object) {
    if (!object) return CodecResult::invalidArgument;
    *object = nullptr;
    return guarded([&] {
        const std::u16string library = codecClassLibrary(classId);
        const HMODULE module = library.empty() ? HMODULE() : LoadLibrary(library);
        if (!module) return CodecResult::notInstalled;
        loadedModules().add(module);
        auto* getClassObject = entry<GetClassObject>(module, "DllZmGetClassObject");
        if (!getClassObject) return CodecResult::notInstalled;
        const CodecResult result = getClassObject(classId, interfaceId, object);
        // Success without an object becomes a failure, so ok promises a pointer that isn't null.
        return result == CodecResult::ok && !*object ? CodecResult::unknown : result;
    });
}

void ComponentLoaderShutdown() {
    // Objects from these libraries have to be released before this, as their code goes too.
    loadedModules().unloadAll();
}

}  // namespace tovan
