#pragma once

#include "platform/window/window_class.h"

namespace tovan {

/// The class of all dialogs. Its procedure gives them what their own maps leave: a ground, the
/// first focus, a default button, and an end by the commands 1 to 7.
WNDCLASSEX& dialogClass();

}  // namespace tovan
