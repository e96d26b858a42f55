/*
 * Builds the sort keys of paths name by name, keeping those of folders for reuse.
 */
#include "platform/base/sort_key.h"

#include "platform/base/text.h"

namespace tovan {

std::string pathSortKey(std::u16string_view path) {
    std::string key;
    for (const std::u16string_view name : split(path, u"\\")) {
        // The name itself settles ties between equal sort keys, and the zero ends each name's
        // part.
        key.append(sortKey(name)).append(toUtf8(name)).push_back('\0');
    }
    return key;
}

std::string PathSortKeys::operator()(std::u16string_view path) {
    const std::size_t name = path.rfind(u'\\') + 1;
    const auto [folder, isNew] = ofFolders_.try_emplace(std::u16string(path.substr(0, name)));
    if (isNew) folder->second = pathSortKey(folder->first);
    // Keys are made piece by piece, so folder and name joined equal the key of the whole path.
    return folder->second + pathSortKey(path.substr(name));
}

}  // namespace tovan
