#pragma once

#include "platform/drawing/icon.h"

namespace tovan {

/// The pictures that say what kind of message a dialog is.
enum class SystemIcon : int {
    error = 32513,
    question = 32514,
    warning = 32515,
    information = 32516,
};

/// 32 x 32, in the colours of the present scheme.
Icon LoadIcon(SystemIcon which);

}  // namespace tovan
