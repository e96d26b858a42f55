/*
 * Copies the program's folder elsewhere and runs a probe beside it as another user, first with the
 * copy read-only and then writable. Each run must succeed and leave the same set of paths in the
 * copy.
 */
#include <gmock/gmock.h>
#include <unistd.h>

#include <set>

#include "platform/system/host_folders.h"
#include "platform/testing/other_process.h"
#include "platform/testing/temporary_folder.h"

namespace tovan {
namespace {

namespace fs = std::filesystem;

std::set<fs::path> filesIn(const fs::path& folder) {
    return {fs::recursive_directory_iterator(folder), {}};
}

bool runsAsAnotherUser(const fs::path& program, const fs::path& home) {
    return OtherProcess([&] {
               for (const char* name : {"HOME", "XDG_DATA_HOME", "XDG_RUNTIME_DIR", "TMPDIR"}) {
                   setenv(name, home.c_str(), true);
               }
               unsetenv("SUITE_MACHINE_FOLDER");
               constexpr uid_t kNobody = 65534;
               // Only root can change the user; otherwise the probe runs as the present one.
               if (getuid() == 0 && setuid(kNobody) != 0) return false;
               // execl() returns only when it fails. After a successful start, the probe's exit
               // code decides.
               return execl(program.c_str(), program.c_str(), nullptr) == 0;
           })
        .succeeded();
}

TEST(Installation, WorksCopiedReadOnlyAndForAnotherUser) {
    const TemporaryFolder elsewhere;
    const fs::path copy = elsewhere.host() / "program";
    const fs::path probe = elsewhere.host() / "tests" / "installation-probe";
    const fs::path home = elsewhere.host() / "home";
    fs::copy(programFolder(), copy, fs::copy_options::recursive);
    fs::create_directory(probe.parent_path());
    fs::copy_file(PROBE, probe);
    fs::create_directory(home);
    fs::permissions(home, fs::perms::all);
    // The other user must be able to pass through each folder on the way to the copy. The climb
    // ends at the parent of HOME, so the temporary folder has to lie below it.
    for (fs::path above = elsewhere.host(); above != fs::path(getenv("HOME")).parent_path();
         above = above.parent_path()) {
        fs::permissions(above, fs::perms(0755));
    }

    const auto installed = filesIn(copy);
    for (const fs::perms rights : {fs::perms(0555), fs::perms::all}) {
        for (const fs::path& file : installed) fs::permissions(file, rights);
        fs::permissions(copy, rights);
        EXPECT_TRUE(runsAsAnotherUser(probe, home));
        EXPECT_EQ(filesIn(copy), installed);
    }
}

}  // namespace
}  // namespace tovan
