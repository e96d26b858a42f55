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
    // After the one that was used last comes that in which the image recorder has left its own.
    for (const std::u16string& folder :
         {host.get(setting::kImageFolder), fromHostPath(discImageFolder().native())}) {
        const auto state = [folder] { return stateOfFolder(folder); };
        // One whose disk sleeps or is unplugged is still the one that was chosen.
        if (!folder.empty() && askAwakeDisk(state) != FolderState::gone) return folder;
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
