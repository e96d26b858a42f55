"""The launcher is killed at any moment of its work, and nothing is lost or half done.

A journey is made once, while moments.py keeps every state that the home goes through. All of them
are examined. The launcher is started again in one, halfway; with EVERY_MOMENT=1, in each, with 10,
in every tenth.
"""

import contextlib
import os
import random
import shutil
import sqlite3
import sys
import tempfile
from pathlib import Path

import moments
from desktop import TIMEOUT, wait_for
from journey import LAUNCHER, Journey
from person import LOWER_BAR, PAGE_EDGE, SIDE_BAR

SETTINGS = Path(".local/share/mavelin/registry.db")
# What the next start has to tell.
NEWS = Path(".local/share/Zembo/Mavelin/Untold news")
# What is hidden or called temporary, and the settings, which are examined otherwise. Copies of
# unsaved projects come and go, and so does the news.
PASSING = (".*", "*.tmp", f"{SETTINGS}*", "Unsaved/*", f"{NEWS}")
# What a copy reads first, before it asks for the new disc.
COPY_OF_ORIGINAL = ".local/share/Zembo/Mavelin/Staging/*/QVI*.tmp"
DISCS = "Disc Images/*.iso"
# A CD-R, and blocks.
SMALL_BLANK = "medium 5\ncapacity 900\nfree 900\n"
MOST_OF_SMALL_DISC = 1_000_000  # bytes
ALL_VALUES = """
    WITH RECURSIVE path(id, name) AS (
        SELECT 1, '' UNION ALL
        SELECT key.id, path.name || '/' || key.name FROM key JOIN path ON key.parent = path.id)
    SELECT path.name || '/' || value.name FROM value JOIN path ON value.key = path.id"""


def files_in(home):
    """All that somebody could take for whole."""
    return {str(path.relative_to(home)): content for path, content in moments.files_in(home).items()
            if not any(map(path.match, PASSING))}


def has(pattern):
    return lambda home: any(home.glob(pattern))


class Killed(Journey):
    def setUp(self):
        super().setUp()
        self.moments = self.folder / "moments"
        self.moments.mkdir()
        self.whole = set()
        self.settings = {}

    def start_watched(self):
        self.all_is_whole()
        self.launcher = self.start_launcher(
            sys.executable, "-B", moments.__file__, self.home, self.moments)

    def all_is_whole(self):
        """Now, between two pieces of work."""
        self.whole |= files_in(self.home).items()

    def wait_for_its_end(self):
        self.launcher.wait(TIMEOUT)
        wait_for(lambda: not self.output_of("xprop", "-root", "_NET_CLIENT_LIST").count("0x"),
                 "its windows to go")

    def settings_in(self, home):
        """Their names."""
        if not (home / SETTINGS).exists():
            return set()
        stored = frozenset((path.name, moments.content_of(path))
                           for path in home.glob(f"{SETTINGS}*") if not path.match("*-shm"))
        if stored not in self.settings:
            self.settings[stored] = self.names_of_settings(stored)
        return self.settings[stored]

    def names_of_settings(self, stored):
        # SQLite tidies what it opens.
        with tempfile.TemporaryDirectory(dir=self.folder) as copy:
            for name, content in stored:
                Path(copy, name).write_bytes(content)
            with contextlib.closing(sqlite3.connect(Path(copy, SETTINGS.name))) as database:
                self.assertEqual(database.execute("PRAGMA integrity_check").fetchall(), [("ok",)])
                return {name for name, in database.execute(ALL_VALUES)}

    def examine_every_moment(self):
        """No file is ever half written, and no file or setting that stays is ever missing."""
        self.all_is_whole()
        self.launcher.terminate()
        self.wait_for_its_end()
        self.assertEqual(self.launcher.returncode, 0, "moments.py has failed")
        staying = files_in(self.home).keys() | self.settings_in(self.home)
        before = set()
        for home in sorted(self.moments.glob("[0-9]*")):
            with self.subTest(moment=home.name):
                files = files_in(home)
                now = files.keys() | self.settings_in(home)
                missing, before = before & staying - now, now
                self.assertEqual(missing, set(), "missing")
                self.assertEqual([name for name, _ in files.items() - self.whole], [], "not whole")

    def restarts(self, halfway):
        """Starts the launcher in what kills have left: at those moments for which `halfway` holds,
        because the work was on its way."""
        homes = sorted(self.moments.glob("[0-9]*"))
        busy = [home for home in homes if halfway(home)]
        self.assertTrue(busy, "the work was never seen halfway")
        step = int(os.environ.get("EVERY_MOMENT", 0))
        for home in homes[::step] if step else [busy[len(busy) // 2]]:
            shutil.rmtree(self.home)
            shutil.copytree(home, self.home, symlinks=True)
            has_news = (self.home / NEWS).exists()
            self.launcher = self.start_launcher(shows="Home")
            if has_news:
                self.person.agrees_to("The last session ended")
            yield home in busy
            self.launcher.kill()
            self.wait_for_its_end()

    def test_killed_while_saving_a_project_and_recording_it(self):
        person = self.person
        songs = self.make_songs("flac")
        project = self.home / "mix.zembo"
        self.start_watched()
        self.put_together_audio_cd(songs)
        person.clicks_on("Save project")
        person.chooses_file("~/mix.zembo")
        wait_for(project.exists, "the project's file")
        self.all_is_whole()
        first = project.read_bytes()
        person.clicks_on("Add music")
        person.chooses_file(songs[0])
        person.sees("3 tracks ready to record", LOWER_BAR)
        person.clicks_on("Save project")
        wait_for(lambda: project.read_bytes() != first, "the project to be saved again")
        self.record_audio_cd()
        self.assert_holds_songs(self.only_disc("*.bin").read_bytes(), songs)
        self.examine_every_moment()

        for _ in self.restarts(has(".*.zembo")):
            if project.exists():
                # It may be open already, with what was not saved, and then a question waits.
                self.desktop.start(LAUNCHER, project)
                person.sees("Night Ferry")

    def test_killed_while_saving_options_and_a_schedule_and_backing_up(self):
        person = self.person
        self.make_documents()
        # An earlier copy, which is replaced.
        letter = self.home / "Safe/All files/letter.txt"
        letter.parent.mkdir(parents=True)
        letter.write_text("Dear")
        self.start_watched()
        self.open_backup()
        self.choose_backup_folder("Safe")
        person.clicks_on("Tools")
        person.clicks_on("Options")
        person.clicks_on("Remember my last selection")
        person.agrees_to("Restore defaults")
        person.clicks_on("Schedules", PAGE_EDGE)
        self.save_schedule("Evening")
        self.all_is_whole()
        self.back_up(letter, lambda: person.presses_big_button("Back up"))
        self.examine_every_moment()

        for was_copying in self.restarts(has("Safe/**/.unfinished-*")):
            if was_copying:
                person.clicks_on("Backup or data disc")
                person.sees("~/Safe")
                self.back_up(letter, lambda: person.presses_big_button("Back up"))
                person.leaves_outcome("Back up")
                person.clicks_on("Schedules", PAGE_EDGE)
                self.save_schedule("Morning", beside_selected=True)
                person.sees("Evening")

    def test_killed_while_copying_a_disc_and_replacing_an_image(self):
        person = self.person
        original = self.make_image()
        saved = self.home / "saved.iso"
        saved.write_bytes(b"An earlier image")
        self.start_watched()
        person.clicks_on("Copy a disc")
        self.insert(original)
        person.presses_big_button("Copy")
        person.sees("Your disc image is ready")
        person.leaves_outcome("Copy")
        person.clicks_on("Save image", SIDE_BAR)
        self.insert(original)
        person.clicks_on("Save as", PAGE_EDGE)
        person.chooses_file("~/saved.iso")
        person.agrees_to("already exists", key="alt+r")
        person.presses_big_button("Save")
        person.sees("Your image is saved")
        self.examine_every_moment()

        has_copy_of_original = has(COPY_OF_ORIGINAL)
        for _ in self.restarts(has_copy_of_original):
            self.assertFalse(has_copy_of_original(self.home), "it still takes room")

    def test_killed_while_backing_up_to_discs_and_converting_one(self):
        person = self.person
        self.make_documents()
        (self.documents / "film.avi").write_bytes(random.Random(0).randbytes(MOST_OF_SMALL_DISC))
        self.make_audio_cd()
        self.put_in_small_blank()
        self.start_watched()
        self.open_backup()
        person.presses_big_button("Back up")
        person.agrees_to("The files do not fit on one disc")
        person.sees("Your backup is complete")
        self.all_is_whole()
        person.leaves_outcome("Back up")
        person.clicks_on("Home", SIDE_BAR)
        person.clicks_on("Convert a CD to files")
        person.clicks_on("Choose a disc image", PAGE_EDGE)
        person.chooses_file("~/cd.cue")
        person.sees("2 tracks to MP3", LOWER_BAR)
        person.presses_big_button("Convert")
        person.sees("Your tracks are converted")
        self.examine_every_moment()

        for was_between_discs in self.restarts(lambda home: len([*home.glob(DISCS)]) == 1):
            if was_between_discs:
                person.clicks_on("Backup or data disc")
                person.sees("~/Documents")

    def put_in_small_blank(self):
        """Into the simulated recorder, before it is used."""
        note = self.home / ".local/share/mavelin/discs/blank"
        note.parent.mkdir(parents=True)
        note.write_text(SMALL_BLANK)

    def back_up(self, letter, begin):
        replaces = letter.read_bytes() == b"Dear"
        begin()
        if replaces:
            self.person.agrees_to("already has a different version", key="alt+r")
        self.person.sees("Your backup is complete")
        self.assert_same_as_documents(letter.parent)
