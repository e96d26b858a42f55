"""What every journey starts from: a fresh home on a desktop of its own, and a person."""

import os
import random
import shutil
import tempfile
import unittest
from pathlib import Path

import looks
from desktop import Desktop
from person import LOWER_BAR, PAGE_EDGE, PANE_FOOT, Person

BUILD = Path(os.environ["SUITE_BUILD"])
LAUNCHER = BUILD / "program" / "Mavelin"
LOOK_WATCH = BUILD / "tools" / "look-watch.so"
LOG = "Mavelin33.log"
SONGS = (("Low Water", 440), ("Night Ferry", 660))
CUE_SHEET = """FILE "cd.bin" BINARY
  TRACK 01 AUDIO
    INDEX 01 00:00:00
  TRACK 02 AUDIO
    INDEX 01 00:06:00
"""


@unittest.skipIf(any(Path("/dev").glob("sr[0-9]*")), "it would record on this machine's real drive")
class Journey(unittest.TestCase):
    display_over_network = False
    backup_plan = "Saves these files as a disc image"
    executable = LAUNCHER

    def setUp(self):
        folder = tempfile.TemporaryDirectory(prefix="journey-", ignore_cleanup_errors=True)
        self.folder = Path(self.enterContext(folder))
        self.desktop = self.enterContext(Desktop(self.folder))
        self.home = self.desktop.home
        self.documents = self.home / "Documents"
        self.desktop.log_on(self.display_over_network)

        pictures = BUILD / "journeys" / self._testMethodName.removeprefix("test_")
        shutil.rmtree(pictures, ignore_errors=True)
        pictures.mkdir(parents=True)
        self.looks = pictures / looks.LOG
        self.asleep = self.desktop.runtime / "asleep"
        self.system = self.desktop.runtime / "system"
        self.person = Person(self.desktop, pictures)
        self.addCleanup(self.person.keep_picture, "end")
        self.addCleanup(self.assert_no_looks)

    def start_launcher(self, *through, files=(), shows="What would you like to make?"):
        """Its looks at files are watched, unless another program holds it anyway. An unsaved
        project would come back in the place of the home page."""
        watched = ("env", f"LD_PRELOAD={LOOK_WATCH}", f"LOOK_LOG={self.looks}",
                   f"ASLEEP={self.asleep}", f"SYSTEM={self.system}")
        launcher = self.desktop.start(*through or watched, self.executable, *files)
        self.person.sees(shows)
        return launcher

    def assert_no_looks(self):
        if found := list(looks.read(self.looks)):
            self.fail("\n".join(["The windows wait for the user's files:", *looks.table(found)]))

    def output_of(self, *command):
        return self.desktop.run(*command).decode()

    # What the person owns

    def make_song(self, name, title, pitch):
        file = self.home / "Music" / name
        file.parent.mkdir(exist_ok=True)
        self.desktop.run("ffmpeg", "-f", "lavfi", "-i", f"sine={pitch}:duration=6", "-ac", 2,
                         "-metadata", f"title={title}", "-metadata", "artist=The Tides",
                         "-metadata", "album=Harbour", file)
        return file

    def make_songs(self, extension):
        return [self.make_song(f"{title}.{extension}", title, pitch) for title, pitch in SONGS]

    def make_audio_cd(self):
        sound = [self.sound_of(song) for song in self.make_songs("flac")]
        (self.home / "cd.bin").write_bytes(b"".join(sound))
        (self.home / "cd.cue").write_text(CUE_SHEET)

    def make_documents(self):
        for name, size in (("letter.txt", 900), ("empty", 0), ("Café/A long name, 1.jpg", 700_001)):
            (self.documents / name).parent.mkdir(parents=True, exist_ok=True)
            (self.documents / name).write_bytes(random.Random(name).randbytes(size))

    def make_image(self):
        self.make_documents()
        image = self.home / "holiday.iso"
        self.desktop.run("xorriso", "-as", "mkisofs", "-J", "-r", "-V", "HOLIDAY", "-o", image,
                         self.documents)
        return image

    def put_on_nas(self, file):
        """For a file whose disk may sleep."""
        (self.home / "NAS").mkdir(exist_ok=True)
        return file.rename(self.home / "NAS" / file.name)

    def mount_nas(self):
        """As a disk of its own that can be unplugged and that udev does not name. Only the launcher
        takes it for one."""
        nas = self.home / "NAS"
        device, number = self.system / "usb1/sdz", self.system / "sys/dev/block/8:240"
        tables = self.system / "proc/self"
        for folder in (nas, device, number.parent, tables):
            folder.mkdir(parents=True)
        number.symlink_to(device)
        for name, mount in (("mounts", f"/dev/sdz {nas} ext4 rw 0 0"),
                            ("mountinfo", f"99 1 {number.name} / {nas} rw - ext4 /dev/sdz rw")):
            own = Path("/proc/self", name).read_text()
            (tables / name).write_text(f"{own}{mount}\n")

    def disk_sleeps(self, words="/NAS/"):
        """Whoever looks at a path with these words in it waits until disk_wakes()."""
        lulled = self.asleep.with_suffix(".new")
        lulled.write_text(words)
        lulled.rename(self.asleep)

    def disk_wakes(self):
        self.asleep.unlink()

    # Stretches that several journeys have in common

    def open_audio_task(self, link):
        self.person.clicks_on(link)
        # The very first time, the finder opens with a question that needs no answer.
        self.person.sees("Not now")

    def insert(self, image):
        """What a hand does with a real drive, so it is not counted."""
        with self.person.without_counting():
            self.person.clicks_on("Choose a disc image", PAGE_EDGE)
            self.person.chooses_file(image)
        self.person.sees("HOLIDAY")

    def put_together_audio_cd(self, songs):
        self.open_audio_task("Make an audio CD")
        self.person.drags(songs, onto="Drop music")
        self.person.sees(f"{len(songs)} tracks ready to record", LOWER_BAR)

    def record_audio_cd(self):
        self.person.presses_big_button("Record")
        self.person.sees("Your disc image is ready")

    def prepare_recording_that_fails(self):
        songs = self.make_songs("wav")
        launcher = self.start_launcher("env", "--ignore-signal=XFSZ")
        # The disc becomes a larger file than there may be.
        self.desktop.run("prlimit", "--pid", launcher.pid, "--fsize=1500000")
        self.put_together_audio_cd(songs)
        return launcher

    def convert_cd(self, image):
        self.person.clicks_on("Convert a CD to files")
        self.person.clicks_on("Choose a disc image", PAGE_EDGE)
        self.person.chooses_file(image)
        self.person.sees("2 tracks to MP3", LOWER_BAR)
        self.person.presses_big_button("Convert")
        self.person.sees("Your tracks are converted")
        self.person.leaves_outcome("Convert")

    def open_backup(self):
        self.person.clicks_on("Backup or data disc")
        self.person.sees(self.backup_plan, LOWER_BAR)

    def choose_backup_folder(self, name):
        (self.home / name).mkdir(exist_ok=True)
        self.person.clicks_on("Disc Image Recorder", LOWER_BAR)
        self.person.clicks_on("Browse", LOWER_BAR)
        self.person.chooses_file(f"~/{name}")
        self.person.sees("Copies what is new or changed", LOWER_BAR)

    def save_schedule(self, name, beside_selected=False):
        """In the pane of schedules, whose selected one may make the same backup."""
        self.person.clicks_on("Save", PANE_FOOT)
        self.person.fills_in("Name of this schedule", name)
        if beside_selected:
            self.person.agrees_to("makes the same backup", key="alt+k")
        self.person.sees(name, PAGE_EDGE)

    # What comes of it

    def sound_of(self, file, channels=2):
        return self.desktop.run("ffmpeg", "-i", file, "-ac", channels, "-f", "s16le", "-")

    def assert_holds_songs(self, recorded, songs):
        """Sample for sample, and in their order."""
        places = [recorded.index(self.sound_of(song)) for song in songs]
        self.assertEqual(places, sorted(places))

    def only_disc(self, pattern):
        [image] = (self.home / "Disc Images").glob(pattern)
        return image

    def extracted(self, image):
        target = Path(tempfile.mkdtemp(dir=self.folder))
        self.desktop.run("7z", "x", f"-o{target}", image)
        return target

    def assert_same_as_documents(self, folder):
        """But for the launcher's log, which it keeps among them."""
        self.desktop.run("diff", "-r", f"--exclude={LOG}", self.documents, folder)
