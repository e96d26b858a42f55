#pragma once

#include "plugins/framework/plugin_host.h"

/// The image files that the user has recorded or saved last.
namespace tovan::caddeck {

/// Where dialogs for images begin.
std::u16string imageFolder(const plugin::PluginHost& host);
/// The newest first.
std::vector<std::u16string> recentImages(const plugin::PluginHost& host);
void addRecentImage(const plugin::PluginHost& host, std::u16string_view path);

}  // namespace tovan::caddeck
