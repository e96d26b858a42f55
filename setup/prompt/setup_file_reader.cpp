#include "setup/prompt/setup_file_reader.h"

#include <algorithm>

#include "platform/base/code_page.h"
#include "platform/base/text.h"
#include "platform/formats/scrambling.h"
#include "platform/system/files.h"

namespace tovan::tennow {

bool SetupFileReader::Open(std::u16string_view path) {
    values_.clear();
    auto content = readFile(path, kLargestSize);
    if (!content) return false;
    scramble(*content, Scrambling::undo);
    parse(fromAnsi({reinterpret_cast<const char*>(content->data()), content->size()}));
    return true;
}

void SetupFileReader::parse(std::u16string_view text) {
    std::u16string section;
    for (std::size_t start = 0, end; start < text.size(); start = end + 2) {
        end = std::min(text.find(u'\r', start), text.size());
        const std::u16string_view line = trim(text.substr(start, end - start));
        if (line.starts_with(u'[')) {
            if (const std::size_t close = line.find(u']'); close != line.npos)
                section = trim(line.substr(1, close - 1));
        } else if (!line.starts_with(u';')) {
            const std::u16string_view key = line.substr(0, line.find(u'='));
            values_[{section, std::u16string(trim(key))}] =
                trim(line.substr(std::min(key.size() + 1, line.size())));
        }
    }
}

std::u16string SetupFileReader::GetValue(std::u16string_view section,
                                         std::u16string_view key) const {
    const auto found = values_.find({std::u16string(section), std::u16string(key)});
    return section.empty() || key.empty() || found == values_.end() ? u"" : found->second;
}

}  // namespace tovan::tennow
