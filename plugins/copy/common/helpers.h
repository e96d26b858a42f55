#pragma once

#include "plugins/framework/plugin_host.h"

/// Folders, and the list of recent images.
namespace tovan::caddeck {

/// Links are removed, not followed. An empty path and a root are left alone.
void DeleteFolderTree(std::u16string_view folder);
/// Each file counts with its whole kilobytes.
LONG FolderSizeKB(std::u16string_view folder);

/// Where dialogs for images begin.
std::u16string imageFolder(const plugin::PluginHost& host);
/// The newest first.
std::vector<std::u16string> recentImages(const plugin::PluginHost& host);
void addRecentImage(const plugin::PluginHost& host, std::u16string_view path);

}  // namespace tovan::caddeck
