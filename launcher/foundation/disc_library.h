#pragma once

#include <string>

#include "platform/system/file_version.h"

/// The libraries that discs are recorded with, as the About box names them. Empty when they are
/// missing.
namespace tovan::launcher {

/// "7.1.2a"
std::u16string GetDiscLibraryVersion();
std::u16string versionText(const FileVersion& version);
/// "12"
std::u16string GetDiscDriverVersion();

}  // namespace tovan::launcher
