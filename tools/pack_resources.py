#!/usr/bin/python3
"""Packs the folder resources/ into the archive that the editor loads.

pack_resources.py FOLDER ARCHIVE

The archive: 8 bytes that name it, the number of entries, then the entries sorted by type and
number, each as type, number, offset from the archive's start and size, 32 bits each; the contents
follow, aligned to 4 bytes.
"""
import itertools
import struct
import sys
from pathlib import Path

import resource_formats as formats

MAGIC = b"VLMRES01"

# folder: (file ending, type in the archive, reader). Types above 255 go by a name in the code.
KINDS = {
    "cursors": (".png", 1, formats.read_cursor),
    "pictures": (".png", 2, formats.read_picture),
    "icons": (".png", 3, formats.read_cursor),
    "menus": (".menu", 4, formats.read_menus),
    "dialogs": (".dlg", 5, formats.read_dialogs),
    "texts": (".txt", 6, formats.read_texts),
    "accelerators": (".keys", 9, formats.read_accelerators),
    "trees": (".tree", 256, formats.read_tree),
    "shortcuts": (".keys", 256, formats.read_shortcuts),
    "sounds": (".wav", 257, formats.read_sound),
}


def read_folder(folder):
    """All resources as {(type, number): (place, bytes)}, and the faults found on the way."""
    found, faults, taken = {}, [], []
    for path in sorted(p for p in folder.rglob("*") if p.is_file() and p.name != "README.md"):
        ending, kind, read = KINDS.get(path.relative_to(folder).parts[0], (None, None, None))
        if path.suffix != ending:
            faults.append(f"{path}:1: no resource of a known kind")
            continue
        try:
            for number, line, data in read(path):
                place = f"{path}:{line}"
                if (kind, number) in found:
                    taken.append((place, kind, number, found[kind, number][0]))
                found[kind, number] = (place, data)
        except formats.SourceError as error:
            faults.append(f"{path}:{error.line}: {error}")
        except (ValueError, OSError, struct.error) as error:
            faults.append(f"{path}:1: {error}")
    for place, kind, number, other in taken:
        free = next(n for n in itertools.count(number) if (kind, n) not in found)
        faults.append(f"{place}: number {number} is taken by {other}; {free} is free")
    return found, faults


def archive(found):
    directory, contents = [], []
    place = len(MAGIC) + 4 + 16 * len(found)
    for (kind, number), (_, data) in sorted(found.items()):
        directory.append(struct.pack("<IIII", kind, number, place, len(data)))
        contents.append(data + b"\0" * (-len(data) % 4))
        place += len(contents[-1])
    return b"".join([MAGIC, struct.pack("<I", len(found)), *directory, *contents])


def main():
    found, faults = read_folder(Path(sys.argv[1]))
    if faults:
        sys.exit("\n".join(faults))
    target = Path(sys.argv[2])
    target.parent.mkdir(parents=True, exist_ok=True)
    target.unlink(missing_ok=True)  # an editor that runs has the old file mapped
    target.write_bytes(archive(found))


if __name__ == "__main__":
    main()
