#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "platform/shell/data_object.h"
#include "platform/shell/execute.h"

/// Handing files to other programs, and taking them from there.
namespace tovan::launcher {

/// Starts the GetAssociatedProgram() of a file type such as ".mp3"; false when none starts.
bool OpenWithAssociatedProgram(std::u16string_view fileType);

/// Appends the paths that were dropped; false when there are none.
bool GetDroppedFiles(IDataObject& data, std::vector<std::u16string>& paths);

}  // namespace tovan::launcher
