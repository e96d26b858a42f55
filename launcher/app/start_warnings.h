#pragma once

#include <string>

namespace tovan::launcher {

/// What the launcher has started without, for people who rely on it: plug-ins that did not load and
/// schedules that cannot be read. Empty when there is nothing new to say.
std::u16string takeStartWarnings();

}  // namespace tovan::launcher
