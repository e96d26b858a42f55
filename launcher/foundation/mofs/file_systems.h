#pragma once

#include "launcher/foundation/mofs/local_server.h"

/// Who makes the objects for a type of volume or server. Local disks are entered from the start.
namespace tovan::launcher::mofs {

class BaseFileSystem {
  public:
    virtual std::shared_ptr<NTFS_VOLUME> createVolume(char16_t letter) const = 0;
    virtual std::shared_ptr<NTFS_DIR_ENTRY> createDirEntry() const = 0;

  protected:
    ~BaseFileSystem() = default;
};

using ServerFactory = std::shared_ptr<NT_LOCAL_SERVER> (*)();

// Only before other threads use the tables. Both throw std::out_of_range for an unknown type.
void RegisterFileSystem(std::size_t type, const BaseFileSystem* system);
void RegisterServerFactory(std::size_t type, ServerFactory factory);

// Null where nobody is entered.
const BaseFileSystem* GetFileSystem(std::size_t type);
std::shared_ptr<NT_LOCAL_SERVER> CreateServer(std::size_t type = ST_NT_LOCAL);

}  // namespace tovan::launcher::mofs
