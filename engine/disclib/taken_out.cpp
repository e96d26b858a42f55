#include "engine/disclib/taken_out.h"

#include <algorithm>
#include <cstdlib>
#include <vector>

#include "platform/base/format.h"
#include "platform/base/text.h"

namespace tovan::engine {
namespace {

constexpr std::u16string_view kBetweenNumbers = u",";
constexpr std::u16string_view kBeforeRelated = u";";

std::set<std::uint64_t> numbersIn(std::u16string_view text) {
    std::set<std::uint64_t> numbers;
    for (const std::u16string_view each : split(text, kBetweenNumbers))
        if (!each.empty()) numbers.insert(std::strtoull(toUtf8(each).c_str(), nullptr, 16));
    return numbers;
}

std::u16string textOf(const std::set<std::uint64_t>& numbers) {
    std::vector<std::u16string> texts;
    for (const std::uint64_t each : numbers) texts.push_back(format(u"%x", each));
    return joined(texts, kBetweenNumbers);
}

}  // namespace

TakenOut::TakenOut(std::u16string_view notes) {
    const std::size_t end = std::min(notes.find(kBeforeRelated), notes.size());
    chosen_ = numbersIn(notes.substr(0, end));
    related_ = numbersIn(notes.substr(std::min(end + 1, notes.size())));
}

std::u16string TakenOut::notes() const {
    return textOf(chosen_) + std::u16string(kBeforeRelated) + textOf(related_);
}

void TakenOut::add(std::uint64_t identity) {
    if (identity != 0) chosen_.insert(identity);
}

void TakenOut::addRelated(std::uint64_t identity) {
    if (identity != 0) related_.insert(identity);
}

void TakenOut::add(const TakenOut& others) {
    chosen_.insert(others.chosen_.begin(), others.chosen_.end());
    related_.insert(others.related_.begin(), others.related_.end());
}

void TakenOut::erase(std::uint64_t identity) {
    chosen_.erase(identity);
    related_.erase(identity);
}

TreeEntry Belongings::identified(TreeEntry entry) const {
    if (isMistakable(entry) && twins_.contains(entry.identity)) tellApart(entry);
    return entry;
}

Belongings::Standing Belongings::of(const TreeEntry& entry) const {
    const bool isOut = takenOut_.holdsOrRelates(entry.identity);
    // Who has a file twice may take one of them out. Disks without identities may have two of one
    // size and time.
    if (isKept(entry.identity))
        return isOut && isMistakable(entry) ? Standing::doubtful : Standing::kept;
    if (takenOut_.holds(entry.identity)) return Standing::takenOut;
    return isOut || takenOut_.mayHoldCopyOf(entry) ? Standing::doubtful : Standing::unknown;
}

}  // namespace tovan::engine
