/*
 * Reads an INI file of numbered genre names and looks them up in one chosen section. Section names
 * are put in lower case when stored, chosen or asked for, so their case does not matter. The
 * choice outlasts a new table and may name a section that is not there; then no name is found.
 */
#include "launcher/finder/music/genre_table.h"

#include "platform/base/text.h"
#include "platform/system/files.h"

namespace tovan::launcher {

void GenreTable::SetGenreTable(std::u16string_view path) {
    sections_.clear();
    const auto bytes = readFile(path);
    if (!bytes) return;
    const std::u16string text =
        fromUtf8({reinterpret_cast<const char*>(bytes->data()), bytes->size()});
    std::u16string section;
    // The byte order mark is a separator here, else it would cling to the first section's bracket.
    for (std::u16string_view line : split(text, u"\r\n\uFEFF")) {
        line = trim(line);
        const std::size_t equals = line.find(u'=');
        if (line.starts_with(u'[') && line.ends_with(u']')) {
            section = toLower(line.substr(1, line.size() - 2));
        } else if (const auto number = parseNumber(trim(line.substr(0, equals)));
                   number && equals != line.npos) {
            sections_[section][*number] = trim(line.substr(equals + 1));
        }
    }
}

void GenreTable::SetGenreSection(std::u16string_view name) {
    section_ = toLower(name);
}

bool GenreTable::hasSection(std::u16string_view name) const {
    return sections_.contains(toLower(name));
}

std::u16string_view GenreTable::LookupGenreName(int number) const {
    const auto names = sections_.find(section_);
    if (number <= 0 || names == sections_.end()) return {};
    const auto name = names->second.find(number);
    // The view points into the table and ends with the next SetGenreTable().
    return name == names->second.end() ? std::u16string_view() : name->second;
}

}  // namespace tovan::launcher
