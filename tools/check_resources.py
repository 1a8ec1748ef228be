#!/usr/bin/python3
"""Lists every resource number that the code asks for and resources/ lacks, and the names of texts
that nobody uses.

The code writes a number with its kind, 8085_text or 1360_dialog (core/resources/resource_number.h); these
are found here wherever they stand. A bare number in ResId(...) has to exist under some kind. Who
uses the name of a text includes the header of its file himself.
"""
import re
import sys
from collections import Counter
from pathlib import Path

import pack_resources
import text_names

ROOT = Path(__file__).resolve().parent.parent
KIND_OF_SUFFIX = {
    "cursor": 1, "picture": 2, "icon": 3, "menu": 4, "dialog": 5, "text": 6, "accelerators": 9, "tree": 256, "sound": 257,
}
LITERAL = re.compile(r"\b(\d+)_(" + "|".join(KIND_OF_SUFFIX) + r")\b")
BARE = re.compile(r"\b(?:ResId|LoadResString)\s*[({]\s*(\d+)\s*[,)}]")
NAME = re.compile(r"\bTexts::(\w+)")
HEADER = re.compile(r'^#include "texts/(\w+)\.h"', re.M)


def asked(source):
    """(line, number, kind or None) of everything that a source without comments asks for."""
    for line, text in enumerate(source.splitlines(), 1):
        for number, suffix in LITERAL.findall(text):
            yield line, int(number), suffix
        for number in BARE.findall(text):
            if int(number):
                yield line, int(number), None


def misplaced_headers(source, file_of):
    """What is wrong with the headers that a source file includes for its names of texts."""
    used, included = {file_of[name] for name in NAME.findall(source) if name in file_of}, set(HEADER.findall(source))
    yield from (f"texts/{file}.h is missing" for file in sorted(used - included))
    yield from (f"texts/{file}.h is not used" for file in sorted(included - used))


def unknown_controls():
    """The properties window ends with a crash when its table has a control that no section shows."""
    table, dialogs = "src/toolwindows/properties/property_table.cpp", "resources/dialogs/properties.dlg"
    shown = Counter(re.findall(r"^    \w+ +(\d+) ", (ROOT / dialogs).read_text(encoding="utf-8"), re.M))
    for control in re.findall(r"\{(\d+),\s+UserProperty::", (ROOT / table).read_text(encoding="utf-8")):
        if shown[control] != 1:
            yield f"{table}: {dialogs} has the control {control} {shown[control]} times, not once"


def lacking_controls():
    """A box that its dialog lacks answers "off": a page of the preferences would store that."""
    controls = {}
    for path in (ROOT / "resources").rglob("*.dlg"):
        for text in path.read_text(encoding="utf-8").split("\n"):
            if dialog := re.match(r"dialog (\d+)", text):
                its_controls = controls.setdefault(dialog[1], set())
            elif control := re.match(r"    \w+ +(\d+) ", text):
                its_controls.add(control[1])
    for path in sorted((ROOT / "src").rglob("*.cpp")):
        source = re.sub("//.*", "", path.read_text(encoding="utf-8"))
        dialogs = set(re.findall(r"\b(\d+)_dialog\b", source))
        if dialogs and (names := re.search(r"enum Control\b[^{]*{(.*?)}", source, re.S)):
            present = set().union(*(controls.get(dialog, ()) for dialog in dialogs))
            for name, control in re.findall(r"(\w+) = (\d+)", names[1]):
                if control not in present:
                    yield f"{path.relative_to(ROOT)}: no control {control}, {name}, in dialog {' or '.join(sorted(dialogs))}"


def unnamed_controls():
    """A preference or a property that has a box, but no row in the table of its page, would neither show nor change."""
    for name, folder in ("preferences", "app/preferences"), ("properties", "toolwindows/properties"):
        sources = [path.read_text(encoding="utf-8") for path in (ROOT / "src" / folder).iterdir()]
        code, path = "", f"resources/dialogs/{name}.dlg"
        for line, text in enumerate((ROOT / path).read_text(encoding="utf-8").split("\n"), 1):
            if dialog := re.match(r"dialog (\d+)", text):
                pages = [source for source in sources if f"{dialog[1]}_dialog" in source]
                code = "".join(pages or sources)
            elif (control := re.match(r"    \w+ +(\d\d+) ", text)) and not re.search(rf"\b{control[1]}\b", code):
                yield f"{path}:{line}: no table in src/{folder} has the control {control[1]}"


def unnamed_kinds(numbers):
    """The properties window calls an item by the text 18000 and its kind's number; chords say more of themselves."""
    items = ROOT / "src/score/items"
    codes = re.findall(r"^    (\w+),$", (items / "type_codes.h").read_text(encoding="utf-8"), re.M)
    for kind in re.findall(r"makers\[TypeCode::(\w+)\]", (items / "item_types.cpp").read_text(encoding="utf-8")):
        number = 18000 + codes.index(kind)
        if kind != "NoteRest" and number not in numbers:
            yield f"resources/texts/properties.txt: no text {number}, the name of a {kind}"


def marked_names():
    """Texts that the program fills in may hold names: there "&" is a letter, and marks no key."""
    for path in sorted((ROOT / "resources/dialogs").glob("*.dlg")):
        for line, text in enumerate(path.read_text(encoding="utf-8").split("\n"), 1):
            if re.match(r'    text +\d+ +"" ', text) and "plain" not in text.split():
                yield f"{path.relative_to(ROOT)}:{line}: an empty text has to be plain"

found, faults = pack_resources.read_folder(ROOT / "resources")
numbers = {number for _, number in found}
names, name_faults = text_names.read_names(ROOT / "resources/texts")
faults += name_faults
file_of = {name: file for file, its_names in names.items() for name in its_names}
unused = set(file_of)
for path in sorted(p for p in (ROOT / "src").rglob("*") if p.suffix in (".h", ".cpp", ".inc")):
    source, place = re.sub("//.*", "", path.read_text(encoding="utf-8")), path.relative_to(ROOT)
    for line, number, suffix in asked(source):
        present = (KIND_OF_SUFFIX[suffix], number) in found if suffix else number in numbers
        if not present:
            faults.append(f"{place}:{line}: no {suffix or 'resource'} {number} in resources/")
    faults += (f"{place}:1: {fault}" for fault in misplaced_headers(source, file_of))
    unused.difference_update(NAME.findall(source))
faults += unknown_controls()
faults += lacking_controls()
faults += unnamed_controls()
faults += unnamed_kinds(numbers)
faults += marked_names()
faults += (f"resources/texts/{file_of[name]}.txt: nobody uses the name {name}" for name in sorted(unused))
print("\n".join(faults) or f"{len(found)} resources; nothing is missing")
sys.exit(1 if faults else 0)
