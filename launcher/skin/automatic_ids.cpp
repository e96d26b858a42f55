#include "launcher/skin/automatic_ids.h"

#include <algorithm>
#include <stdexcept>
#include <utility>

#include "launcher/skin/xml_skin.h"

namespace tovan::launcher {
namespace {

constexpr int kFirstId = 101;
/// The items that the main menu adds at run time begin above, so the count starts over.
constexpr int kLastId = 9999;

/// The commands of the main skin, and the fixed ones of the main menu (suite_skin/menu_ids.h).
constexpr std::pair<int, int> kCommands[] = {
    {160, 199}, {kFirstSkinCommand, kLastSkinCommand}, {1000, 1099}};

bool isReserved(int id) {
    return std::ranges::any_of(
        kCommands, [id](const auto& range) { return id >= range.first && id <= range.second; });
}

}  // namespace

int nextAutomaticId(HWND parent, const XMLSkin& skin) {
    static int id = kLastId;
    for (int tried = kFirstId; tried <= kLastId; ++tried) {
        id = id == kLastId ? kFirstId : id + 1;
        if (!isReserved(id) && !skin.isCommand(id) && !GetDlgItem(parent, id)) return id;
    }
    throw std::length_error("The window has too many children");
}

}  // namespace tovan::launcher
