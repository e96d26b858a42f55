#pragma once

#include <string>
#include <string_view>

/// For the "Launch" entries of plug-ins, which run without the launcher. `name` is what the
/// machine's "App Paths" call it.
namespace tovan::plugin {

/// Empty when they don't know it.
std::u16string GetHubProgramPath(std::u16string_view name);
/// Starts the launcher; false when that cannot be done.
bool RunProgram(std::u16string_view name, std::u16string_view commandLine);

/// The same for an entry's narrow command line, which may be null. Failures are silent.
void launch(std::u16string_view name, const char* commandLine) noexcept;

}  // namespace tovan::plugin
