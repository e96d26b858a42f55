#pragma once

#include <sys/stat.h>

#include "platform/system/descriptor.h"

namespace tovan {

/// What somebody does with an open file.
enum class Access : unsigned { read = 1, write = 2, readWrite = 3 };
/// What others may do with it meanwhile, in every process.
enum class Share : unsigned { none = 0, read = 1, write = 2, readWrite = 3 };

/// Tells all processes of the user how a file is in use, until the claim or its process ends.
///
/// The host's own locks on files cannot say it: they need the right to write where they hold off
/// everybody, other programs use them in their ways, and not every file system keeps them. So all
/// claims are locks on single bytes of one empty file that the suite has for itself.
class OpenFileClaim {
  public:
    /// Claims nothing, which nobody contradicts.
    OpenFileClaim() = default;
    /// Not granted, with ERROR_SHARING_VIOLATION, when it contradicts somebody else's claim.
    OpenFileClaim(const struct stat& file, Access access, Share share);
    OpenFileClaim(OpenFileClaim&&) = default;
    OpenFileClaim& operator=(OpenFileClaim&&) = default;
    ~OpenFileClaim();

    bool granted() const { return granted_; }

  private:
    Descriptor locks_;
    bool granted_ = true;
};

}  // namespace tovan
