#pragma once

#include <linux/filter.h>
#include <linux/seccomp.h>
#include <sys/prctl.h>
#include <sys/syscall.h>

#include <cerrno>
#include <cstddef>
#include <cstdint>
#include <iterator>

namespace tovan::recorder {

/// From now on, this thread gets an input/output error from each read of a file that meets this
/// byte. False where the system knows no such filters.
inline bool scratchDisk(std::uint32_t byte) {
    constexpr auto kCall = offsetof(seccomp_data, nr);
    constexpr auto kSize = offsetof(seccomp_data, args[2]);
    constexpr auto kFrom = offsetof(seccomp_data, args[3]);
    sock_filter rules[] = {
        BPF_STMT(BPF_LD | BPF_W | BPF_ABS, kCall),
        BPF_JUMP(BPF_JMP | BPF_JEQ | BPF_K, SYS_pread64, 0, 7),
        BPF_STMT(BPF_LD | BPF_W | BPF_ABS, kFrom),
        BPF_JUMP(BPF_JMP | BPF_JGT | BPF_K, byte, 5, 0),
        BPF_STMT(BPF_MISC | BPF_TAX, 0),
        BPF_STMT(BPF_LD | BPF_W | BPF_ABS, kSize),
        BPF_STMT(BPF_ALU | BPF_ADD | BPF_X, 0),
        BPF_JUMP(BPF_JMP | BPF_JGT | BPF_K, byte, 0, 1),
        BPF_STMT(BPF_RET | BPF_K, SECCOMP_RET_ERRNO | EIO),
        BPF_STMT(BPF_RET | BPF_K, SECCOMP_RET_ALLOW),
    };
    const sock_fprog program{std::size(rules), rules};
    return prctl(PR_SET_NO_NEW_PRIVS, 1, 0, 0, 0) == 0 &&
           prctl(PR_SET_SECCOMP, SECCOMP_MODE_FILTER, &program) == 0;
}

}  // namespace tovan::recorder
