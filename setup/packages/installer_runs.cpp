/*
 * Turns the lists after PATH= and PID= into argument texts for the installer: silent installations
 * first, then removals. Entries that do not fit or would break the quoting are left out, and the
 * others still run.
 */
#include "setup/packages/installer_runs.h"

#include <algorithm>
#include <optional>

#include "platform/base/format.h"
#include "platform/base/text.h"
#include "platform/system/paths.h"

namespace tovan::pulvane {
namespace {

using Text = std::u16string_view;

constexpr std::size_t kLongestList = 263;
constexpr std::size_t kLongestCommand = 511;
// The marks keep an entry with blanks from becoming further arguments.
constexpr Text kInstall =
    uR"(/i"%s" ALLUSERS="1" ADDLOCAL="ALL" REBOOT="Suppress" ARPSYSTEMCOMPONENT="1" /qn)";
constexpr Text kRemove = uR"(/x"%s" REMOVE="ALL" REBOOT="Suppress" /qn)";

std::optional<std::u16string> listAfter(const std::u16string& marker,
                                        std::span<const std::string> arguments) {
    for (const std::string& each : arguments) {
        const std::u16string argument = fromUtf8(each);
        // The quoted form may stand anywhere in an argument, the bare one only at its start. From
        // PATH="a|b" X=1 comes a|b: the closing mark is one before a blank, and the blank added
        // below lets a mark at the very end count.
        if (const std::size_t at = argument.find(marker + u'"'); at != argument.npos) {
            const std::u16string list = argument.substr(at + marker.size() + 1);
            // A mark within an entry closes nothing, or that entry would be cut.
            return list.substr(0, (list + u' ').find(u"\" "));
        }
        if (argument.starts_with(marker)) return argument.substr(marker.size());
    }
    return std::nullopt;
}

bool isUsable(Text entry, Text list) {
    // `entry` must be a view into `list`, as its offset comes from the two pointers. An entry of
    // 100 characters at offset 163 ends at 263 and is used; at 164 it is dropped.
    const auto end = static_cast<std::size_t>(entry.data() - list.data()) + entry.size();
    return end <= kLongestList && entry.find(u'"') == entry.npos;
}

/// The installer is a program of the host, and gets the host's paths.
std::u16string packagePath(Text entry) {
    // Only an entry such as C:\a.msi is looked up; without a result it stays as given.
    const std::string host = entry.substr(1).starts_with(u":\\") ? findHostPath(entry) : "";
    return host.empty() ? std::u16string(entry) : fromUtf8(host);
}

}  // namespace

std::vector<std::u16string> installerRuns(Text installer, std::span<const std::string> arguments) {
    const auto packageList = listAfter(u"PATH=", arguments);
    const std::u16string packages = packageList.value_or(u"");
    const std::u16string products = listAfter(u"PID=", arguments).value_or(u"");

    std::vector<std::u16string> runs;
    for (const Text package : split(packages, u"|")) {
        if (isUsable(package, packages)) runs.push_back(format(kInstall, packagePath(package)));
    }
    for (const Text product : split(products, u"|")) {
        if (isUsable(product, products)) runs.push_back(format(kRemove, product));
        // With a PATH= argument, even an empty one, only the first product is considered, usable
        // or not.
        if (packageList) break;
    }
    // Measured with the host's paths in place. An installer path of 20 characters and a blank
    // leave 490 for the arguments.
    std::erase_if(runs,
                  [&](Text run) { return installer.size() + 1 + run.size() > kLongestCommand; });
    return runs;
}

}  // namespace tovan::pulvane
