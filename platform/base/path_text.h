#pragma once

#include <string>
#include <string_view>

/// Paths as texts: nothing here looks at a disk. Backslash and slash both separate, and separators
/// at the end make no difference. A root is "C:\", "\\server\share" or "\".
namespace tovan {

/// "b.txt" for "C:\a\b.txt", "b" for "C:\a\b\"; empty for a root.
std::u16string fileName(std::u16string_view path);
/// "C:\a" for "C:\a\b", "C:\" for "C:\a"; empty for a root and for a bare name.
std::u16string parentFolder(std::u16string_view path);
/// With one separator between them. An empty folder gives the name, an empty name the folder with
/// a separator at its end.
std::u16string joinPath(std::u16string_view folder, std::u16string_view name);

/// With its dot: ".gz" for "a.tar.gz". A dot in a folder's name begins none, nor does the first
/// character of a name: ".profile" has no extension.
std::u16string extension(std::u16string_view path);
/// For telling a file's type, where the name may be missing: the same, but ".mp3" for ".mp3".
std::u16string typeExtension(std::u16string_view path);
/// Whether that is the typeExtension(), in any case; `wanted` comes with or without its dot.
bool hasExtension(std::u16string_view path, std::u16string_view wanted);
/// Replaces or adds the extension(); `wanted` comes with or without its dot, and empty removes it.
std::u16string withExtension(std::u16string_view path, std::u16string_view wanted);

/// One form for all spellings of a file's name that some system takes for the same: neither case
/// nor the way in which an accent is written makes a difference. "Ö" is one character or, on disks
/// of some systems, an O and its dots.
std::u16string nameKey(std::u16string_view name);

/// What no name may contain that is to be read on other systems too.
inline constexpr std::u16string_view kInvalidInFileNames = uR"(:/\*?"<>|)";
/// The name without these, and without control characters.
std::u16string validFileName(std::u16string_view name);

}  // namespace tovan
