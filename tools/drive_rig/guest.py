"""A Linux guest in QEMU with two drives of the model, which runs one command after the other."""
import os
import socketserver
import subprocess
import threading

from model import iscsi
from model.drive import Drive

# Only for what hangs: there is no KVM, and the machine may be busy with other work.
TIMEOUT_SECONDS = 600
NOBODY = 65534
# In QEMU's user network, the host's loopback address.
HOST = '10.0.2.2'


class Control(socketserver.StreamRequestHandler):
    """A line with a drive's number and an order; a line with the answer."""

    def handle(self):
        drive, *order = self.rfile.readline().decode().split()
        self.wfile.write(b'%d\n' % self.server.drives[int(drive)].obey(order))


class GuestLost(Exception):
    """Its argument is what the guest printed last."""


class Guest:
    def __init__(self, kernel, initramfs, *folders):
        """It may read the host's programs and the folders, under the same paths."""
        self.drives = [Drive('SN01'), Drive('SN02')]
        self.servers = [self.serve(iscsi.Connection), self.serve(Control)]
        self.shares = ['/usr', '/etc', *folders]
        self.qemu = subprocess.Popen(
            # QEMU emulates AVX2 wrongly at times, and Qt paints with it.
            ['qemu-system-x86_64', '-accel', 'tcg', '-cpu', 'max,-avx2,-avx', '-m', '1024',
             '-nodefaults', '-display', 'none', '-serial', 'stdio', '-no-reboot', '-kernel', kernel,
             '-initrd', initramfs, '-nic', 'user,model=virtio-net-pci,ipv6=off', '-append',
             # The kernel's check of the timer fails at random on a busy host.
             'console=ttyS0 loglevel=2 panic=-1 mitigations=off no_timer_check nosoftlockup',
             *(word for number, path in enumerate(self.shares) for word in (
                 '-virtfs',
                 f'local,path={path},mount_tag=s{number},security_model=none,readonly=on,'
                 'multidevs=remap'))],
            stdin=subprocess.PIPE, stdout=subprocess.PIPE, stderr=subprocess.STDOUT, text=True,
            errors='replace')

    def __enter__(self):
        return self

    def __exit__(self, *failure):
        self.qemu.kill()
        self.qemu.communicate()
        for server in self.servers:
            server.shutdown()
            server.server_close()

    def boot(self):
        self.read_until('@ready')
        iscsi_port, control_port = (server.server_address[1] for server in self.servers)
        self.type(f'{os.getuid() or NOBODY} {iscsi_port} {control_port}')
        for line in *self.shares, '':
            self.type(line)
        self.read_until('@ready')

    def empty_drives(self):
        for drive in self.drives:
            with drive.working:
                drive.insert(None)

    def run(self, command):
        """Whether a line for the shell succeeded, and what it printed."""
        self.type(command)
        output, result = self.read_until('@ended')
        return result == '0', output

    def serve(self, handler):
        server = socketserver.ThreadingTCPServer(('127.0.0.1', 0), handler)
        server.drives, server.daemon_threads = self.drives, True
        threading.Thread(target=server.serve_forever, daemon=True).start()
        return server

    def type(self, text):
        print(text, file=self.qemu.stdin, flush=True)

    def read_until(self, mark):
        """What the console shows before the mark, and the rest of the mark's line."""
        watchdog = threading.Timer(TIMEOUT_SECONDS, self.qemu.kill)
        watchdog.daemon = True
        watchdog.start()
        output = ''
        try:
            for line in self.qemu.stdout:
                if mark in line:
                    return output, line.partition(mark)[2].strip()
                output += line
        finally:
            watchdog.cancel()
        raise GuestLost(output)
