#pragma once

#include "plugins/copy/common/engine_objects.h"

/// The disc that is to be copied, or saved as an image.
namespace tovan::caddeck {

/// For a simulated drive without an image that the user has chosen.
bool lacksImage(const Drive& drive);
/// For the line beside the big button while the drive has nothing to read.
std::u16string askForOriginal(const plugin::PluginHost& host, const Drive& drive);
/// Has the user choose an image for a simulated drive that shows none; the engine would close its
/// tray, and read whatever was ejected last. False when they choose none.
bool obtainOriginal(const TaskHost& host, const Drive& drive);

/// Whether the disc is to be read. Drives that do not write DVD-R DL may misread one, so the user
/// is warned of that, or the product refuses.
bool mayReadOriginal(const TaskHost& host, const Drive& source);
/// How a copy or an image of the disc may differ from it; mostly empty.
std::u16string remarkOnCopyOf(const plugin::PluginHost& host, const Disc& disc);

}  // namespace tovan::caddeck
