#include "launcher/dialogs/open_save/file_filter.h"

#include <algorithm>

#include "platform/base/text.h"
#include "platform/base/wildcards.h"

namespace tovan::launcher {

FileFilter::FileFilter(std::u16string_view description, std::u16string_view patterns)
    : description_(description) {
    const auto each = split(patterns, u"; ");
    for (const std::u16string_view pattern : each) patterns_.push_back(toLower(pattern));
    const bool plain = each.size() == 1 && each[0].starts_with(u"*.") &&
                       each[0].find_first_of(u"*?", 1) == std::u16string_view::npos;
    if (plain) extension_ = each[0].substr(1);
}

std::vector<FileFilter> FileFilter::parse(std::u16string_view filters) {
    const auto parts = split(filters, u"|");
    std::vector<FileFilter> parsed;
    for (std::size_t i = 0; i + 1 < parts.size(); i += 2)
        parsed.emplace_back(parts[i], parts[i + 1]);
    return parsed;
}

bool FileFilter::accepts(std::u16string_view lowerCaseName) const {
    return patterns_.empty() || std::ranges::any_of(patterns_, [&](const std::u16string& pattern) {
               return fitsWildcards(lowerCaseName, pattern);
           });
}

}  // namespace tovan::launcher
