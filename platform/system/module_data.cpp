#include "platform/system/module_data.h"

#include <dlfcn.h>
#include <link.h>

#include <array>
#include <fstream>
#include <iostream>

namespace tovan {
namespace {

/// Where the host's loader has put the library around an address.
const void* libraryAround(const void* address) {
    Dl_info library{};
    return dladdr(address, &library) ? library.dli_fbase : nullptr;
}

/// Debian's libraries are not made to be unloaded: they lose their global memory, and some leave
/// threads behind. So those that a module needs stay when it goes.
void pinDependencies(const link_map& module) {
    const ElfW(Dyn)* names = module.l_ld;
    while (names->d_tag != DT_STRTAB) ++names;
    for (const ElfW(Dyn)* entry = module.l_ld; entry->d_tag != DT_NULL; ++entry) {
        if (entry->d_tag != DT_NEEDED) continue;
        const char* name = reinterpret_cast<const char*>(names->d_un.d_ptr) + entry->d_un.d_val;
        dlopen(name, RTLD_LAZY | RTLD_NOLOAD | RTLD_NODELETE);
    }
}

/// Libraries of resources are archives.
bool isArchive(const std::filesystem::path& file) {
    std::array<char, 2> beginning{};
    std::ifstream(file, std::ios::binary).read(beginning.data(), beginning.size());
    return beginning == std::array{'P', 'K'};
}

/// The host's loader maps a library without looking at its length, and the program dies of SIGBUS
/// where a part is missing. The section headers are the last thing in an ELF file.
bool isCutOff(const std::filesystem::path& file) {
    ElfW(Ehdr) header{};
    std::ifstream stream(file, std::ios::binary);
    if (!stream.read(reinterpret_cast<char*>(&header), sizeof header)) return false;
    const auto size = static_cast<std::uint64_t>(stream.seekg(0, std::ios::end).tellg());
    return header.e_shoff + std::uint64_t{header.e_shnum} * header.e_shentsize > size;
}

}  // namespace

ModuleData::ModuleData(std::filesystem::path path) : file(std::move(path)) {
    if (isArchive(file)) {
        texts_ = readResourceTexts(file);
    } else if (isCutOff(file)) {
        std::cerr << "modules: " << file << " is damaged" << std::endl;
    } else {
        loadCode();
    }
}

ModuleData::~ModuleData() {
    if (code_ && !isCodeKept()) dlclose(code_);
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
    pinDependencies(*place);
}

void* ModuleData::entry(const char* name) const {
    {
        const std::scoped_lock lock(caching_);
        if (const auto known = entries_.find(name); known != entries_.end()) return known->second;
    }
    void* const found = code_ ? dlsym(code_, name) : nullptr;
    // The host also looks into the libraries that this one uses.
    if (!found || !contains(found)) return nullptr;
    const std::scoped_lock lock(caching_);
    return entries_[name] = found;
}

bool ModuleData::contains(const void* address) const {
    return base_ && libraryAround(address) == base_;
}

}  // namespace tovan
