#include "launcher/foundation/mofs/path_parts.h"

#include <algorithm>

#include "launcher/foundation/paths.h"
#include "platform/base/text.h"

namespace tovan::launcher::mofs {
namespace {

constexpr std::size_t kDrive = TextView(u"C:").size();
constexpr std::size_t kRoot = TextView(u"C:\\").size();

}  // namespace

Text GetBaseName(TextView path) {
    const Text name = GetFileNamePart(path);
    return name.substr(0, name.rfind(u'.'));
}

Text GetFolderPart(TextView path) {
    return GetParentFolder(path);
}

Text GetExtension(TextView path) {
    const std::size_t dot = path.rfind(u'.');
    return Text(dot == path.npos ? u"" : path.substr(dot + 1));
}

Text GetVolumePart(TextView path) {
    const TextView part = path.substr(0, path.find(u'\\'));
    return part.size() == kDrive && HasDriveLetter(part) ? toUpper(part) : Text(part);
}

Text GetDrivePart(TextView path) {
    return HasDriveLetter(path) ? toUpper(path.substr(0, kDrive)) : Text();
}

Text StripDrive(TextView path) {
    return Text(path.substr(HasDriveLetter(path) ? kDrive : 0));
}

Text DriveRootToDrive(TextView path) {
    return path.size() == kRoot ? RemoveTrailingBackslash(path) : Text(path);
}

Text DriveToDriveRoot(TextView path) {
    return path.size() == kDrive && HasDriveLetter(path) ? AppendBackslash(path) : Text(path);
}

Text TrimTrailingBackslash(TextView path) {
    return path.size() > kRoot ? RemoveTrailingBackslash(path) : Text(path);
}

Text SlashesToBackslashes(TextView path) {
    Text changed(path);
    std::ranges::replace(changed, u'/', u'\\');
    return changed;
}

Text AppendExtension(TextView path, TextView extension) {
    const Text folder = GetFolderPart(path);
    Text name = GetBaseName(path);
    if (!name.ends_with(extension)) name += extension;
    return folder == path ? name : folder + name;
}

Text AbbreviateMiddle(TextView text, std::size_t longest) {
    constexpr TextView kGap = u" ... ";
    if (text.size() <= longest || longest < kGap.size()) return Text(text.substr(0, longest));
    const std::size_t kept = longest - kGap.size();
    return Text(text).replace(kept / 2, text.size() - kept, kGap);
}

std::string ToLowerA(std::string text) {
    for (char& c : text) {
        if (c >= 'A' && c <= 'Z') c += 'a' - 'A';
    }
    return text;
}

}  // namespace tovan::launcher::mofs
