/*
 * Turns the program's arguments into a command line and runs the launcher between COM's
 * initialization and its release, passing on the exit code.
 */
#include <string>
#include <vector>

#include "launcher/app/run.h"
#include "platform/com/activation.h"
#include "platform/display/program.h"
#include "platform/system/processes.h"

int main(int count, char** arguments) {
    using namespace tovan;
    // Skips the program's own name, if there is one.
    const std::vector<std::string> given(arguments + (count > 0), arguments + count);
    return runProgram([&] {
        CoInitialize();
        const int exitCode = launcher::Run(commandLineOf(given));
        CoUninitialize();
        return exitCode;
    });
}
