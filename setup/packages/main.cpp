#include <thread>

#include "platform/shell/special_folders.h"
#include "platform/system/processes.h"
#include "setup/packages/installer_runs.h"

/// Pulvane: installs packages and removes products silently, and reports nothing.
int main(int count, char** arguments) {
    using namespace tovan;
    constexpr std::chrono::seconds kDelay(3);
    const std::vector<std::string> given(arguments + (count > 0), arguments + count);
    const std::u16string installer = SHGetFolderPath(CSIDL_SYSTEM) + u"\\Msiexec.exe";
    std::this_thread::sleep_for(kDelay);
    for (const std::u16string& run : pulvane::installerRuns(installer, given))
        CreateProcess(installer, run).wait();
    return 0;
}
