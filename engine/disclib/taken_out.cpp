#include "engine/disclib/taken_out.h"

#include <cstdlib>
#include <vector>

#include "platform/base/format.h"
#include "platform/base/text.h"

namespace tovan::engine {
namespace {

constexpr std::u16string_view kBetweenNumbers = u",";
/// Earlier projects have two kinds of them.
constexpr std::u16string_view kBetweenKnown = u",;";

}  // namespace

std::uint64_t identityOfPlace(std::uint64_t folder, std::string_view path) {
    // FNV-1a
    std::uint64_t sum = 0xCBF29CE484222325 ^ folder;
    for (const char letter : folder ? path.substr(path.rfind('/') + 1) : path)
        sum = (sum ^ static_cast<unsigned char>(letter)) * 0x100000001B3;
    return sum;
}

TakenOut::TakenOut(std::u16string_view notes) {
    for (const std::u16string_view each : split(notes, kBetweenKnown))
        if (!each.empty()) add(std::strtoull(toUtf8(each).c_str(), nullptr, 16));
}

std::u16string TakenOut::notes() const {
    std::vector<std::u16string> texts;
    for (const std::uint64_t each : known_) texts.push_back(format(u"%x", each));
    return joined(texts, kBetweenNumbers);
}

void TakenOut::add(std::uint64_t identity) {
    if (identity != 0) known_.insert(identity);
}

void TakenOut::add(const TakenOut& others) {
    known_.insert(others.known_.begin(), others.known_.end());
}

TreeEntry Belongings::identified(TreeEntry entry) const {
    if (isMistakable(entry) && twins_.contains(entry.identity)) tellApart(entry);
    return entry;
}

Belongings::Standing Belongings::of(const TreeEntry& entry) const {
    // Who has a file twice may take one of them out. Disks without identities may have two of one
    // size and time.
    if (isKept(entry.identity))
        return takenOut_.holds(entry.identity) && isMistakable(entry) ? Standing::takenOut
                                                                      : Standing::kept;
    return takenOut_.holds(entry.identity) || takenOut_.mayHoldCopyOf(entry) ? Standing::takenOut
                                                                             : Standing::unknown;
}

}  // namespace tovan::engine
