#pragma once

#include "plugins/framework/files.h"
#include "plugins/framework/places.h"

namespace tovan::brantor {

/// The user's music, or else their documents.
inline std::u16string musicFolder() {
    const std::u16string folder = plugin::GetSpecialFolderPath(CSIDL_MYMUSIC);
    return folder.empty() ? plugin::documentsFolder() : folder;
}
/// At first that one, and then the folder that the setting remembers.
inline std::u16string musicFolder(const plugin::PluginHost& host,
                                  const plugin::PluginSetting<std::u16string>& remembered) {
    const std::u16string folder = host.get(remembered);
    return folder.empty() ? musicFolder() : folder;
}

}  // namespace tovan::brantor
