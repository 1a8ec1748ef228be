#!/usr/bin/env -S /usr/bin/python3 -B
"""Makes the short chord that is heard when the editor starts: data/Resources/Startup Sound.wav.

Run it after a change here and commit the sound with it.
"""
import math
import struct
import wave
from pathlib import Path

RATE = 22050
LENGTH = 1.9  # seconds
LOUDNESS = 0.22
# Key (60: middle C) and when it is struck, in seconds: a broken chord of D major.
NOTES = [(50, 0.0), (57, 0.09), (62, 0.18), (66, 0.27), (69, 0.36), (74, 0.46)]
# Of a plucked string: multiple of the pitch, strength, how fast it dies away.
PARTIALS = [(1, 1.0, 2.2), (2, 0.42, 3.2), (3, 0.2, 4.6), (4, 0.1, 6.5), (5, 0.05, 9.0)]


def sample(time):
    value = 0.0
    for key, start in NOTES:
        age = time - start
        if age < 0:
            continue
        pitch = 440 * 2 ** ((key - 69) / 12)
        attack = min(age / 0.004, 1)
        value += attack * sum(strength * math.exp(-decay * age) * math.sin(2 * math.pi * multiple * pitch * age)
                              for multiple, strength, decay in PARTIALS)
    return value * min((LENGTH - time) / 0.3, 1)


samples = [sample(i / RATE) for i in range(int(LENGTH * RATE))]
loudest = max(map(abs, samples))
path = Path(__file__).resolve().parent.parent / "data/Resources/Startup Sound.wav"
with wave.open(str(path), "wb") as out:
    out.setnchannels(1)
    out.setsampwidth(2)
    out.setframerate(RATE)
    out.writeframes(b"".join(struct.pack("<h", round(32767 * LOUDNESS * s / loudest)) for s in samples))
