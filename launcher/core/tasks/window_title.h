#pragma once

#include <string>
#include <string_view>

namespace tovan::launcher {

class HubTaskUI;

/// Of a project's file, told from the `other` in the same sentence: two of one name by their
/// places.
std::u16string nameBeside(std::u16string_view file, std::u16string_view other);
/// For all who speak of a project: that of its file. One without a file is called after its task.
std::u16string nameOfProject(const HubTaskUI& task, std::u16string_view other = {});

/// "Mavelin - Holiday.zembo". `taskUI` is that of the active task, or null.
std::u16string windowTitle(const HubTaskUI* taskUI);

}  // namespace tovan::launcher
