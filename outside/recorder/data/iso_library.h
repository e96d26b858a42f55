#pragma once

#include <sys/types.h>

#include <cstdint>
#include <memory>

// The type for a source of blocks is libburn's; either header can declare it.
#define LIBISOFS_WITHOUT_LIBBURN yes
#include <libisofs/libisofs.h>

#include "outside/recorder/result.h"

namespace tovan::recorder {

template <auto Release>
struct Releases {
    void operator()(auto* object) const { Release(object); }
};
using IsoImagePointer = std::unique_ptr<IsoImage, Releases<iso_image_unref>>;

/// Before any call of libisofs; more than once does no harm.
void startIsoLibrary();
/// Throws a Failure with the library's own words for a negative code.
int checkIso(int code, Result result);

}  // namespace tovan::recorder
