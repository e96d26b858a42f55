/*
 * Keeps two maps from path to reason, one of what was left out and one of what was changed, and
 * turns them into a verdict on a path and a message for the user. copyOf looks a path and its
 * parent folders up in both maps, bestOf folds that over several files, and text sets a headline
 * over the lines that listed makes of each map.
 */
#include "plugins/framework/file_account.h"

#include <algorithm>

#include "platform/base/text.h"
#include "platform/system/shown_path.h"

namespace tovan::plugin {
namespace {

// Texts of the launcher
constexpr int kLeftOutOne = 41880;   ///< %1: its name
constexpr int kLeftOutMany = 41881;  ///< %1: how many
constexpr int kChangedOne = 41882;   ///< %1: its name
constexpr int kChangedMany = 41883;  ///< %1: how many
constexpr int kAndMore = 41884;      ///< %1: how many

/// More would take long to lay out.
constexpr std::size_t kMostLines = 1000;

}  // namespace

FileAccount::Copy FileAccount::copyOf(std::u16string_view path) const {
    Copy copy = Copy::good;
    // Climbs from the path to its topmost part, so that what was left out wins over what was
    // changed: with C:\a left out and C:\a\b.mp3 changed, the answer is none.
    for (;;) {
        if (leftOut_.contains(path)) return Copy::none;
        if (changed_.contains(path)) copy = Copy::doubtful;
        const auto end = path.rfind(u'\\');
        if (end == path.npos) return copy;
        path = path.substr(0, end);
    }
}

FileAccount::Copy FileAccount::bestOf(const std::vector<std::u16string>& files) const {
    Copy best = Copy::none;
    for (const std::u16string& file : files) {
        if (best == Copy::good) break;
        // Needs the enumerators in the order none, doubtful, good. Without files the result stays
        // none.
        best = std::max(best, copyOf(file));
    }
    return best;
}

std::u16string FileAccount::text(const PluginHost& host, const std::u16string& rest) const {
    if (count() == 0) return {};
    const auto part = [&](const Files& files, int one, int many) {
        if (files.empty()) return std::u16string();
        const std::u16string headline =
            files.size() == 1
                ? host.hubText(one, shownName(files.begin()->first))
                : host.hubText(many, host.formatNumber(static_cast<LONG>(files.size())));
        return headline + u'\n' + listed(host, files);
    };
    // The rest comes after the files, or they would pass for it.
    return joined({part(leftOut_, kLeftOutOne, kLeftOutMany),
                   part(changed_, kChangedOne, kChangedMany), rest},
                  u"\n");
}

std::u16string listed(const PluginHost& host, const FileAccount::Files& files) {
    std::vector<std::u16string> lines;
    for (const auto& [path, reason] : files) {
        // Of 1001 files, 1000 get their line and a last line counts the 1 that is left.
        if (lines.size() == kMostLines) {
            lines.push_back(host.hubText(kAndMore, files.size() - kMostLines));
            break;
        }
        lines.push_back(shownPath(path));
        if (!reason.empty()) lines.back() += u" (" + reason + u')';
    }
    return joined(lines, u"\n");
}

}  // namespace tovan::plugin
