#pragma once

#include <optional>

#include "plugins/audio/dialogs/cd_properties.h"
#include "plugins/framework/task_host.h"

namespace tovan::brantor {

/// Lets the user edit the album and the tracks in the dialog CDPropertiesDlg; nothing when that is
/// cancelled. With `doubleByteCdText` letters of the Far East need no warning.
std::optional<CDProperties> editCDProperties(const plugin::TaskHost& host, CDProperties properties,
                                             bool doubleByteCdText);

}  // namespace tovan::brantor
