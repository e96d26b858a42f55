#pragma once

#include <functional>

#include "plugins/audio/dialogs/cd_properties.h"
#include "plugins/framework/task_host.h"

namespace tovan::brantor {

/// Lets the user edit the album and the tracks in the dialog CDPropertiesDlg. `take` gets what they
/// have confirmed, or have typed when the session ends; it hears nothing when they cancel. With
/// `doubleByteCdText` letters of the Far East need no warning.
void editCDProperties(const plugin::TaskHost& host, CDProperties properties, bool doubleByteCdText,
                      const std::function<void(const CDProperties&)>& take);

}  // namespace tovan::brantor
