#pragma once

#include <string>
#include <string_view>

/// Rebuilds two files of the tutorial's folder from their templates, so that they name only the
/// pages and scripts that are installed. A file that cannot be rebuilt stays as it is.
namespace tovan::launcher {

/// "tutorial.js"
bool UpdateTutorialTopics(std::u16string_view folder);
/// "Tutorial_intro.htm"
bool UpdateTutorialScripts(std::u16string_view folder);

inline bool UpdateTutorial(std::u16string_view folder) {
    return UpdateTutorialTopics(folder) && UpdateTutorialScripts(folder);
}

/// Also that of each translation, which stands in a folder below. True when all were rebuilt.
bool updateAllTutorials(const std::u16string& folder);

}  // namespace tovan::launcher
