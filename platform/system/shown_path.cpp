#include "platform/system/shown_path.h"

#include <filesystem>

#include "platform/base/path_text.h"
#include "platform/base/text.h"
#include "platform/system/host_folders.h"
#include "platform/system/path_root.h"
#include "platform/system/paths.h"

namespace tovan {
namespace {

/// Without a slash at its end, so empty for a home at the root.
std::string home() {
    std::string folder = homeFolder().lexically_normal();
    if (folder.ends_with('/')) folder.pop_back();
    return folder;
}

std::string hostPath(std::u16string_view path) {
    if (std::string host = toHostPath(path); !host.empty()) return host;
    const std::string before = lastFolderOf(path[0]);
    return before.empty() ? before
                          : before + toHostPath(std::u16string(u"C:").append(path.substr(2)));
}

}  // namespace

std::u16string shownPath(std::u16string_view path) {
    const bool complete = path.size() > 1 && path[1] == u':';
    std::string host = complete ? hostPath(path) : std::string();
    if (host.empty()) return std::u16string(path);
    if (host.size() > 1 && host.ends_with('/')) host.pop_back();
    if (const std::string own = home(); !own.empty() && (host + '/').starts_with(own + '/')) {
        host.replace(0, own.size(), "~");
    }
    return fromUtf8(host);
}

std::u16string shownName(std::u16string_view path) {
    return fromUtf8(toHostName(fileName(path)));
}

std::u16string pathFromShown(std::u16string_view shown) {
    if (shown == u"~" || shown.starts_with(u"~/")) {
        return fromHostPath((home().empty() ? "/" : home()) + toUtf8(shown.substr(1)));
    }
    return shown.starts_with(u'/') ? fromHostPath(toUtf8(shown)) : std::u16string(shown);
}

}  // namespace tovan
