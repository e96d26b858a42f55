"""Finds texts on the screen by OCR, so that journeys name what they press, as people do."""

import functools
import io
import itertools
import re
from collections import namedtuple

from PIL import ImageGrab, ImageStat

from desktop import HEIGHT, SCALE, WIDTH, wait_for

Area = namedtuple("Area", "left top right bottom")
Word = namedtuple("Word", "line text area")
# Tesseract wants black on white, and the launcher has dark and light type side by side. An ink
# brings out one kind: it names the grey that is to become black, and the one to become white.
Ink = namedtuple("Ink", "black white")

WHOLE = Area(0, 0, WIDTH, HEIGHT)
DARK_INKS = (Ink(100, 215), Ink(65, 150))
LIGHT_INKS = (Ink(180, 75), Ink(230, 140))
DARK_GROUND = 100


def letters(text):
    """What counts when texts are compared: OCR is unsure of case, marks, and l against I."""
    return re.sub(r"[^a-z0-9]", "", text.lower()).replace("l", "i")


def inks_for(picture):
    """The likelier ones first."""
    if ImageStat.Stat(picture).mean[0] < DARK_GROUND:
        return LIGHT_INKS + DARK_INKS
    return DARK_INKS + LIGHT_INKS


def printed(picture, ink):
    """As a PGM file."""
    file = io.BytesIO()
    picture.point(lambda grey: 255 * (grey - ink.black) // (ink.white - ink.black)).save(file, "PPM")
    return file.getvalue()


def words_of(table):
    """From Tesseract's TSV output."""
    for row in table.splitlines()[1:]:
        _, _, *line, _, left, top, width, height, _, text = row.split("\t")
        left, top, width, height = map(int, (left, top, width, height))
        if letters(text):
            yield Word(line, text, Area(left, top, left + width, top + height))


def place_of(text, words):
    """The first of the whole words, in one line, that spell the text."""
    wanted = letters(text)
    for start, first in enumerate(words):
        rest = (letters(word.text) for word in words[start:] if word.line == first.line)
        if wanted in itertools.accumulate(rest):
            return first.area
    return None


class Screen:
    def __init__(self, desktop):
        self._desktop = desktop
        self._read = functools.lru_cache(maxsize=8)(self._recognize)

    def find(self, text, within=WHOLE):
        """Waits until the text is shown and stands still, and returns a point on it."""

        def grey():
            return self._grab().crop(within).convert("L")

        read_in_vain = None

        def look():
            nonlocal read_in_vain
            picture = grey()
            if picture == read_in_vain:
                return None
            for ink in inks_for(picture):
                if place := place_of(text, self._read(printed(picture, ink))):
                    if grey().crop(place) != picture.crop(place):
                        return None
                    return (within.left + (place.left + place.right) // 2,
                            within.top + (place.top + place.bottom) // 2)
            read_in_vain = picture
            return None

        try:
            return wait_for(look, f'"{text}"')
        except AssertionError as failure:
            # For the log of a machine whose pictures nobody can look at.
            words = self._read(printed(self._grab().convert("L"), DARK_INKS[0]))
            failure.add_note("The screen reads: " + " ".join(word.text for word in words))
            raise

    def look_around(self, point):
        """Something that differs when that part of the screen does."""
        x, y = point
        width, height = 20 * SCALE, 10 * SCALE
        return self._grab().crop((x - width, y - height, x + width, y + height)).tobytes()

    def save(self, file):
        self._grab().reduce(SCALE).save(file, compress_level=1)

    def _grab(self):
        return ImageGrab.grab(xdisplay=self._desktop.environment["DISPLAY"])

    def _recognize(self, page):
        table = self._desktop.run("tesseract", "-", "-", "--psm", 11, "--dpi", 96 * SCALE,
                                  "-c", "tessedit_do_invert=0", "tsv", given=page)
        return list(words_of(table.decode()))
