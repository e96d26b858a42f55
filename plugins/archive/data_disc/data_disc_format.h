#pragma once

#include "engine/interfaces/quillet_lib.h"
#include "plugins/framework/plugin_host.h"

namespace tovan::ferrow {

/// Whether DVDs and Blu-ray discs are closed, and take no further session.
bool IsCloseDvd(const plugin::PluginHost& host);

/// Gives the engine the file systems and record modes of a single data disc.
void ApplyDiscSettings(const plugin::PluginHost& host, Quillet::DataDiscTaskQv& task);

}  // namespace tovan::ferrow
