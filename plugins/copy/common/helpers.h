#pragma once

#include "plugins/framework/plugin_host.h"

/// Folders, the list of recent images, and the way to the launcher's program.
namespace tovan::caddeck {

/// Links are removed, not followed. An empty path and a root are left alone.
void DeleteFolderTree(std::u16string_view folder);
/// Each file counts with its whole kilobytes.
LONG FolderSizeKB(std::u16string_view folder);
bool IsFolderWritable(std::u16string_view folder);
bool IsOpticalDrive(std::u16string_view path);

/// Where dialogs for images begin.
std::u16string imageFolder(const plugin::PluginHost& host);
/// The newest first.
std::vector<std::u16string> recentImages(const plugin::PluginHost& host);
void addRecentImage(const plugin::PluginHost& host, std::u16string_view path);

/// Empty when the launcher is not installed.
std::u16string GetHubProgramPath();
/// Starts the launcher.
bool RunProgram(std::u16string_view commandLine);

}  // namespace tovan::caddeck
