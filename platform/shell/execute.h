#pragma once

#include <functional>
#include <string_view>

#include "platform/system/processes.h"
#include "platform/window/window.h"

/// Opening files, folders, programs, addresses and help pages the way the user's desktop does.
namespace tovan {

inline constexpr int SE_ERR_NOASSOC = 31;

/// Opens a path, or an address such as "https://...", with the program that is registered for it in
/// the suite, else as the desktop does. Programs get the parameters. An empty verb is the usual
/// one. shellSucceeded() judges the answer, which for a failure is ERROR_FILE_NOT_FOUND,
/// ERROR_PATH_NOT_FOUND, ERROR_ACCESS_DENIED or SE_ERR_NOASSOC. `started` becomes the program, to
/// wait for its end. The desktop may take seconds to find that it has no program; only openOrTell()
/// hears of that.
int ShellExecute(std::u16string_view verb, std::u16string_view file,
                 std::u16string_view parameters = {}, std::u16string_view folder = {},
                 Process* started = nullptr);
/// The small numbers are errors.
constexpr bool shellSucceeded(int result) {
    constexpr int kLastError = 32;
    return result > kLastError;
}

/// The same, and `refused` is called when nothing takes it: at once, which answers false, or later
/// on this thread, as long as the owner is there.
bool openOrTell(HWND owner, std::u16string_view verb, std::u16string_view file,
                std::u16string_view parameters, std::function<void()> refused);

/// The command that is registered in the suite for a file's extension or an address's scheme; empty
/// when there is none. An empty verb is the usual one.
std::u16string registeredCommand(std::u16string_view file, std::u16string_view verb = {});
/// The program in that command.
std::u16string GetAssociatedProgram(std::u16string_view extension);

/// Opens a page of a help file, which is a folder of web pages: "Suite.chm" at its first page,
/// "Suite.chm::/page.html" at that one, and "Suite.chm::/redirect.1.html#its:topic" at
/// "topic.html", unless the topic names a help file beside this one. A page that is missing opens
/// the first one. `refused` is that of openOrTell().
void HtmlHelp(HWND owner, std::u16string_view target, std::function<void()> refused);

}  // namespace tovan
