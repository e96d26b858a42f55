/*
 * Decides whether a path belongs to the suite, from places that the constructor works out once;
 * later changes of the user's folders aren't noticed.
 */
#include "platform/shell/own_files.h"

#include <algorithm>

#include "platform/base/path_text.h"
#include "platform/shell/special_folders.h"
#include "platform/system/host_folders.h"
#include "platform/system/paths.h"
#include "platform/system/tree_walk.h"

namespace tovan {

OwnFiles::OwnFiles() : places_{userDataFolder()} {
    const std::u16string data = SHGetFolderPath(CSIDL_APPDATA);
    for (const std::u16string& own : {joinPath(data, u"Tovan"), joinPath(data, kLastBackupName),
                                      joinPath(data, kBegunBackupName),
                                      joinPath(SHGetFolderPath(CSIDL_PERSONAL), kSessionLogName)})
        places_.push_back(toHostPath(own));
    // The slash at the end keeps the launcher's folder itself from matching.
    withProjects_ = toHostPath(joinPath(data, u"Zembo\\Mavelin")) + '/';
}

bool OwnFiles::has(std::string_view path) const {
    const auto holdsIt = [&](const std::string& place) { return isWithin(path, place); };
    if (std::ranges::any_of(places_, holdsIt)) return true;
    if (!path.starts_with(withProjects_)) return false;
    const std::string_view inside = path.substr(withProjects_.size());
    // "Unsaved/1.zembo" is the user's, but "Unsaved/reserve" and "Untold news" are the suite's.
    return !inside.starts_with("Unsaved") || inside.ends_with("/reserve");
}

}  // namespace tovan
