"""The state of one drive, and what a test can do to it and learn from it."""
import threading
import time
from dataclasses import dataclass, field

from . import scsi, working  # Its commands register themselves.
from .describing import COMMANDS
from .disc import Disc
from .scsi import Sense

NO_EVENT, NEW_MEDIA, MEDIA_REMOVAL = 0, 2, 3
# A real disc needs five seconds or more to start.
STARTING_SECONDS = 0.7
# These commands are answered even while a change of the disc is still to be told.
PAST_UNIT_ATTENTION = 0x03, 0x12, 0x46, 0x4a


@dataclass
class Faults:
    """What a test sets. Those ending in _at name a block."""
    write_error_at: int = None
    read_error_at: int = None
    scrambled_at: int = None
    # Lost on its way, though the drive has sent it.
    lost_at: int = None
    # Its Q sub-channel tells an index that the track lacks.
    misread_index_at: int = None
    slow_read_at: int = None
    # The drive takes a second to give it up, whenever it is read.
    scratched_at: int = None
    # The drive stays busy before this block, until the test takes the fault away.
    stall_at: int = None
    # Erasing, formatting or closing gets only halfway, until the test takes the fault away.
    endless_work: int = 0
    # The drive does not tell how far such work is.
    hides_progress: int = 0
    # No command is answered until the test takes the fault away.
    silent: int = 0
    close_error: int = 0
    # The command that closes a session is accepted, and nothing done.
    ignores_close: int = 0
    # The same when a disc shall be made blank.
    ignores_blank: int = 0
    # Until its next start the disc seems to hold only zeros.
    answers_from_memory: int = 0
    tray_stuck: int = 0
    # It opens by itself, but people push it in, as in laptops.
    closed_by_hand: int = 0
    hides_track_size: int = 0
    refuses_overburning: int = 0
    # In samples.
    read_offset: int = 0


@dataclass
class Seen:
    """What a test gets: what has happened since the disc was put in."""
    blocks_written: int = 0
    reads: int = 0
    scratches: int = 0
    speed: int = 0
    spindle_stops: int = 0
    formats: int = 0
    certified: bool = False
    cue_sheets: int = 0
    xa_sessions: int = 0
    broken_cue_sheets: int = 0
    stalled: bool = False
    # Such work has begun, and the command was answered before its end.
    at_work: bool = False


@dataclass
class Work:
    """What a drive goes on with after it has answered the command. Minutes of it are seconds here."""
    sense: tuple
    seconds: float
    begin: float = field(default_factory=time.monotonic)

    def share(self):
        return min((time.monotonic() - self.begin) / self.seconds, 1)


class Drive:
    def __init__(self, serial):
        self.serial = serial.encode()
        self.working = threading.Lock()
        self.write_parameters = bytearray(b'\x05\x32\x01\x04\x08' + bytes(47))
        self.speed = 0
        self.insert(None)

    def insert(self, disc):
        self.disc, self.faults, self.seen, self.work = disc, Faults(), Seen(), None
        self.locked, self.tray_open = False, True
        self.move_tray(opened=False)

    def move_tray(self, opened):
        if opened != self.tray_open:
            self.tray_open = opened
            self.event = MEDIA_REMOVAL if opened else NEW_MEDIA
            self.unit_attention, self.work, self.cache_is_full = not opened, None, False
            self.faults.answers_from_memory = 0
            self.started_at = time.monotonic() + STARTING_SECONDS

    def take_event(self):
        # A new disc is told of once it can be read.
        if self.event == NEW_MEDIA and not self.has_started():
            return NO_EVENT
        event, self.event = self.event, NO_EVENT
        return event

    def begin_work(self, sense, seconds):
        self.work, self.seen.at_work = Work(sense, seconds), True

    def share_of_work(self):
        """From 0 to 1; None when there is none."""
        if not self.work:
            return None
        return min(self.work.share(), 0.5) if self.faults.endless_work else self.work.share()

    def end_work(self):
        """The disc is another one for the drive then, which it tells everybody."""
        if self.share_of_work() == 1:
            self.work, self.unit_attention, self.event = None, True, NEW_MEDIA

    def has_started(self):
        return time.monotonic() >= self.started_at

    def ready(self):
        if self.tray_open or not self.disc:
            raise Sense(scsi.TRAY_OPEN if self.tray_open else scsi.NO_MEDIUM)
        if not self.has_started():
            raise Sense(scsi.BECOMING_READY)
        if self.work:
            raise Sense(self.work.sense)
        return self.disc

    def write_type(self):
        return self.write_parameters[2] & 15

    def only_tests(self):
        """Other media have no test write, and are really recorded."""
        return self.write_parameters[2] & 16 and (self.disc.is_cd or self.disc.is_dvd_minus)

    def leaves_open(self):
        return self.write_parameters[3] >> 6 == 3

    def execute(self, cdb, data):
        with self.working:
            self.end_work()
            if self.unit_attention and self.has_started() and cdb[0] not in PAST_UNIT_ATTENTION:
                self.unit_attention = False
                raise Sense(scsi.MEDIUM_CHANGED)
            if cdb[0] not in COMMANDS:
                raise Sense(scsi.INVALID_COMMAND)
            return COMMANDS[cdb[0]](self, cdb, data) or b''

    def obey(self, order):
        """An order of ModelDrive in model_drive.h, as words. The answer is a number."""
        with self.working:
            match order:
                case ['insert', kind, *blocks]:
                    self.insert(Disc(kind))
                    self.disc.size = int(blocks[0]) if blocks else self.disc.size
                case ['press', *protection]:
                    self.disc.press()
                    self.disc.copy_protected = bool(protection)
                    self.insert(self.disc)
                case ['keep']:
                    self.kept = self.disc
                case ['insert-kept']:
                    self.insert(self.kept)
                case ['become-kept']:
                    self.disc = self.kept
                case ['change-by-force']:
                    self.move_tray(opened=True)
                    self.disc, self.locked = self.kept, False
                    self.move_tray(opened=False)
                case ['button']:
                    self.move_tray(opened=self.tray_open or not self.locked)
                    return self.tray_open
                case ['force-out']:
                    self.move_tray(opened=True)
                case ['set', fault, value] if hasattr(self.faults, fault):
                    setattr(self.faults, fault, int(value))
                    self.seen.at_work = False
                case ['clear']:
                    self.faults = Faults()
                case ['get', name]:
                    return getattr(next(each for each in (self.seen, self, self.disc)
                                        if hasattr(each, name)), name)
                case _:
                    raise ValueError(f'no such order: {order}')
        return 0
