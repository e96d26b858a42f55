#pragma once

#include <string>
#include <string_view>

/// Paths as the file-system layer cuts them: only the backslash separates, and every dot counts.
namespace tovan::launcher::mofs {

using Text = std::u16string;
using TextView = std::u16string_view;

/// The name without its extension.
Text GetBaseName(TextView path);
/// With its backslash; a bare name stays.
Text GetFolderPart(TextView path);
/// Without the dot.
Text GetExtension(TextView path);
/// What stands before the first backslash: "C:" for "c:\a".
Text GetVolumePart(TextView path);
/// "C:", or nothing.
Text GetDrivePart(TextView path);
Text StripDrive(TextView path);
/// "C:" for "C:\"; all else stays.
Text DriveRootToDrive(TextView path);
Text DriveToDriveRoot(TextView path);
/// A root keeps it.
Text TrimTrailingBackslash(TextView path);
Text SlashesToBackslashes(TextView path);
/// In place of the one that it has; `extension` comes with its dot.
Text AppendExtension(TextView path, TextView extension);
/// Cut to that length by " ... " in its middle.
Text AbbreviateMiddle(TextView text, std::size_t longest);
/// Only the letters of ASCII change.
std::string ToLowerA(std::string text);

inline Text AppendLnk(TextView path) {
    return AppendExtension(path, u".lnk");
}
inline Text AppendBackslash(TextView path) {
    return Text(path) + u'\\';
}
inline Text AppendColon(TextView text) {
    return Text(text) + u':';
}
constexpr bool IsUNCPath(TextView path) {
    return path.starts_with(u"\\\\");
}
constexpr bool HasDriveLetter(TextView path) {
    return path.size() > 1 && path[1] == u':';
}
constexpr bool ContainsDoubleBackslash(TextView path) {
    return path.find(u"\\\\") != path.npos;
}

}  // namespace tovan::launcher::mofs
