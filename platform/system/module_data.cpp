#include "platform/system/module_data.h"

#include <dlfcn.h>
#include <link.h>

#include <array>
#include <fstream>
#include <iostream>

#include "platform/base/text.h"
#include "platform/formats/zip_archive.h"
#include "platform/system/paths.h"
#include "platform/system/resource_text.h"

namespace tovan {
namespace {

/// Where the host's loader has put the library around an address.
const void* libraryAround(const void* address) {
    Dl_info library{};
    return dladdr(address, &library) ? library.dli_fbase : nullptr;
}

/// Libraries of resources are archives.
bool isArchive(const std::filesystem::path& file) {
    std::array<char, 2> beginning{};
    std::ifstream(file, std::ios::binary).read(beginning.data(), beginning.size());
    return beginning == std::array{'P', 'K'};
}

}  // namespace

ModuleData::ModuleData(std::filesystem::path path) : file(std::move(path)) {
    if (isArchive(file)) {
        loadTexts();
    } else {
        loadCode();
    }
}

ModuleData::~ModuleData() {
    if (code_) dlclose(code_);
}

void ModuleData::loadCode() {
    code_ = dlopen(file.c_str(), RTLD_NOW | RTLD_LOCAL);
    if (!code_) {
        std::cerr << "modules: " << dlerror() << std::endl;
        return;
    }
    const link_map* place = nullptr;
    dlinfo(code_, RTLD_DI_LINKMAP, &place);
    base_ = libraryAround(place->l_ld);
}

void ModuleData::loadTexts() {
    std::string_view part;
    try {
        const ZipArchive archive(fromHostPath(file.native()));
        if (!archive) throw ZipError::damaged;
        auto texts = std::make_unique<ResourceTexts>();
        for (const char* name : {"strings.xml", "menus.xml", "dialogs.xml"}) {
            part = name;
            if (const auto xml = archive.read(fromUtf8(part))) texts->read(*xml);
        }
        texts_ = std::move(texts);
    } catch (const ResourceError& error) {
        std::cerr << "modules: " << file << ", " << part << ": " << error.what() << std::endl;
    } catch (ZipError) {
        std::cerr << "modules: " << file << " is damaged" << std::endl;
    }
}

void* ModuleData::entry(const char* name) const {
    void* const found = code_ ? dlsym(code_, name) : nullptr;
    // The host also looks into the libraries that this one uses.
    return found && contains(found) ? found : nullptr;
}

bool ModuleData::contains(const void* address) const {
    return base_ && libraryAround(address) == base_;
}

}  // namespace tovan
