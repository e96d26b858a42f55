/*
 * Looks up the program of a file type and starts it, and gathers the paths that a data object
 * carries.
 */
#include "launcher/foundation/other_programs.h"

namespace tovan::launcher {

bool OpenWithAssociatedProgram(std::u16string_view fileType) {
    const std::u16string program = GetAssociatedProgram(fileType);
    // The && keeps an empty program from reaching ShellExecute().
    return !program.empty() && shellSucceeded(ShellExecute({}, program));
}

bool GetDroppedFiles(IDataObject& data, std::vector<std::u16string>& paths) {
    const std::vector<std::u16string> dropped = filesIn(data);
    paths.insert(paths.end(), dropped.begin(), dropped.end());
    return !dropped.empty();
}

}  // namespace tovan::launcher
