"""The two tasks that the archive plug-in declines, with the build of it that accepts them."""

import os
import shutil

from desktop import PROMPTLY
from journey import BUILD, Journey
from person import SIDE_BAR


class AllTasks(Journey):
    def setUp(self):
        # Among what was built, so that its looks can be traced to source files.
        program = BUILD / "tools" / self.id()
        shutil.rmtree(program, ignore_errors=True)
        self.addCleanup(shutil.rmtree, program)
        shutil.copytree(BUILD / "program", program, copy_function=os.link)
        plugin = program / "Archive" / "Ferrow.dll"
        plugin.unlink()
        shutil.copy(BUILD / "tests" / "AllTasks" / "Ferrow.dll", plugin)
        self.executable = program / "Mavelin"
        super().setUp()
        self.make_documents()
        self.launcher = self.start_launcher()

    def put_together_data_disc(self):
        self.person.clicks_on("Record a data disc")
        self.person.drags([self.documents / "letter.txt"], onto="Drop files and folders here")
        self.person.sees("letter.txt")

    def test_data_disc_continued(self):
        person = self.person
        self.put_together_data_disc()
        person.presses_big_button("Record")
        person.sees("Your disc image is ready")
        person.leaves_outcome("Record")
        person.clicks_on("New project")
        person.agrees_to("Do you want to save your changes", key="alt+n")
        person.sees("Drop files and folders here")

        # Cancelled in the middle, it goes on with the same disc.
        person.clicks_on("Continue disc")
        person.chooses_file(self.only_disc("*.iso"))
        person.sees("letter.txt")
        gone = self.home / "gone.txt"
        gone.write_text("gone")
        person.drags([self.documents / "empty", self.documents / "Café", gone], onto="On the disc")
        person.sees("gone.txt")
        gone.unlink()
        person.presses_big_button("Record")
        person.agrees_to("cannot be saved", key="Escape")
        person.sees("On the disc")
        gone.write_text("back")
        person.presses_big_button("Record")
        person.sees("Your disc image is ready")
        disc = self.extracted(self.only_disc("*.iso"))
        self.assertEqual((disc / "gone.txt").read_text(), "back")
        (disc / "gone.txt").unlink()
        self.assert_same_as_documents(disc)

    def test_dropped_after_another_program_died_while_dragging(self):
        person = self.person
        person.clicks_on("Record a data disc")
        hint = "Drop files and folders here"
        person.drags([self.documents / "Café"], onto=hint, source_dies=True)
        person.drags([self.documents / "letter.txt"], onto=hint)
        person.sees("letter.txt")

    def test_folder_on_a_sleeping_disk(self):
        person = self.person
        self.put_together_data_disc()
        folder = self.put_on_nas(self.documents / "Café")
        self.disk_sleeps()
        person.drags([folder], onto="letter.txt")
        # Its only button gives up.
        person.agrees_to("Waiting for your files")
        self.disk_wakes()
        person.drags([folder], onto="letter.txt")
        person.sees("Café")

    def test_data_disc_outlives_the_session(self):
        person = self.person
        self.put_together_data_disc()
        person.presses("alt+F4")
        person.agrees_to("Do you want to save your changes", key="Escape")
        self.launcher.terminate()
        self.launcher.wait()
        self.desktop.start(self.executable)
        person.sees("letter.txt")

    def prepare_disc_for_files(self):
        self.person.clicks_on("Backup", SIDE_BAR)
        self.person.clicks_on("Direct to disc", SIDE_BAR)
        self.person.clicks_on("Format disc")
        self.person.agrees_to("The disc is formatted and ready for your files")

    def test_files_of_a_sleeping_disk_copied_direct_to_disc(self):
        person = self.person
        self.prepare_disc_for_files()
        folder = self.put_on_nas(self.documents / "Café")
        self.disk_sleeps()
        person.drags([folder], onto="Drop files and folders here to copy them")
        person.sees("Its disk is waking up")
        self.disk_wakes()
        person.agrees_to("Your files are on the disc")
        disc = self.extracted(self.only_disc("*.iso"))
        self.assertEqual(sorted(file.name for file in (disc / "Café").iterdir()),
                         sorted(file.name for file in folder.iterdir()))

    def test_closed_while_files_of_a_sleeping_disk_wait_for_their_copy_direct_to_disc(self):
        self.prepare_disc_for_files()
        folder = self.put_on_nas(self.documents / "Café")
        self.disk_sleeps()
        self.person.drags([folder], onto="Drop files and folders here to copy them")
        self.person.sees("Its disk is waking up")
        self.person.presses("alt+F4")
        self.person.answers("is still waiting and has not begun", key="alt+c")
        self.launcher.wait(PROMPTLY)

    def test_files_copied_direct_to_disc(self):
        person = self.person
        self.prepare_disc_for_files()
        person.drags([self.documents / "letter.txt"], onto="Drop files and folders here to copy them")
        person.agrees_to("Your files are on the disc")
        person.drags([self.documents / "empty", self.documents / "Café"],
                     onto="Drop files and folders here to copy them")
        person.agrees_to("Your files are on the disc")
        person.clicks_on("Finish disc")
        person.agrees_to("becomes an ordinary data disc", key="alt+f")
        person.agrees_to("The disc is an ordinary data disc now")
        self.assert_same_as_documents(self.extracted(self.only_disc("*.iso")))
