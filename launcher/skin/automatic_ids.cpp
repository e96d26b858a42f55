#include "launcher/skin/automatic_ids.h"

#include <stdexcept>

#include "launcher/skin/xml_skin.h"

namespace tovan::launcher {
namespace {

constexpr int kFirstId = 101;
/// Commands of menus begin above. WM_COMMAND has only 16 bits for an id, so the count starts over.
constexpr int kLastId = 0x7FFF;

}  // namespace

int nextAutomaticId(HWND parent, const XMLSkin& skin) {
    static int id = kLastId;
    for (int tried = kFirstId; tried <= kLastId; ++tried) {
        id = id == kLastId ? kFirstId : id + 1;
        const bool reserved = id >= kFirstSkinCommand && id <= kLastSkinCommand;
        if (!reserved && !skin.isCommand(id) && !GetDlgItem(parent, id)) return id;
    }
    throw std::length_error("The window has too many children");
}

}  // namespace tovan::launcher
