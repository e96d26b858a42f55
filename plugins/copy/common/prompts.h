#pragma once

#include "plugins/copy/common/engine_objects.h"

namespace tovan::caddeck {

/// Asks for a disc for `drive`; `recorder` is the one that will write. False when the user gives
/// up.
bool askForDisc(const TaskHost& host, IUnknown& drive, const Drive& recorder, NeedMediaType needed);

}  // namespace tovan::caddeck
