"""Schedules that are due while nobody expects them."""

import os

from journey import LAUNCHER, Journey
from person import LOWER_BAR

BACKUP = "{2E6E3A14-F6F5-404E-AC33-87F20083074D}"


class Schedules(Journey):
    def fall_due(self, schedule):
        """As when the system's scheduler starts the program."""
        self.desktop.run(LAUNCHER, "Sched", "VoRidIdez", schedule, 1, BACKUP, "0~0")

    def test_two_backups_due_at_once(self):
        person = self.person
        self.make_documents()
        letters = self.home / "Letters"
        letters.mkdir()
        (letters / "first.txt").write_text("Dear")
        unreadable = self.documents / "stream", letters / "post"
        for file in unreadable:
            file.write_text("Secret")
            file.chmod(0)
        # Root reads everything.
        as_user = "setpriv", "--bounding-set=-dac_override,-dac_read_search"

        self.start_launcher(*(() if os.geteuid() else as_user))
        self.open_backup()
        person.clicks_on("Schedules")
        person.clicks_on("Only manually")
        person.clicks_on("Every day")
        self.save_schedule("Shelf")
        person.clicks_on("Choose folder")
        person.chooses_file("~/Letters")
        self.choose_backup_folder("Safe")
        self.save_schedule("Drawer")

        for schedule in (0, 1):
            self.fall_due(schedule)
        for name in ("Shelf", "Drawer"):
            person.agrees_to(f"“{name}” is due")
            person.agrees_to("go on without it", key="alt+l")
        person.sees("Letters/post")
        person.clicks_on("Done")
        person.sees("Documents/stream")

        disc = self.extracted(self.only_disc("*.iso")) / "All files"
        for file in unreadable:
            file.unlink()
        for source, copy in ((self.documents, disc), (letters, self.home / "Safe/All files")):
            self.desktop.run("diff", "-r", "--exclude=Mavelin33.log", source, copy)

    def test_backup_while_the_disk_of_a_schedule_is_gone(self):
        person = self.person
        self.make_documents()
        letters = self.home / "Letters"
        letters.mkdir()
        (letters / "first.txt").write_text("Dear")
        (self.home / "NAS").mkdir()

        self.start_launcher()
        self.open_backup()
        person.clicks_on("Schedules")
        self.choose_backup_folder("NAS/Safe")
        self.disk_sleeps()
        self.save_schedule("Shelf")
        person.clicks_on("Choose folder")
        person.chooses_file("~/Letters")
        person.clicks_on("~/NAS/Safe", LOWER_BAR)
        person.clicks_on("Browse", LOWER_BAR)
        (self.home / "Drawer").mkdir()
        person.chooses_file("~/Drawer")
        person.sees("Copies what is new or changed", LOWER_BAR)
        person.presses_big_button("Back up")
        person.sees("Your backup is complete")
        self.desktop.run("diff", "-r", letters, self.home / "Drawer/All files")
        self.disk_wakes()
