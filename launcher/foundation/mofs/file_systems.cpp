#include "launcher/foundation/mofs/file_systems.h"

#include <stdexcept>

namespace tovan::launcher::mofs {
namespace {

class NTFileSystem final : public BaseFileSystem {
    std::shared_ptr<NTFS_VOLUME> createVolume(char16_t letter) const override {
        return std::make_shared<NTFS_VOLUME>(letter);
    }
    std::shared_ptr<NTFS_DIR_ENTRY> createDirEntry() const override {
        return std::make_shared<NTFS_DIR_ENTRY>();
    }
};

constexpr NTFileSystem kLocalDisks;

constinit auto fileSystems = [] {
    std::array<const BaseFileSystem*, 21> table{};
    table[VT_NTFS] = &kLocalDisks;
    return table;
}();

constinit auto serverFactories = [] {
    constexpr std::size_t kDefault = 0;
    constexpr std::size_t kOlderLocal = 10;
    std::array<ServerFactory, 13> table{};
    table[kDefault] = table[ST_NT_LOCAL] =
        table[kOlderLocal] = [] { return std::make_shared<NT_LOCAL_SERVER>(); };
    return table;
}();

}  // namespace

void RegisterFileSystem(std::size_t type, const BaseFileSystem* system) {
    if (type >= fileSystems.size()) throw std::out_of_range("indexing FileSystems");
    fileSystems[type] = system;
}

void RegisterServerFactory(std::size_t type, ServerFactory factory) {
    if (type >= serverFactories.size()) throw std::out_of_range("indexing Servers");
    serverFactories[type] = factory;
}

const BaseFileSystem* GetFileSystem(std::size_t type) {
    return type < fileSystems.size() ? fileSystems[type] : nullptr;
}

std::shared_ptr<NT_LOCAL_SERVER> CreateServer(std::size_t type) {
    return type < serverFactories.size() && serverFactories[type] ? serverFactories[type]()
                                                                  : nullptr;
}

}  // namespace tovan::launcher::mofs
