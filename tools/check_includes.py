#!/usr/bin/env python3
"""Holds every folder of src/ to the dependencies that src/CMakeLists.txt declares for it, and every
type to a name of its own.

Two types of one name compile and link, and then may call each other's functions."""
import re
import sys
from pathlib import Path

ROOT = Path(__file__).resolve().parent.parent
SRC = ROOT / "src"
CALL = re.compile(r"vellomar_(?:library|module|program)\((\w+)([^)]*)\)")
INCLUDE = re.compile(r'^\s*#\s*include\s+"([^"]+)"', re.M)

TYPE = re.compile(r"^(namespace|struct|class|enum class) (\w+)[^;]*\{|^\} // namespace", re.M)


def declared():
    """Folder -> the folders it may include."""
    allowed = {}
    for name, words in CALL.findall((SRC / "CMakeLists.txt").read_text()):
        allowed[name] = {name}
        for folders in re.findall(r"(?:DEPENDS|LOADS)((?:\s+\w+)+?)(?=\s+(?:LOADS|LINKS)|\s*$)", words):
            allowed[name].update(folders.split())
    return allowed


def faults(allowed):
    # Made by the build, for everybody: the names of texts.
    text_headers = {f"texts/{path.stem}.h" for path in (ROOT / "resources/texts").glob("*.txt")}
    for folder in sorted(p for p in SRC.iterdir() if p.is_dir()):
        if folder.name not in allowed:
            yield f"src/{folder.name}: not declared in src/CMakeLists.txt"
            continue
        for path in sorted(p for p in folder.rglob("*") if p.suffix in (".h", ".cpp")):
            for included in INCLUDE.findall(path.read_text(encoding="utf-8")):
                if included in text_headers:
                    continue
                if included.split("/")[0] not in allowed[folder.name]:
                    yield f"{path.relative_to(SRC.parent)}: {folder.name} may not include \"{included}\""


def double_names():
    places = {}
    for path in sorted(SRC.rglob("*.h")):
        namespaces = []
        for kind, name in TYPE.findall(path.read_text(encoding="utf-8")):
            if kind == "namespace":
                namespaces.append(name)
            elif not kind:
                namespaces.pop()
            else:
                full = "::".join([*namespaces, name])
                if places.setdefault(full, path) != path:
                    yield f"{path.relative_to(ROOT)}: {full} is also a type of {places[full].relative_to(ROOT)}"


found = [*faults(declared()), *double_names()]
print("\n".join(found) or "every folder includes only what it may, and every type has its own name")
sys.exit(1 if found else 0)
