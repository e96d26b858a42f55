#pragma once

#include "plugins/framework/files.h"
#include "plugins/framework/places.h"

namespace tovan::brantor {

/// The folder that the setting remembers; at first the user's music, or else their documents.
inline std::u16string musicFolder(const plugin::PluginHost& host,
                                  const plugin::Setting<std::u16string>& remembered) {
    std::u16string folder = host.get(remembered);
    if (folder.empty()) folder = plugin::GetSpecialFolderPath(CSIDL_MYMUSIC);
    return folder.empty() ? plugin::documentsFolder() : folder;
}

}  // namespace tovan::brantor
