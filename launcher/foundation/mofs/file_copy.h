#pragma once

#include "launcher/foundation/mofs/file_spec.h"
#include "launcher/foundation/status.h"

/// Copies that report to a status, if there is one, and end when that throws. Without a buffer they
/// take a small one of their own.
namespace tovan::launcher::mofs {

/// The destination is replaced once the copy is whole, and is never locked.
void CopyFile(const FileSpec& source, const FileSpec& destination, std::span<std::byte> buffer,
              bool checksSpace, TovanStatus* status);
/// Aliases in the tree stay aliases. Names that differ only in case are refused. After a failure
/// the files that were finished stay.
void CopyTree(const FileSpec& source, const FileSpec& destination, std::span<std::byte> buffer,
              bool checksSpace, TovanStatus* status);

}  // namespace tovan::launcher::mofs
