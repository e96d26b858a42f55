"""Through dialogs and option pages that other journeys pass by. None may wait for a disk."""

from desktop import HEIGHT, WIDTH, wait_for
from journey import Journey
from person import LOWER_BAR, SIDE_BAR
from screen import Area

# Below the question, which has the same word in it.
FINDER_BUTTONS = Area(WIDTH * 3 // 4, HEIGHT * 5 // 16, WIDTH, HEIGHT // 2)
OPTION_PAGES = ("Recording", "Audio", "Volume", "Find music", "Converting", "Backup", "Copy")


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
