"""From "cmake --install" to a double click on a file."""

import stat

from desktop import wait_for
from journey import BUILD, Journey
from person import LOWER_BAR, SIDE_BAR


class Installation(Journey):
    def setUp(self):
        super().setUp()
        self.prefix = self.folder / "some where"
        self.desktop.run("cmake", "--install", BUILD, "--prefix", self.prefix, umask=0o077)
        self.desktop.run("chmod", "-R", "a-w", self.prefix)
        self.desktop.environment["XDG_DATA_DIRS"] = f"{self.prefix}/share:/usr/share"

    def double_click(self, file):
        """As a file manager does it: the file's type names the desktop entry."""
        answer = self.output_of("gio", "info", "-a", "standard::content-type", file)
        self.assertIn("Mavelin.desktop", self.output_of("gio", "mime", answer.split()[-1]))
        self.desktop.start("gio", "launch", self.prefix / "share/applications/Mavelin.desktop", file)

    def test_installed_stripped_for_every_user(self):
        for path in self.prefix.rglob("*"):
            needed = stat.S_IROTH | (stat.S_IXOTH if path.is_dir() else 0)
            self.assertEqual(path.stat().st_mode & needed, needed, path)
            if path.is_file() and path.read_bytes().startswith(b"\x7fELF"):
                self.assertTrue(path.stat().st_mode & stat.S_IXOTH, path)
                facts = self.output_of("readelf", "--sections", "--dynamic", path)
                for unwanted in (".symtab", ".debug_", str(BUILD)):
                    self.assertNotIn(unwanted, facts, path)

        share = self.prefix / "share"
        self.assertEqual(
            self.output_of("desktop-file-validate", share / "applications/Mavelin.desktop"), "")
        self.assertTrue((share / "icons/hicolor/scalable/apps/Mavelin.svg").is_file())

    def test_double_click_opens_images_and_projects(self):
        person = self.person
        self.double_click(self.make_image())
        person.sees("ready to record", LOWER_BAR)
        person.presses_big_button("Record")
        person.sees("Your disc image is ready")
        person.leaves_outcome("Record")

        person.clicks_on("Home", SIDE_BAR)
        person.clicks_on("Make an audio CD")
        person.sees("Not now")
        person.clicks_on("Add music")
        person.chooses_file(self.make_song("song.flac", "Night Ferry", 440))
        person.sees("1 track ready to record", LOWER_BAR)
        person.clicks_on("Save project")
        person.chooses_file("~/mix.zembo")
        wait_for((self.home / "mix.zembo").exists, "the project's file")
        person.clicks_on("New project")
        person.sees("Add some music first", LOWER_BAR)

        self.double_click(self.home / "mix.zembo")
        person.sees("Night Ferry")
