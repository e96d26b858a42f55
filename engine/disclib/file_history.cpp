#include "engine/disclib/file_history.h"

#include <algorithm>

#include "platform/base/format.h"
#include "platform/base/text.h"

namespace tovan::engine {
namespace {

constexpr std::u16string_view kBetween = u" ";
constexpr char16_t kNumberMark = u'#';
constexpr char16_t kReplaceableMark = u'!';

}  // namespace

FileHistory::FileHistory(std::u16string_view notes) {
    for (const std::u16string_view note : split(notes, kBetween)) {
        if (note.starts_with(kNumberMark))
            number = parseNumber(note.substr(1)).value_or(0);
        else if (note.starts_with(kReplaceableMark))
            replaceable_.emplace(note.substr(1));
        else if (!note.empty())
            versions_.emplace_back(note);
    }
}

std::u16string FileHistory::notes() const {
    std::vector<std::u16string> notes;
    if (number) notes.push_back(kNumberMark + format(u"%d", number));
    for (const std::u16string& version : replaceable_) notes.push_back(kReplaceableMark + version);
    notes.insert(notes.end(), versions_.begin(), versions_.end());
    return joined(notes, kBetween);
}

bool FileHistory::holds(const std::u16string& version) const {
    return std::ranges::count(versions_, version) > 0;
}

bool FileHistory::holdsOnly(const std::u16string& version) const {
    return !number && replaceable_.empty() && versions_.size() == 1 && newest() == version;
}

std::u16string FileHistory::newest() const {
    return versions_.empty() ? u"" : versions_.back();
}

void FileHistory::goOnWith(const std::u16string& version) {
    if (newest() == version) return;
    std::erase(versions_, version);
    versions_.push_back(version);
    replaceable_.clear();
}

void FileHistory::agreeToReplaceAll() {
    replaceable_.insert(versions_.begin(), versions_.end());
    replaceable_.erase(newest());
}

}  // namespace tovan::engine
