#pragma once

#include "plugins/copy/common/engine_objects.h"

/// What the copy tasks ask about discs.
namespace tovan::caddeck {

/// Asks for a disc for `drive`; `recorder` is the one that will write. False when the user gives
/// up.
bool askForDisc(const TaskHost& host, IUnknown& drive, const Drive& recorder, NeedMediaType needed);

/// Whether the disc is to be read. Drives that do not write DVD-R DL may misread one, so the user
/// is warned of that, or the product refuses.
bool mayReadOriginal(const TaskHost& host, const Drive& source);

}  // namespace tovan::caddeck
