/*
 * Looks up strings, menus, keys, dialogs and pictures by number in loaded libraries, which are zip
 * archives. readResourceTexts() parses the XML parts of a library once into a ResourceTexts, and
 * the lookups then search its maps; pictures are read from the archive at each request. A list of
 * string modules, guarded by a mutex, serves the searches that name no module.
 */
#include "platform/resources/resources.h"

#include <iostream>
#include <mutex>

#include "platform/base/format.h"
#include "platform/base/text.h"
#include "platform/formats/zip_archive.h"
#include "platform/resources/module_search.h"
#include "platform/resources/resource_text.h"
#include "platform/system/module_data.h"
#include "platform/system/paths.h"

namespace tovan {
namespace {

// Guards stringModules. It is not recursive, so nothing called while it is held may add or remove
// a string module.
std::mutex changing;
std::vector<HMODULE> stringModules;

/// What has the number in one of a module's tables, or null.
template <class Thing>
const Thing* find(HMODULE handle, std::map<UINT, Thing> ResourceTexts::*table, UINT id) {
    // A handle without module data, or a module without texts, counts as having nothing. That lets
    // the searches pass over such modules in the list.
    const auto module = ModuleData::find(handle);
    if (!module || !module->texts()) return nullptr;
    const auto& things = module->texts()->*table;
    const auto found = things.find(id);
    return found == things.end() ? nullptr : &found->second;
}

// Opens the archive anew each time. An unreadable one is reported on the error stream and then
// looks to the caller like a missing picture.
std::vector<std::byte> findPicture(HMODULE module, std::u16string_view folder, UINT id) {
    const std::u16string library = GetModuleFileName(module);
    try {
        const ZipArchive archive(library);
        // The order is a preference: for icon 4, "icons/4.svg" wins over "icons/4.png", and that
        // over "icons/4.ico".
        for (const char16_t* ending : {u"svg", u"png", u"ico"}) {
            const auto file = archive.read(format(u"%s/%u.%s", folder, id, ending));
            if (file) return *file;
        }
    } catch (ZipError) {
        std::cerr << "modules: " << toUtf8(library) << ": " << toUtf8(folder) << ' ' << id
                  << " is damaged" << std::endl;
    }
    return {};
}

}  // namespace

std::shared_ptr<const ResourceTexts> readResourceTexts(const std::filesystem::path& file) {
    // Declared outside the try block so that the handler can say which part was being read.
    std::string_view part;
    try {
        const ZipArchive archive(fromHostPath(file.native()));
        // Sends an archive that could not be opened to the same handler as one that breaks while
        // being read.
        if (!archive) throw ZipError::damaged;
        auto texts = std::make_shared<ResourceTexts>();
        for (const char* name : {"strings.xml", "menus.xml", "dialogs.xml"}) {
            part = name;
            // A library may lack any of the three parts. All go into the same ResourceTexts, and
            // one mistake discards the whole.
            if (const auto xml = archive.read(fromUtf8(part))) texts->read(*xml);
        }
        return texts;
    } catch (const ResourceError& error) {
        std::cerr << "modules: " << file << ", " << part << ": " << error.what() << std::endl;
    } catch (ZipError) {
        std::cerr << "modules: " << file << " is damaged" << std::endl;
    }
    return nullptr;
}

std::u16string LoadString(HMODULE module, UINT id) {
    const std::u16string* const text = find(module, &ResourceTexts::strings, id);
    return text ? *text : std::u16string();
}

std::u16string LoadString(UINT id) {
    std::scoped_lock lock(changing);
    for (const HMODULE module : stringModules) {
        // Finding the string ends the search even if its text is empty. The text is copied while
        // the lock is held.
        if (const auto* text = find(module, &ResourceTexts::strings, id)) return *text;
    }
    return {};
}

void addStringModule(HMODULE module) {
    std::scoped_lock lock(changing);
    stringModules.push_back(module);
}

void removeStringModule(HMODULE module) {
    std::scoped_lock lock(changing);
    // Takes out every occurrence, however often the module was added.
    std::erase(stringModules, module);
}

const MenuTemplate* findMenu(HMODULE module, UINT id) {
    return find(module, &ResourceTexts::menus, id);
}

const AcceleratorTable* findAccelerators(HMODULE module, UINT id) {
    return find(module, &ResourceTexts::accelerators, id);
}

const DialogTemplate* findDialog(HMODULE module, UINT id) {
    return find(module, &ResourceTexts::dialogs, id);
}

// Takes the lookup as a parameter since findMenu() and findDialog() return different pointer
// types; only whether the result is null matters here.
template <class Find>
static HMODULE moduleWith(Find find, UINT id) {
    std::scoped_lock lock(changing);
    for (const HMODULE module : stringModules) {
        if (find(module, id)) return module;
    }
    return {};
}

HMODULE moduleWithMenu(UINT id) {
    return moduleWith(findMenu, id);
}

HMODULE moduleWithDialog(UINT id) {
    return moduleWith(findDialog, id);
}

std::vector<std::byte> findIcon(HMODULE module, UINT id) {
    return findPicture(module, u"icons", id);
}

std::vector<std::byte> findBitmap(HMODULE module, UINT id) {
    return findPicture(module, u"bitmaps", id);
}

}  // namespace tovan
