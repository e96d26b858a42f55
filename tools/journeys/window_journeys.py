"""The suite's windows among those of other programs, which want the keyboard too."""

import contextlib
import os
import signal
from pathlib import Path

from desktop import TIMEOUT, wait_for
from journey import Journey
from person import BUTTON_CORNER, SIDE_BAR


class WritingElsewhere(Journey):
    """While the suite works, its user writes a letter. No key of that is for the suite, and no
    window of it comes over the letter."""

    def setUp(self):
        super().setUp()
        self.letter = self.folder / "letter"
        self.written = ""

    def write_during(self, launcher):
        """Whatever the suite has to say comes when the user is in the other program already."""
        os.kill(launcher.pid, signal.SIGSTOP)
        self.open_letter()
        os.kill(launcher.pid, signal.SIGCONT)
        self.write("Dear Kate, ")

    def open_letter(self):
        self.desktop.start("wish", Path(__file__).with_name("writer.tcl"), self.letter)
        wait_for(self.letter.exists, "the other program")
        self.person.goes_to("Letter")

    def write(self, text):
        self.type(text)
        self.assertEqual(self.person.front_window(), "Letter")

    def type(self, text):
        self.written += text
        self.person.types(text)
        with contextlib.suppress(AssertionError):
            wait_for(lambda: self.letter.read_text() == self.written, "the letter")
        self.assertEqual(self.letter.read_text(), self.written)

    def start_behind_letter(self, shows):
        self.open_letter()
        self.desktop.start(self.executable)

        def has_come():
            self.type("Dear Kate, ")
            return b"," in self.desktop.run("xprop", "-root", "_NET_CLIENT_LIST")

        wait_for(has_come, "the launcher or its splash")
        self.write("I have to tell you something. ")
        self.person.sees(shows)
        self.write("P.S. ")

    def test_start(self):
        self.start_behind_letter(shows="What would you like to make?")

    def test_start_with_news(self):
        launcher = self.prepare_recording_that_fails()
        self.person.presses_big_button("Record")
        launcher.terminate()
        launcher.wait(TIMEOUT)
        self.start_behind_letter(shows="The last session ended")
        self.person.clicks_on("The last session ended")
        self.person.agrees_to("The last session ended")

    def test_question_of_a_backup(self):
        self.make_documents()
        launcher = self.start_launcher()
        self.open_backup()
        self.choose_backup_folder("Safe")
        self.person.presses_big_button("Back up")
        self.person.sees("Your backup is complete")
        self.person.leaves_outcome("Back up")
        earlier = self.home / "Safe" / "All files" / "letter.txt"
        earlier.write_text("What it was before")

        self.person.presses_big_button("Back up")
        self.write_during(launcher)
        self.person.sees("already has a different version")
        self.write("regards, Ann ")
        self.person.clicks_on("already has a different version")
        self.person.agrees_to("already has a different version")
        self.person.sees("A different copy was kept")
        self.assertEqual(earlier.read_text(), "What it was before")

    def write_while_it_fails(self, launcher):
        self.write_during(launcher)
        self.person.sees("Try again")
        self.write("regards, Ann ")
        self.person.sees("Try again")

    def test_error_of_a_recording(self):
        launcher = self.prepare_recording_that_fails()
        self.person.presses_big_button("Record")
        self.write_while_it_fails(launcher)

    def test_error_behind_the_small_window(self):
        """It has no room for that, so the large one comes back."""
        launcher = self.prepare_recording_that_fails()
        self.person.presses("ctrl+m")
        self.person.clicks_on("Record")
        self.write_while_it_fails(launcher)


class LogOff(Journey):
    def test_error_that_comes_after_it(self):
        launcher = self.prepare_recording_that_fails()
        self.person.presses_big_button("Record")
        launcher.terminate()
        launcher.wait(TIMEOUT)
        self.start_launcher(shows="There is not enough room")


class QuestionsOfTwoTasks(Journey):
    """Both come up while their user is in a third."""

    def setUp(self):
        super().setUp()
        self.make_documents()
        self.make_audio_cd()
        for name in "cd.bin", "cd.cue":
            self.put_on_nas(self.home / name)
        self.earlier = self.home / "NAS/All files/letter.txt"
        self.earlier.parent.mkdir(parents=True)
        self.start_launcher()
        self.open_backup()
        self.choose_backup_folder("NAS")
        self.person.clicks_on("Home", SIDE_BAR)
        self.convert_cd("~/NAS/cd.cue")

    def ask_both(self):
        self.earlier.write_text("What it was before")
        self.disk_sleeps()
        self.person.clicks_on("Backup", SIDE_BAR)
        self.person.presses_big_button("Back up")
        self.person.sees("Waiting for")
        self.person.clicks_on("Audio", SIDE_BAR)
        self.person.presses_big_button("Convert")
        self.person.sees("Waiting for")
        self.person.clicks_on("Home", SIDE_BAR)
        self.person.sees("What would you like to make?")
        self.disk_wakes()

    def keep_older_copy(self):
        self.person.clicks_on("Backup", SIDE_BAR)
        self.person.agrees_to("already has a different version")
        self.person.sees("A different copy was kept")
        self.person.clicks_on("Done")
        self.assertEqual(self.earlier.read_text(), "What it was before")

    def test_answered_in_either_order_and_one_stopped(self):
        person = self.person
        self.ask_both()
        self.keep_older_copy()
        person.clicks_on("Audio", SIDE_BAR)
        for track in "Track 1", "Track 2":
            person.agrees_to(f"{track}.MP3")
        person.sees("You kept what was already there")
        person.leaves_outcome("Convert")

        self.ask_both()
        person.clicks_on("Audio", SIDE_BAR)
        person.agrees_to("Track 1.MP3", key="Escape")
        person.agrees_to("Nothing was converted")
        self.keep_older_copy()


    def test_left_without_an_answer(self):
        """A click on another task puts the question off, and one on the run's Cancel withdraws
        it."""
        person = self.person
        self.earlier.write_text("What it was before")
        person.clicks_on("Backup", SIDE_BAR)
        person.presses_big_button("Back up")
        person.sees("already has a different version")
        person.clicks_on("Home", SIDE_BAR)
        person.sees("What would you like to make?")
        self.keep_older_copy()

        person.presses_big_button("Back up")
        person.sees("already has a different version")
        person.presses_big_button("Cancel")
        person.agrees_to("Do you want to stop this task", key="alt+s")
        person.sees("Back up", BUTTON_CORNER)
        self.assertEqual(self.earlier.read_text(), "What it was before")


class Frames(Journey):
    def test_minimized_and_in_the_other_mode(self):
        person = self.person
        self.start_launcher()
        for _ in range(2):
            person.minimizes_and_restores("Mavelin")
            person.sees("What would you like to make?")
            person.presses("ctrl+m")
            person.sees("Choose a task")
            person.presses("ctrl+m")
            person.sees("What would you like to make?")

    def test_a_minimized_question_keeps_its_answer(self):
        person = self.person
        self.make_audio_cd()
        self.start_launcher()
        self.convert_cd("~/cd.cue")
        songs = sorted(self.home.glob("Music/**/*.MP3"))
        for song in songs:
            song.write_text("Mine")
        person.presses_big_button("Convert")
        for song in songs:
            person.sees(song.name)
            person.minimizes_question()
            person.agrees_to(song.name)
        person.sees("You kept what was already there")
        self.assertEqual([song.read_text() for song in songs], ["Mine", "Mine"])
