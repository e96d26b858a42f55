/*
 * Reads a scrambled INI file into a map of sections and answers lookups from it. Load() undoes the
 * scrambling on the raw bytes before it converts them from ANSI, and parse() then takes the text
 * line by line. Names are put in lower case both when stored and when looked up, which is why any
 * case matches.
 */
#include "launcher/core/config/pconfig_file.h"

#include <algorithm>

#include "platform/base/code_page.h"
#include "platform/base/text.h"
#include "platform/formats/scrambling.h"
#include "platform/system/files.h"
#include "platform/system/folders.h"

namespace tovan::launcher {
namespace {

std::u16string_view withoutBlanks(std::u16string_view text) {
    constexpr std::u16string_view kBlanks = u" \t";
    // In a text of blanks alone nothing is found, and the minimum turns that into removing
    // everything.
    text.remove_prefix(std::min(text.find_first_not_of(kBlanks), text.size()));
    return text.substr(0, text.find_last_not_of(kBlanks) + 1);
}

/// A carriage return ends a line, together with whatever follows it.
std::u16string_view takeLine(std::u16string_view& text) {
    const std::u16string_view line = text.substr(0, text.find(u'\r'));
    // The last line may lack a carriage return, so the step over two characters is limited to what
    // is left.
    text.remove_prefix(std::min(line.size() + 2, text.size()));
    return withoutBlanks(line);
}

}  // namespace

bool PConfigFile::Load(std::u16string_view path) {
    if (!GetFileAttributes(path)) return false;
    // Must come after the check for existence, so that a missing file does not clear what was
    // loaded.
    Close();
    auto content = readFile(path, kLargestSize);
    if (!content) return false;
    scramble(*content, Scrambling::undo);
    parse(fromAnsi({reinterpret_cast<const char*>(content->data()), content->size()}));
    return true;
}

void PConfigFile::parse(std::u16string_view text) {
    // May be kept while more sections are added, since inserting into a std::map does not move its
    // elements.
    decltype(sections_)::mapped_type* section = nullptr;
    while (!text.empty()) {
        std::u16string_view line = takeLine(text);
        // Tested before the comment is cut off: a blank line ends the section, but a line with
        // only a comment does not.
        if (line.empty()) section = nullptr;
        line = withoutBlanks(line.substr(0, line.find(u';')));
        if (line.starts_with(u'[')) {
            const std::size_t end = line.find(u']');
            if (end != line.npos)
                section = &sections_[toLower(withoutBlanks(line.substr(1, end - 1)))];
        } else if (section && !line.empty()) {
            // Only the first "=" divides: "Key = a=b" stores "a=b" under "key". A line without "="
            // becomes a key with an empty value, and a repeated key takes the later value.
            const std::u16string_view key = line.substr(0, line.find(u'='));
            (*section)[toLower(withoutBlanks(key))] =
                withoutBlanks(line.substr(std::min(key.size() + 1, line.size())));
        }
    }
}

std::u16string PConfigFile::GetValue(std::u16string_view section, std::u16string_view key) const {
    const auto keys = sections_.find(toLower(section));
    if (section.empty() || key.empty() || keys == sections_.end()) return {};
    const auto value = keys->second.find(toLower(key));
    return value == keys->second.end() ? std::u16string() : value->second;
}

}  // namespace tovan::launcher
