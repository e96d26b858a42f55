#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace tovan {

/// The folder in which the host shows the files of a device; empty when it shows none.
std::string mountedFolder(std::string_view device);
/// The folder of a network share that the user or the system has opened; empty when nobody has.
std::string shareFolder(std::u16string_view server, std::u16string_view share);
/// The folders of the disks, sticks and shares that the user would look for in a file manager.
std::vector<std::string> mountedDisks();

}  // namespace tovan
