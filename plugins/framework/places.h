#pragma once

#include <optional>

#include "plugins/framework/task_host.h"

/// The folders and drives that tasks work with: judging, choosing, claiming and showing them.
namespace tovan::plugin {

bool IsOpticalDrive(std::u16string_view path);
/// Found out by trying.
bool CanWriteToFolder(std::u16string_view folder);
/// The user's documents, or their home when there is no such folder.
std::u16string documentsFolder();

/// The folder that the user chooses; empty when they don't. Without a title or a parent the
/// launcher has its own.
std::u16string askForFolder(const PluginHost& host, std::u16string_view title,
                            std::u16string_view start, HWND parent = {});

/// Keeps other tasks off a path until UnusePaths(). When one has it already, answers its name.
std::optional<std::u16string> claimPath(const TaskHost& host, std::u16string_view path);

/// As the user knows it, and shortened in the middle to that width in the control's font.
std::u16string fitPath(HWND control, std::u16string_view path, LONG width);

}  // namespace tovan::plugin
