#!/usr/bin/env -S /usr/bin/python3 -B
"""Draws the papers that come with the editor into data/Textures.

Run it after a change here and commit the pictures with it. They continue at their edges.
"""
import math
import random
from pathlib import Path

from PIL import Image, ImageFilter

FOLDER = Path(__file__).resolve().parent.parent / "data" / "Textures"
SIZE = 128


def grain(seed, blur):
    """Soft spots from -1 to 1 that continue at the edges."""
    dice = random.Random(seed)
    tile = Image.frombytes("L", (SIZE, SIZE), bytes(dice.randrange(256) for _ in range(SIZE * SIZE)))
    wide = Image.new("L", (3 * SIZE, 3 * SIZE))
    for x in range(3):
        for y in range(3):
            wide.paste(tile, (x * SIZE, y * SIZE))
    soft = wide.filter(ImageFilter.GaussianBlur(blur)).crop((SIZE, SIZE, 2 * SIZE, 2 * SIZE))
    values = list(soft.getdata())
    mean, most = sum(values) / len(values), max(abs(value - 127) for value in values) or 1
    return [(value - mean) / most for value in values]


def save(name, colour, shade):
    spots = grain(1, 1.2)
    pixels = []
    for i, spot in enumerate(spots):
        change = shade(i % SIZE, i // SIZE, spot)
        pixels.append(tuple(max(0, min(255, round(part + change))) for part in colour))
    picture = Image.new("RGB", (SIZE, SIZE))
    picture.putdata(pixels)
    picture.save(FOLDER / f"{name}.bmp")


def laid_paper(x, y, spot):
    """The fine wires of the mould, and the few strong ones across."""
    chain = -3 if x % 64 == 0 else 0
    return 2 * math.cos(2 * math.pi * y / 4) + 3 * spot + chain


def linen(x, y, spot):
    """Threads that go over and under each other."""
    over = (x // 2 + y // 2) % 2
    thread = math.cos(math.pi * (x % 2)) if over else math.cos(math.pi * (y % 2))
    return 5 * thread + (4 if over else -4) + 6 * spot


if __name__ == "__main__":
    FOLDER.mkdir(exist_ok=True)
    save("Laid Paper", (0xFB, 0xF8, 0xEF), laid_paper)
    save("Linen", (0x9F, 0xAA, 0xB8), linen)
