"""A disc: what kind it is, and what has been recorded on it."""
from dataclasses import dataclass, field

from .scsi import AUDIO_BLOCK, DATA_BLOCK, PREGAP, XA_BLOCK, from_msf

CD_R, CD_RW, DVD_R, DVD_RAM, DVD_RW_OVERWRITTEN, DVD_RW = 0x09, 0x0a, 0x11, 0x12, 0x13, 0x14
DVD_R_DL, DVD_PLUS_RW, DVD_PLUS_R, BD_R, BD_RE = 0x15, 0x1a, 0x1b, 0x41, 0x43
DVD_ROM = 0x10
# Name: MMC profile, blocks.
KINDS = {
    'CD-R': (CD_R, 359_849), 'CD-RW': (CD_RW, 359_849),
    'DVD-R': (DVD_R, 2_298_496), 'DVD-RW': (DVD_RW, 2_298_496),
    # As other programs format it, to be written anywhere.
    'DVD-RW-formatted': (DVD_RW_OVERWRITTEN, 2_297_888),
    'DVD-R-DL': (DVD_R_DL, 4_171_712),
    'DVD-RAM': (DVD_RAM, 2_236_704),
    'DVD+R': (DVD_PLUS_R, 2_295_104), 'DVD+RW': (DVD_PLUS_RW, 2_295_104),
    'BD-R': (BD_R, 12_219_392), 'BD-RE': (BD_RE, 12_219_392),
}
LEAD_IN = -11_634
LEAD_OUT_TRACK = 0xaa
DATA_CONTROL = 4
RUN_OUT = 2
TEXT_PACK = 18
# Data form of a cue sheet: the bytes that are sent for each block.
SENT_BYTES = {0x00: AUDIO_BLOCK, 0x10: DATA_BLOCK, 0x20: XA_BLOCK}


@dataclass
class Track:
    start: int
    end: int
    session: int
    control: int = DATA_CONTROL
    pregap: int = 0
    isrc: str = ''
    # Where index 2 and those after it begin.
    indexes: list = field(default_factory=list)
    sent_bytes: int = DATA_BLOCK


@dataclass
class CueSheet:
    """What a session-at-once recording announces, and the CD-Text that it then sends."""
    tracks: list = field(default_factory=list)
    upc: str = ''
    sub_channels: bytes = b''

    @staticmethod
    def parse(data, session):
        sheet, codes, pauses = CueSheet(), {}, {}
        for at in range(0, len(data), 8):
            row = data[at:at + 8]
            control, kind, track, index = row[0] >> 4, row[0] & 15, row[1], row[2]
            if kind == 2:
                sheet.upc += row[1:].decode().strip('\0')
            elif kind == 3:
                codes[track] = codes.get(track, '') + row[2:].decode()
            elif index == 0:
                pauses[track] = from_msf(row[5:])
            elif index == 1:
                start = from_msf(row[5:])
                if sheet.tracks:
                    sheet.tracks[-1].end = start
                if track != LEAD_OUT_TRACK:
                    sheet.tracks.append(Track(start, start, session, control,
                                              start - pauses.get(track, start),
                                              codes.get(track, ''), sent_bytes=SENT_BYTES[row[3]]))
            else:
                sheet.tracks[-1].indexes.append(from_msf(row[5:]))
        return sheet

    def sent_bytes(self, block):
        return [each for each in self.tracks if each.start - each.pregap <= block][-1].sent_bytes

    def text_packs(self):
        """The lead-in repeats them, six bits to a byte."""
        bits = self.sub_channels[:48 * 1024]
        packs = b''.join((a << 18 | b << 12 | c << 6 | d).to_bytes(3, 'big')
                         for a, b, c, d in zip(*[iter(bits)] * 4))
        again = packs.find(packs[:TEXT_PACK], TEXT_PACK)
        return packs[:again] if again > 0 else packs


class Disc:
    def __init__(self, kind):
        self.profile, self.size = KINDS[kind]
        self.is_cd = self.profile in (CD_R, CD_RW)
        self.is_dvd_minus = self.profile in (DVD_R, DVD_RW, DVD_R_DL)
        self.overwritable = self.profile in (DVD_RAM, DVD_RW_OVERWRITTEN, DVD_PLUS_RW, BD_RE)
        self.erasable = self.overwritable or self.profile in (CD_RW, DVD_RW)
        self.formatted = self.profile == DVD_RW_OVERWRITTEN
        # It goes on in idle moments. Until it is ended, other drives cannot read the disc; once it
        # is, strict drives write no more before somebody has it go on.
        self.formats_in_background = False
        self.copy_protected = False
        self.blank(fully=True)

    def blank(self, fully):
        # A DVD-RW that was blanked quickly only takes disc-at-once.
        self.incremental = (fully or self.is_cd) and self.profile != DVD_R_DL
        # A quick one takes only what leads to them: any later track makes them readable again.
        if fully:
            self.blocks = {}
        # Of a session-at-once recording that was broken off.
        self.never_written = range(0)
        self.tracks = []
        self.sessions = 0
        self.closed = False
        self.next_writable = 0
        self.open_track = None
        self.cue_sheet = None
        self.text_packs = b''
        self.upc = ''

    def takes_blocks(self):
        if self.profile == DVD_PLUS_RW:
            return self.formats_in_background
        return self.formatted or not self.overwritable

    def press(self):
        """Becomes a DVD-ROM, of which the first thousand blocks can be read."""
        self.blocks = dict.fromkeys(range(1000), bytes(DATA_BLOCK))
        self.profile, self.tracks = DVD_ROM, [Track(0, self.size, 1)]
        self.close_session(final=True)

    def end(self):
        return self.tracks[-1].end if self.tracks else 0

    def has_open_session(self):
        return bool(self.tracks) and self.tracks[-1].session > self.sessions

    def table_of_contents(self):
        if self.overwritable and self.formatted:
            return [Track(0, self.size, 1)]
        return [track for track in self.tracks if track.session <= self.sessions]

    def close_track(self, control=DATA_CONTROL):
        """Track-at-once: on a CD the drive adds the run-out and the next track's pause."""
        if self.open_track is None:
            return
        pregap = PREGAP if self.is_cd and self.has_open_session() else 0
        if pregap:
            self.tracks[-1].end = self.open_track
        end = self.next_writable + (RUN_OUT if self.is_cd else 0)
        self.tracks.append(Track(self.open_track, end, self.sessions + 1, control, pregap))
        self.open_track = None
        data_end, self.next_writable = self.next_writable, end + (PREGAP if self.is_cd else 0)
        for block in range(data_end, self.next_writable):
            self.blocks.pop(block, None)

    def end_cue_sheet(self):
        """Its tracks stand in the lead-in, which came first, however many blocks have followed."""
        sheet, self.cue_sheet, self.open_track = self.cue_sheet, None, None
        self.never_written = range(self.next_writable, sheet.tracks[-1].end)
        self.tracks += sheet.tracks
        self.text_packs, self.upc = self.text_packs or sheet.text_packs(), self.upc or sheet.upc
        return not self.never_written

    def is_readable(self, block):
        return block in self.blocks or block not in self.never_written

    def close_session(self, final):
        if self.has_open_session():
            self.sessions += 1
            between = 2048 if not self.is_cd else 11_400 if self.sessions == 1 else 6900
            self.next_writable = self.end() + between
        self.closed = final
