"""What every journey starts from: a fresh home on a desktop of its own, and a person."""

import os
import random
import shutil
import tempfile
import unittest
from pathlib import Path

from desktop import Desktop
from person import Person

BUILD = Path(os.environ["SUITE_BUILD"])


@unittest.skipIf(any(Path("/dev").glob("sr[0-9]*")), "it would record on this machine's real drive")
class Journey(unittest.TestCase):
    def setUp(self):
        folder = tempfile.TemporaryDirectory(prefix="journey-", ignore_cleanup_errors=True)
        self.folder = Path(self.enterContext(folder))
        self.desktop = self.enterContext(Desktop(self.folder))
        self.home = self.desktop.home
        self.documents = self.home / "Documents"
        self.desktop.log_on()

        pictures = BUILD / "journeys" / self._testMethodName.removeprefix("test_")
        shutil.rmtree(pictures, ignore_errors=True)
        pictures.mkdir(parents=True)
        self.person = Person(self.desktop, pictures)
        self.addCleanup(self.person.keep_picture, "end")

    def start_launcher(self):
        self.desktop.start(BUILD / "program" / "Mavelin")
        self.person.sees("What would you like to make?")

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

    # What comes of it

    def only_disc(self, pattern):
        [image] = (self.home / "Disc Images").glob(pattern)
        return image

    def extracted(self, image):
        target = Path(tempfile.mkdtemp(dir=self.folder))
        self.desktop.run("7z", "x", f"-o{target}", image)
        return target

    def assert_same_as_documents(self, folder):
        """But for the launcher's log, which it keeps among them."""
        self.desktop.run("diff", "-r", "--exclude=Mavelin33.log", self.documents, folder)
