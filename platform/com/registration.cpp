/*
 * Enters the classes of a server and its type library into the registry and takes them out again.
 * ClassKeys derives the key names from the server and the class, so both directions work on the
 * same keys. A failing write() throws, which ends the registration at that point; entries already
 * written stay.
 */
#include "platform/com/registration.h"
#include "platform/base/last_error.h"
#include "platform/system/installed_files.h"
#include "platform/system/registry.h"

namespace tovan {
namespace {

/// Writes a text, with the key that it belongs to; throws if that fails.
void write(const std::u16string& path, std::u16string_view name, std::u16string_view text) {
    const RegistryKey key = RegistryKey::create(Hive::classesRoot, path);
    // The error code is fetched at once, before another call can replace it.
    if (!key || !key.set(name, text)) throw HRESULT_FROM_WIN32(GetLastError());
}

void removeKey(const std::u16string& path) {
    // An absent one is fine.
    RegistryKey::open(Hive::classesRoot, u"").deleteTree(path);
}

/// Where a class is entered, and what it is called there.
struct ClassKeys {
    // Server "Sample" and class "Plugin" give "Sample.Plugin" and "Sample.Plugin.1".
    ClassKeys(const Server& server, const ServerClass& entry)
        : id(StringFromGUID2(entry.id)),
          progId(std::u16string(server.name) + u"." + std::u16string(entry.name)),
          versionedProgId(progId + u".1"),
          path(u"CLSID\\" + id) {}

    // Members are initialized in the order of their declaration, and versionedProgId and path are
    // built from progId and id, so those have to come first.
    std::u16string id;
    std::u16string progId;
    std::u16string versionedProgId;
    std::u16string path;
};

void registerClass(const Server& server, const ServerClass& entry, std::u16string_view file) {
    const ClassKeys keys(server, entry);
    const std::u16string description = std::u16string(entry.name) + u" Class";
    for (const std::u16string& progId : {keys.versionedProgId, keys.progId}) {
        write(progId, u"", description);
        write(progId + u"\\CLSID", u"", keys.id);
    }
    write(keys.progId + u"\\CurVer", u"", keys.versionedProgId);

    // Nothing that an older version has entered stays.
    removeKey(keys.path);
    write(keys.path, u"", description);
    write(keys.path + u"\\ProgID", u"", keys.versionedProgId);
    write(keys.path + u"\\VersionIndependentProgID", u"", keys.progId);
    write(keys.path + u"\\Programmable", u"", u"");
    write(keys.path + u"\\InprocServer32", u"", registeredPath(file));
    // Without a model the value is left out rather than written empty; one from an earlier
    // registration went with the key above.
    if (!entry.threadingModel.empty()) {
        write(keys.path + u"\\InprocServer32", u"ThreadingModel", entry.threadingModel);
    }
    if (entry.hasAppId) write(keys.path, u"AppID", StringFromGUID2(server.appId));
    write(keys.path + u"\\TypeLib", u"", StringFromGUID2(server.library.id));
}

}  // namespace

HRESULT registerServer(const Server& server, std::u16string_view path) {
    return resultOf([&] {
        const std::u16string name(server.name);
        const std::u16string appId = StringFromGUID2(server.appId);
        write(u"AppID\\" + appId, u"", name);
        write(u"AppID\\" + name + u".DLL", u"AppID", appId);
        for (const ServerClass& entry : server.classes) registerClass(server, entry, path);
        return RegisterTypeLib(server.library, path);
    });
}

HRESULT unregisterServer(const Server& server) {
    return resultOf([&] {
        // The AppID entries that registerServer() made stay. Deleting the trees takes the CLSID
        // and CurVer keys below the names along.
        for (const ServerClass& entry : server.classes) {
            const ClassKeys keys(server, entry);
            for (const auto& key : {keys.path, keys.progId, keys.versionedProgId}) removeKey(key);
        }
        return UnRegisterTypeLib(server.library);
    });
}

}  // namespace tovan
