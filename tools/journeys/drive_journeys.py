"""The launcher with a real drive: it runs in the drive rig's guest, and shows on this desktop."""

import copy
import random
import re
import shlex
import socket
import subprocess
import time
from concurrent.futures import ThreadPoolExecutor

import boot_files
from desktop import TIMEOUT, wait_for
from guest import HOST, Guest
from journey import BUILD, LAUNCHER, LOG, SONGS, Journey
from model.disc import Disc
from model.scsi import DATA_BLOCK
from person import ERROR_BUTTONS

FONT_CACHE = "/var/cache/fontconfig"
BLOCKS_OF_SMALL_DISC = 2500
MOST_OF_SMALL_DISC = 3_000_000  # bytes
# Of ISO 9660: the volume's date, in the descriptor.
DESCRIPTOR, DATE = 16, slice(813, 829)


def receive(server):
    with server.accept()[0] as connection, connection.makefile("rb") as stream:
        return stream.read()


class RealDrive(Journey):
    display_over_network = True
    backup_plan = "Records these files"

    def boot(self):
        """The guest's user gets a copy of what is in the home by now."""
        self.folder.chmod(0o755)
        self.guest = self.desktop.enter_context(
            Guest(*boot_files.prepare(BUILD / "drive_rig"), BUILD, self.folder, FONT_CACHE))
        self.guest.boot()
        self.guest.empty_drives()
        self.drive = self.guest.drives[0]
        # Openbox keeps its cache private, and the guest's user need not be ours.
        subprocess.run(["chmod", "-R", "a+rX", self.home], check=True)
        self.in_guest(f"cp -r {shlex.quote(str(self.home))} /tmp/home && mkdir -m 700 /tmp/run")

    def in_guest(self, command):
        succeeded, output = self.guest.run(command)
        self.assertTrue(succeeded, f"{command} failed:\n{output}")
        return output

    def start_launcher(self):
        environment = self.desktop.environment | {
            "PATH": "/usr/bin", "HOME": "/tmp/home", "XDG_RUNTIME_DIR": "/tmp/run",
            "TMPDIR": "/tmp/run", "DISPLAY": HOST + self.desktop.environment["DISPLAY"],
            # The server takes the guest for this machine, but they have no memory in common.
            "QT_XCB_NO_MITSHM": "1"}
        settings = (f"{name}={value}" for name, value in environment.items())
        self.in_guest(shlex.join(["env", *settings, str(LAUNCHER)]) + " &")
        self.person.sees("What would you like to make?")

    def fetch(self, file):
        with socket.create_server(("127.0.0.1", 0)) as server, ThreadPoolExecutor() as pool:
            server.settimeout(TIMEOUT)
            content = pool.submit(receive, server)
            self.in_guest(f"bash -c 'cat {file} >/dev/tcp/{HOST}/{server.getsockname()[1]}'")
            return content.result()

    def insert(self, disc):
        with self.drive.working:
            self.drive.insert(disc)
        return disc

    def await_disc(self):
        """For programs that read it at once. The launcher waits by itself."""
        while not self.drive.has_started():
            time.sleep(0.1)

    def insert_small_blank(self):
        disc = Disc("CD-RW")
        disc.size = BLOCKS_OF_SMALL_DISC
        return self.insert(disc)

    def test_audio_cd_on_a_real_drive(self):
        songs = self.make_songs("flac")
        self.boot()
        disc = self.insert(Disc("CD-R"))
        self.start_launcher()
        self.put_together_audio_cd(songs)
        self.person.presses_big_button("Record")
        self.person.agrees_to("The disc is closed after recording")
        self.person.sees("Your disc is ready")
        self.assertTrue(self.drive.tray_open)

        self.insert(disc)
        self.await_disc()
        listing = self.in_guest("cd-info --no-device-info --no-cddb /dev/sr0")
        self.assertEqual(re.findall(r"(?m)^ +(\d+): \S+ +\d+ audio", listing), ["1", "2"])
        for title, _ in SONGS:
            self.assertIn(f"TITLE: {title}", listing)
        blocks = int(re.search(r"(\d+) leadout", listing)[1])
        self.in_guest(f"cd-read --mode=audio -s 0 -n {blocks} -i /dev/sr0 -o /tmp/sound")
        self.assert_holds_songs(self.fetch("/tmp/sound"), songs)

    def make_films(self):
        """With the documents, for three small discs."""
        self.make_documents()
        for number in range(3):
            film = random.Random(number).randbytes(MOST_OF_SMALL_DISC)
            (self.documents / f"film {number}.avi").write_bytes(film)

    def test_backup_over_several_real_discs(self):
        person = self.person
        self.make_films()
        self.boot()
        discs = [self.insert_small_blank()]
        self.start_launcher()
        self.open_backup()
        person.presses_big_button("Back up")
        person.agrees_to("The files do not fit on one disc")
        for number in 1, 2:
            person.sees(f"Disc {number} of 3 is ready")
            self.assertTrue(self.drive.tray_open)
            self.insert(discs[0])
            person.agrees_to("Then insert a blank CD")
            person.sees("was recorded just now")
            discs.append(self.insert_small_blank())
            person.agrees_to("was recorded just now")
        person.sees("Your backup is complete")

        # The next one does not begin, so it must not cost a disc either.
        person.leaves_outcome("Back up")
        self.insert(discs[0])
        person.presses_big_button("Back up")
        person.agrees_to("This disc is not blank", "alt+e")
        person.agrees_to("The files do not fit on one disc", "Escape")

        # The guest unmounts the disc after each command.
        self.in_guest("mkdir /tmp/restored")
        for disc in discs:
            self.insert(disc)
            self.in_guest("echo mount >/run/ask-root && grep -qx 0 /run/root-answers && "
                          "cp -r --no-preserve=mode '/media/disc/All files/.' /tmp/restored")
        self.in_guest(f"diff -r --exclude={LOG} {shlex.quote(str(self.documents))} /tmp/restored")

    def back_up_on_rewritable_disc(self):
        """And has the task ready for the next backup."""
        self.make_documents()
        self.boot()
        disc = self.insert(Disc("CD-RW"))
        self.start_launcher()
        self.open_backup()
        self.person.presses_big_button("Back up")
        self.person.sees("Your disc is ready")
        self.person.leaves_outcome("Back up")
        return disc

    def test_a_disc_with_open_files_is_not_called_worn_out(self):
        disc = self.back_up_on_rewritable_disc()
        before = dict(disc.blocks)
        self.insert(disc)
        self.in_guest("echo mount >/run/ask-root && grep -qx 0 /run/root-answers && "
                      "file=$(find /media/disc -name letter.txt) && "
                      # Opened before the guest unmounts the disc, however busy it is.
                      "(exec 3<\"$file\"; sleep 9999 <&3 >/dev/null 2>&1 &)")
        self.person.presses_big_button("Back up")
        self.person.answers("This disc is not blank", "alt+e")
        self.person.sees("it is still mounted")
        self.assertEqual(disc.blocks, before)

    def test_a_disc_that_is_forced_out_of_its_erase_is_not_called_unchanged(self):
        self.insert(self.back_up_on_rewritable_disc())
        self.drive.faults.endless_work = True
        self.person.presses_big_button("Back up")
        self.person.answers("This disc is not blank", "alt+e")
        wait_for(lambda: self.drive.seen.at_work, "the erase")
        # Whatever is not saved.
        self.person.presses("alt+F4")
        self.person.answers("cannot close while this is at work", key="Return")
        with self.drive.working:
            self.drive.move_tray(opened=True)
        self.person.sees("while it was being erased")

    def test_only_the_disc_that_was_asked_about_is_erased(self):
        person = self.person
        asked_about = self.back_up_on_rewritable_disc()
        # Last year's, which only its date tells from this one.
        other = copy.deepcopy(asked_about)
        descriptor = bytearray(other.blocks[DESCRIPTOR])
        descriptor[DATE] = b"2025122412000000"
        other.blocks[DESCRIPTOR] = bytes(descriptor)
        self.assertEqual(len(descriptor), DATA_BLOCK)
        before = dict(other.blocks)

        self.insert(asked_about)
        person.presses_big_button("Back up")
        person.sees("This disc is not blank")
        self.assertTrue(self.drive.locked)
        self.insert(other)
        person.answers("This disc is not blank", "alt+e")
        person.sees("taken out or changed")
        self.assertEqual(other.blocks, before)

    def test_a_copy_that_was_stopped_is_not_taken_for_the_original(self):
        person = self.person
        self.make_documents()
        # The program has more to write once the drive goes on.
        (self.documents / "film.avi").write_bytes(bytes(5 * MOST_OF_SMALL_DISC))
        image = self.make_image().read_bytes()
        self.boot()
        original = Disc("DVD+RW")
        original.formatted = True
        original.blocks = {at // DATA_BLOCK: image[at:at + DATA_BLOCK]
                           for at in range(0, len(image), DATA_BLOCK)}
        self.insert(original)
        self.start_launcher()
        person.clicks_on("Copy a disc")
        person.sees("HOLIDAY")
        person.presses_big_button("Copy")
        person.sees("Insert a blank")
        self.insert(Disc("DVD+RW"))
        self.drive.faults.stall_at = 100
        person.agrees_to("Insert a blank")
        wait_for(lambda: self.drive.seen.stalled, "the recording")
        person.presses_big_button("Cancel")
        person.agrees_to("Do you want to stop this task", "alt+s")
        self.drive.faults.stall_at = None
        person.agrees_to("incomplete")
        self.assertTrue(self.drive.tray_open)
        # Who thinks that the original has been read already.
        person.presses_big_button("Copy")
        person.sees("The recording of this disc was stopped")

    def test_what_a_loose_cable_has_done_to_a_disc_is_said_to_the_end(self):
        person = self.person
        self.make_films()
        self.boot()
        self.insert_small_blank()
        self.start_launcher()
        self.open_backup()
        self.drive.faults.stall_at = 100
        person.presses_big_button("Back up")
        person.agrees_to("The files do not fit on one disc")
        wait_for(lambda: self.drive.seen.stalled, "the recording")
        self.unplug()
        self.drive.faults.stall_at = None
        person.agrees_to("put it aside")
        # The next try, without the drive, knows nothing of the disc.
        person.agrees_to("put it aside", "Escape")
        person.agrees_to("Do you want to stop", "alt+s")
        person.sees("may be unusable")

    def unplug(self):
        """The first drive. The next command in the guest finds it plugged in again."""
        self.in_guest("echo unplug >/run/ask-root && grep -qx 0 /run/root-answers")

    def plug_in(self):
        self.in_guest("true")

    def test_a_loose_cable_costs_no_disc_in_another_drive(self):
        person = self.person
        meant = self.back_up_on_rewritable_disc()
        other = copy.deepcopy(meant)
        before = dict(other.blocks)
        with self.guest.drives[1].working:
            self.guest.drives[1].insert(other)
        self.insert(meant)

        self.unplug()
        person.sees("This drive is not connected")
        person.presses_big_button("Back up")
        person.sees("The recorder of this backup is not connected")
        self.plug_in()
        person.clicks_on("Try again", ERROR_BUTTONS)
        person.sees("This disc is not blank")
        self.unplug()
        self.plug_in()
        person.answers("This disc is not blank", "alt+e")
        # It may be another one by now.
        person.agrees_to("taken out or changed")
        person.agrees_to("This disc is not blank", "alt+e")
        person.sees("Your disc is ready")
        self.assertEqual(other.blocks, before)

        # The chosen one comes back, and its user has touched no list.
        self.unplug()
        self.plug_in()
        person.leaves_outcome("Back up")
        person.sees("MODEL MMC recorder")
        self.insert(Disc("CD-RW"))
        person.presses_big_button("Back up")
        person.sees("Your disc is ready")
        self.assertEqual(other.blocks, before)
