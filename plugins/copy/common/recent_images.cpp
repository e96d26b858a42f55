#include "plugins/copy/common/recent_images.h"

#include <algorithm>

#include "platform/system/chosen_folders.h"
#include "platform/system/host_folders.h"
#include "platform/system/paths.h"
#include "platform/window/background_question.h"
#include "plugins/copy/settings.h"
#include "plugins/framework/places.h"

namespace tovan::caddeck {
namespace {

constexpr LONG kRecentImageCount = 10;

IHubConfig& imageList(const plugin::PluginHost& host) {
    host.config().put_MRUName(u"ImageList");
    host.config().put_MRUSize(kRecentImageCount);
    return host.config();
}

}  // namespace

std::u16string imageFolder(const plugin::PluginHost& host) {
    const std::u16string target = host.get(setting::kTargetFolder);
    // After those that were used last comes that in which the image recorder has left its own.
    for (const std::u16string& folder :
         {host.get(setting::kImageFolder), target, fromHostPath(discImageFolder().native())}) {
        if (folder.empty()) continue;
        // One whose disk sleeps is still the one that was used. One whose disk is unplugged is
        // waited for only where its user wanted to have their images.
        const auto state = askAwakeDisk([folder] { return stateOfFolder(folder); });
        const bool isAway = state == FolderState::disconnected && folder != target;
        if (state != FolderState::gone && !isAway) return folder;
    }
    return plugin::documentsFolder();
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
