#pragma once

#include <string>

#include "platform/system/modules.h"

namespace tovan::launcher {

/// A page that a plug-in adds to the options.
struct PluginOptionPage {
    /// The highest stands first.
    LONG priority = 0;
    /// Where its dialog template is.
    HMODULE module;
    LONG dialogId = 0;
    /// Says which category it belongs to.
    std::u16string taskWindowName;
    /// Of its plug-in.
    std::u16string registryName;
};

}  // namespace tovan::launcher
