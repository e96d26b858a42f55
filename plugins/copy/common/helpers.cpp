#include "plugins/copy/common/helpers.h"

#include <algorithm>
#include <limits>
#include <ranges>

#include "platform/base/path_text.h"
#include "platform/system/folders.h"
#include "plugins/copy/settings.h"
#include "plugins/framework/places.h"

namespace tovan::caddeck {
namespace {

constexpr LONG kRecentImageCount = 10;

std::vector<FileEntry> entriesOf(std::u16string_view folder) {
    auto entries = FindFiles(joinPath(folder, u"*"));
    std::erase_if(entries,
                  [](const auto& each) { return each.name == u"." || each.name == u".."; });
    return entries;
}

bool isRealFolder(const FileEntry& entry) {
    return entry.isFolder() && !(entry.attributes & FILE_ATTRIBUTE_REPARSE_POINT);
}

std::uint64_t kilobytesBelow(std::u16string_view folder) {
    std::uint64_t sum = 0;
    for (const FileEntry& entry : entriesOf(folder)) {
        if (isRealFolder(entry)) sum += kilobytesBelow(joinPath(folder, entry.name));
        if (!entry.isFolder()) sum += entry.size / 1024;
    }
    return sum;
}

IHubConfig& imageList(const plugin::PluginHost& host) {
    host.config().put_MRUName(u"ImageList");
    host.config().put_MRUSize(kRecentImageCount);
    return host.config();
}

}  // namespace

void DeleteFolderTree(std::u16string_view folder) {
    if (parentFolder(folder).empty()) return;
    // This succeeds for an empty folder and for a link to one.
    if (RemoveDirectory(folder)) return;
    if (GetFileAttributes(folder).value_or(0) & FILE_ATTRIBUTE_REPARSE_POINT) return;
    for (const FileEntry& entry : entriesOf(folder)) {
        const std::u16string path = joinPath(folder, entry.name);
        entry.isFolder() ? DeleteFolderTree(path) : void(DeleteFile(path));
    }
    RemoveDirectory(folder);
}

LONG FolderSizeKB(std::u16string_view folder) {
    return static_cast<LONG>(
        std::min<std::uint64_t>(kilobytesBelow(folder), std::numeric_limits<LONG>::max()));
}

std::u16string imageFolder(const plugin::PluginHost& host) {
    const std::u16string folder = host.get(setting::kImageFolder);
    return !folder.empty() && GetFileAttributes(folder) ? folder : plugin::documentsFolder();
}

std::vector<std::u16string> recentImages(const plugin::PluginHost& host) {
    SAFEARRAY list;
    imageList(host).get_MRUList(&list);
    std::vector<std::u16string> paths;
    for (const BSTR& path : list.elements<BSTR>()) paths.push_back(path.str());
    std::ranges::reverse(paths);
    return paths;
}

void addRecentImage(const plugin::PluginHost& host, std::u16string_view path) {
    imageList(host).MRUAdd(path);
}

}  // namespace tovan::caddeck
