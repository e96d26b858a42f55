"""The state of one drive, and what a test can do to it and learn from it."""
import threading
from dataclasses import dataclass

from . import scsi, working  # Its commands register themselves.
from .describing import COMMANDS
from .disc import Disc
from .scsi import Sense

NO_EVENT, NEW_MEDIA, MEDIA_REMOVAL = 0, 2, 3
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
    # No command is answered until the test takes the fault away.
    silent: int = 0
    close_error: int = 0
    tray_stuck: int = 0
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


class Drive:
    def __init__(self, serial):
        self.serial = serial.encode()
        self.working = threading.Lock()
        self.write_parameters = bytearray(b'\x05\x32\x01\x04\x08' + bytes(47))
        self.speed = 0
        self.insert(None)

    def insert(self, disc):
        self.disc, self.faults, self.seen = disc, Faults(), Seen()
        self.locked, self.tray_open = False, True
        self.move_tray(opened=False)

    def move_tray(self, opened):
        if opened != self.tray_open:
            self.tray_open = opened
            self.event = MEDIA_REMOVAL if opened else NEW_MEDIA
            self.unit_attention = not opened

    def take_event(self):
        event, self.event = self.event, NO_EVENT
        return event

    def ready(self):
        if self.tray_open or not self.disc:
            raise Sense(scsi.TRAY_OPEN if self.tray_open else scsi.NO_MEDIUM)
        if self.is_busy():
            raise Sense(scsi.OPERATION_IN_PROGRESS)
        return self.disc

    def is_busy(self):
        return self.seen.at_work and self.faults.endless_work

    def write_type(self):
        return self.write_parameters[2] & 15

    def only_tests(self):
        """Other media have no test write, and are really recorded."""
        return self.write_parameters[2] & 16 and (self.disc.is_cd or self.disc.is_dvd_minus)

    def leaves_open(self):
        return self.write_parameters[3] >> 6 == 3

    def execute(self, cdb, data):
        with self.working:
            if self.unit_attention and cdb[0] not in PAST_UNIT_ATTENTION:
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
