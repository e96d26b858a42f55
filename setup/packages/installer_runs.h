#pragma once

#include <span>
#include <string>
#include <vector>

namespace tovan::pulvane {

/// What the installer is to be told, run by run, for PATH="a.msi|b.msi" and PID="{1}|{2}" among the
/// host's arguments; a shell may have taken the quotation marks. Beside packages, only the first
/// product is removed. An entry that holds a quotation mark or does not fit is left out.
std::vector<std::u16string> installerRuns(std::u16string_view installer,
                                          std::span<const std::string> arguments);

}  // namespace tovan::pulvane
