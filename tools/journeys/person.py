"""Somebody who reads the screen and has a mouse and a keyboard, and nothing else."""

import contextlib
import re
import time
from pathlib import Path

from desktop import HEIGHT, WIDTH, wait_for
from screen import WHOLE, Area, Screen

LOWER_BAR = Area(0, HEIGHT * 3 // 4, WIDTH, HEIGHT)
SIDE_BAR = Area(0, 0, WIDTH * 7 // 32, HEIGHT)
# Hints in the middle of a page quote the buttons at its right edge.
PAGE_EDGE = Area(WIDTH * 3 // 4, 0, WIDTH, HEIGHT * 3 // 4)
# Where the buttons of a side pane stand, below the hints that quote them.
PANE_FOOT = Area(WIDTH * 3 // 4, HEIGHT // 2, WIDTH, HEIGHT * 3 // 4)
# Below the sentence that says what to do before.
ERROR_BUTTONS = Area(WIDTH // 4, HEIGHT * 5 // 16, WIDTH // 2, HEIGHT // 2)
# The verb on the big button also stands in the side bar and beside the button.
BUTTON_CORNER = Area(WIDTH * 13 // 16, HEIGHT * 4 // 5, WIDTH, HEIGHT)
# What comes up by itself hears no key and no click before its user can have noticed it. A text that
# has been read before is found at once.
NOTICING = 0.6  # seconds
# Keys that write press a button there only when it can have been read.
READING = 2.1
# Beside the launcher's window, where the mouse covers nothing and raises no tool tip.
ASIDE = (WIDTH - 1, 0)
DRAG_SOURCE = Path(__file__).with_name("drag_source.tcl")


class Person:
    def __init__(self, desktop, pictures):
        self.clicks = 0  # and drags
        self._desktop = desktop
        self._screen = Screen(desktop)
        self._pictures = pictures
        self._steps = 0

    def keep_picture(self, name):
        self._steps += 1
        name = re.sub(r"\W+", "-", name).strip("-")
        self._screen.save(self._pictures / f"{self._steps:02}-{name}.png")

    def sees(self, text, within=WHOLE):
        point = self._screen.find(text, within)
        self.keep_picture(text)
        return point

    def reads(self, text):
        """What has come up by itself, and is no dialog of another window."""
        self.sees(text)
        time.sleep(READING)

    @contextlib.contextmanager
    def without_counting(self):
        before = self.clicks
        yield
        self.clicks = before

    def clicks_on(self, text, within=WHOLE):
        place = self.sees(text, within)
        time.sleep(NOTICING)
        self._use("mousemove", *place, "click", 1, "mousemove", *ASIDE)
        self.clicks += 1

    def presses_big_button(self, verb):
        self.clicks_on(verb, BUTTON_CORNER)

    def leaves_outcome(self, verb):
        """For the task, whose big button comes back with it."""
        self.clicks_on("Done")
        self.sees(verb, BUTTON_CORNER)

    def agrees_to(self, question, key="Return"):
        with self._in_dialog(question):
            self._use("key", key)
        self.clicks += 1

    def answers(self, question, key="Return"):
        """Without waiting for what comes of it."""
        self._finds_dialog(question)
        self._use("key", key)
        self.clicks += 1

    def goes_to(self, title):
        """To the window of that title, as through a task bar."""
        self._use("search", "--onlyvisible", "--name", f"^{title}", "windowactivate", "--sync")

    def minimizes_and_restores(self, title):
        """The first by the window's own menu, the second through a task bar."""
        window = self._use("getactivewindow").strip()
        self._use("mousemove", *self.sees(title), "click", 3)
        self.clicks_on("Minimize")
        self._restores(window)

    def minimizes_question(self):
        """By the button in its title bar, and restores it through a task bar."""
        window = self._use("getactivewindow").strip()
        self._use("windowminimize", window)
        self._restores(window)

    def _restores(self, window):
        wait_for(lambda: b"Iconic" in self._desktop.run("xprop", "-id", window, "WM_STATE"),
                 "the window to go")
        self._use("windowmap", window, "windowactivate", "--sync", window)

    def types(self, text):
        self._use("type", "--delay", 100, text)

    def chooses_file(self, path):
        """In the file dialog, by keys. It counts as the two clicks that the mouse would take."""
        self.fills_in("Show hidden files", path)
        self.clicks += 2

    def fills_in(self, dialog, text):
        with self._in_dialog(dialog):
            self._use("key", "ctrl+a", "type", text)
            self._use("key", "Return")

    def types_over(self, title, new):
        """In a list, and leaves the field open."""
        self.clicks_on(title)
        place = self.sees(title)
        chosen = self._screen.look_around(place)
        self.clicks_on(title)
        wait_for(lambda: self._screen.look_around(place) != chosen, "the field over the title")
        self._use("key", "ctrl+a", "type", new)
        self.sees(new)

    def presses(self, *keys):
        self._use("key", *keys)

    def window_title(self):
        return self._use("getactivewindow", "getwindowname").strip()

    def front_window(self):
        """The title of the window that no other covers."""
        stack = self._desktop.run("xprop", "-root", "_NET_CLIENT_LIST_STACKING").decode()
        return self._use("getwindowname", stack.split()[-1]).strip()

    def drags(self, files, onto, source_dies=False):
        """From another program, as from a file manager. It may die before the drop."""
        x, y = self.sees(onto)
        state = self._desktop.runtime / "drag"
        state.write_text("")
        source = self._desktop.start("wish", DRAG_SOURCE, state, *files)

        def comes_to(wanted, *moves):
            def reached():
                self._use("getmouselocation", *moves)
                return wanted in state.read_text().split()
            wait_for(reached, f"the drag to be {wanted}")

        comes_to("ready")
        self._use("mousemove", 10, 10, "mousedown", 1)
        comes_to("begun", "mousemove", 30, 30, "mousemove", 40, 40)
        comes_to("accepted", "mousemove", x + 1, y, "mousemove", x, y)
        if source_dies:
            source.kill()
            source.wait()
        self._use("mouseup", 1)
        if not source_dies:
            comes_to("over")
        self._use("mousemove", *ASIDE)
        self.clicks += 1

    @contextlib.contextmanager
    def _in_dialog(self, text):
        """Begins when keys go to the dialog that shows the text, and ends when it has closed."""
        dialog = self._finds_dialog(text)
        yield
        wait_for(lambda: self._focused_dialog() != dialog, "the dialog to close")

    def _focused_dialog(self):
        # Only a dialog belongs to another window. The focus may be nowhere for a moment.
        return self._desktop.run("sh", "-c", """window=$(xdotool getwindowfocus -f) &&
            xprop -id $window WM_TRANSIENT_FOR | grep -q 'window id' && echo $window; true""")

    def _finds_dialog(self, text):
        self.sees(text)
        dialog = wait_for(self._focused_dialog, "the dialog to take the focus")
        time.sleep(READING)
        return dialog

    def _use(self, *actions):
        return self._desktop.run("xdotool", *actions).decode()
