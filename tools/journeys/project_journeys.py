"""What was saved is saved: projects, with the keys and questions of a long evening."""

from desktop import PROMPTLY, TIMEOUT, Desktop, wait_for
from journey import Journey
from person import Person


class Projects(Journey):
    def setUp(self):
        super().setUp()
        self.project = self.home / "mix.zembo"
        self.songs = self.make_songs("flac")
        self.launcher = self.start_launcher()
        self.put_together_audio_cd(self.songs)

    def saves_first_time(self):
        self.person.presses("ctrl+s")
        self.person.chooses_file(self.project)
        self.shows_title("mix.zembo")

    def shows_title(self, title):
        wait_for(lambda: self.person.window_title().endswith(title), f"the title {title}")

    def has_saved(self, title):
        return title.encode("utf-16-le") in self.project.read_bytes()

    def test_title_saved_while_it_is_typed(self):
        person = self.person
        self.saves_first_time()
        person.types_over("Low Water", "Harbour lights")
        person.presses("ctrl+s")
        wait_for(lambda: self.has_saved("Harbour lights"), "the new title in the file")

        person.types_over("Harbour lights", "Inland")
        person.presses("alt+F4")
        person.agrees_to("Do you want to save")
        self.launcher.wait(TIMEOUT)
        self.assertTrue(self.has_saved("Inland"))

    def test_title_outlives_a_crash(self):
        person = self.person
        self.saves_first_time()
        person.types_over("Low Water", "Harbour lights")
        title = "Harbour lights".encode("utf-16-le")
        copies = self.home / ".local/share/Zembo/Mavelin/Unsaved"
        wait_for(lambda: any(title in copy.read_bytes() for copy in copies.glob("[!.]*.zembo")),
                 "a copy of the changed project")
        self.launcher.kill()
        self.launcher.wait()

        self.start_launcher(shows="Harbour lights")
        self.shows_title("mix.zembo (not saved)")
        person.presses("ctrl+s")
        self.shows_title("mix.zembo")
        self.assertTrue(self.has_saved("Harbour lights"))
        self.assertEqual([*copies.glob("*.zembo")], [])

    def test_saved_work_outlives_its_file(self):
        """A sync program brings an older version, and a stick damages the next."""
        person = self.person
        self.saves_first_time()
        older = self.project.read_bytes()
        person.types_over("Low Water", "Harbour lights")
        person.presses("ctrl+s")
        wait_for(lambda: self.has_saved("Harbour lights"), "the new title in the file")

        self.project.write_bytes(older)
        person.presses("alt+F4")
        person.agrees_to("replace that version")
        self.launcher.wait(TIMEOUT)
        self.assertTrue(self.has_saved("Harbour lights"))

        self.launcher = self.start_launcher(files=[self.project], shows="Harbour lights")
        self.shows_title("mix.zembo")
        self.project.write_bytes(b"")
        self.shows_title("mix.zembo (not saved)")

    def test_closing_with_a_project_on_a_disk_that_sleeps(self):
        """On it, another computer has just replaced the project. Only saving waits for it."""
        person = self.person
        (self.home / "NAS").mkdir()
        self.project = self.home / "NAS/mix.zembo"
        self.saves_first_time()
        person.types_over("Low Water", "Harbour lights")
        self.disk_sleeps()
        self.project.write_bytes(b"theirs")
        person.presses("alt+F4")
        person.agrees_to("Do you want to save")
        person.sees("waking up")
        self.disk_wakes()
        person.agrees_to("replace that version")
        self.launcher.wait(TIMEOUT)
        self.assertTrue(self.has_saved("Harbour lights"))

        self.launcher = self.start_launcher(files=[self.project], shows="Harbour lights")
        self.disk_sleeps()
        person.presses("alt+F4")
        self.launcher.wait(PROMPTLY)

    def test_second_session_leaves_unsaved_work_alone(self):
        """It has only the home in common with the first."""
        self.saves_first_time()
        self.person.types_over("Low Water", "Harbour lights")
        self.person.presses("Return")
        copies = self.home / ".local/share/Zembo/Mavelin/Unsaved"
        wait_for(lambda: any(copies.glob("[!.]*.zembo")), "a copy of the changed project")

        folder, pictures = self.folder / "second", self.looks.parent / "second"
        folder.mkdir()
        pictures.mkdir()
        session = self.enterContext(Desktop(folder))
        session.environment["HOME"] = str(self.home)
        session.log_on()
        person = Person(session, pictures)
        second = session.start(self.executable)
        person.reads("already open on another display")
        person.presses("Return")
        self.assertEqual(second.wait(TIMEOUT), 1)

        self.launcher.kill()
        self.launcher.wait()
        session.start(self.executable)
        person.sees("Harbour lights")

    def test_project_saved_behind_a_link_while_it_is_opened(self):
        person = self.person
        self.saves_first_time()
        (self.home / "link.zembo").symlink_to(self.project)
        person.types_over("Low Water", "Harbour lights")
        person.presses("ctrl+o")
        person.chooses_file("~/link.zembo")
        person.agrees_to("Do you want to save")
        self.shows_title("link.zembo")
        person.sees("Harbour lights")
        self.assertTrue(self.has_saved("Harbour lights"))
