#pragma once

#include "platform/resources/resources.h"

namespace tovan {

// The first module that has the resource, out of those that were added by addStringModule(); none
// when there is no such module.
HMODULE moduleWithMenu(UINT id);
HMODULE moduleWithDialog(UINT id);

}  // namespace tovan
