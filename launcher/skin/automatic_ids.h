#pragma once

#include "platform/window/window.h"

namespace tovan::launcher {

class XMLSkin;

/// The numbers that are kept for the commands of the main skin.
inline constexpr int kFirstSkinCommand = 500;
inline constexpr int kLastSkinCommand = 599;

/// An id for a new child whose element names no command. A button posts its id, so this is no
/// command of the main skin, of the child's own skin or of a menu, and no sibling has it.
int nextAutomaticId(HWND parent, const XMLSkin& skin);

}  // namespace tovan::launcher
