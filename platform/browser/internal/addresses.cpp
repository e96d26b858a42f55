/*
 * Finds where a reference in a page leads and reads files of this machine for it. Paths are joined
 * and tidied in the host's form and then turned back, while other URLs pass through unchanged.
 */
#include "platform/browser/internal/addresses.h"

#include <QUrl>
#include <filesystem>
#include <fstream>

#include "platform/system/paths.h"

namespace tovan {
namespace {

constexpr std::uintmax_t kLargestFile = 8 << 20;

QUrl toUrl(std::u16string_view text) {
    return QUrl(QStringView(text).toString());
}

}  // namespace

bool isLocalAddress(std::u16string_view address) {
    return address.size() > 2 && address.substr(1, 2) == u":\\";
}

bool isWebAddress(std::u16string_view address) {
    // QUrl gives the scheme in small letters, so "HTTPS:" fits too.
    const QString scheme = toUrl(address).scheme();
    return scheme == "https" || scheme == "http" || scheme == "mailto";
}

std::u16string resolveAddress(std::u16string_view page, std::u16string_view reference) {
    const QUrl url = toUrl(reference);
    // "//host/a" has no scheme and counts as relative, but it names a host and so must not be
    // joined to the page's folder.
    const bool relative = url.isRelative() && url.host().isEmpty() && !page.empty();
    if (isLocalAddress(reference) || !(relative || url.isLocalFile())) {
        return std::u16string(reference);
    }
    // A mere fragment such as "#part" has no path and leads to the page itself.
    if (url.path().isEmpty()) return std::u16string(page);
    const auto folder = std::filesystem::path(toHostPath(page)).parent_path();
    return fromHostPath((folder / url.path().toStdString()).lexically_normal().string());
}

std::optional<std::string> readLocalFile(std::u16string_view address) {
    if (!isLocalAddress(address)) return std::nullopt;
    const std::string path = findHostPath(address);
    std::error_code failed;
    // The error code keeps a missing file from throwing. It is filled by the call on the left, so
    // it has to be tested after it.
    if (std::filesystem::file_size(path, failed) > kLargestFile || failed) return std::nullopt;
    std::ifstream file(path, std::ios::binary);
    if (!file) return std::nullopt;
    return std::string(std::istreambuf_iterator<char>(file), {});
}

}  // namespace tovan
