#pragma once

#include <functional>

namespace tovan {

/// What the main function of every program with windows does:
///
///     int main() {
///         return tovan::runProgram([] { return Suite().run(); });
///     }
///
/// `program` runs on a thread of its own, which becomes its user-interface thread; the process's
/// first thread serves the display. Where no display is named it runs on a desktop in memory. Its
/// answer, or 1 after an error that it does not handle, is the exit code.
///
/// At the end of the session, and when the system asks the program to end, its windows are asked by
/// WM_QUERYENDSESSION. If all agree they hear WM_ENDSESSION, and then the program's message loop
/// ends. After a signal, and when the display has gone away, they are asked again until they agree,
/// so that a recording is finished first, but no other work; and not if somebody goes on using the
/// program.
int runProgram(const std::function<int()>& program);

/// Whether the desktop in memory was asked for (QT_QPA_PLATFORM=offscreen), and is not just what
/// is left without a display.
bool isOffscreenWanted();

}  // namespace tovan
