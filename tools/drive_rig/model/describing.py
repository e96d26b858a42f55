"""The MMC commands that only tell about a drive and its disc."""
from . import scsi
from .disc import (BD_R, BD_RE, CD_RW, DATA_CONTROL, DVD_PLUS_RW, DVD_RAM, DVD_RW_OVERWRITTEN,
                   KINDS, LEAD_IN, LEAD_OUT_TRACK)
from .scsi import DATA_BLOCK, Sense, number, pack, to_msf

COMMANDS = {}
CD_SPEEDS = [8467, 5645, 4234, 2823, 1412]
# The formats of a BD-RE with one layer: blocks, type. The first is the default.
BD_RE_FORMATS = [(11_826_176, 0x00), (11_826_176, 0x30), (11_564_032, 0x30), (12_088_320, 0x30),
                 (12_219_392, 0x31)]

# Without and with spare blocks.
DVD_RAM_FORMATS = [(2_295_072, 0x00), (2_236_704, 0x00)]


def command(*codes):
    """The function gets the drive, the CDB and the data sent; it returns the data to send back."""
    def register(function):
        COMMANDS.update(dict.fromkeys(codes, function))
        return function
    return register


def speeds_of(disc):
    """In kB/s, from the fastest on."""
    if not disc or disc.is_cd:
        return CD_SPEEDS
    if disc.profile in (BD_R, BD_RE):
        return [8992]
    return [5540, 2770] if disc.erasable else [22160, 11080, 5540]


@command(0x00)
def test_unit_ready(drive, cdb, data):
    drive.ready()


@command(0x03)
def request_sense(drive, cdb, data):
    if not drive.work:
        return pack('B6xB10x', 0x70, 10)
    key, code, qualifier = drive.work.sense
    progress = (0, 0) if drive.faults.hides_progress else (
        0x80, int(drive.share_of_work() * 0xffff + 0.5))
    return pack('BxB4xB4xBBxBH', 0x70, key, 10, code, qualifier, *progress)


@command(0x12)
def inquiry(drive, cdb, data):
    if not cdb[1] & 1:
        return b'\x05\x80\x05\x32\x1f\0\0\0' + b'MODEL   ' + b'MMC recorder    ' + b'1.00'
    if cdb[2]:
        raise Sense(scsi.INVALID_FIELD)
    return b'\x05\0\0\x01\0'


@command(0x4a)
def get_event_status_notification(drive, cdb, data):
    media_class = 0x10
    if not cdb[4] & media_class:
        return pack('HBB', 2, 0x80, media_class)
    status = 1 if drive.tray_open else 2 if drive.disc else 0
    return pack('HBBBBH', 6, 4, media_class, drive.take_event(), status, 0)


@command(0x46)
def get_configuration(drive, cdb, data):
    disc = drive.disc if drive.has_started() and not drive.tray_open else None
    profile = disc.profile if disc else 0
    cd, dvd_minus, overwritable = (disc.is_cd, disc.is_dvd_minus, disc.overwritable) if disc else (
        False, False, False)
    profiles = sorted([each for each, _ in KINDS.values()] + [0x08, 0x10, 0x40], reverse=True)
    features = [  # Number, whether it is current, data.
        (0x000, True, b''.join(pack('HBx', each, each == profile) for each in profiles)),
        (0x001, True, pack('II', 7, 0)),  # Core
        (0x003, 0b101, b'\x29\0\0\0' if drive.faults.closed_by_hand else
         b'\x39\0\0\0'),  # Removable medium
        (0x01e, cd, b'\x03\0\0\0'),  # CD read
        (0x020, overwritable, pack('IIHH', 0, DATA_BLOCK, 16, 0)),  # Random writable
        (0x021, (cd or dvd_minus) and disc.incremental, b'\x01\0\x01\x01\x10\0\0\0'),
        (0x023, overwritable, b'\x0f' + bytes(7)),  # Formattable
        (0x02d, cd, b'\x46\0\x01\x01'),  # CD track-at-once
        (0x02e, cd, b'\x6f\0\x10\0'),  # CD mastering
        (0x02f, dvd_minus, b'\x4e\0\0\0'),  # DVD-R/-RW write
        (0x107, True, b'\x1f\0\0\0'),  # Real-time streaming
        (0x108, True, drive.serial),
    ]
    first, only_one = number(cdb[2:4]), cdb[1] & 3 == 2
    body = b''.join(pack('HBB', code, current, len(rest)) + rest for code, current, rest in features
                    if code == first or (code > first and not only_one))
    return pack('IHH', len(body) + 4, 0, profile) + body


def mode_pages(drive, code):
    speeds = speeds_of(drive.disc)
    capabilities = b'\x3f\x37\xf1\x77\x29\x23' + pack(
        '12H', 8467, 256, 2048, 8467, 0, speeds[0], speeds[0], 1, 0, 0, speeds[0], len(speeds))
    capabilities += b''.join(pack('HH', 0, speed) for speed in speeds)
    pages = {0x01: b'\x01\x0a' + bytes(10), 0x05: bytes(drive.write_parameters),
             0x2a: bytes([0x2a, len(capabilities)]) + capabilities}
    pages[0x3f] = b''.join(pages.values())
    if code not in pages:
        raise Sense(scsi.INVALID_FIELD)
    return pages[code]


@command(0x1a)
def mode_sense_6(drive, cdb, data):
    pages = mode_pages(drive, cdb[2] & 0x3f)
    return pack('B3x', len(pages) + 3) + pages


@command(0x5a)
def mode_sense_10(drive, cdb, data):
    pages = mode_pages(drive, cdb[2] & 0x3f)
    return pack('H6x', len(pages) + 6) + pages


@command(0xac)
def get_performance(drive, cdb, data):
    disc = drive.ready()
    last, of_writing = disc.size - 1, cdb[10] == 3
    body = b''.join(pack('4I', 0, last, speed, speed) if of_writing else
                    pack('4I', 0, speed, last, speed) for speed in speeds_of(disc))
    return pack('I4x', len(body) + 4) + body


@command(0x5c)
def read_buffer_capacity(drive, cdb, data):
    return pack('HHII', 10, 0, 1 << 21, 1 << 20)


@command(0xad)
def read_disc_structure(drive, cdb, data):
    copyright_information = 1
    if cdb[7] == copyright_information and drive.ready().copy_protected:
        return pack('HxxB3x', 6, 1)
    raise Sense(scsi.INVALID_FIELD)


@command(0x25)
def read_capacity(drive, cdb, data):
    disc = drive.ready()
    blocks = disc.size if disc.formatted else disc.end()
    return pack('II', max(blocks - 1, 0), DATA_BLOCK)


@command(0x23)
def read_format_capacities(drive, cdb, data):
    disc = drive.ready()
    formats = {BD_RE: BD_RE_FORMATS, DVD_PLUS_RW: [(disc.size, 0x26)],
               DVD_RAM: DVD_RAM_FORMATS,
               DVD_RW_OVERWRITTEN: [(disc.size, 0x00), (disc.size, 0x15)]}.get(disc.profile, [])
    body = pack('IBxH', disc.size, 2 if disc.formatted else 1, DATA_BLOCK)
    body += b''.join(pack('IBxH', blocks, kind << 2, DATA_BLOCK) for blocks, kind in formats)
    return pack('I', len(body)) + body


@command(0x51)
def read_disc_information(drive, cdb, data):
    disc = drive.ready()
    complete = disc.closed or disc.formatted
    pending = disc.open_track is not None or disc.has_open_session()
    # Bits 0 and 1 tell of the disc, 2 and 3 of its last session, 4 whether it can be erased.
    state = 0b1110 if complete else 0b0101 if pending else 0b0001 if disc.tracks else 0
    if disc.erasable:
        state |= 0b10000
    sessions = max(disc.sessions + (not complete), 1)
    last_track = max(len(disc.tracks) + (not complete), 1)
    begun = disc.formatted and disc.profile == DVD_PLUS_RW
    background_format = 2 if disc.formats_in_background else 1 if begun else 0
    limits = (b'\0' + to_msf(LEAD_IN) + b'\0' + to_msf(disc.size) if disc.is_cd else
              pack('II', 0, disc.size))
    return pack('H6B8x', 32, state, 1, sessions, last_track, last_track,
                0x20 | background_format) + limits + bytes(10)


@command(0x52)
def read_track_information(drive, cdb, data):
    def information(track, session, start, size, control=DATA_CONTROL, blank=False,
                    next_writable=None, free=0):
        return pack('HBBxBBBIiIII20x', 46, track, session, control, 0x41 if blank else 1,
                    next_writable is not None, start, next_writable or 0, free, 16, size)

    disc = drive.ready()
    invisible, wanted = len(disc.tracks) + 1, number(cdb[2:6])
    if cdb[1] & 3 == 0:
        wanted = next((n for n, each in enumerate(disc.tracks, 1) if wanted < each.end), invisible)
    if disc.overwritable:
        return information(1, 1, 0, disc.size, next_writable=0,
                           free=0 if disc.formatted else disc.size)
    if 1 <= wanted < invisible:
        track = disc.tracks[wanted - 1]
        size = 0 if drive.faults.hides_track_size else track.end - track.start
        return information(wanted, track.session, track.start, size, track.control)
    if disc.closed or wanted not in (0xff, invisible):
        raise Sense(scsi.INVALID_FIELD)
    start = disc.next_writable if disc.open_track is None else disc.open_track
    return information(invisible, disc.sessions + 1, start, disc.size - start, blank=True,
                       next_writable=disc.next_writable, free=disc.size - disc.next_writable)


def raw_toc(tracks):
    def point(track, code, time):
        return pack('BBxB4x', track.session, 0x10 | track.control, code) + time

    body = b''
    for session in range(1, tracks[-1].session + 1):
        own = [(n, each) for n, each in enumerate(tracks, 1) if each.session == session]
        (first_number, first), (last_number, last) = own[0], own[-1]
        body += point(first, 0xa0, pack('B2x', first_number))
        body += point(last, 0xa1, pack('B2x', last_number))
        body += point(last, 0xa2, to_msf(last.end))
        body += b''.join(point(each, n, to_msf(each.start)) for n, each in own)
    return body


@command(0x43)
def read_toc(drive, cdb, data):
    def answer(first, last, body):
        return pack('HBB', len(body) + 2, first, last) + body

    def row(track, code, block):
        address = b'\0' + to_msf(block) if cdb[1] & 2 else pack('I', block)
        return pack('xBBx', 0x10 | track.control, code) + address

    formatted, multi_session, raw, atip, cd_text = 0, 1, 2, 4, 5
    disc = drive.ready()
    form, tracks = cdb[2] & 15 or cdb[9] >> 6, disc.table_of_contents()
    if form == atip and disc.is_cd:
        kind = pack('BxBx', 0xd0, 0xc0 if disc.profile == CD_RW else 0x80)
        return answer(0, 0, kind + to_msf(LEAD_IN) + b'\0' + to_msf(disc.size) + bytes(13))
    if form == formatted and tracks:
        rows = [row(each, n, each.start) for n, each in enumerate(tracks, 1) if n >= cdb[6]]
        rows.append(row(tracks[-1], LEAD_OUT_TRACK, tracks[-1].end))
        return answer(1, len(tracks), b''.join(rows))
    if form == multi_session and tracks:
        last = tracks[-1].session
        n, track = next((n, each) for n, each in enumerate(tracks, 1) if each.session == last)
        return answer(1, last, row(track, n, track.start))
    if form == raw and tracks and disc.is_cd:
        return answer(1, disc.sessions, raw_toc(tracks))
    if form == cd_text and disc.text_packs:
        return answer(0, 0, disc.text_packs)
    raise Sense(scsi.INVALID_FIELD)


@command(0x42)
def read_sub_channel(drive, cdb, data):
    disc, form, track = drive.ready(), cdb[3], cdb[6]
    if form == 3 and not 1 <= track <= len(disc.tracks):
        raise Sense(scsi.INVALID_FIELD)
    code = disc.upc if form == 2 else disc.tracks[track - 1].isrc if form == 3 else ''
    return pack('HHBxBxB15s', 0x15, 20, form, track, 0x80 if code else 0, code.encode())
