#pragma once

#include <string>

#include "platform/base/types.h"

namespace tovan {

/// Texts that the platform itself shows. Libraries in the user's language have them under these
/// numbers; as long as none has, they are English.
enum class StandardText : UINT {
    applicationTitle = 57344,
    ok = 57345,
    cancel = 57346,
    abort = 57347,
    retry = 57348,
    ignore = 57349,
    yes = 57350,
    no = 57351,
    restore = 57352,
    move = 57353,
    size = 57354,
    minimize = 57355,
    maximize = 57356,
    close = 57357,
    file = 57358,
    fileOfType = 57359,
    help = 57368,
    notDropped = 57380,
    andMore = 57381,
    undo = 57382,
    cut = 57383,
    copy = 57384,
    paste = 57385,
    selectAll = 57386,
};

std::u16string standardText(StandardText which);

}  // namespace tovan
