"""moments.py <home> <store> <program> [argument...]

Runs the program, and holds it before each system call that may change a file (by seccomp's user
notification). Whenever the home has changed, a numbered copy goes into the store. A killed process
loses nothing that the kernel has, so these are all the homes that SIGKILL could leave behind.
SIGTERM makes it kill the program for good.
"""

import contextlib
import os
import select
import shutil
import signal
import subprocess
import sys
import time
from concurrent.futures import ThreadPoolExecutor
from pathlib import Path

import seccomp

BY_DESCRIPTOR = "write writev pwrite64 pwritev ftruncate fallocate fchmod fsync fdatasync".split()
OTHERS = """rename renameat renameat2 link linkat symlink symlinkat unlink unlinkat mkdir mkdirat
    rmdir truncate chmod fchmodat utimensat copy_file_range sendfile exit_group""".split()
# SQLite rebuilds its index of the log, which it writes by mapping it.
PASSED_OVER = "*.log", "*-shm"
CLOCK_TICK = 20_000_000  # nanoseconds, and some more
CONTINUE = 1  # SECCOMP_USER_NOTIF_FLAG_CONTINUE

contents = {}  # of files that have been read, by version


def calls_to_hold():
    rules = seccomp.SyscallFilter(seccomp.ALLOW)
    for call in BY_DESCRIPTOR + OTHERS:
        rules.add_rule(seccomp.NOTIFY, call)
    for flag in os.O_CREAT, os.O_TRUNC:
        rules.add_rule(seccomp.NOTIFY, "openat", seccomp.Arg(2, seccomp.MASKED_EQ, flag, flag))
    return rules


def files_in(home):
    files = {}
    for path in home.rglob("*"):
        with contextlib.suppress(FileNotFoundError):
            if path.is_file() and not any(map(path.match, PASSED_OVER)):
                files[path] = content_of(path)
    return files


def content_of(path):
    """Reads a file only once, also under its other names."""
    now, facts = time.time_ns(), path.stat()
    version = facts.st_ino, facts.st_size, facts.st_mtime_ns
    if version in contents:
        return contents[version]
    content = path.read_bytes()
    # Two changes within one tick of the clock look like one.
    if now - facts.st_mtime_ns > CLOCK_TICK:
        contents[version] = content
    return content


def main(home, store, command):
    rules = calls_to_hold()
    by_descriptor = {seccomp.resolve_syscall(seccomp.Arch.NATIVE, call) for call in BY_DESCRIPTOR}

    def start():
        rules.load()
        return subprocess.Popen(command, close_fds=False)

    def may_concern_home(call):
        return call.syscall not in by_descriptor or Path(
            os.readlink(f"/proc/{call.pid}/fd/{call.syscall_args[0]}")).is_relative_to(home)

    kept, count = {}, 0

    def keep_if_changed():
        nonlocal kept, count
        # The call that was let go before may still be at work, in another thread.
        while (now := files_in(home)) != kept:

            def link_or_copy(source, target):
                path = Path(source)
                if path in kept and now.get(path) == kept[path]:
                    os.link(store / f"{count:04}" / path.relative_to(home), target)
                else:
                    shutil.copy2(source, target)

            shutil.rmtree(store / "copying", ignore_errors=True)
            with contextlib.suppress(shutil.Error):
                shutil.copytree(home, store / "copying", symlinks=True, copy_function=link_or_copy)
                if files_in(home) == now:
                    kept, count = now, count + 1
                    (store / "copying").rename(store / f"{count:04}")

    # The rules bind the thread that loads them, and what it starts.
    program = ThreadPoolExecutor().submit(start).result()
    signal.signal(signal.SIGTERM, lambda *_: program.kill())
    ended = os.pidfd_open(program.pid)
    while ended not in select.select([ended, rules.get_notify_fd()], [], [])[0]:
        # A signal may take the caller out of its call, which it then makes again.
        with contextlib.suppress(RuntimeError):
            call = rules.receive_notify()
            with contextlib.suppress(FileNotFoundError, ProcessLookupError, PermissionError):
                if may_concern_home(call):
                    keep_if_changed()
            rules.respond_notify(seccomp.NotificationResponse(call, 0, 0, CONTINUE))
    program.wait()


if __name__ == "__main__":
    main(Path(sys.argv[1]), Path(sys.argv[2]), sys.argv[3:])
