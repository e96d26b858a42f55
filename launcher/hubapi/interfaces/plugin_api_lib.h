#pragma once

#include "platform/com/type_library.h"

namespace tovan {

/// PLUGINAPILib, all that the launcher and its plug-ins know of each other. Plug-ins implement the
/// IPlugin interfaces, the launcher the IHub ones. They are built apart, so ids, values and the
/// order of members never change. Every call is made on the user-interface thread.
inline constexpr TypeLibrary kPluginApiLibrary{"{D69C22DF-8B87-4137-84B2-2F361A6F1EAD}"_guid,
                                               u"PluginAPI 3.3 Type Library"};

}  // namespace tovan
