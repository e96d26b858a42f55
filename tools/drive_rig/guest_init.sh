#!/rig/busybox sh
# The guest's first process. It takes its settings, and then commands, from the console.
/rig/busybox chmod -R a+rX /rig
/rig/busybox mkdir /rig/bin
/rig/busybox --install -s /rig/bin
export PATH=/rig/bin
set -e

stty -echo
echo "@ready"
read -r user iscsi_port control_port

for module in $(cat /rig/modules); do insmod "/rig/$module.ko"; done
mkdir -p /dev /proc /sys /run /tmp /media/disc
mount -t devtmpfs dev /dev
mount -t proc proc /proc
mount -t sysfs sys /sys
chmod 1777 /tmp

# As desktops have it: the kernel looks for new discs, and udev reads the beginning of each.
echo 2000 >/sys/module/block/parameters/events_dfl_poll_msecs
cat >/run/look-at-disc <<'EOF'
#!/rig/busybox sh
[ "$DISK_MEDIA_CHANGE" != 1 ] || /usr/bin/dd "if=/dev/$DEVNAME" iflag=nonblock bs=64k count=1
EOF
chmod +x /run/look-at-disc
uevent /run/look-at-disc >/dev/null 2>&1 &

number=0
while read -r folder && [ -n "$folder" ]; do
    mkdir -p "$folder"
    mount -t 9p -o trans=virtio,version=9p2000.L,msize=512000,ro,cache=loose "s$number" "$folder"
    number=$((number + 1))
done
for folder in bin lib lib64 sbin; do ln -s usr/$folder /$folder; done

# QEMU's user network: its 10.0.2.2 is the host's loopback address.
ip link set eth0 up
ip address add 10.0.2.15/24 dev eth0
LD_LIBRARY_PATH=/rig /rig/iscsistart -i iqn.2026-01.test:guest -t iqn.2026-01.test:drives -g 1 \
    -a 10.0.2.2 -p "$iscsi_port" -P 'node.conn[0].timeo.noop_out_interval=0' >/dev/null
set +e

await_drives() {
    until [ -e /dev/sr0 ] && [ -e /dev/sr1 ]; do sleep 0.1; done
    chown "$user" /dev/sr0 /dev/sr1
    chmod 600 /dev/sr0 /dev/sr1
}

plug() {
    if [ ! -e /dev/sr0 ]; then
        until [ -e /dev/sr0 ]; do
            # The drive gets another name as long as the kernel has not let go of the old one.
            [ ! -e /dev/sr2 ] || echo 1 >/sys/block/sr2/device/delete
            echo '0 0 0' >/sys/class/scsi_host/host0/scan
        done
        # Like udev, which looks at a new drive before it lets users at it.
        sleep 2
    fi
    await_drives
}

# A desktop mounts no disc before it has started and udev has looked at it. Whoever did would read
# from one that the kernel then takes for changed.
mount_disc() {
    sleep 3
    mount -t iso9660 -o ro /dev/sr0 /media/disc
}

# What only root may do to the first drive; asRoot() in model_drive.h asks for it.
as_root() {
    case $1 in
        mount) mount_disc ;;
        unmount) umount /media/disc ;;
        write-protect) chmod 400 /dev/sr0 ;;
        unplug) echo 1 >/sys/block/sr0/device/delete ;;
        plug) plug ;;
        *) false ;;
    esac
}
mkfifo -m 666 /run/ask-root /run/root-answers
while read -r wish </run/ask-root; do
    as_root "$wish"
    echo $? >/run/root-answers
done &

# Root may unlock trays and send commands that others may not, which would hide faults.
await_drives
echo "@ready"
while read -r command; do
    plug
    env PATH=/usr/bin MODEL_PORT="$control_port" /usr/bin/setpriv --reuid "$user" --regid "$user" \
        --clear-groups /usr/bin/sh -c "$command" </dev/null
    result=$?
    as_root unmount 2>/dev/null
    printf '\n@ended %s\n' $result
done
