/*
 * Confines the calling thread by a Landlock ruleset that first denies every file access it handles
 * and then allows single folders again. The bus address and the limit on file size are set before
 * that and stay in force even if false is returned.
 */
#include "tools/monkey/cage.h"

#include <fcntl.h>
#include <linux/landlock.h>
#include <sys/prctl.h>
#include <sys/resource.h>
#include <sys/syscall.h>
#include <unistd.h>

#include <csignal>
#include <cstdint>
#include <cstdlib>

namespace tovan::monkey {
namespace {

namespace fs = std::filesystem;

// One bit below twice the highest right sets all bits up to it: REFER is 1 << 13, so this is
// 0x3FFF.
constexpr std::uint64_t kEverything = (LANDLOCK_ACCESS_FS_REFER << 1) - 1;
constexpr std::uint64_t kRead = LANDLOCK_ACCESS_FS_READ_FILE;
constexpr std::uint64_t kBrowse = kRead | LANDLOCK_ACCESS_FS_READ_DIR;
constexpr rlim_t kLargestFile = 200'000'000;

}  // namespace

bool lockIn(const fs::path& home) {
    // The system bus mounts, ejects and shuts down.
    setenv("DBUS_SYSTEM_BUS_ADDRESS", "unix:path=/dev/null", 1);
    // Ignored, so that a write beyond the limit fails with an error instead of ending the process.
    std::signal(SIGXFSZ, SIG_IGN);
    const rlimit size{kLargestFile, kLargestFile};
    setrlimit(RLIMIT_FSIZE, &size);

    const landlock_ruleset_attr handled{.handled_access_fs = kEverything};
    const long rules = syscall(SYS_landlock_create_ruleset, &handled, sizeof handled, 0);
    if (rules < 0) return false;
    const auto allow = [rules](const fs::path& path, std::uint64_t access) {
        const landlock_path_beneath_attr rule{access, open(path.c_str(), O_PATH | O_CLOEXEC)};
        // A path that can't be opened gets no rule and so stays closed.
        if (rule.parent_fd < 0) return;
        syscall(SYS_landlock_add_rule, rules, LANDLOCK_RULE_PATH_BENEATH, &rule, 0);
        close(rule.parent_fd);
    };
    allow(home, kEverything & ~LANDLOCK_ACCESS_FS_EXECUTE);
    allow("/dev/null", kRead | LANDLOCK_ACCESS_FS_WRITE_FILE);
    for (const char* path : {"/usr", "/etc", "/sys", "/var/cache/fontconfig", "/dev/urandom"}) {
        allow(path, kRead);
    }
    for (const char* path : {"/proc", "/usr/lib", "/etc/fonts", "/usr/share/fonts"})
        allow(path, kBrowse);
    // For /b/tools/monkey this is /b/tools, so /b becomes readable and /b/program can be listed
    // too.
    const fs::path tools = fs::read_symlink("/proc/self/exe").parent_path();
    allow(tools.parent_path(), kRead);
    allow(tools.parent_path() / "program", kBrowse);

    // Without extra privileges the kernel refuses the ruleset unless this flag is set first.
    const bool locked = prctl(PR_SET_NO_NEW_PRIVS, 1, 0, 0, 0) == 0 &&
                        syscall(SYS_landlock_restrict_self, rules, 0) == 0;
    close(static_cast<int>(rules));
    return locked;
}

}  // namespace tovan::monkey
