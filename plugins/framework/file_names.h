#pragma once

#include <string>
#include <string_view>

/// Paths and names as texts; platform/base/path_text.h has the rules.
namespace tovan::plugin {

std::u16string RemoveFileExtension(std::u16string_view path);
/// Without its dot.
std::u16string GetFileExtension(std::u16string_view path);
std::u16string GetFileNameFromPath(std::u16string_view path);
std::u16string GetParentFolder(std::u16string_view path);
std::u16string CombinePath(std::u16string_view folder, std::u16string_view name);
void AddBackslash(std::u16string& path);
/// Without any of : / \ * ? " < > | and without control characters. Shorter when no disk
/// would take it.
std::u16string RemoveInvalidFileNameChars(std::u16string_view name);

}  // namespace tovan::plugin
