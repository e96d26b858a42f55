/*
 * Matches names against the patterns of file types and finds the extension to save with. Patterns
 * are lowered once, when a filter is made, so accepts() relies on a name in lower case. Those like
 * "*.iso" also serve as extensions, for new files and for savedType().
 */
#include "launcher/dialogs/open_save/file_filter.h"

#include <algorithm>

#include "platform/base/path_text.h"
#include "platform/base/text.h"
#include "platform/base/wildcards.h"

namespace tovan::launcher {
namespace {

/// "*.iso", but not "*.*".
bool isType(std::u16string_view pattern) {
    // The search starts behind the first star, so only a further wildcard rules a pattern out.
    return pattern.starts_with(u"*.") && pattern.find_first_of(u"*?", 1) == pattern.npos;
}

}  // namespace

FileFilter::FileFilter(std::u16string_view description, std::u16string_view patterns)
    : description_(description) {
    for (const std::u16string_view pattern : split(patterns, u"; ")) {
        patterns_.push_back(toLower(pattern));
    }
}

std::vector<FileFilter> FileFilter::parse(std::u16string_view filters) {
    const auto parts = split(filters, u"|");
    std::vector<FileFilter> parsed;
    // Takes parts in pairs; a last one without a partner is left out.
    for (std::size_t i = 0; i + 1 < parts.size(); i += 2)
        parsed.emplace_back(parts[i], parts[i + 1]);
    return parsed;
}

bool FileFilter::accepts(std::u16string_view lowerCaseName) const {
    return patterns_.empty() || std::ranges::any_of(patterns_, [&](const std::u16string& pattern) {
               return fitsWildcards(lowerCaseName, pattern);
           });
}

std::u16string FileFilter::extension() const {
    const auto found = std::ranges::find_if(patterns_, isType);
    // Drops the star and keeps the dot: "*.mp3;*.flac" gives ".mp3".
    return found == patterns_.end() ? u"" : found->substr(1);
}

bool FileFilter::isTypeOf(std::u16string_view name) const {
    return std::ranges::any_of(patterns_, [&](const std::u16string& pattern) {
        return isType(pattern) && hasExtension(name, pattern.substr(1));
    });
}

// Asks all the filters, not just the selected one. Callers cut the result's length off the name.
std::u16string savedType(std::u16string_view name, std::span<const FileFilter> filters) {
    const bool isNamed = std::ranges::any_of(
        filters, [&](const FileFilter& filter) { return filter.isTypeOf(name); });
    return isNamed ? extension(name) : u"";
}

}  // namespace tovan::launcher
