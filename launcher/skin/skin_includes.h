#pragma once

#include <string>

#include "launcher/skin/xml_file.h"

namespace tovan::launcher {

/// Puts the parts of a skin that stand in package entries of their own in the place of the
/// "include" elements that name them. A part that cannot be read leaves nothing in its place.
void expandIncludes(const XMLDocument& skin, const ref_ptr<ZipFile>& package,
                    const std::u16string& folder);

}  // namespace tovan::launcher
