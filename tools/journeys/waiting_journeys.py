"""Through dialogs and option pages that other journeys pass by. None may wait for a disk. And what
somebody can do while a task does wait for one."""

import os
import time

from desktop import HEIGHT, PROMPTLY, WIDTH, wait_for
from journey import Journey
from person import BUTTON_CORNER, ERROR_BUTTONS, LOWER_BAR, PAGE_EDGE, SIDE_BAR
from screen import Area

# Below the question, which has the same word in it.
FINDER_BUTTONS = Area(WIDTH * 3 // 4, HEIGHT * 5 // 16, WIDTH, HEIGHT // 2)
# For a task to stop on a busy machine; a drive or disk that nobody gives up may take 90.
LONGEST_STOP = 45  # seconds
OPTION_PAGES = ("Recording", "Audio", "Volume", "Find music", "Converting", "Backup", "Copy")

# On the home page, and what each shows.
TASKS = (("Backup or data disc", "Copies what is new or changed"),
         ("Make an audio CD", "Drop music"),
         ("Make a jukebox disc", "Drop music"),
         ("Convert a CD to files", "Choose a disc image"),
         ("Copy a disc", "Choose a disc image"),
         ("Record an image", "Choose an image"))


class Waiting(Journey):
    def test_options(self):
        person = self.person
        self.start_launcher()
        person.clicks_on("Tools")
        person.clicks_on("Options")
        for page in OPTION_PAGES:
            person.clicks_on(page)
        person.agrees_to("Restore defaults")

    def test_files_of_an_audio_cd(self):
        person = self.person
        songs = self.make_songs("flac")
        self.start_launcher()
        self.put_together_audio_cd(songs)
        person.clicks_on("Search", FINDER_BUTTONS)
        person.clicks_on("Save as playlist")
        person.chooses_file("~/Music/mix.m3u")
        wait_for((self.home / "Music/mix.m3u").exists, "the playlist")
        person.clicks_on("Save project")
        person.clicks_on("New folder")
        person.fills_in("Name of the folder", "Discs")
        person.chooses_file("mix.zembo")
        [project] = wait_for(lambda: list(self.home.rglob("Discs/mix.zembo")), "the project's file")

        person.clicks_on("New project")
        person.sees("Add some music first", LOWER_BAR)
        person.clicks_on("File", SIDE_BAR)
        person.clicks_on("Open")
        person.chooses_file(project)
        person.sees("2 tracks ready to record", LOWER_BAR)
        person.clicks_on("Add music")
        person.chooses_file("~/Music/mix.m3u")
        person.sees("4 tracks ready to record", LOWER_BAR)


class SleepingDisk(Journey):
    """It has the original, and falls asleep before the big button is pressed."""

    def choose_original(self):
        self.launcher = self.start_launcher()
        self.person.clicks_on("Copy a disc")
        self.insert(self.put_on_nas(self.make_image()))

    def begin_copy(self):
        self.choose_original()
        self.disk_sleeps()
        self.person.presses_big_button("Copy")
        self.person.sees("Waiting for")

    def choose_cd_to_convert(self):
        self.make_audio_cd()
        for name in ("cd.bin", "cd.cue"):
            self.put_on_nas(self.home / name)
        launcher = self.start_launcher()
        self.person.clicks_on("Convert a CD to files")
        self.person.clicks_on("Choose a disc image", PAGE_EDGE)
        self.person.chooses_file("~/NAS/cd.cue")
        self.person.sees("2 tracks to MP3", LOWER_BAR)
        return launcher

    def test_start_with_a_file_on_it(self):
        image = self.put_on_nas(self.make_image())
        self.disk_sleeps()
        self.start_launcher(files=[image], shows="Waiting for your files")
        self.disk_wakes()
        self.person.sees("ready to record", LOWER_BAR)

    def test_music_found_beside_it(self):
        person = self.person
        self.put_on_nas(self.make_songs("wav")[0])
        self.start_launcher()
        self.open_audio_task("Make an audio CD")
        self.disk_sleeps()
        person.clicks_on("Search", FINDER_BUTTONS)
        person.sees("Waiting for ~/NAS")
        person.sees("Found so far: 1")
        # Six seconds.
        person.sees("All the music found is very short")
        self.disk_wakes()

    def test_audio_cd_without_its_song_until_it_wakes_up(self):
        person = self.person
        here, there = self.make_songs("flac")
        self.start_launcher()
        self.put_together_audio_cd([here, self.put_on_nas(there)])
        self.disk_sleeps()
        person.presses_big_button("Record")
        person.sees("Its disk does not answer")
        self.disk_wakes()
        person.sees("Your disc image is ready")

    def test_copy_that_waits_for_its_original(self):
        person = self.person
        songs = self.make_songs("flac")
        self.begin_copy()
        # The recorder is free meanwhile.
        person.clicks_on("Home", SIDE_BAR)
        self.put_together_audio_cd(songs)
        self.record_audio_cd()
        person.clicks_on("Copy", SIDE_BAR)
        person.clicks_on("Copy disc", SIDE_BAR)
        person.sees("Waiting for")
        self.disk_wakes()
        person.sees("Your disc image is ready")
        self.assertEqual(len(list(self.home.glob("Disc Images/*.iso"))), 1)

    def test_copy_that_waits_for_its_turn(self):
        person = self.person
        songs = self.make_songs("flac")
        os.truncate(songs[-1], songs[-1].stat().st_size // 2)
        self.choose_original()
        person.clicks_on("Home", SIDE_BAR)
        self.put_together_audio_cd(songs)
        person.presses_big_button("Record")
        person.sees("This cannot be recorded")
        person.clicks_on("Copy", SIDE_BAR)
        person.clicks_on("Copy disc", SIDE_BAR)
        person.presses_big_button("Copy")
        person.sees("Waiting for “Audio CD”")
        person.presses_big_button("Cancel")
        person.presses_big_button("Copy")
        person.sees("Waiting for “Audio CD”")
        person.clicks_on("Audio", SIDE_BAR)
        person.agrees_to("This cannot be recorded", key="alt+l")
        person.clicks_on("Copy", SIDE_BAR)
        person.sees("Your disc image is ready")
        self.assertEqual(len(list(self.home.glob("Disc Images/*.iso"))), 1)
        self.assertEqual(len(list(self.home.glob("Disc Images/*.cue"))), 1)

    def test_copy_that_waits_while_its_person_thinks_of_closing(self):
        person = self.person
        songs = self.make_songs("flac")
        self.begin_copy()
        person.clicks_on("Home", SIDE_BAR)
        self.put_together_audio_cd(songs)
        person.presses("alt+F4")
        person.answers("Do you want to save your changes", key="Escape")
        person.presses("alt+F4")
        person.answers("Do you want to save your changes", key="alt+n")
        person.answers("is still waiting and has not begun", key="alt+w")
        person.clicks_on("Copy", SIDE_BAR)
        person.clicks_on("Copy disc", SIDE_BAR)
        person.sees("Waiting for")
        self.disk_wakes()
        person.sees("Your disc image is ready")

    def test_copy_whose_original_cannot_be_reached(self):
        person = self.person
        self.begin_copy()
        person.sees("its disk did not answer")
        self.disk_wakes()
        person.clicks_on("Try again", ERROR_BUTTONS)
        person.sees("Your disc image is ready")

    def test_copy_given_up(self):
        person = self.person
        self.begin_copy()
        person.presses_big_button("Cancel")
        person.sees("Copy", BUTTON_CORNER)
        person.clicks_on("Home", SIDE_BAR)
        person.sees("What would you like to make?")
        self.launcher.terminate()
        self.launcher.wait(PROMPTLY)

    def test_image_chosen_on_it(self):
        person = self.person
        self.make_audio_cd()
        self.make_image()
        self.start_launcher()
        person.clicks_on("Record an image")
        person.clicks_on("Choose an image")
        person.chooses_file("~/holiday.iso")
        person.sees("ready to record", LOWER_BAR)
        self.disk_sleeps("cd.bin")
        person.clicks_on("Choose an image")
        person.chooses_file("~/cd.cue")
        # Of the other one there is nothing to say any more.
        person.sees("Please wait", LOWER_BAR)
        self.disk_wakes()
        person.sees("0:12 ready to record", LOWER_BAR)
        self.disk_sleeps("cd.bin")
        person.presses_big_button("Record")
        person.sees("Waiting for ~/cd.cue")
        self.disk_wakes()
        person.sees("Your disc image is ready")

    def test_conversion_given_up_whose_image_another_task_has_put_out(self):
        person = self.person
        launcher = self.choose_cd_to_convert()
        person.clicks_on("Home", SIDE_BAR)
        person.clicks_on("Copy a disc")
        self.insert(self.make_image())
        person.clicks_on("Home", SIDE_BAR)
        person.clicks_on("Convert a CD to files")
        self.disk_sleeps()
        person.presses_big_button("Convert")
        person.sees("Waiting for")
        person.presses_big_button("Cancel")
        person.sees("Convert", BUTTON_CORNER)
        person.presses("alt+F4")
        launcher.wait(PROMPTLY)

    def test_conversion_of_the_image_from_the_last_time(self):
        person = self.person
        launcher = self.choose_cd_to_convert()
        person.presses("alt+F4")
        launcher.wait(PROMPTLY)
        self.disk_sleeps()
        self.start_launcher()
        person.clicks_on("Convert a CD to files")
        person.sees("Please wait", LOWER_BAR)
        person.sees("NAS/cd.cue")
        person.presses_big_button("Convert")
        person.sees("Waiting for")
        self.disk_wakes()
        person.sees("Your tracks are converted")

    # What makes way is not waited for.

    def test_original_put_out_for_a_backup(self):
        self.choose_original()
        self.person.clicks_on("Home", SIDE_BAR)
        self.open_backup()
        self.disk_sleeps()
        self.person.presses_big_button("Back up")
        self.person.sees("Your disc image is ready")

    def test_original_put_out_for_another(self):
        self.choose_original()
        other = self.make_image().rename(self.home / "other.iso")
        self.disk_sleeps()
        self.person.clicks_on("Choose a disc image", PAGE_EDGE)
        self.person.chooses_file(other)
        self.person.sees("other.iso")


class SleepingDestination(Journey):
    """Backups go to the top folder of a disk."""

    def test_every_task(self):
        person = self.person
        self.mount_nas()
        self.make_documents()
        launcher = self.start_launcher()
        self.open_backup()
        self.choose_backup_folder("NAS")
        person.presses_big_button("Back up")
        person.sees("Your backup is complete")
        person.leaves_outcome("Back up")
        person.clicks_on("Home", SIDE_BAR)
        self.disk_sleeps("/NAS")
        self.open_every_task()
        person.presses("alt+F4")
        launcher.wait(PROMPTLY)
        self.start_launcher()
        self.open_every_task()

    def open_every_task(self):
        for link, shows in TASKS:
            self.person.clicks_on(link)
            self.person.sees(shows)
            self.person.clicks_on("Home", SIDE_BAR)


class Stopped(Journey):
    """Whatever a disk keeps, a task that is stopped ends, and stands in nobody's way."""

    def start(self, link):
        self.launcher = self.start_launcher()
        self.person.clicks_on(link)

    def stop_while_asleep(self, words, verb, shows=None, notice=None, asks=True):
        self.disk_sleeps(words)
        self.person.presses_big_button(verb)
        if shows:
            self.person.sees(shows)
        self.stop(verb, notice, asks)

    def stop(self, verb, notice=None, asks=False):
        person = self.person
        person.presses_big_button("Cancel")
        if asks:
            person.answers("Do you want to stop this task", key="alt+s")
        cancelled = time.monotonic()
        if notice:
            person.agrees_to(notice)
        person.sees(verb, BUTTON_CORNER)
        self.assertLess(time.monotonic() - cancelled, LONGEST_STOP)
        person.clicks_on("Home", SIDE_BAR)
        person.sees("What would you like to make?")
        self.launcher.terminate()
        self.launcher.wait(PROMPTLY)

    def test_audio_cd_stopped(self):
        songs = self.make_songs("flac")
        self.launcher = self.start_launcher()
        self.put_together_audio_cd(songs)
        self.stop_while_asleep("Night Ferry", "Record", asks=False)

    def test_jukebox_disc_stopped(self):
        songs = self.make_songs("mp3")
        self.launcher = self.start_launcher()
        self.open_audio_task("Make a jukebox disc")
        self.person.drags(songs, onto="Drop music")
        self.person.sees("2 items ready to record", LOWER_BAR)
        self.stop_while_asleep("Night Ferry", "Record", asks=False)

    def list_audio_cd(self):
        self.make_audio_cd()
        self.start("Convert a CD to files")
        self.person.clicks_on("Choose a disc image", PAGE_EDGE)
        self.person.chooses_file("~/cd.cue")
        self.person.sees("2 tracks to MP3", LOWER_BAR)

    def test_closed_during_a_conversion(self):
        self.list_audio_cd()
        self.disk_sleeps("02 - ")
        self.person.presses_big_button("Convert")
        self.person.sees("artist/Unknown album")
        self.person.presses("alt+F4")
        self.person.answers("is still waiting and has not begun", key="alt+c")
        cancelled = time.monotonic()
        self.person.answers("Nothing was converted")
        self.launcher.wait(10)
        self.assertLess(time.monotonic() - cancelled, LONGEST_STOP)

    def test_conversion_stopped(self):
        self.list_audio_cd()
        self.stop_while_asleep("02 - ", "Convert", shows="artist/Unknown album",
                               notice="Nothing was converted", asks=False)

    def test_conversion_stopped_behind_its_question(self):
        self.list_audio_cd()
        self.person.presses_big_button("Convert")
        self.person.sees("Your tracks are converted")
        self.person.leaves_outcome("Convert")
        self.person.presses_big_button("Convert")
        self.person.sees("Do you want to replace it")
        self.disk_sleeps("/Unknown album")
        self.person.agrees_to("Do you want to replace it", key="alt+a")
        self.person.sees("Waiting for")
        self.stop("Convert", notice="Nothing was converted")

    def test_backup_search_stopped(self):
        self.make_documents()
        self.launcher = self.start_launcher()
        self.open_backup()
        self.stop_while_asleep("Café", "Back up")

    def test_copy_stopped(self):
        image = self.make_image()
        self.start("Copy a disc")
        self.insert(image)
        self.stop_while_asleep("/Disc Images", "Copy", notice="The recording was stopped",
                               asks=False)

    def test_saved_image_stopped(self):
        image = self.make_image()
        self.start("Copy a disc")
        self.person.clicks_on("Save image", SIDE_BAR)
        self.insert(image)
        self.person.clicks_on("Save as", PAGE_EDGE)
        self.person.chooses_file("~/saved.iso")
        self.person.sees("~/saved.iso")
        self.stop_while_asleep("saved.iso", "Save", asks=False)

    def test_recorded_image_stopped(self):
        self.make_image()
        self.start("Record an image")
        self.person.clicks_on("Choose an image")
        self.person.chooses_file("~/holiday.iso")
        self.person.sees("ready to record", LOWER_BAR)
        self.stop_while_asleep("/Disc Images", "Record", notice="The recording was stopped",
                               asks=False)


class EndOfSession(Journey):
    """The program ends, whatever a disk keeps, and what was not saved comes back."""

    def setUp(self):
        super().setUp()
        self.launcher = self.start_launcher()
        self.put_together_audio_cd(self.make_songs("flac"))

    def log_off_and_on(self, shows):
        self.launcher.terminate()
        self.launcher.wait(PROMPTLY)
        self.disk_wakes()
        self.start_launcher(shows=shows)

    def test_log_off_while_songs_are_added(self):
        song = self.put_on_nas(self.make_song("late.flac", "Late Boat", 550))
        self.disk_sleeps()
        self.person.drags([song], onto="Night Ferry")
        self.person.sees("Cancel", BUTTON_CORNER)
        self.log_off_and_on(shows="Files were still being added")
        self.person.agrees_to("The last session ended")
        self.person.sees("2 tracks ready to record", LOWER_BAR)

    def test_closed_while_songs_are_added(self):
        self.person.clicks_on("Save project")
        self.person.chooses_file("~/mix.zembo")
        song = self.put_on_nas(self.make_song("late.flac", "Late Boat", 550))
        self.disk_sleeps()
        self.person.drags([song], onto="Night Ferry")
        self.person.presses_big_button("Cancel")
        self.person.answers("Files are still being added")
        self.person.sees("Cancel", BUTTON_CORNER)
        self.person.presses("alt+F4")
        self.person.agrees_to("Files are still being added", key="alt+s")
        self.launcher.wait(PROMPTLY)

    def test_log_off_during_a_backup(self):
        self.make_documents()
        self.person.clicks_on("Home", SIDE_BAR)
        self.open_backup()
        self.disk_sleeps("Café")
        self.person.presses_big_button("Back up")
        self.person.sees("Cancel", BUTTON_CORNER)
        self.log_off_and_on(shows="This was still at work")
        self.person.agrees_to("The last session ended")
        self.person.clicks_on("Home", SIDE_BAR)
        self.person.clicks_on("Backup or data disc")
        self.person.sees("~/Documents")

    def test_closed_while_a_backup_waits_for_a_disk(self):
        self.make_documents()
        self.person.clicks_on("Save project")
        self.person.chooses_file("~/mix.zembo")
        self.person.clicks_on("Home", SIDE_BAR)
        self.open_backup()
        self.disk_sleeps("Café")
        self.person.presses_big_button("Back up")
        self.person.sees("Cancel", BUTTON_CORNER)
        self.person.presses("alt+F4")
        self.person.agrees_to("Do you want to stop this task", key="alt+s")
        self.launcher.wait(PROMPTLY)

    def test_log_off_during_a_save(self):
        (self.home / "NAS").mkdir()
        self.person.clicks_on("Save project")
        self.person.chooses_file("~/NAS/mix.zembo")
        self.person.clicks_on("Night Ferry")
        self.person.presses("Delete")
        self.person.sees("1 track ready to record", LOWER_BAR)
        self.disk_sleeps()
        self.person.clicks_on("Save project")
        self.person.sees("Its disk is waking up")
        self.log_off_and_on(shows="1 track ready to record")
