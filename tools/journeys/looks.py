"""Who looks at the user's files on a thread that must not wait: that of the windows or the display.

A disk may sleep or be out of reach, and would hold up every window. look_watch.cpp writes down all
looks while a journey is made; here they are traced to the source files that ask for them.
"""

import collections
import functools
import os
import re
import subprocess
from pathlib import Path

SUITE = Path(__file__).resolve().parents[2]
LOG = "looks.log"
WATCH = "tools/journeys/look_watch.cpp"
# Where the stacks of both threads begin; those of others begin in the standard library.
STARTS = "runOnDisplay", "Coroutine::begin"
MESSAGE_LOOP = "platform/window/message_loop.cpp"
LOWER_LAYERS = "platform/", "outside/"
SHOWN_CALLERS = 12

Look = collections.namedtuple("Look", "call path callers")
Caller = collections.namedtuple("Caller", "function file")


@functools.cache
def source(place):
    """The suite's file, also when the compiler cache has it from another clone; else None."""
    parts = os.path.normpath(place).split("/")[1:]
    ends = ("/".join(parts[start:]) for start in range(len(parts)))
    return next((end for end in ends if (SUITE / end).is_file()), None)


def resolve(addresses):
    """The callers at "module+offset", where the suite has line numbers for them."""
    known, offsets = {}, collections.defaultdict(set)
    for module, offset in (address.rsplit("+", 1) for address in addresses):
        if module.startswith(str(SUITE)):
            offsets[module].add(int(offset))
    for module, values in offsets.items():
        values = sorted(values)
        # A caller's address is that of what it does next.
        given = "\n".join(hex(value - 1) for value in values)
        found = subprocess.run(["addr2line", "-aCfie", module], input=given, capture_output=True,
                               text=True, check=True).stdout
        # An inlined function comes before those that it has become a part of.
        for value, part in zip(values, re.split(r"^0x.*\n", found, flags=re.MULTILINE)[1:]):
            functions, places = part.splitlines()[::2], part.splitlines()[1::2]
            known[f"{module}+{value}"] = Caller(" in ".join(functions),
                                                source(places[0].split(":")[0]))
    return known


def read(log):
    """The looks on the threads of the windows and of the display."""
    if not log.exists():
        return
    lines = [line.split("\t") for line in log.read_text(errors="replace").splitlines()]
    known = resolve({address for _, *callers in lines for address in callers})
    for head, *addresses in lines:
        callers = [known[address] for address in addresses
                   if address in known and known[address].file != WATCH]
        if any(start in caller.function for caller in callers for start in STARTS):
            yield Look(*head.split(" ", 1), callers)


def source_of(look):
    """The nearest file above the lower layers, if one is between them and the message loop."""
    files = [caller.file for caller in look.callers if caller.file]
    files = files[:files.index(MESSAGE_LOOP)] if MESSAGE_LOOP in files else files
    return next((file for file in files if not file.startswith(LOWER_LAYERS)), files[-1])


def table(looks):
    """For each source file how often it looks, and once how it came to that."""
    counts = collections.Counter(map(source_of, looks))
    examples = {source_of(look): look for look in reversed(looks)}
    for file, count in counts.most_common():
        _, path, callers = example = examples[file]
        way = " < ".join(re.sub(r"tovan::|\(anonymous namespace\)::", "", caller.function).split("(")[0]
                         for caller in callers[:SHOWN_CALLERS])
        yield f"{count:5} {file}\n      {example.call} {path}\n      {way}"
