#pragma once

#include <sys/types.h>

#include <cstdint>
#include <memory>

// The type for a source of blocks is libburn's; either header can declare it.
#define LIBISOFS_WITHOUT_LIBBURN yes
#include <libisofs/libisofs.h>

#include "outside/recorder/result.h"
#include "platform/base/owned.h"

namespace tovan::recorder {

void releaseIsoImage(IsoImage* image);
using IsoImagePointer = Owned<IsoImage, releaseIsoImage>;
void releaseIsoNode(IsoNode* node);
/// One that is in no folder.
using IsoNodePointer = Owned<IsoNode, releaseIsoNode>;

/// libisofs keeps its iterators in one list, and counts its images in one object, without a lock.
/// So threads take turns where they make, walk or free a tree.
class IsoTurn {
  public:
    /// False lets the others in meanwhile: a drive is slow, and its holder may wait for a turn.
    explicit IsoTurn(bool holds = true);
    ~IsoTurn();
    IsoTurn(const IsoTurn&) = delete;
    IsoTurn& operator=(const IsoTurn&) = delete;

  private:
    const bool held_;
};

/// An empty one, for any thread. Comes before any other call of libisofs.
IsoImagePointer newIsoImage(Result onFailure);
/// Throws a Failure with the library's own words for a negative code.
int checkIso(int code, Result result);

}  // namespace tovan::recorder
