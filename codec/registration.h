#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/base/guid.h"

/// Where codec classes and installed codecs stand in the registry.
namespace tovan {

/// The path of the library that this code is part of.
std::u16string ownLibrary();

/// Names the library that makes objects of a class.
bool registerCodecClass(const GUID& classId, std::u16string_view library);
void unregisterCodecClass(const GUID& classId);
/// Empty when the class is not registered.
std::u16string codecClassLibrary(const GUID& classId);

/// How an installed codec loads what it needs itself.
struct CodecLoading {
    std::u16string filterPath;
    bool forceLocal = false;
};

struct InstalledCodec {
    GUID classId;
    CodecLoading loading;
};

/// A class that is registered and offers itself to codec managers.
bool installCodec(const GUID& classId, std::u16string_view library);
void uninstallCodec(const GUID& classId);
/// In the order of their installation.
std::vector<InstalledCodec> installedCodecs();

}  // namespace tovan
