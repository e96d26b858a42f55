#pragma once

#include <limits>

#include "launcher/foundation/mofs/common.h"

/// The operations of the model that local disks have no answer to.
namespace tovan::launcher::mofs {

class BASE_SERVER : public BASE_COMMON {
  public:
    int getServerType() const { return type_; }
    bool getServerFlag() const { return false; }
    int getMaxValue() const { return std::numeric_limits<int>::max(); }

    int init() { return notImplemented(u"init"); }
    int setPassword() { return notImplemented(u"setPassword"); }
    int getUserID() { return notImplemented(u"getUserID"); }
    int getGroupID() { return notImplemented(u"getGroupID"); }
    int getUserName() { return notImplemented(u"getUserName"); }
    int getGroupName() { return notImplemented(u"getGroupName"); }
    int lookupVolume() { return notImplemented(u"lookupVolume"); }
    int lookupFileChannel() { return notImplemented(u"lookupFileChannel"); }
    int resolveAlias() { return notImplemented(u"resolveAlias"); }

  protected:
    explicit BASE_SERVER(int type) : BASE_COMMON(serverTypeName(type)), type_(type) {}

  private:
    int type_;
};

class BASE_VOLUME : public BASE_COMMON {
  public:
    int type() const { return type_; }

    int setUserID() { return notImplemented(u"setUserID"); }
    int setGroupID() { return notImplemented(u"setGroupID"); }
    int mount() { return notImplemented(u"mount"); }
    int purge() { return notImplemented(u"purge"); }
    int setAccess() { return notImplemented(u"setAccess"); }
    int getSCSIid() { return notImplemented(u"getSCSIid"); }
    int getDevice() { return notImplemented(u"getDevice"); }
    int getRPCInfo() { return notImplemented(u"getRPCInfo"); }
    int getDirEntry() { return notImplemented(u"getDirEntry"); }
    int lookupUFID() { return notImplemented(u"lookupUFID"); }
    int allocateBlocks() { return notImplemented(u"allocateBlocks"); }
    int getSectorInfo() { return notImplemented(u"getSectorInfo"); }
    int getSectorTags() { return notImplemented(u"getSectorTags"); }
    int setSectorInfo() { return notImplemented(u"setSectorInfo"); }
    int GetPartitionStart() { return notImplemented(u"GetPartitionStart"); }
    int GetPartitionSize() { return notImplemented(u"GetPartitionSize"); }
    int getVolumePreformance() { return notImplemented(u"getVolumePreformance"); }

  protected:
    explicit BASE_VOLUME(int type) : BASE_COMMON(MOFSVolumeTypeName(type)), type_(type) {}

  private:
    int type_;
};

class BASE_DIR_ENTRY : public BASE_COMMON {
  public:
    int writeInfo() { return notImplemented(u"writeInfo"); }
    int writeAccessInfo() { return notImplemented(u"writeAccessInfo"); }
    int getMediaByteLocation() { return notImplemented(u"getMediaByteLocation"); }
    int getEAEntries() { return notImplemented(u"getEAEntries"); }
    int getURL() { return notImplemented(u"getURL"); }
    int setAccessInfo() { return writeAccessInfo(); }

  protected:
    explicit BASE_DIR_ENTRY(int type) : BASE_COMMON(MOFSVolumeTypeName(type)) {}
};

}  // namespace tovan::launcher::mofs
