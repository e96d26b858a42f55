#pragma once

#include <gtest/gtest.h>
#include <linux/capability.h>
#include <sys/syscall.h>
#include <unistd.h>

#include "platform/testing/temporary_folder.h"

namespace tovan {

/// Root reads everything. Without these capabilities the modes of files hold for it as for an
/// ordinary user, on this thread and those that it starts.
inline void dropPrivileges() {
    __user_cap_header_struct header{_LINUX_CAPABILITY_VERSION_3, 0};
    __user_cap_data_struct sets[_LINUX_CAPABILITY_U32S_3]{};
    ASSERT_EQ(syscall(SYS_capget, &header, sets), 0);
    sets[0].permitted &= ~(1u << CAP_DAC_OVERRIDE | 1u << CAP_DAC_READ_SEARCH);
    sets[0].effective &= sets[0].permitted;
    ASSERT_EQ(syscall(SYS_capset, &header, sets), 0);
}

/// There may be a file at this path, but nobody can see it: it is a link into a closed folder.
inline void makeUnreadable(const std::filesystem::path& path) {
    static const TemporaryFolder closed;
    dropPrivileges();
    permissions(closed.host(), std::filesystem::perms::none);
    create_symlink(closed.host() / "file", path);
}

}  // namespace tovan
