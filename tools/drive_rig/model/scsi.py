"""What SCSI commands are made of (SPC-3, MMC-5): numbers, CD addresses and sense codes."""
import struct


class Sense(Exception):
    """Ends a command with CHECK CONDITION; its argument is one of the codes below."""


# Sense key, additional sense code, qualifier.
BECOMING_READY = 2, 0x04, 0x01
OPERATION_IN_PROGRESS = 2, 0x04, 0x07
LONG_WRITE_IN_PROGRESS = 2, 0x04, 0x08
NO_MEDIUM = 2, 0x3a, 0x01
TRAY_OPEN = 2, 0x3a, 0x02
WRITE_ERROR = 3, 0x0c, 0x00
UNRECOVERED_READ_ERROR = 3, 0x11, 0x00
UNCORRECTABLE_ERROR = 3, 0x11, 0x05
SCRAMBLED_SECTOR = 5, 0x6f, 0x03
SESSION_FIXATION_ERROR = 3, 0x72, 0x00
INVALID_COMMAND = 5, 0x20, 0x00
OUT_OF_RANGE = 5, 0x21, 0x00
INVALID_ADDRESS_FOR_WRITE = 5, 0x21, 0x02
INVALID_FIELD = 5, 0x24, 0x00
INVALID_PARAMETER = 5, 0x26, 0x00
INCOMPATIBLE_MEDIUM = 5, 0x30, 0x00
NOT_FORMATTED = 5, 0x30, 0x10
REMOVAL_PREVENTED = 5, 0x53, 0x02
ILLEGAL_MODE_FOR_TRACK = 5, 0x64, 0x00
MEDIUM_CHANGED = 6, 0x28, 0x00

DATA_BLOCK = 2048
AUDIO_BLOCK = 2352
# Mode 2 as it is sent: all behind the header.
XA_BLOCK = 2336
PREGAP = 150


def number(data, signed=False):
    return int.from_bytes(data, 'big', signed=signed)


def pack(layout, *values):
    return struct.pack('>' + layout, *values)


def to_msf(block):
    """Minute, second and frame; those of the lead-in count down from 100:00:00."""
    frames = block + PREGAP if block >= -PREGAP else block + PREGAP + 100 * 60 * 75
    return bytes([min(frames // (60 * 75), 255), frames // 75 % 60, frames % 75])


def from_msf(msf):
    return (msf[0] * 60 + msf[1]) * 75 + msf[2] - PREGAP


def bcd(value):
    return value // 10 << 4 | value % 10
