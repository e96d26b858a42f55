"""What the guest boots from: Debian's kernel, and an initramfs with its modules and an iSCSI
initiator. The packages are only downloaded and unpacked, which any user may do."""
import fcntl
import shutil
import subprocess
import tempfile
from pathlib import Path

HERE = Path(__file__).parent
# In the order in which they are loaded.
MODULES = '''virtio_ring virtio virtio_pci_modern_dev virtio_pci_legacy_dev virtio_pci
    failover net_failover virtio_net netfs fscache 9pnet 9pnet_virtio 9p
    scsi_common scsi_mod cdrom sr_mod isofs nls_utf8
    crc32c_generic scsi_transport_iscsi libiscsi libiscsi_tcp iscsi_tcp'''.split()


def download(folder, apt_options):
    depends = subprocess.run(['apt-cache', *apt_options, 'depends', 'linux-image-amd64'],
                             capture_output=True, text=True).stdout.split()
    if 'Depends:' not in depends:
        return False
    packages = depends[depends.index('Depends:') + 1], 'open-iscsi', 'libopeniscsiusr'
    return subprocess.run(['apt-get', '-qq', *apt_options, 'download', *packages],
                          cwd=folder).returncode == 0


def download_packages(folder):
    options = ['-o', 'Acquire::Retries=5', '-o', 'APT::Sandbox::User=root']
    if download(folder, options):
        return
    # The machine's lists may name a kernel that Debian has replaced, and only root can renew them.
    (folder / 'lists/partial').mkdir(parents=True)
    options += ['-o', f'Dir::State::Lists={folder}/lists', '-o', f'Dir::Cache={folder}']
    subprocess.run(['apt-get', '-qq', *options, 'update'])
    if not download(folder, options):
        raise SystemExit("Debian's kernel could not be downloaded.")


def unpack_packages(target):
    with tempfile.TemporaryDirectory(dir=target.parent) as name:
        folder = Path(name)
        download_packages(folder)
        for package in folder.glob('*.deb'):
            subprocess.run(['dpkg-deb', '--extract', package, folder / 'all'], check=True)
        wanted = folder / 'wanted'
        wanted.mkdir()
        shutil.copy(next(folder.glob('all/boot/vmlinuz*')), wanted / 'vmlinuz')
        for pattern in ['iscsistart', 'libopeniscsiusr.so.*', *(f'{each}.ko' for each in MODULES)]:
            for file in (folder / 'all').rglob(pattern):
                shutil.copy(file, wanted)
        wanted.rename(target)


def make_initramfs(unpacked, target):
    with tempfile.TemporaryDirectory(dir=target.parent) as name:
        root = Path(name)
        shutil.copytree(unpacked, root / 'rig', ignore=shutil.ignore_patterns('vmlinuz'))
        shutil.copy('/bin/busybox', root / 'rig')
        shutil.copy(HERE / 'guest_init.sh', root / 'init')
        (root / 'rig/modules').write_text('\n'.join(MODULES))
        names = '\n'.join(str(each.relative_to(root)) for each in sorted(root.rglob('*')))
        archive = subprocess.run(['cpio', '--create', '--quiet', '--format=newc', '--owner=0:0'],
                                 cwd=root, input=names.encode(), stdout=subprocess.PIPE, check=True)
    # Another guest may be booting from the earlier one.
    new = target.with_suffix('.new')
    new.write_bytes(archive.stdout)
    new.replace(target)


def prepare(cache):
    """Returns the kernel and the initramfs. The packages are fetched only once, also when several
    guests are wanted at a time."""
    unpacked, initramfs = cache / 'packages', cache / 'initramfs'
    cache.mkdir(parents=True, exist_ok=True)
    with open(cache / 'lock', 'w') as lock:
        fcntl.flock(lock, fcntl.LOCK_EX)
        if not unpacked.exists():
            unpack_packages(unpacked)
        make_initramfs(unpacked, initramfs)
    return unpacked / 'vmlinuz', initramfs
