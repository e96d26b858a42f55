"""The MMC commands that move the tray, read blocks and change a disc."""
import time

from . import scsi
from .describing import command, speeds_of
from .disc import BD_RE, CD_RW, DVD_PLUS_RW, DVD_RAM, DVD_RW, CueSheet
from .scsi import AUDIO_BLOCK, DATA_BLOCK, PREGAP, XA_BLOCK, Sense, bcd, number, pack

SESSION_AT_ONCE = 2
XA_SESSION = 0x20
FORM_2 = 0x20
SUB_HEADER = 8
# Longer than anybody would wait for a lock.
SLOW_READ_SECONDS = 7
SCRATCH_SECONDS = 1
# These take a real drive up to a minute, minutes, and up to an hour.
FLUSHING_SECONDS = 0.2
CLOSING_SECONDS = 0.8
ERASING_SECONDS = 2


@command(0x1e)
def prevent_allow_medium_removal(drive, cdb, data):
    drive.locked = bool(cdb[4] & 1)


@command(0x1b)
def start_stop_unit(drive, cdb, data):
    start, moves_tray = cdb[4] & 1, cdb[4] & 2
    if not moves_tray:
        drive.seen.spindle_stops += not start
    elif (drive.locked and not start) or drive.faults.tray_stuck or (
            drive.faults.closed_by_hand and start):
        raise Sense(scsi.REMOVAL_PREVENTED)
    else:
        drive.move_tray(opened=not start)


@command(0x55)
def mode_select(drive, cdb, data):
    page = data[8:]
    if page[0] & 0x3f != 0x05:
        return
    if page[2] & 15 > SESSION_AT_ONCE:
        raise Sense(scsi.INVALID_PARAMETER)
    drive.write_parameters[2:] = page[2:52].ljust(50, b'\0')


def choose_speed(drive, wanted):
    """Drives take the next step below what is asked for."""
    speeds = speeds_of(drive.disc)
    drive.speed = next((speed for speed in speeds if speed <= wanted), speeds[-1])


@command(0xbb)
def set_cd_speed(drive, cdb, data):
    choose_speed(drive, number(cdb[4:6]))


@command(0xb6)
def set_streaming(drive, cdb, data):
    choose_speed(drive, number(data[20:24]))


@command(0x53, 0x54)
def reserve_track_or_calibrate(drive, cdb, data):
    drive.ready()


@command(0x04)
def format_unit(drive, cdb, data):
    disc = drive.ready()
    if disc.profile in (BD_RE, DVD_RAM):
        disc.size = number(data[4:8])
    disc.formatted = True
    disc.formats_in_background = disc.profile == DVD_PLUS_RW
    drive.seen.formats += 1
    drive.begin_work(scsi.OPERATION_IN_PROGRESS, ERASING_SECONDS)
    drive.seen.certified = data[8] & 3 == 2


@command(0xa1)
def blank(drive, cdb, data):
    disc = drive.ready()
    if disc.profile not in (CD_RW, DVD_RW):
        raise Sense(scsi.INCOMPATIBLE_MEDIUM)
    if not drive.faults.ignores_blank:
        disc.blank(fully=not cdb[1] & 7)
    drive.begin_work(scsi.OPERATION_IN_PROGRESS, ERASING_SECONDS)


@command(0x5d)
def send_cue_sheet(drive, cdb, data):
    disc = drive.ready()
    sheet = CueSheet.parse(data, disc.sessions + 1)
    begin = sheet.tracks[0].start - sheet.tracks[0].pregap
    if begin != disc.next_writable - PREGAP or (
            sheet.tracks[-1].end > disc.size and drive.faults.refuses_overburning):
        raise Sense(scsi.INVALID_PARAMETER)
    disc.cue_sheet, disc.next_writable = sheet, begin
    drive.seen.xa_sessions += drive.write_parameters[8] == XA_SESSION and not drive.only_tests()
    drive.seen.cue_sheets += 1


@command(0x2a, 0xaa)
def write(drive, cdb, data):
    disc, faults = drive.ready(), drive.faults
    first, count = number(cdb[2:6], signed=True), number(cdb[6:10] if cdb[0] == 0xaa else cdb[7:9])
    blocks = range(first, first + count)
    if faults.stall_at in blocks:
        drive.seen.stalled = True
        raise Sense(scsi.LONG_WRITE_IN_PROGRESS)
    if faults.write_error_at in blocks:
        raise Sense(scsi.WRITE_ERROR)
    if disc.closed:
        raise Sense(scsi.INCOMPATIBLE_MEDIUM)
    if not disc.takes_blocks():
        raise Sense(scsi.NOT_FORMATTED)
    if blocks.stop > (disc.cue_sheet.tracks[-1].end if disc.cue_sheet else disc.size):
        raise Sense(scsi.OUT_OF_RANGE)
    if first < -PREGAP and disc.cue_sheet:
        disc.cue_sheet.sub_channels += data
        return
    if disc.cue_sheet and len(data) != sum(map(disc.cue_sheet.sent_bytes, blocks)):
        raise Sense(scsi.ILLEGAL_MODE_FOR_TRACK)
    if not disc.overwritable:
        if first != disc.next_writable:
            raise Sense(scsi.INVALID_ADDRESS_FOR_WRITE)
        if disc.open_track is None:
            disc.open_track = max(first, 0)
        disc.next_writable += count
    drive.seen.speed = drive.speed
    drive.cache_is_full = True
    if not drive.only_tests():
        size = len(data) // count
        disc.blocks.update((block, data[i * size:(i + 1) * size]) for i, block in enumerate(blocks))
        drive.seen.blocks_written += count


def close_session(drive, final):
    drive.disc.close_session(final)
    if drive.only_tests():
        drive.disc.blank(fully=True)


@command(0x35)
def synchronize_cache(drive, cdb, data):
    disc = drive.ready()
    if drive.cache_is_full:
        drive.cache_is_full = False
        drive.begin_work(scsi.LONG_WRITE_IN_PROGRESS, FLUSHING_SECONDS)
    if disc.cue_sheet:
        drive.seen.broken_cue_sheets += not disc.end_cue_sheet()
        close_session(drive, final=not drive.leaves_open())
    elif disc.is_cd:
        disc.close_track(control=drive.write_parameters[3] & 15)
    elif disc.is_dvd_minus and drive.write_type() == SESSION_AT_ONCE and disc.open_track == 0:
        disc.close_track()
        close_session(drive, final=True)


@command(0x5b)
def close_track_session(drive, cdb, data):
    disc, function = drive.ready(), cdb[2] & 7
    if drive.faults.close_error:
        raise Sense(scsi.SESSION_FIXATION_ERROR)
    drive.begin_work(scsi.LONG_WRITE_IN_PROGRESS, CLOSING_SECONDS)
    if disc.overwritable:
        disc.formats_in_background = False
        return
    if function == 1:
        disc.close_track()
    elif drive.faults.ignores_close:
        return
    elif disc.is_cd or disc.is_dvd_minus:
        close_session(drive, final=not drive.leaves_open())
    else:
        close_session(drive, final=function > 2)


def begin_reading(drive, blocks):
    drive.seen.reads += 1
    if drive.faults.slow_read_at in blocks:
        drive.faults.slow_read_at = None
        time.sleep(SLOW_READ_SECONDS)
    if drive.faults.scratched_at in blocks:
        drive.seen.scratches += 1
        time.sleep(SCRATCH_SECONDS)
        raise Sense(scsi.UNCORRECTABLE_ERROR)
    if drive.faults.read_error_at in blocks:
        raise Sense(scsi.UNCORRECTABLE_ERROR)
    if drive.faults.scrambled_at in blocks:
        raise Sense(scsi.SCRAMBLED_SECTOR)


@command(0x28)
def read(drive, cdb, data):
    disc, first = drive.ready(), number(cdb[2:6])
    blocks = range(first, first + number(cdb[7:9]))
    begin_reading(drive, blocks)
    if disc.overwritable:
        if not disc.formatted:
            raise Sense(scsi.NOT_FORMATTED)
        return b''.join(disc.blocks.get(block, bytes(DATA_BLOCK)) for block in blocks)
    # Those of a track that is still open cannot be read.
    if blocks.stop > disc.end() or any(block not in disc.blocks for block in blocks):
        raise Sense(scsi.OUT_OF_RANGE if blocks.stop > disc.end() else scsi.UNRECOVERED_READ_ERROR)
    if drive.faults.answers_from_memory:
        return bytes(DATA_BLOCK * len(blocks))
    arriving = blocks[:-1] if drive.faults.lost_at in blocks else blocks
    return b''.join(data_of(disc.blocks[block]) for block in arriving)


def data_of(sent):
    if len(sent) == XA_BLOCK and not sent[2] & FORM_2:
        return sent[SUB_HEADER:SUB_HEADER + DATA_BLOCK]
    if len(sent) != DATA_BLOCK:
        raise Sense(scsi.ILLEGAL_MODE_FOR_TRACK)
    return sent


def raw_block(disc, block):
    """Mode 2 gets a header, and other last bytes than were sent, as by an EDC or parity of its own."""
    sent = disc.blocks.get(block, b'')
    if len(sent) != XA_BLOCK:
        return sent.ljust(AUDIO_BLOCK, b'\0')
    header = b'\0' + b'\xff' * 10 + b'\0' + bytes(map(bcd, scsi.to_msf(block))) + b'\2'
    return header + sent[:-4] + b'made'


def q_channel(drive, block):
    """Where the block lies. Now and then the catalog number stands in the place of that."""
    disc = drive.disc
    if block % 100 == 99:
        return pack('B15x', 2)
    n, track = [(n, each) for n, each in enumerate(disc.tracks, 1)
                if each.start - each.pregap <= block][-1]
    index = sum(begin <= block for begin in [track.start, *track.indexes])
    if block == drive.faults.misread_index_at:
        index = 45
    return pack('BBB4x3s6x', track.control << 4 | 1, bcd(n), bcd(index),
                bytes(map(bcd, scsi.to_msf(block))))


@command(0xbe)
def read_cd(drive, cdb, data):
    disc, first = drive.ready(), number(cdb[2:6], signed=True)
    blocks = range(first, first + number(cdb[6:9]))
    if blocks.stop > disc.end():
        raise Sense(scsi.OUT_OF_RANGE)
    begin_reading(drive, blocks)
    if not all(map(disc.is_readable, blocks)):
        raise Sense(scsi.UNRECOVERED_READ_ERROR)
    around = b''.join(raw_block(disc, block) for block in range(first - 2, blocks.stop + 2))
    sound = around[2 * AUDIO_BLOCK + 4 * drive.faults.read_offset:]
    with_sound, with_q = cdb[9] & 0x10, cdb[10] & 7 == 2
    return b''.join((sound[i * AUDIO_BLOCK:(i + 1) * AUDIO_BLOCK] if with_sound else b'') +
                    (q_channel(drive, block) if with_q else b'') for i, block in enumerate(blocks))
