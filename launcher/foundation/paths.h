#pragma once

#include <string>
#include <string_view>

#include "platform/system/volumes.h"

/// Paths as texts: nothing here looks at a disk, but to learn what kind it is. New code takes
/// platform/base/path_text.h; what differs from that is said here.
namespace tovan::launcher {

/// Joined with one backslash. An empty folder gives the name.
std::u16string CombinePath(std::u16string_view folder, std::u16string_view name);
/// The same, with "folder\..\" taken out.
std::u16string CombinePathA(std::u16string_view folder, std::u16string_view name);
std::u16string EnsureTrailingBackslash(std::u16string_view path);
std::u16string RemoveTrailingBackslash(std::u16string_view path);

/// "C:\a\" for "C:\a\b" and for "C:\a\b\": unlike parentFolder(), with the separator.
std::u16string GetParentFolder(std::u16string_view path);
/// "C:\" or "\\server\share"; empty for a path that is not complete.
std::u16string GetPathRoot(std::u16string_view path);
/// What follows the last backslash or slash; unlike fileName(), the whole path when nothing does.
std::u16string GetFileNameFromPath(std::u16string_view path);
/// What follows the last backslash, cut to that length; a path without one stays whole.
std::u16string GetFileNamePart(std::u16string_view path,
                               std::size_t longest = std::u16string_view::npos);
/// The extension() without its dot.
std::u16string GetFileExtension(std::u16string_view path);
/// Replaces what follows the last dot, or adds the extension. A dot in a folder's name counts, so
/// "C:\my.music\track" becomes "C:\my.wav": new code takes withExtension().
std::u16string ChangeFileExtension(std::u16string_view path, std::u16string_view extension);
/// Leaves out what no file name may contain.
std::u16string MakeValidFileName(std::u16string_view name);

DriveType GetPathDriveType(std::u16string_view path);
bool IsCdRomPath(std::u16string_view path);

bool IsPlaylistFile(std::u16string_view path);
/// The track that a path such as "D:\Track05.cda" on a disc, or "wmpcd://0/5", stands for; -1 for
/// any other.
int GetCdTrackNumber(std::u16string_view path);
/// What follows "file::" in an entry of the media library; without that mark the text itself.
std::u16string StripFilePrefix(std::u16string_view text);

/// Ends a command line at the first blank behind its last dot. Throws E_INVALIDARG for a line
/// without a dot.
std::u16string StripCommandArguments(std::u16string_view commandLine);
/// The next piece between delimiters; `position` moves behind it. Empty, and -1, when none is left.
std::u16string GetNextToken(std::u16string_view text, std::u16string_view delimiters,
                            int& position);

/// The first complete path in a text; empty when there is none.
std::u16string_view ExtractPathFromText(std::u16string_view text);
/// Hides one more folder: "C:\a\b\c.txt", "C:\a\...\c.txt", "C:\...\c.txt". The same path when
/// there is none left.
std::u16string AbbreviatePathOnce(std::u16string_view path);

}  // namespace tovan::launcher
