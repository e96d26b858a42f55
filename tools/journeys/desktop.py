"""A desktop of one's own: Xvfb with Openbox, and the programs that run on it."""

import contextlib
import os
import signal
import subprocess
import time

TIMEOUT = 180  # seconds; only a failing journey uses them up
PROMPTLY = 40  # seconds, even on a busy machine; the program gives up a sleeping disk later
POLL_INTERVAL = 0.15  # seconds; a look at the screen takes a processor for a third of that
SCALE = 2  # OCR reads small type reliably only with this many pixels
WIDTH, HEIGHT = 1200 * SCALE, 800 * SCALE


def wait_for(find, what):
    """The first result of `find` that is not empty."""
    deadline = time.monotonic() + TIMEOUT
    while not (found := find()):
        if time.monotonic() > deadline:
            raise AssertionError(f"Waited in vain for {what}.")
        time.sleep(POLL_INTERVAL)
    return found


class Desktop(contextlib.ExitStack):
    """Nothing of the user's own session reaches it. All that it starts ends when it is closed."""

    def __init__(self, folder):
        super().__init__()
        self.home = folder / "home"
        self.runtime = folder / "run"
        self.home.mkdir()
        self.runtime.mkdir(mode=0o700)
        self.environment = {
            "PATH": os.environ["PATH"],
            "HOME": str(self.home),
            "XDG_RUNTIME_DIR": str(self.runtime),
            "TMPDIR": str(self.runtime),
            "LANG": "C.UTF-8",
            "DBUS_SESSION_BUS_ADDRESS": "unix:path=/nowhere",
            "QT_SCALE_FACTOR": str(SCALE),
            "OMP_THREAD_LIMIT": "1",
            "GLIBC_TUNABLES": os.environ["GLIBC_TUNABLES"],
        }

    def log_on(self, over_network=False):
        """Even over the network, the X server admits only programs of this machine."""
        # The server chooses a free number and tells it. Without -r, a key whose release comes late
        # on a busy machine would repeat.
        server = self.start("Xvfb", "-displayfd", "1", "-screen", "0", f"{WIDTH}x{HEIGHT}x24",
                            "-r", "-noreset", "-listen" if over_network else "-nolisten", "tcp",
                            ended_by=signal.SIGTERM, stdout=subprocess.PIPE,
                            stderr=subprocess.DEVNULL)
        self.environment["DISPLAY"] = f":{int(server.stdout.readline())}"
        ready = self.runtime / "managed"
        manager = self.start("openbox", "--startup", f"touch '{ready}'",
                             stdout=subprocess.DEVNULL, stderr=subprocess.DEVNULL)
        wait_for(ready.exists, "the window manager")

        @self.callback
        def assert_managed():
            if manager.poll() is not None:
                raise AssertionError("The window manager has crashed. No window had keys since.")

    def start(self, *command, ended_by=signal.SIGKILL, **options):
        process = self.enter_context(subprocess.Popen(
            command, env=self.environment, cwd=self.home, start_new_session=True, **options))

        @self.callback
        def end_with_its_children():
            with contextlib.suppress(ProcessLookupError):
                os.killpg(process.pid, ended_by)

        return process

    def run(self, *command, given=b"", **options):
        """What the program prints. It must succeed."""
        done = subprocess.run([str(word) for word in command], env=self.environment, cwd=self.home,
                              input=given, capture_output=True, timeout=TIMEOUT, **options)
        if done.returncode:
            raise AssertionError(f"{command} failed:\n{(done.stdout + done.stderr).decode()}")
        return done.stdout
