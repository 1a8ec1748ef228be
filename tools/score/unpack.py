#!/usr/bin/env python3
"""unpack.py FILE: writes the plain values of a score file to the standard output.

A reader of its own: whatever it cannot read is no score file, however well the editor reads it."""
import struct
import sys
import zlib


def scrambler(seed):
    state = seed
    while True:
        state ^= state << 13 & 0xFFFFFFFF
        state ^= state >> 17
        state ^= state << 5 & 0xFFFFFFFF
        yield state >> 24


def unpack(file):
    assert file[:10] == b"\x0fVELLOMAR\0", "no score file"
    major, minor, checksum, flags, _ = struct.unpack(">HHIII", file[10:26])
    assert (major, flags) == (27, 0x3A), f"version {major}.{minor}, flags {flags:#x}"
    assert checksum == sum(file[18:]) & 0xFFFFFFFF, "wrong checksum"
    preamble = file[26:42]
    assert preamble[:6] == preamble[10:] == bytes(6), "wrong preamble"
    seed = struct.unpack(">I", preamble[6:10])[0]
    return zlib.decompress(bytes(a ^ b for a, b in zip(file[42:], scrambler(seed))))


with open(sys.argv[1], "rb") as source:
    sys.stdout.buffer.write(unpack(source.read()))
