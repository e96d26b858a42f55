"""From Home to a finished disc, which programs of others then read."""

import array
import re

from desktop import wait_for
from journey import SONGS, Journey
from person import LOWER_BAR, PAGE_EDGE, SIDE_BAR

SAMPLE_RATE = 44100


class Audio(Journey):
    def pitch_of(self, file):
        second = array.array("h", self.sound_of(file, channels=1))[SAMPLE_RATE:2 * SAMPLE_RATE]
        return sum(before < 0 <= after for before, after in zip(second, second[1:]))

    def test_audio_cd_recorded_and_converted(self):
        person = self.person
        songs = self.make_songs("flac")
        self.start_launcher()
        self.put_together_audio_cd(songs)
        self.record_audio_cd()
        self.assertLessEqual(person.clicks, 3)

        cue_sheet = self.only_disc("*.cue")
        listing = self.output_of("cd-info", "--no-device-info", "--no-cddb", "--cue-file", cue_sheet)
        self.assertEqual(re.findall(r"(?m)^ +(\d+): \S+ +\d+ audio", listing), ["1", "2"])
        self.assert_holds_songs(cue_sheet.with_suffix(".bin").read_bytes(), songs)
        for title, _ in SONGS:
            self.assertIn(f"TITLE: {title}", listing)

        person.leaves_outcome("Record")
        person.clicks_on("Convert music", SIDE_BAR)
        person.clicks_on("Choose a disc image", PAGE_EDGE)
        person.chooses_file(cue_sheet)
        person.sees("2 tracks to MP3", LOWER_BAR)
        person.presses_big_button("Convert")
        person.sees("Your tracks are converted")

        files = sorted(self.home.glob("Music/*/*/*"))
        for file, (title, pitch) in zip(files, SONGS, strict=True):
            tags = self.output_of("ffprobe", "-show_entries", "format=format_name:format_tags", file)
            self.assertIn("format_name=mp3", tags)
            self.assertIn(f"TAG:title={title}", tags)
            self.assertAlmostEqual(self.pitch_of(file), pitch, delta=2)

    def test_jukebox_disc(self):
        person = self.person
        songs = self.make_songs("mp3")
        self.start_launcher()
        self.open_audio_task("Make a jukebox disc")
        person.drags(songs, onto="Drop music")
        person.sees("2 items ready to record", LOWER_BAR)
        person.presses_big_button("Record")
        person.sees("Your disc image is ready")

        disc = self.extracted(self.only_disc("*.iso"))
        for song in songs:
            [recorded] = disc.rglob(f"*{song.name}")
            self.desktop.run("cmp", song, recorded)


class Copy(Journey):
    def assert_holds_documents(self, image):
        self.assertIn("HOLIDAY", self.output_of("iso-info", "--no-header", "-i", image))
        self.assert_same_as_documents(self.extracted(image))

    def setUp(self):
        super().setUp()
        self.image = self.make_image()
        self.start_launcher()

    def test_disc_copied(self):
        person = self.person
        person.clicks_on("Copy a disc")
        self.insert(self.image)
        person.presses_big_button("Copy")
        person.sees("Your disc image is ready")
        self.assertLessEqual(person.clicks, 2)
        self.assert_holds_documents(self.only_disc("*.iso"))

    def test_copies_that_nobody_watches(self):
        person = self.person
        small_window = "ctrl+m"
        person.clicks_on("Copy a disc")
        self.insert(self.image)
        person.presses_big_button("Copy")
        person.presses(small_window)
        person.sees("Your disc image is ready")
        person.presses(small_window)
        person.sees("Home", SIDE_BAR)
        person.leaves_outcome("Copy")
        first = self.only_disc("*.iso")

        self.insert(self.image)
        person.presses_big_button("Copy")
        person.clicks_on("Save image", SIDE_BAR)
        wait_for(lambda: len(list(self.home.glob("Disc Images/*.iso"))) > 1, "the second copy")
        person.clicks_on("Copy disc", SIDE_BAR)
        person.sees("Your disc image is ready")
        for image in first.parent.glob("*.iso"):
            self.assert_holds_documents(image)

    def test_image_recorded_and_saved(self):
        person = self.person
        person.clicks_on("Record an image")
        person.clicks_on("Choose an image")
        person.chooses_file("~/holiday.iso")
        person.sees("ready to record", LOWER_BAR)
        person.presses_big_button("Record")
        person.sees("Your disc image is ready")
        self.assertLessEqual(person.clicks, 5)
        disc = self.only_disc("*.iso")
        self.assert_holds_documents(disc)

        person.leaves_outcome("Record")
        person.clicks_on("Save image", SIDE_BAR)
        self.insert(disc)
        person.clicks_on("Save as", PAGE_EDGE)
        (self.home / "NAS").mkdir()
        person.chooses_file("~/NAS/saved.iso")
        person.sees("~/NAS/saved.iso")
        person.presses_big_button("Save")
        person.sees("Your image is saved")
        self.assert_holds_documents(self.home / "NAS/saved.iso")


class Backup(Journey):
    def setUp(self):
        super().setUp()
        self.make_documents()
        self.start_launcher()
        self.open_backup()

    def test_backup_to_disc(self):
        self.person.presses_big_button("Back up")
        self.person.sees("Your disc image is ready")
        disc = self.extracted(self.only_disc("*.iso"))
        self.assert_same_as_documents(disc / "All files")

    def test_backup_to_folder(self):
        self.choose_backup_folder("Safe")
        self.person.presses_big_button("Back up")
        self.person.sees("Your backup is complete")
        self.assert_same_as_documents(self.home / "Safe" / "All files")
