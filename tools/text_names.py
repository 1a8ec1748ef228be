#!/usr/bin/python3
"""Writes a header for each file of resources/texts/: the numbers of its texts by their names.

text_names.py FOLDER HEADERS

A header is written only when its names change, so that a new text rebuilds those who include it and
another wording nobody.
"""
import sys
from pathlib import Path

import resource_formats as formats


def read_names(folder):
    """{file: {name: number}} of all texts that have a name, and the faults found on the way."""
    names, places, faults = {}, {}, []
    for path in sorted(folder.glob("*.txt")):
        names[path.stem] = {}
        try:
            for number, name, line, _ in formats.texts(path):
                if not name:
                    continue
                place = f"{path}:{line}"
                if name in places:
                    faults.append(f"{place}: the name {name} is taken by {places[name]}")
                places[name] = place
                names[path.stem][name] = number
        except formats.SourceError as error:
            faults.append(f"{path}:{error.line}: {error}")
    return names, faults


def header(file, names):
    lines = [f"inline constexpr int {name} = {number};\n" for name, number in sorted(names.items())]
    return f"#pragma once\n\n// Made from resources/texts/{file}.txt.\nnamespace Texts {{\n{''.join(lines)}}} // namespace Texts\n"


def main():
    names, faults = read_names(Path(sys.argv[1]))
    if faults:
        sys.exit("\n".join(faults))
    target = Path(sys.argv[2])
    target.mkdir(parents=True, exist_ok=True)
    for old in target.glob("*.h"):
        if old.stem not in names:
            old.unlink()
    for file, found in names.items():
        path, text = target / f"{file}.h", header(file, found)
        if not path.exists() or path.read_text() != text:
            path.write_text(text)


if __name__ == "__main__":
    main()
