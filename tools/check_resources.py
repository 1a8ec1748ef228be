#!/usr/bin/python3
"""Lists every resource number that the code asks for and resources/ lacks.

The code writes a number with its kind, 8085_text or 1360_dialog (core/resource_number.h); these
are found here wherever they stand. A bare number in ResId(...) has to exist under some kind.
"""
import re
import sys
from pathlib import Path

import pack_resources

ROOT = Path(__file__).resolve().parent.parent
KIND_OF_SUFFIX = {
    "cursor": 1, "picture": 2, "icon": 3, "menu": 4, "dialog": 5, "text": 6, "accelerators": 9, "tree": 256, "sound": 257,
}
LITERAL = re.compile(r"\b(\d+)_(" + "|".join(KIND_OF_SUFFIX) + r")\b")
BARE = re.compile(r"\b(?:ResId|LoadResString)\s*[({]\s*(\d+)\s*[,)}]")


def asked(path):
    """(line, number, kind or None) of everything that a source file asks for."""
    for line, text in enumerate(path.read_text(encoding="utf-8").splitlines(), 1):
        code = text.split("//")[0]
        for number, suffix in LITERAL.findall(code):
            yield line, int(number), suffix
        for number in BARE.findall(code):
            if int(number):
                yield line, int(number), None


found, faults = pack_resources.read_folder(ROOT / "resources")
numbers = {number for _, number in found}
for source in sorted(p for p in (ROOT / "src").rglob("*") if p.suffix in (".h", ".cpp", ".inc")):
    for line, number, suffix in asked(source):
        present = (KIND_OF_SUFFIX[suffix], number) in found if suffix else number in numbers
        if not present:
            faults.append(f"{source.relative_to(ROOT)}:{line}: no {suffix or 'resource'} {number} in resources/")
print("\n".join(faults) or f"{len(found)} resources; nothing is missing")
sys.exit(1 if faults else 0)
