/*
 * Turns one command line into an exit code. A command other than launch is carried out at once and
 * returns before the log is set up. A launch opens the log, starts the suite and stays in the
 * message loop until the frame ends it. Exceptions from the session become a message and a code
 * inside runSession(), so that shutdown and closing log line follow a failed start too.
 */
#include "launcher/app/run.h"

#include <cstdio>
#include <cstdlib>

#include "launcher/app/start_failure.h"
#include "launcher/app/suite_app.h"
#include "launcher/app/tutorial_update.h"
#include "launcher/core/config/config.h"
#include "launcher/foundation/error_report.h"
#include "launcher/foundation/log.h"
#include "launcher/foundation/places.h"
#include "launcher/hubapi/interfaces/plugin_api_lib.h"
#include "platform/base/text.h"
#include "platform/dialogs/message_box.h"
#include "platform/shell/own_files.h"
#include "platform/window/desktop.h"

namespace tovan::launcher {
namespace {

using Command = StartRequest::Command;

/// For setup, which sees only the exit code.
bool runWithoutWindow(Command command, SuiteApp& suite) {
    switch (command) {
        case Command::registerTypeLibrary:
            return SUCCEEDED(RegisterTypeLib(kPluginApiLibrary, GetModuleFileName()));
        case Command::unregisterTypeLibrary:
            return suite.UnregisterTypeLibrary();
        case Command::updateTutorial:
            return updateAllTutorials(Config::GetSharedTutorialFolder());
        // What has nothing to do here counts as done, so setup sees success.
        default:
            return true;
    }
}

void beginLog(TovanLog& log) {
    const std::u16string documents = GetSpecialFolderPath(CSIDL_PERSONAL);
    // Without a documents folder the log goes beside the program.
    log.SetFolder(documents.empty() ? GetProgramFolder() : documents);
    log.SetFileName(kSessionLogName);
    log.SetMode(Config::GetLoggingMode());
}

int failWith(const std::u16string& message, const Suite& suite) {
    // Log and stderr come before the box, which blocks until it is answered and is left out
    // without a desktop.
    LogMessage(u"The start failed: %s", message);
    std::fprintf(stderr, "%s\n", toUtf8(message).c_str());
    if (hasDesktop()) MessageBox({}, message, suite.GetAppName(), MB_ICONWARNING);
    return EXIT_FAILURE;
}

int runSession(SuiteApp& suite) {
    try {
        // What the frame ends the loop with is no failure.
        if (suite.Start()) MessageLoop::run();
        return EXIT_SUCCESS;
    } catch (const StartFailure& failure) {
        return failWith(failure.message, suite);
    } catch (...) {
        // Not every exception has a text for the user; without one only the exit code tells of the
        // failure.
        const auto message = userMessage(std::current_exception());
        return message ? failWith(*message, suite) : EXIT_FAILURE;
    }
}

}  // namespace

int Run(std::u16string_view commandLine) {
    // Declared before the suite and so destroyed after it.
    TovanLog log;
    const StartRequest request = ParseCommandLine(commandLine);
    SuiteApp suite(request);
    if (request.command != Command::launch) {
        return runWithoutWindow(request.command, suite) ? EXIT_SUCCESS : EXIT_FAILURE;
    }
    beginLog(log);
    LogMessage(u"Session started");
    const int exitCode = runSession(suite);
    suite.Shutdown();
    LogMessage(u"Session Ended");
    return exitCode;
}

}  // namespace tovan::launcher
