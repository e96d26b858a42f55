#include <unistd.h>

#include <cstdio>

#include "plugins/archive/launch/launcher_link.h"

/// "Launch.exe": becomes the launcher, with the same arguments or else with those for the backup
/// task.
int main(int count, char** arguments) {
    using namespace tovan::ferrow;
    char name[] = "Launch.exe";
    char launch[] = "/Launch";
    char backupTask[] = "{2E6E3A14-F6F5-404E-AC33-87F20083074D}";
    char* usual[] = {name, launch, backupTask, nullptr};
    char** const handedOn = count > 1 ? arguments : usual;

    execv(launcherLink().c_str(), handedOn);
    execvp(kLauncherName, handedOn);
    std::fprintf(stderr, "%s was not found. The files on this drive can be opened without it.\n",
                 kLauncherName);
    return EXIT_FAILURE;
}
